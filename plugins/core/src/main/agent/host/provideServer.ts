/*
 * Offers the agent server as a domain object with a public state and methods, while the process
 * itself stays behind a getter. Connecting waits at the start gate, has the kernel restart a
 * service that is down, and then asks the manager for a running server. The returned function
 * feeds process statuses into the public state, so the two directions meet only in the provider.
 */
import { agentUrlForWindow } from '@vorn/addresses';
import { createCallerGuard, KernelError, kernelServicePoint, kernelServicesObject, type PluginSdk } from '@vorn/kernel';
import {
  SERVER_CONNECT_CALLERS,
  SERVER_SERVICE_KEY,
  type ServerConnection,
  serverObject,
  type ServerStatus,
} from '../../../contracts';
import type { ServerProcessStatus, VornServerManager } from '../server-process/VornServerManager';
import { createGlobalAgentClient } from '../../models/globalAgentClient';
import { findUserConfigFile, userConfigDirectory } from './agentDirectories';
import { disposeInstance } from './disposeInstance';
import type { StartGate } from './StartGate';

const requireClient = createCallerGuard(
  SERVER_CONNECT_CALLERS,
  "Only the app's own Vorn clients can connect to the Vorn server.",
);

const hasShutDown = () => new KernelError('UNAVAILABLE', 'The Vorn server has shut down.');

/** What windows and plugins learn: not the address. */
function toServerState(status: ServerProcessStatus): ServerStatus {
  // Each case builds a new object, so further fields of the process status stay behind. An empty
  // or absent detail leaves out its key altogether.
  if (status.status === 'ready') return { status: 'ready', version: status.version };
  if (status.status !== 'error') return { status: status.status };
  const { message, detail } = status;
  return { status: 'error', message, ...(detail && { detail }) };
}

/** The agent server as windows and plugins see it. Answers what tells them of its status. */
export function provideServer(
  { domainObjects, extensions }: Pick<PluginSdk, 'domainObjects' | 'extensions'>,
  gate: StartGate,
  server: () => VornServerManager,
): (status: ServerProcessStatus) => void {
  const serviceStatus = () => domainObjects.get(kernelServicesObject)?.lookup(SERVER_SERVICE_KEY)?.status;
  const restartService = async () => {
    await domainObjects.get(kernelServicesObject)?.methods.restart({ key: SERVER_SERVICE_KEY });
  };

  async function connect(): Promise<ServerConnection> {
    await gate.opened;
    // The gate opens even when stopping cut the start steps short, so having passed it does not
    // mean that the server may start.
    if (gate.isStopping) throw hasShutDown();
    const isOffered = extensions.list(kernelServicePoint).some(({ key }) => key === SERVER_SERVICE_KEY);
    if (!isOffered) throw new KernelError('UNAVAILABLE', "The Vorn server isn't available yet.");
    // Read here and again after the restart, because a restart can still leave the service
    // stopped.
    const status = serviceStatus();
    // One that hangs takes a while to end, and must not be replaced meanwhile.
    if (status === 'failed' || status === 'stopped' || status === 'stopping') await restartService();
    // Nobody can start a service any more when the program ends.
    if (serviceStatus() === 'stopped') throw hasShutDown();
    return server().ensureRunning();
  }

  const provider = domainObjects.provide(serverObject, () => ({
    initialState: { status: 'stopped' },
    methods: {
      async connect(_input, caller) {
        // Comes first, so a caller that is turned away neither waits at the gate nor restarts a
        // service.
        requireClient(caller);
        const connection = await connect();
        const { windowId } = caller;
        // Compared with undefined, so a window with id 0 would still get its own address.
        if (windowId === undefined) return connection;
        return { ...connection, baseUrl: agentUrlForWindow(connection.baseUrl, windowId) };
      },
      async restart() {
        await gate.opened;
        if (gate.isStopping) return;
        // A process that is up or coming up is restarted directly; otherwise the kernel has to
        // start its service again.
        if (server().isRunning || server().isStarting) await server().restart();
        else await restartService();
      },
      async disposeInstance({ directory }) {
        // With no server running there is no instance to dispose of, and none is started for it.
        if (server().isRunning) await disposeInstance(await server().ensureRunning(), directory);
      },
      async noteEdit({ path }) {
        if (!server().isRunning) return;
        await createGlobalAgentClient(await server().ensureRunning()).vorncode.snapshot.noteEdit({ path });
      },
      userConfigFile: () => findUserConfigFile(userConfigDirectory()),
    },
  }));
  return (status) => provider.setState(toServerState(status));
}
