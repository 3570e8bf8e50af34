import { ANSWER_MS, siteUrl } from '../site';
import type { OAuthCallbackServer } from './OAuthCallbackServer';

export interface LoginSettings {
  domain: string;
  clientId: string;
  redirectUrl: string;
  issuerUrl?: string;
}

export interface LoginTools {
  authorize: OAuthCallbackServer['authorize'];
  fetch: typeof fetch;
}

/** Signs the person in with their browser, and answers what proves it. */
export async function runOAuthLogin(settings: LoginSettings, tools: LoginTools): Promise<{ access_token: string }> {
  try {
    return await logIn(settings, tools);
  } catch (error) {
    throw inWords(error);
  }
}

/** The library's own messages are for developers. */
function inWords(error: unknown): unknown {
  const { name, message, cause, error: refusal } = error as Error & { error?: string };
  if (refusal === 'access_denied') return new Error('The sign-in was denied in the browser.', { cause: error });
  if (refusal !== undefined) return new Error(`Fernhold refused the sign-in (${refusal}).`, { cause: error });
  if (name !== 'ClientError') return error;
  // It knows nothing of the errors of our own requests, which say what happened.
  if (message === 'something went wrong' && cause instanceof Error) return cause;
  return new Error(`Fernhold answered the sign-in in an unexpected way (${message}).`, { cause: error });
}

async function logIn(
  { domain, clientId, redirectUrl, issuerUrl = siteUrl(domain) }: LoginSettings,
  { authorize, fetch }: LoginTools,
): Promise<{ access_token: string }> {
  const client = await import('openid-client');
  const issuer = new URL(issuerUrl);
  const config = await client.discovery(issuer, clientId, undefined, client.None(), {
    [client.customFetch]: fetch as never,
    timeout: ANSWER_MS / 1000,
    // Only the address that the environment names in the site's place is one of these.
    execute: issuer.protocol === 'http:' ? [client.allowInsecureRequests] : [],
  });
  const verifier = client.randomPKCECodeVerifier();
  const state = client.randomState();
  const url = client.buildAuthorizationUrl(config, {
    redirect_uri: redirectUrl,
    scope: 'openid email profile',
    state,
    code_challenge: await client.calculatePKCECodeChallenge(verifier),
    code_challenge_method: 'S256',
  });
  const callbackUrl = await authorize(url.href);
  const { access_token } = await client.authorizationCodeGrant(config, new URL(callbackUrl), {
    pkceCodeVerifier: verifier,
    expectedState: state,
  });
  return { access_token };
}
