import { randomBytes } from 'node:crypto';
import type {
  OAuthClientProvider,
  OAuthDiscoveryState,
  StoredOAuthClientInformation,
  StoredOAuthTokens,
} from '@modelcontextprotocol/client';
import { readJsonIfThere, replaceFile } from '../sessions/files';

export const SIGN_IN_PATH = '/mcp-sign-in';

type Stored = { redirectUrl?: string; client?: StoredOAuthClientInformation; tokens?: StoredOAuthTokens };

type Options = {
  path: string;
  /** Where the agent can be reached; known once it listens. */
  serverUrl: () => string;
  openInBrowser: (url: string) => void;
};

/** The sign-ins of MCP servers, in a file that only its owner can read. */
export class McpSignIns {
  readonly #options: Options;
  /** Who waits for the person to come back from the browser, by the mark that comes back with them. */
  readonly #waiting = new Map<string, (answer: URLSearchParams) => void>();

  constructor(options: Options) {
    this.#options = options;
  }

  /** What a connection needs to use a sign-in that is there, and to renew it. It never asks the person. */
  known(serverUrl: string): OAuthClientProvider | undefined {
    return this.#readAll()[serverUrl]?.tokens && this.#provider(serverUrl, () => {});
  }

  /** A provider that sends the person to the browser, and what they come back with. */
  begin(serverUrl: string): { provider: OAuthClientProvider; answer: Promise<URLSearchParams> } {
    const state = randomBytes(16).toString('hex');
    const answer = new Promise<URLSearchParams>((cameBack) => this.#waiting.set(state, cameBack));
    const redirect = (url: URL) => {
      // The server names the page, and the system would open a file or another program just as well.
      if (!/^https?:$/.test(url.protocol)) throw new Error(`The server's sign-in is no web page: ${url.href}`);
      this.#options.openInBrowser(url.href);
    };
    const provider = this.#provider(serverUrl, redirect, state);
    return { provider, answer };
  }

  /** The person came back; whether somebody waited for them. */
  finish(answer: URLSearchParams): boolean {
    const state = answer.get('state') ?? '';
    const cameBack = this.#waiting.get(state);
    this.#waiting.delete(state);
    cameBack?.(answer);
    return cameBack !== undefined;
  }

  #provider(serverUrl: string, redirect: (url: URL) => void, state?: string): OAuthClientProvider {
    const redirectUrl = this.#options.serverUrl() + SIGN_IN_PATH;
    const read = () => this.#readAll()[serverUrl] ?? {};
    const write = (changes: Stored) => {
      const all = { ...this.#readAll(), [serverUrl]: { ...read(), ...changes } };
      replaceFile(this.#options.path, JSON.stringify(all, null, 2), 0o600);
    };
    let verifier = '';
    let discovery: OAuthDiscoveryState | undefined;
    return {
      redirectUrl,
      clientMetadata: {
        client_name: 'Vorn',
        redirect_uris: [redirectUrl],
        grant_types: ['authorization_code', 'refresh_token'],
        response_types: ['code'],
        token_endpoint_auth_method: 'none',
      },
      ...(state && { state: () => state }),
      // The agent gets another port with every start, and servers know the way back by its port.
      clientInformation: () => (state && read().redirectUrl !== redirectUrl ? undefined : read().client),
      saveClientInformation: (client) => write({ client, redirectUrl }),
      tokens: () => read().tokens,
      saveTokens: (tokens) => write({ tokens }),
      redirectToAuthorization: redirect,
      saveCodeVerifier: (code) => {
        verifier = code;
      },
      codeVerifier: () => verifier,
      saveDiscoveryState: (found) => {
        discovery = found;
      },
      discoveryState: () => discovery,
    };
  }

  #readAll(): Record<string, Stored> {
    return readJsonIfThere(this.#options.path) ?? {};
  }
}
