/*
 * Keeps the Fernhold session in step with the API key in the credential store. A session comes
 * from asking the site about the stored key; a browser sign-in fetches a new key, saves it and
 * looks the session up again, and signing out deletes the key. Callers that come while a lookup or
 * a sign-in is under way join it. A key version, raised at each save or delete, keeps answers
 * about an older key from being published.
 */
import { isDeepStrictEqual } from 'node:util';
import { anySignal, type Disposer, Listeners, type Logger, messageOf } from '@vorn/kernel';
import { type FernholdSession, initialFernholdAccountState } from '../../contracts';
import type { FernholdCredentialStore } from '../credentials/FernholdCredentialStore';
import { reachingSite } from '../site';
import { OAuthCancelledError, type OAuthCallbackServer, startOAuthCallbackServer } from './OAuthCallbackServer';
import { runOAuthLogin } from './runOAuthLogin';
import { checkIdentity, exchangeForApiKey } from './siteRequests';

export type Credentials = Pick<
  FernholdCredentialStore,
  'getApiKey' | 'saveApiKey' | 'deleteApiKey' | 'getOAuthSettings'
>;

export interface AccountServiceOptions {
  credentials: Credentials;
  fetch: typeof fetch;
  logger: Pick<Logger, 'info' | 'error'>;
  /** Answers whether the browser was opened. */
  openExternal?: (url: string) => Promise<boolean>;
  login?: typeof runOAuthLogin;
  createAuthorizeServer?: (domain: string) => Promise<OAuthCallbackServer>;
  exchangeForApiKey?: typeof exchangeForApiKey;
}

/** A sign-in that is under way. */
interface Attempt {
  readonly cancelling: AbortController;
  server?: OAuthCallbackServer;
  /** The key is being saved: too late to cancel. */
  isSaving?: true;
  result: Promise<FernholdSession>;
}

/**
 * Turns a failure into a session value, so callers get an answer instead of a rejection.
 */
const failed = (error: unknown): FernholdSession => ({ status: 'error', reason: messageOf(error) });

/** Knows who is signed in to the site, signs people in with their browser, and out. */
export class FernholdAccountService {
  readonly #options: AccountServiceOptions;
  readonly #listeners = new Listeners<[session: FernholdSession]>();
  #session = initialFernholdAccountState.session;
  #isResolved = false;
  #key: string | null = null;
  #resolving: Promise<FernholdSession> | undefined;
  /** Another number for each key that this program has saved or deleted. */
  #keyVersion = 0;
  #attempt: Attempt | undefined;

  constructor(options: AccountServiceOptions) {
    this.#options = { ...options, fetch: reachingSite(options.fetch) };
  }

  async getSession(): Promise<FernholdSession> {
    return this.#isResolved ? this.#session : this.refresh();
  }

  /** Looks again who is signed in. */
  refresh(): Promise<FernholdSession> {
    if (this.#resolving) return this.#resolving;
    // The finally step clears #resolving just when it still holds this promise; after
    // #forgetQuestions a newer lookup may stand there.
    const resolving = this.#resolve(this.#keyVersion).finally(() => {
      if (this.#resolving === resolving) this.#resolving = undefined;
    });
    this.#resolving = resolving;
    return resolving;
  }

  /** A second call joins the sign-in under way, and opens the browser again. */
  login(): Promise<FernholdSession> {
    if (this.#attempt) {
      this.#attempt.server?.reopen();
      return this.#attempt.result;
    }
    // The cast covers result, which is missing until #signIn has returned its promise. #attempt is
    // set before that, so the attempt is in place from the first step.
    const attempt = { cancelling: new AbortController() } as Attempt;
    this.#attempt = attempt;
    attempt.result = this.#signIn(attempt).finally(() => (this.#attempt = undefined));
    return attempt.result;
  }

  /** Answers whether there was something left to cancel. */
  cancelLogin(): boolean {
    if (!this.#attempt || this.#attempt.isSaving) return false;
    // The signal ends requests under way and marks the attempt as cancelled; the server, if it is
    // up, stops waiting for the browser.
    this.#attempt.cancelling.abort(new OAuthCancelledError());
    this.#attempt.server?.cancel();
    return true;
  }

  async logout(): Promise<FernholdSession> {
    const { credentials, logger } = this.#options;
    try {
      await credentials.deleteApiKey();
    } catch (error) {
      logger.error('logout failed:', error);
      // The key was not deleted, so the known session stays and listeners hear nothing; the caller
      // alone gets the error.
      return failed(error);
    }
    logger.info('logout: API key deleted from keyring');
    // Comes before publishing: a lookup begun at version 0 then finds version 1 and drops its
    // answer, so it cannot bring the old session back.
    this.#forgetQuestions();
    return this.#publish({ status: 'anonymous' }, null);
  }

  onChanged(listener: (session: FernholdSession) => void): Disposer {
    return this.#listeners.add(listener);
  }

  dispose(): void {
    this.#listeners.clear();
  }

  async #resolve(keyVersion: number): Promise<FernholdSession> {
    const { credentials, fetch } = this.#options;
    const key = await credentials.getApiKey();
    const session = await this.#sessionOf(key, fetch);
    // An answer about an earlier key is worth nothing.
    return keyVersion === this.#keyVersion ? this.#publish(session, key) : this.getSession();
  }

  async #sessionOf(key: string | null, fetch: typeof globalThis.fetch): Promise<FernholdSession> {
    if (key === null) return { status: 'anonymous' };
    try {
      const { domain } = await this.#options.credentials.getOAuthSettings();
      return await checkIdentity(domain, key, fetch);
    } catch (error) {
      return failed(error);
    }
  }

  #forgetQuestions(): void {
    this.#keyVersion += 1;
    this.#resolving = undefined;
  }

  #publish(session: FernholdSession, key: string | null): FernholdSession {
    // Another key for the same user counts as a change too. The fields are set before notify, so a
    // listener that calls getSession sees the new state.
    const isChange = key !== this.#key || !isDeepStrictEqual(session, this.#session);
    this.#isResolved = true;
    this.#session = session;
    this.#key = key;
    if (isChange) this.#listeners.notify(session);
    return session;
  }

  async #signIn(attempt: Attempt): Promise<FernholdSession> {
    const { credentials, fetch, logger, login = runOAuthLogin } = this.#options;
    const { signal } = attempt.cancelling;
    /** Each request ends with the attempt. */
    const fetchWhileWanted: typeof fetch = (input, init) =>
      fetch(input, { ...init, signal: anySignal(signal, init?.signal) });
    // Undefined when there is neither a createAuthorizeServer nor an openExternal; the sign-in
    // then ends with an error session.
    const startServer = this.#serverStarter();
    if (!startServer) return { status: 'error', reason: 'Fernhold sign-in is unavailable.' };
    try {
      const { domain, clientId, userAgent, issuerUrl } = await credentials.getOAuthSettings();
      if (clientId === '') {
        throw new Error('No OAuth client ID configured (set VORN_PACKAGE_SITE_CLIENT_ID or site.client_id).');
      }
      const server = await startServer(domain);
      attempt.server = server;
      // A cancel during the start found no server to stop. Cancelling it here makes authorize
      // throw at once.
      if (signal.aborted) server.cancel();
      const { redirectUrl, authorize } = server;
      logger.info(`login: domain=${domain} redirectUrl=${redirectUrl}${issuerUrl ? ` issuer=${issuerUrl}` : ''}`);
      const settings = { domain, clientId, redirectUrl, ...(issuerUrl && { issuerUrl }) };
      const { access_token: token } = await login(settings, { authorize, fetch: fetchWhileWanted });
      logger.info('login: received access token, exchanging for API key…');
      const exchange = this.#options.exchangeForApiKey ?? exchangeForApiKey;
      const key = await exchange(domain, token, fetchWhileWanted, userAgent || 'vorn-desktop', signal);
      // The last moment for a cancel.
      signal.throwIfAborted();
      // No await stands between the check above and this line, so a cancel either throws there or
      // is refused by cancelLogin.
      attempt.isSaving = true;
      await credentials.saveApiKey(key);
      this.#forgetQuestions();
      logger.info('login: API key saved to keyring');
    } catch (error) {
      // An aborted request may fail with another error type, so the signal is asked as well. A
      // cancel answers the session known before.
      if (signal.aborted || error instanceof OAuthCancelledError) {
        logger.info('login: cancelled');
        return this.#session;
      }
      logger.error('login failed:', error);
      return failed(error);
    } finally {
      attempt.server?.close();
    }
    // #forgetQuestions has dropped any earlier lookup, so this does not join one that began with
    // the old key.
    return this.refresh();
  }

  #serverStarter(): AccountServiceOptions['createAuthorizeServer'] {
    const { createAuthorizeServer, openExternal, logger } = this.#options;
    if (createAuthorizeServer || !openExternal) return createAuthorizeServer;
    return (domain) => startOAuthCallbackServer({ domain, openExternal, logger });
  }
}
