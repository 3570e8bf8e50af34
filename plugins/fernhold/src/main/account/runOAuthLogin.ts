import { siteUrl } from '../site';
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
export async function runOAuthLogin(
  { domain, clientId, redirectUrl, issuerUrl = siteUrl(domain) }: LoginSettings,
  { authorize, fetch }: LoginTools,
): Promise<{ access_token: string }> {
  const client = await import('openid-client');
  const issuer = new URL(issuerUrl);
  const config = await client.discovery(issuer, clientId, undefined, client.None(), {
    [client.customFetch]: fetch as never,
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
