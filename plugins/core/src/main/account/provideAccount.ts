/*
 * Publishes the user's account as a domain object and keeps it in step with the agent server. A
 * session holds the state, and each change of it goes to the account object, to the 'signedIn'
 * context key and to the listeners. Tracking the server object supplies the client that the
 * session works with and takes it away again. The chats' events add one more signal: a turn that
 * the gateway refused. The identity provider reads the session's state and shares its listeners
 * with the returned subscribe.
 */
import {
  type AccountSource,
  type DomainObjectProvider,
  kernelOsObject,
  kernelWindowsObject,
  Listeners,
  logFailure,
  messageOf,
  type PluginSdk,
  trackEvent,
} from '@vorn/kernel';
import {
  accountObject,
  type AccountState,
  chatsObject,
  initialAccountState,
  serverObject,
  corePlugin,
} from '../../contracts';
import { createVornAccountClient, type AccountClient } from './AccountClient';
import { VornAccountSession } from './VornAccountSession';

/** Accounts of this domain belong to the makers of the program. */
const COMPANY_DOMAIN = 'vorn.example';

/** The signed-in account as the feature flags and the telemetry see it. */
export function accountIdentity({ signedIn, profile }: AccountState): ReturnType<AccountSource['current']> {
  if (signedIn !== true || !profile) return null;
  const { email, organizations } = profile.profile;
  const organization = organizations?.find(({ id }) => id === profile.currentOrgId);
  return {
    id: email,
    email,
    ...(organization && { organization: { id: organization.id, name: organization.name } }),
    attributes: { isEmployee: email.split('@')[1]?.toLowerCase() === COMPANY_DOMAIN },
  };
}

const originOf = (url: string | undefined) => (url && URL.canParse(url) ? new URL(url).origin : undefined);

export interface ProvidedAccount {
  subscribe(listener: (state: AccountState) => void): void;
  /** From then on the account stays as it is: that the agent server ends is no news of it. */
  stop(): void;
}

/** The user's account, which the agent server keeps signed in. */
export function provideAccount(sdk: PluginSdk): ProvidedAccount {
  const { domainObjects, extensions, context } = sdk;
  const listeners = new Listeners<[state: AccountState]>();
  let client: AccountClient | undefined;
  let gatewayOrigin: string | undefined;

  // The callbacks use `account`, which is declared further down, so none of them may run while the
  // session is being constructed. The client is passed as a function because it is replaced
  // whenever the server connects anew.
  const session = new VornAccountSession({
    client: () => client,
    onChange(state) {
      account.setState(state);
      context.set('signedIn', state.signedIn === true);
      listeners.notify(state);
    },
    onSignedIn() {
      account.emit('signed-in', {});
      trackEvent(sdk, 'logged-in');
    },
    onSignedOut() {
      account.emit('signed-out', {});
      trackEvent(sdk, 'logged-out');
    },
    focusApp: () =>
      void domainObjects
        .get(kernelWindowsObject)
        ?.methods.focusMain()
        .catch(logFailure(sdk, 'Could not bring the window to the front')),
    openInBrowser: (url) =>
      void domainObjects
        .get(kernelOsObject)
        ?.methods.openExternal({ url })
        .catch((error: unknown) =>
          sdk.logger.warn('Could not open the page for signing in', { error: messageOf(error) }),
        ),
  });

  const account: DomainObjectProvider<typeof accountObject> = domainObjects.provide(accountObject, () => ({
    initialState: initialAccountState,
    methods: {
      signIn: () => session.signIn(),
      cancelSignIn: () => session.cancelSignIn(),
      signOut: () => session.signOut(),
      refresh: () => session.refresh(),
      setOrganization: ({ organizationId }) => session.setOrganization(organizationId),
    },
  }));

  let connecting = 0;
  domainObjects.track(serverObject, {
    added(server) {
      const follow = async ({ status }: ReturnType<typeof server.getState>) => {
        // Each status takes a number, and after the wait a result counts only if no later number
        // was given. If 'ready' takes 1 and 'error' takes 2 while connect() is running, the late
        // answer of 1 is dropped and 'unavailable' stands.
        const attempt = ++connecting;
        if (status !== 'ready') {
          session.setConnection(status === 'error' ? 'unavailable' : 'pending');
          return;
        }
        try {
          const connection = await server.methods.connect();
          if (attempt !== connecting) return;
          client = createVornAccountClient(connection);
          gatewayOrigin = originOf(connection.gatewayOrigin);
          // Comes after the client is set, so that the session finds it when it hears of the
          // connection.
          session.setConnection('connected');
        } catch (error) {
          if (attempt !== connecting) return;
          sdk.logger.warn('The account is not available', { error: messageOf(error) });
          session.setConnection('unavailable');
        }
      };
      server.subscribe((state) => void follow(state));
      void follow(server.getState());
    },
    removed() {
      // Outdates a connect() still under way, which would otherwise put a client back after the
      // server is gone.
      connecting++;
      client = undefined;
      gatewayOrigin = undefined;
      session.dispose();
    },
  });
  sdk.onDispose(() => session.dispose());

  // A turn that the gateway refuses tells that the stored sign-in has ended.
  domainObjects.track(chatsObject, {
    added(chats) {
      chats.on('turn-ended', ({ error }) => {
        // Other model providers can answer 401 as well, so the address must belong to the gateway.
        // The check for undefined matters: an error without an address also has the origin
        // undefined, and the two would be equal.
        const isRefused = error?.status === 401 && error.code === 'INVALID_TOKEN';
        if (isRefused && gatewayOrigin !== undefined && originOf(error.url) === gatewayOrigin) session.signInRefused();
      });
    },
  });

  extensions.implement(corePlugin.identityProvider['vorn-account'], {
    current: () => accountIdentity(session.state),
    subscribe(listener) {
      return listeners.add(listener);
    },
  });
  return { subscribe: (listener) => void listeners.add(listener), stop: () => session.dispose() };
}
