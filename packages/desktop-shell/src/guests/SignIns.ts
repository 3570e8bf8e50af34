import { unescape } from 'node:querystring';
import type { Protocol } from 'devtools-protocol';

/** What of an address may be shown and kept. */
export function withoutSignIn(address: string): string {
  if (!URL.canParse(address)) return address;
  const url = new URL(address);
  if (url.username === '' && url.password === '') return address;
  url.username = '';
  url.password = '';
  return url.href;
}

/**
 * The names and passwords that came with addresses, by site. They are nowhere on the disk, where the browser would put them
 * with each address that it gets.
 */
export class SignIns {
  readonly #bySite = new Map<string, { username: string; password: string }>();
  /** The requests that have been signed in. A site that asks once more has refused it. */
  readonly #answered = new Set<string>();

  /** Answers the address to load. */
  take(address: string): string {
    if (withoutSignIn(address) === address) return address;
    const { origin, username, password } = new URL(address);
    const known = this.#bySite.get(origin);
    const signIn = { username: unescape(username), password: unescape(password) };
    this.#bySite.set(origin, signIn);
    // The browser signs in by itself as who was there before, unless the address says otherwise.
    const isOther = known !== undefined && known.username !== signIn.username;
    return isOther ? address : withoutSignIn(address);
  }

  answer({ requestId, authChallenge }: Protocol.Fetch.AuthRequiredEvent): Protocol.Fetch.AuthChallengeResponse {
    const { source, origin } = authChallenge;
    const signIn = source === 'Proxy' ? undefined : this.#bySite.get(origin);
    const isRefused = this.#answered.delete(requestId);
    if (isRefused) this.#bySite.delete(origin);
    // The site's own refusal shows then.
    if (!signIn || isRefused) return { response: 'CancelAuth' };
    this.#answered.add(requestId);
    return { response: 'ProvideCredentials', ...signIn };
  }
}
