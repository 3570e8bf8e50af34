/*
 * Publishes the conda object and decides for each call whether it may go through. The status comes
 * from a flag in the context and from whether there is a bridge; it is read when the object is
 * provided and again on each context change, and is kept in the provider's state. A call passes
 * `whenReady`, which checks that state and waits for the bridge to be started, and only then
 * reaches the service. The queue is shared: the service gets it, its progress goes out as events
 * of the provider, and `cancelJobs` acts on it.
 */
import {
  flagContextKey,
  hostServicesOf,
  KernelError,
  kernelDialogsObject,
  kernelServicesObject,
  messageOf,
  type MethodImplementations,
  type PluginSdk,
} from '@vorn/kernel';
import { CONDA_BRIDGE_SERVICE_KEY, condaObject, type CondaStatus, ENVIRONMENTS_FLAG } from '../contracts';
import type { CondaOperations } from './bridge/condaOperations';
import { createCondaService } from './createCondaService';
import { UnfinishedEnvironments } from './creation/UnfinishedEnvironments';
import { JobQueue } from './jobs/JobQueue';

interface CondaOptions {
  conda: CondaOperations;
  hasBridge: () => boolean;
}

const UNREADY_SENTENCES: Record<Exclude<CondaStatus, 'ready'>, string> = {
  disabled: 'Conda Environments is not enabled for this account.',
  unavailable: 'Conda Environments is unavailable: the conda bridge payload was not found.',
};

/** The one way to the person's environments, for all windows and for the agent. */
export function provideConda(sdk: PluginSdk, { conda, hasBridge }: CondaOptions): { cancelJobs: () => void } {
  const { context, domainObjects, logger } = sdk;
  const readStatus = (): CondaStatus => {
    // The flag is asked first: when it is off and there is no bridge either, the answer is
    // `disabled`.
    if (!context.get(flagContextKey(ENVIRONMENTS_FLAG))) return 'disabled';
    return hasBridge() ? 'ready' : 'unavailable';
  };
  /** Has the bridge running before the first call. When it fails, the call itself tries once more. */
  const startBridge = async () =>
    domainObjects
      .get(kernelServicesObject)
      ?.methods.ensureStarted({ key: CONDA_BRIDGE_SERVICE_KEY })
      .catch(() => {});

  // `provider` is assigned further down, so the queue must not report progress before `provide`
  // has returned.
  const queue = new JobQueue({ emit: (progress) => provider.emit('job-progress', progress), logger });
  const unfinished = new UnfinishedEnvironments(sdk, conda);
  // Not awaited, so providing the object does not wait for it, and a failure ends in a log line.
  unfinished
    .tellLeftOver()
    .catch((error: unknown) => logger.warn(`What was left unfinished is told later: ${messageOf(error)}`));
  const service = createCondaService({
    conda,
    queue,
    unfinished,
    storageFolder: () => hostServicesOf(sdk).storage.dir,
    async pickFile() {
      const filters = [{ name: 'Environment files', extensions: ['yml', 'yaml'] }];
      const chosen = await domainObjects.get(kernelDialogsObject)?.methods.open({ filters });
      return chosen?.paths[0] ?? null;
    },
  });
  const provider = domainObjects.provide(condaObject, ({ onDispose }) => {
    onDispose(() => queue.dispose());
    onDispose(() => service.dispose());
    return { initialState: { status: readStatus() }, methods: whenReady(service.methods) };
  });
  sdk.onDispose(
    context.subscribe(() => {
      const status = readStatus();
      // The context also changes for other reasons; without this comparison each such change would
      // set the same state again.
      if (status !== provider.state.status) provider.setState({ status });
    }),
  );
  return { cancelJobs: () => queue.cancelAll() };

  function whenReady(methods: MethodImplementations<typeof condaObject>): MethodImplementations<typeof condaObject> {
    // `Object.entries` sees own enumerable properties only, so the service has to hand over its
    // methods as plain properties, not on a prototype.
    const guarded = Object.entries(methods).map(([name, method]) => [
      name,
      async (...call: unknown[]) => {
        // Read anew in each call, so a changed status counts from the next call on; a call already
        // past this check runs on.
        const { status } = provider.state;
        if (status !== 'ready') throw new KernelError('UNAVAILABLE', UNREADY_SENTENCES[status]);
        await startBridge();
        return (method as (...given: unknown[]) => unknown)(...call);
      },
    ]);
    return Object.fromEntries(guarded);
  }
}
