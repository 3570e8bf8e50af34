import { kernelDataCollectionObject, messageOf, type PluginSdk, type ServiceContext } from '@vorn/kernel';
import type { VornServerManager } from '../server-process/VornServerManager';
import type { StartGate } from './StartGate';
import { corePlugin } from '../../../contracts';

/** Has the kernel start the agent server, and start it again when it fails. Answers what tells of a failure. */
export function superviseServer(
  { extensions }: Pick<PluginSdk, 'extensions'>,
  gate: StartGate,
  server: VornServerManager,
  onStop: () => void,
): (message: string) => void {
  /** Only of a server that has been up the kernel hears here; a failed start it sees itself. */
  let service: ServiceContext | undefined;
  extensions.implement(corePlugin.services.server, {
    async start(context) {
      service = undefined;
      context.progress('Starting Vorn…');
      await gate.opened;
      if (gate.isStopping || context.signal.aborted) return;
      await server.ensureRunning();
      if (gate.isStopping || context.signal.aborted) await server.stop();
      else service = context;
    },
    async stop() {
      service = undefined;
      onStop();
      await server.stop();
    },
  });
  return (message) => service?.fail(new Error(message));
}

/** Passes on to the agent whether data may be collected. Answers what does so at once. */
export function followDataCollection(
  sdk: Pick<PluginSdk, 'domainObjects' | 'logger' | 'onDispose'>,
  server: VornServerManager,
): () => Promise<void> {
  const apply = (isAllowed: boolean) =>
    server.setTelemetryEnabled(isAllowed).catch((error: unknown) => {
      sdk.logger.warn(`Could not update Vorn's telemetry setting: ${messageOf(error)}`);
    });
  let wasAllowed: boolean | undefined;
  sdk.domainObjects.track(kernelDataCollectionObject, {
    added(handle) {
      const follow = ({ allowed }: ReturnType<typeof handle.getState>) => {
        if (allowed !== wasAllowed) void apply(allowed);
        wasAllowed = allowed;
      };
      follow(handle.getState());
      sdk.onDispose(handle.subscribe(follow));
    },
  });
  return () => apply(sdk.domainObjects.get(kernelDataCollectionObject)?.getState().allowed === true);
}
