/*
 * Makes the two requests that turn a sign-in into a lasting session: one posts an access token to
 * get an API key, the other asks whose key it is. Both check the answer's shape with readAnswer
 * and limit their wait with withinAnswerTime. They differ in how they fail: checkIdentity turns a
 * failure into a session with status error, while exchangeForApiKey throws.
 */
import { messageOf } from '@vorn/kernel';
import { z } from 'zod';
import type { FernholdSession, FernholdUser } from '../../contracts';
import { siteUrl, withinAnswerTime } from '../site';

export const apiKeyScopes = ['cloud:read', 'cloud:write', 'repo:read'] as const;
/** The site has moved them once. */
export const apiKeyPaths = ['/api/auth/api-keys', '/api/iam/api-keys'] as const;
const WHOAMI_PATH = '/api/auth/sessions/whoami';

/**
 * Null and a missing field are both accepted, and userFromWhoami drops both.
 */
const Text = z.string().nullish();
const WhoamiAnswer = z.object({
  passport: z.object({
    user_id: Text,
    profile: z.object({ username: Text, email: Text, first_name: Text, last_name: Text }).nullish(),
  }),
});
type WhoamiAnswer = z.infer<typeof WhoamiAnswer>;
const ApiKeyAnswer = z.object({ api_key: z.string() });

export function userFromWhoami({ passport: { user_id: userId, profile } }: WhoamiAnswer): FernholdUser {
  const { username, email, first_name: firstName, last_name: lastName } = profile ?? {};
  const named = Object.entries({ userId, username, email, firstName, lastName });
  // Fields without a value are left out rather than set to undefined: a user_id of 'u' with a null
  // profile gives just { userId: 'u' }.
  return Object.fromEntries(named.filter(([, value]) => value !== null && value !== undefined));
}

/** Also a page that something on the way put in the site's place is no answer. */
async function readAnswer<Answer>(response: Response, schema: z.ZodType<Answer>): Promise<Answer> {
  // A body that is not JSON becomes undefined, which fails the schema like any other wrong shape
  // and so ends in the same message.
  const { data } = schema.safeParse(await response.json().catch(() => undefined));
  if (data === undefined) throw new Error('Fernhold gave an unexpected answer. Try again later.');
  return data;
}

/** Asks the site whose key it is. */
export async function checkIdentity(domain: string, key: string, fetch: typeof globalThis.fetch) {
  try {
    const response = await fetch(siteUrl(domain) + WHOAMI_PATH, {
      headers: { Authorization: `Bearer ${key}` },
      signal: withinAnswerTime(),
    });
    // These two statuses say that the key is not accepted, which is an answer and not a failure. A
    // 500 instead becomes an error with the reason "whoami request failed (500)".
    if (response.status === 401 || response.status === 403) return { status: 'anonymous' } satisfies FernholdSession;
    if (!response.ok) throw new Error(`whoami request failed (${response.status})`);
    const answer = await readAnswer(response, WhoamiAnswer);
    return { status: 'authenticated', user: userFromWhoami(answer) } satisfies FernholdSession;
  } catch (error) {
    // Network failures, timeouts and misshapen answers also end here, so callers get a session to
    // show and need no catch.
    return { status: 'error', reason: messageOf(error) } satisfies FernholdSession;
  }
}

/** Trades the proof of a sign-in, which ends soon, for a key that stays. */
export async function exchangeForApiKey(
  domain: string,
  accessToken: string,
  fetch: typeof globalThis.fetch,
  userAgent: string,
  signal?: AbortSignal,
): Promise<string> {
  // Holds the latest failure only: with a 404 at the first path and a 500 at the second, the 500
  // is reported.
  let failure: unknown;
  for (const path of apiKeyPaths) {
    try {
      const response = await fetch(siteUrl(domain) + path, {
        method: 'POST',
        headers: { Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' },
        body: JSON.stringify({ scopes: apiKeyScopes, tags: [userAgent] }),
        signal: withinAnswerTime(signal),
      });
      // Only 201 means that a key was created; even a 200 counts as a failure and moves on to the
      // next path.
      if (response.status !== 201) throw new Error(`API key exchange failed (${response.status}) at ${path}`);
      return (await readAnswer(response, ApiKeyAnswer)).api_key;
    } catch (error) {
      // A cancel by the caller has to end the loop here, or it would pass for a failure of this
      // path and the next one would be tried. A mere timeout leaves this signal untouched, so the
      // loop goes on.
      signal?.throwIfAborted();
      failure = error;
    }
  }
  throw failure instanceof Error ? failure : new Error(`API key exchange failed: ${String(failure)}`);
}
