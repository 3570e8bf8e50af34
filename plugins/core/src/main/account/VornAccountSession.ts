/*
 * Keeps the account state that the host is told of, and drives sign-in, sign-out and the switch of
 * organization through the client. State is written only in `#change`, which informs the host and
 * falls silent after `dispose`. Two guards drop late answers: `#attempt` holds the sign-in that
 * counts, and `#reading` numbers the status readings so that only the newest may write. After a
 * sign-in, a sign-out or a switch the server is made to reload with `client.dispose`, and then the
 * status is read anew.
 */
import { messageOf } from '@vorn/kernel';
import { type AccountState, type DeviceSignInState, initialAccountState } from '../../contracts';
import { type AccountClient, type AccountStatus, ManagedSignOutFailed, UnauthorizedError } from './AccountClient';

const CODE_LIFETIME_S = 900;
const SIGN_OUT_UNFINISHED = 'Sign-out didn’t finish; retry';

const SIGNED_OUT = { signedIn: false, profile: null, profileError: null, signInExpired: false } as const;

interface AccountSessionHost {
  client: () => AccountClient | undefined;
  onChange: (state: AccountState) => void;
  onSignedIn: () => void;
  onSignedOut: () => void;
  focusApp: () => void;
  /** Opens a web page in the person's own browser. */
  openInBrowser: (url: string) => void;
}

interface SignInAttempt {
  controller: AbortController;
  /** The server's name for it. */
  id?: string | undefined;
}

/** The code that the person confirms, from the address or else from the instructions. */
export function deviceCode(url: string, instructions: string): string | undefined {
  const inAddress = URL.canParse(url) ? new URL(url).searchParams.get('code') : null;
  // `||` lets an empty `code` parameter fall through to the instructions too. From `Enter Code:
  // Y-2 there` the pattern takes `Y-2`: it ignores case, skips the blank and stops at the next
  // one.
  return inAddress || /code:\s*(\S+)/i.exec(instructions)?.[1];
}

/** For what goes on whether or not the server agrees: its next answer tells how the account stands. */
const ignoring = (promise: Promise<unknown> | undefined): Promise<unknown> =>
  promise?.catch(() => {}) ?? Promise.resolve();

/** Signs in and out, and knows what the server last said of the account. A late answer changes nothing. */
export class VornAccountSession {
  readonly #host: AccountSessionHost;
  #state = initialAccountState;
  #isDisposed = false;
  /** The attempt that counts; an older one finds another here. */
  #attempt?: SignInAttempt | undefined;
  #signingIn?: Promise<{ signedIn: boolean }> | undefined;
  #reading = 0;
  #isOAuth = false;

  constructor(host: AccountSessionHost) {
    this.#host = host;
  }

  get state(): AccountState {
    return this.#state;
  }

  setConnection(connection: AccountState['connection']): void {
    if (this.#isDisposed || connection === this.#state.connection) return;
    if (connection === 'connected') {
      // The state must say `connected` first, or `refresh` would return at once.
      this.#change({ connection });
      void this.refresh();
      return;
    }
    this.#endAttempt();
    // An answer of the server that went away must not be written any more. What was known of the
    // account stays.
    this.#reading++;
    this.#change({ connection, organizationError: null });
  }

  async refresh(): Promise<void> {
    if (!this.#host.client() || this.#state.connection !== 'connected') return;
    this.#change({ refreshing: true });
    try {
      await this.#readStatus();
    } finally {
      this.#change({ refreshing: false });
    }
  }

  /** Answers when the attempt ends. All who ask during it share it. */
  signIn(): Promise<{ signedIn: boolean }> {
    const signingIn = (this.#signingIn ??= this.#runSignIn().finally(() => {
      // After a cancel a newer promise may stand here already, and the end of the old attempt must
      // not clear it.
      if (this.#signingIn === signingIn) this.#signingIn = undefined;
    }));
    return signingIn;
  }

  async cancelSignIn(): Promise<void> {
    // Read before `#endAttempt` forgets it. While `authorize` is still pending there is no id yet;
    // `#runSignIn` then cancels the attempt itself once the answer comes.
    const id = this.#attempt?.id;
    this.#endAttempt();
    if (id !== undefined) await ignoring(this.#host.client()?.cancel(id));
  }

  async signOut(): Promise<void> {
    const client = this.#host.client();
    if (!client) return;
    this.#endAttempt();
    this.#reading++;
    try {
      await client.signOut();
    } catch (error) {
      // Without a reason nobody knows what became of it, so the server is asked below.
      const isStillSignedIn =
        error instanceof ManagedSignOutFailed ||
        (await client.authStatus().then(
          ({ isAuthenticated }) => isAuthenticated,
          () => false,
        ));
      if (isStillSignedIn) {
        // A refresh may have started a reading while the sign-out was pending, and its result
        // could overwrite the error set here.
        this.#reading++;
        this.#change({ signOutError: SIGN_OUT_UNFINISHED });
        return;
      }
    }
    this.#host.onSignedOut();
    await ignoring(client.dispose());
    // The error may be cleared only for a moment: the reading below sets it again if the server
    // reports a revocation still pending.
    this.#change({ ...SIGNED_OUT, organizationError: null, signOutError: null });
    await this.#readStatus();
  }

  async setOrganization(organizationId: string | null): Promise<void> {
    const client = this.#host.client();
    if (!client) return;
    this.#change({ switchingOrganization: true, organizationError: null });
    try {
      await client.setOrganization(organizationId);
      await ignoring(client.dispose());
    } catch (error) {
      const message = messageOf(error) || 'Could not switch organization';
      this.#change({ organizationError: { message, organizationId } });
    }
    // Runs after a failure too, so that the state follows what the server holds and not what was
    // asked for.
    await ignoring(this.#readStatus());
    this.#change({ switchingOrganization: false });
  }

  /** The gateway refused the stored sign-in. */
  signInRefused(): void {
    // A sign-in with a key does not expire this way, and while a new sign-in is under way its own
    // outcome decides.
    if (this.#state.signedIn && this.#isOAuth && !this.#isSigningIn) this.#expire();
  }

  dispose(): void {
    // First: nobody may hear of the attempt's end any more.
    this.#isDisposed = true;
    this.#endAttempt();
  }

  #change(fields: Partial<AccountState>): void {
    if (this.#isDisposed) return;
    this.#state = { ...this.#state, ...fields };
    this.#host.onChange(this.#state);
  }

  #setSignIn(deviceSignIn: DeviceSignInState): void {
    this.#change({ deviceSignIn });
  }

  /**
   * `finishing` is left out, so a profile refused with 401 after the approval leads to `#expire`,
   * while one refused during the two earlier steps only gives a `profileError`.
   */
  get #isSigningIn(): boolean {
    const { status } = this.#state.deviceSignIn;
    return status === 'initiating' || status === 'waiting';
  }

  #expire(signOutError: string | null = this.#state.signOutError): void {
    this.#change({ ...SIGNED_OUT, signInExpired: true, signOutError });
  }

  #endAttempt(): void {
    this.#attempt?.controller.abort();
    this.#attempt = undefined;
    // Whoever signs in from now on does not share the end of this attempt.
    this.#signingIn = undefined;
    if (this.#state.deviceSignIn.status !== 'idle') this.#setSignIn({ status: 'idle' });
  }

  async #runSignIn(): Promise<{ signedIn: boolean }> {
    const client = this.#host.client();
    if (!client || this.#state.connection !== 'connected') return { signedIn: false };
    const attempt: SignInAttempt = { controller: new AbortController() };
    this.#attempt = attempt;
    // True once `#endAttempt` has run, be it for a cancel, a sign-out or a lost connection.
    // Checked after the awaits below, so that an ended attempt neither opens a page nor reports a
    // result.
    const isOver = () => this.#attempt !== attempt;
    this.#setSignIn({ status: 'initiating' });
    try {
      const { url, instructions, attemptId } = await client.authorize();
      if (isOver()) {
        if (attemptId !== undefined) void ignoring(client.cancel(attemptId));
        return { signedIn: false };
      }
      attempt.id = attemptId;
      const code = deviceCode(url, instructions);
      this.#setSignIn({
        status: 'waiting',
        verificationUrl: url,
        expiresIn: CODE_LIFETIME_S,
        waitingSince: Date.now(),
        ...(code && { code }),
      });
      this.#host.openInBrowser(url);
      await client.callback(attempt.controller.signal, attemptId);
      if (isOver()) return { signedIn: false };
      this.#host.focusApp();
      this.#setSignIn({ status: 'finishing' });
      await ignoring(client.dispose());
      await this.#readStatus();
      if (isOver()) return { signedIn: false };
      this.#attempt = undefined;
      this.#change({ deviceSignIn: { status: 'idle' }, signOutError: null });
      const signedIn = this.#state.signedIn === true;
      // The host hears of a sign-in only if the state confirms it; the approval alone is not
      // enough.
      if (signedIn) this.#host.onSignedIn();
      return { signedIn };
    } catch (error) {
      // Aborting rejects a pending `callback`, so a cancelled attempt lands here and must not show
      // as an error.
      if (isOver()) return { signedIn: false };
      this.#attempt = undefined;
      this.#setSignIn({ status: 'error', error: messageOf(error) || 'Sign-in failed' });
      return { signedIn: false };
    }
  }

  async #readStatus(): Promise<void> {
    const reading = ++this.#reading;
    const isOutdated = () => reading !== this.#reading;
    const client = this.#host.client();
    if (!client) return;
    let status: AccountStatus;
    try {
      status = await client.authStatus();
    } catch {
      if (isOutdated()) return;
      this.#isOAuth = false;
      // A failed status call counts as signed out, yet `signInExpired` and `signOutError` keep
      // their values, as nothing new is known of them.
      this.#change({ signedIn: false, profile: null, profileError: null });
      return;
    }
    if (isOutdated()) return;
    this.#isOAuth = status.isAuthenticated && status.isOAuth;
    const signOutError = this.#signOutErrorAfter(status);
    if (!status.isAuthenticated) {
      this.#change({ ...SIGNED_OUT, signOutError });
      return;
    }
    const signedIn = { signedIn: true, signInExpired: false, signOutError } as const;
    try {
      const profile = await client.profile();
      if (!isOutdated()) this.#change({ ...signedIn, profile, profileError: null });
    } catch (error) {
      if (isOutdated()) return;
      if (error instanceof UnauthorizedError && this.#isOAuth && !this.#isSigningIn) this.#expire(signOutError);
      else {
        const profileError = messageOf(error) || 'Could not load your Vorn account';
        this.#change({ ...signedIn, profile: null, profileError });
      }
    }
  }

  /**
   * A pending revocation gives the error even when the account is no longer authenticated.
   * Otherwise the error goes once the account is authenticated, reported as `signed_out` or not
   * reported on; in other states, such as `failed` for another reason, the old one stays.
   */
  #signOutErrorAfter({ isAuthenticated, managed }: AccountStatus): string | null {
    if (managed?.state === 'failed' && managed.reason === 'revocation_pending') return SIGN_OUT_UNFINISHED;
    return isAuthenticated || !managed || managed.state === 'signed_out' ? null : this.#state.signOutError;
  }
}
