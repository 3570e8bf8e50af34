import { DisposableStore, kernelSystemObject, messageOf, type PluginSdk, type Service } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { followCleanupRules } from './cleanupRules';

interface CleanupServiceOptions {
  /** How often a pass runs when nothing asks for one. */
  intervalMs: number;
  /** Looks at everything. To be ended early once the service does not run any more. */
  pass: () => Promise<void>;
  /** Called at each start, to ask for passes when something changes. What is added ends with the service. */
  follow: (subscriptions: DisposableStore) => void;
  /** The warning for a pass that fails. */
  failure: string;
}

export interface CleanupService extends Service {
  readonly isRunning: boolean;
  /** All who ask in one turn of the event loop get one pass, and all who ask while it runs get one more after it. */
  requestPass(): void;
}

/** What automatic cleanups have in common, whatever they clean up: when they look. */
export function createCleanupService(sdk: PluginSdk, options: CleanupServiceOptions): CleanupService {
  let subscriptions: DisposableStore | undefined;
  let isWanted = false;
  let isBusy = false;
  // Until the agent has told of its chats, all of them look idle.
  const areChatsKnown = () => sdk.domainObjects.get(chatsObject)?.getState().ready === true;

  async function runPass(): Promise<void> {
    isWanted = false;
    if (subscriptions && areChatsKnown()) {
      await options.pass().catch((error: unknown) => sdk.logger.warn(options.failure, { error: messageOf(error) }));
    }
    isBusy = false;
    if (isWanted) requestPass();
  }

  function requestPass(): void {
    isWanted = subscriptions !== undefined;
    if (!isWanted || isBusy) return;
    isBusy = true;
    setTimeout(() => void runPass());
  }

  return {
    get isRunning() {
      return subscriptions !== undefined;
    },
    requestPass,
    start() {
      const started = new DisposableStore();
      subscriptions = started;
      started.add(followCleanupRules(sdk, requestPass));
      started.add(
        sdk.domainObjects.track(chatsObject, {
          added(chats) {
            let wasReady = false;
            const onState = ({ ready }: { ready: boolean }) => {
              if (ready && !wasReady) requestPass();
              wasReady = ready;
            };
            onState(chats.getState());
            started.add(chats.subscribe(onState));
          },
        }),
      );
      started.add(
        sdk.domainObjects.track(kernelSystemObject, {
          added: (system) => void started.add(system.on('resume', requestPass)),
        }),
      );
      const timer = setInterval(requestPass, options.intervalMs);
      started.add(() => clearInterval(timer));
      options.follow(started);
      requestPass();
    },
    async stop() {
      const ended = subscriptions;
      subscriptions = undefined;
      await ended?.dispose();
    },
  };
}
