/*
 * Wraps the agent server's account calls: status, profile, the two-step sign-in, sign-out and the
 * choice of organization. A sign-in starts with `authorize`, whose attempt id, if there is one,
 * goes to `callback` and `cancel`. Calls made with `ANSWERING` hand back an error and a response
 * instead of throwing, and the methods turn these into errors, some of which `VornAccountSession`
 * tells apart by class. No answer is kept here, so each call asks the server anew.
 */
import { recordOf } from '@vorn/kernel';
import { AgentCallError, authorizationFor, sendWithoutTimeout } from '@vorn/agent-client';
import type { AccountProfile, ServerConnection } from '../../contracts';
import { createGlobalAgentClient } from '../models/globalAgentClient';

const PROVIDER = { providerID: 'vorn' } as const;
const SIGN_IN = { ...PROVIDER, method: 0 } as const;
/** The status of a refusal, or what else it says, decides how it is told. */
const ANSWERING = { throwOnError: false } as const;
/**
 * Bounds the cancel request, since a server that does not answer would otherwise keep `cancel`
 * pending.
 */
const CANCEL_LIMIT_MS = 10_000;
const DEFAULT_WAIT_S = 60;
const MAX_WAIT_S = 600;

/** The credentials were refused. */
export class UnauthorizedError extends Error {
  override readonly name = 'UnauthorizedError';
}

class ManagedRateLimited extends Error {
  override readonly name = 'ManagedRateLimited';

  constructor(seconds: number) {
    // Rounds down first, then holds the result between 1 and `MAX_WAIT_S`: 5000 becomes 600, 1.5
    // becomes 1, and 0.2 is raised from 0 to 1.
    const wait = Math.min(MAX_WAIT_S, Math.max(1, Math.floor(seconds)));
    super(`Too many sign-in attempts. Try again in ${wait} seconds.`);
  }
}

/** The account is still signed in: its service has not taken the sign-out yet. */
export class ManagedSignOutFailed extends Error {
  override readonly name = 'ManagedSignOutFailed';
}

export interface AccountStatus {
  isAuthenticated: boolean;
  /** Signed in with this program's own sign-in, and not with a key. */
  isOAuth: boolean;
  /** Whether the server reports on the account at all, and what: a state, and the reason of a failed one. */
  managed?: { state?: string; reason?: string };
}

const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

/** The server's word for a failure, wherever it put it. */
function reasonOf(failure: unknown): string | undefined {
  const { error, data } = recordOf(failure);
  const details = recordOf(data);
  // The first text found wins, with the top-level `error` before the nested fields. An `error`
  // that is no text, such as an object, is passed over.
  return textOf(error) ?? textOf(details.reason) ?? textOf(details.error);
}

/**
 * Looks for a finite number in the body first, then in the `Retry-After` header, which holds
 * either whole seconds or a date. A missing or unreadable header gives `DEFAULT_WAIT_S`, and a
 * date already past gives 0. The final range is enforced in `ManagedRateLimited`.
 */
function secondsToWait(failure: unknown, response: Response | undefined): number {
  const fields = recordOf(failure);
  const given = [fields.retryAfterSeconds, recordOf(fields.data).retryAfterSeconds].find(
    (value): value is number => typeof value === 'number' && Number.isFinite(value),
  );
  if (given !== undefined) return given;
  const header = response?.headers.get('retry-after');
  if (!header) return DEFAULT_WAIT_S;
  if (/^\d+$/.test(header.trim())) return Number(header);
  const date = Date.parse(header);
  return Number.isNaN(date) ? DEFAULT_WAIT_S : Math.max(0, (date - Date.now()) / 1000);
}

/** What the agent server does for the signed-in account. It keeps the credentials. */
export type AccountClient = ReturnType<typeof createVornAccountClient>;

export function createVornAccountClient(connection: ServerConnection) {
  const agent = createGlobalAgentClient(connection);
  const { baseUrl, globalDirectory } = connection;
  const Authorization = authorizationFor(connection);

  return {
    async authStatus(): Promise<AccountStatus> {
      const { data } = await agent.vorn.authStatus({});
      const { state, reason } = recordOf(data.uts);
      // `managed` is there only when the answer has a `uts` key, even if neither field in it is
      // text. The session's `#signOutErrorAfter` takes a missing `managed` for a server that
      // reports nothing, and then drops an old sign-out error.
      return {
        isAuthenticated: data.authenticated,
        isOAuth: data.type === 'oauth',
        ...('uts' in data && {
          managed: {
            ...(typeof state === 'string' && { state }),
            ...(typeof reason === 'string' && { reason }),
          },
        }),
      };
    },

    async profile(): Promise<AccountProfile> {
      const { data, error, response } = await agent.vorn.profile({}, ANSWERING);
      if (data) return data as AccountProfile;
      // Without a response there is no status to judge by, so the error passes on as it came. Of
      // the refusals with one, only 401 becomes `UnauthorizedError`, from which the session
      // concludes that a sign-in has expired.
      if (error instanceof Error || !response) throw error;
      const failure = new AgentCallError(error, response);
      throw response.status === 401 ? new UnauthorizedError(failure.message) : failure;
    },

    /** Answers where the person approves the sign-in. */
    async authorize(): Promise<{ url: string; instructions: string; attemptId?: string }> {
      const { data, error, response } = await agent.provider.oauth.authorize(SIGN_IN, ANSWERING);
      if (data) {
        const { url, instructions, attemptID } = data;
        return { url, instructions, ...(attemptID && { attemptId: attemptID }) };
      }
      if (reasonOf(error) === 'rate_limited') throw new ManagedRateLimited(secondsToWait(error, response));
      throw error instanceof Error ? error : new Error(reasonOf(error) ?? 'Sign-in failed');
    },

    /** Settles once the person has approved. */
    async callback(signal: AbortSignal, attemptId: string | undefined): Promise<void> {
      if (attemptId === undefined) {
        await agent.provider.oauth.callback(SIGN_IN, { signal });
        return;
      }
      const directory = encodeURIComponent(globalDirectory);
      // A person may take minutes to approve, so this request has no time limit and `signal` is
      // what ends it early.
      const response = await sendWithoutTimeout(`${baseUrl}/provider/vorn/oauth/callback?directory=${directory}`, {
        method: 'POST',
        headers: { Authorization, 'Content-Type': 'application/json' },
        body: JSON.stringify({ method: 0, attemptID: attemptId }),
        signal,
      });
      if (!response.ok) throw new Error(`Vorn did not complete the sign-in (HTTP ${response.status}).`);
    },

    async cancel(attemptId: string): Promise<void> {
      const response = await fetch(`${baseUrl}/provider/vorn/oauth?attemptID=${encodeURIComponent(attemptId)}`, {
        method: 'DELETE',
        headers: { Authorization },
        signal: AbortSignal.timeout(CANCEL_LIMIT_MS),
      });
      if (!response.ok) throw new Error(`Vorn did not cancel the sign-in (HTTP ${response.status}).`);
    },

    async signOut(): Promise<void> {
      const { error, response } = await agent.auth.remove(PROVIDER, ANSWERING);
      if (response?.ok) return;
      const reason = reasonOf(error);
      // A reason from the server means that the account is still signed in. Another failure leaves
      // that open, and the session then asks `authStatus`.
      if (reason !== undefined) throw new ManagedSignOutFailed(reason);
      throw error instanceof Error ? error : new Error('Vorn did not sign out.');
    },

    async setOrganization(organizationId: string | null): Promise<void> {
      await agent.vorn.organization.set({ organizationId });
    },

    /** Has the server load everything anew, for another account. */
    async dispose(): Promise<void> {
      await agent.global.dispose();
    },
  };
}
