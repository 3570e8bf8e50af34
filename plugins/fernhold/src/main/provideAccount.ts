/*
 * Connects the account service to the rest of the program: the shared account object, the
 * signed-in context key, and the listeners of other parts in the main process. Changes come from
 * the service's onChanged and are passed on to all three. Answers to direct questions are
 * published only while nothing has been published yet. One sign-in runs at a time, and its promise
 * is shared by all who ask meanwhile.
 */
import {
  type Disposer,
  KernelError,
  kernelWindowsObject,
  Listeners,
  logFailure,
  messageOf,
  type PluginSdk,
  trackEvent,
} from '@vorn/kernel';
import type { SignInResult } from '@vorn/plugin-local-inference/contracts';
import {
  accountObject,
  apiKeyReaders,
  FERNHOLD_SIGNED_IN_CONTEXT_KEY,
  FERNHOLD_TELEMETRY_EVENTS,
  type FernholdSession,
  initialFernholdAccountState,
} from '../contracts';
import type { FernholdAccountService } from './account/FernholdAccountService';
import type { FernholdCredentialStore } from './credentials/FernholdCredentialStore';

interface ProvideAccountOptions {
  service: FernholdAccountService;
  credentials: Pick<FernholdCredentialStore, 'getApiKey' | 'getSiteDomain'>;
}

export interface ProvidedAccount {
  /** The last one that was published; none before the first look. */
  session: () => FernholdSession | undefined;
  resolveSession: () => Promise<FernholdSession>;
  subscribe: (listener: () => void) => Disposer;
  signIn: () => Promise<SignInResult>;
  cancelSignIn: () => void;
}

/**
 * Keeps what follows the first slash. For a key without one, indexOf gives -1, the slice starts at
 * 0, and the whole key stays.
 */
const SIGNED_IN = FERNHOLD_SIGNED_IN_CONTEXT_KEY.slice(FERNHOLD_SIGNED_IN_CONTEXT_KEY.indexOf('/') + 1);
const CANCELLED: SignInResult = { ok: false, reason: 'Sign-in was cancelled.', cancelled: true };

/** Provides `vorn.fernhold/account`, and what other parts of the program need of it. */
export function provideAccount(sdk: PluginSdk, { service, credentials }: ProvideAccountOptions): ProvidedAccount {
  const listeners = new Listeners();
  let published: FernholdSession | undefined;
  let signingIn: Promise<SignInResult> | undefined;
  // Belongs to the running sign-in; signIn resets it before the next one starts.
  let isCancelled = false;

  const publish = (session: FernholdSession) => {
    // Set before the listeners are told, because they read it back through session().
    published = session;
    sdk.context.set(SIGNED_IN, session.status === 'authenticated');
    listeners.notify();
  };
  /** The first answer counts also when it is what was assumed before. */
  const publishFirst = (session: FernholdSession) => {
    // Once something is published, this only hands the session through; later changes arrive by
    // onChanged.
    if (!published) publish(session);
    return session;
  };

  const runSignIn = async (): Promise<SignInResult> => {
    try {
      const session = await service.login();
      // Checked first, so that a login which still comes to an end after the cancelling is
      // reported neither as a success nor as a failure.
      if (isCancelled) return CANCELLED;
      if (session.status === 'error') return { ok: false, reason: session.reason };
      if (session.status === 'anonymous') return { ok: false, reason: 'Fernhold sign-in did not complete.' };
      publishFirst(session);
      trackEvent(sdk, FERNHOLD_TELEMETRY_EVENTS.loggedIn);
      // The person is signed in by now: a window that does not come to the front is only logged.
      await sdk.domainObjects
        .get(kernelWindowsObject)
        ?.methods.focusMain()
        .catch(logFailure(sdk, 'Could not bring the window to the front'));
      return { ok: true };
    } catch (error) {
      // Turns a thrown error into a result, so callers of signIn have one form of failure to
      // handle.
      return { ok: false, reason: messageOf(error) };
    }
  };

  const signIn = () => {
    if (signingIn) {
      // Opens the browser again.
      void service.login();
      return signingIn;
    }
    isCancelled = false;
    account.update((state) => ({ ...state, signingIn: true }));
    // Clears the promise and the flag however the sign-in ends; a promise left behind would make
    // each later call return the old result.
    signingIn = runSignIn().finally(() => {
      signingIn = undefined;
      account.update((state) => ({ ...state, signingIn: false }));
    });
    return signingIn;
  };
  const cancelSignIn = () => {
    // Without a login to cancel the mark stays off.
    if (service.cancelLogin()) isCancelled = true;
  };

  // The key has a value from the start, before the service has answered.
  sdk.context.set(SIGNED_IN, false);
  const account = sdk.domainObjects.provide(accountObject, () => ({
    initialState: initialFernholdAccountState,
    methods: {
      session: async () => publishFirst(await service.getSession()),
      refresh: async () => publishFirst(await service.refresh()),
      signIn,
      cancelSignIn,
      async signOut() {
        const session = await service.logout();
        // A failed sign-out publishes nothing and counts no event, so the last session stays
        // published.
        if (session.status === 'error') return { ok: false, reason: session.reason };
        publishFirst(session);
        trackEvent(sdk, FERNHOLD_TELEMETRY_EVENTS.loggedOut);
        return { ok: true };
      },
      apiKey(_input, { pluginId, process }) {
        // The process is the caller's, as given with the call, and hides the global of that name.
        // Both conditions must hold: a listed plugin is still refused outside the main process.
        if (process === 'main' && apiKeyReaders.includes(pluginId)) return credentials.getApiKey();
        throw new KernelError(
          'PERMISSION_DENIED',
          'Only vorn.fernhold, in the main process, can read the Fernhold API key.',
        );
      },
      siteDomain: () => credentials.getSiteDomain(),
    },
  }));
  const stopFollowing = service.onChanged((session) => {
    // The state is renewed before the event and the listeners, so whoever reacts to either finds
    // the new session in it.
    account.update((state) => ({ ...state, session }));
    account.emit('changed', {});
    publish(session);
  });
  sdk.onDispose(() => {
    // Following ends first, so that the cancelling below no longer reaches the account object or
    // the listeners.
    void stopFollowing();
    listeners.clear();
    cancelSignIn();
    service.dispose();
  });

  return {
    session: () => published,
    resolveSession: async () => publishFirst(await service.getSession()),
    subscribe: (listener) => listeners.add(listener),
    signIn,
    cancelSignIn,
  };
}
