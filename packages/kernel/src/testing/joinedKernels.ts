/*
 * Sets up a main kernel and any number of window kernels that talk over one in-memory transport,
 * so tests can cross the process boundary without processes. The same plugins are registered on
 * both sides, with their `main` or `web` code. The caller activates main, whereas a window comes
 * back activated and flushed. All write to one recorder of log lines, unless the options give main
 * another logger.
 */
import { builtInKernelDefinitions, kernelContextKeys } from '../builtin/definitions';
import { createKernelCore } from '../core/createKernelCore';
import type { KernelCore, KernelCoreOptions } from '../core/types';
import type { Logger } from '../logger';
import type { PluginDefinitions, PluginRegistration } from '../manifest/registrations';
import type { PluginManifestInput } from '../manifest/schema';
import type { PluginEntry } from '../sdk/types';
import { createInMemoryTransport } from '../transport/inMemoryTransport';
import type { WindowTransport } from '../transport/types';

export interface TestPlugin {
  manifest: Partial<PluginManifestInput> & { id: string };
  definitions?: PluginDefinitions;
  main?: PluginEntry['register'];
  web?: PluginEntry['register'];
}

/** A logger that keeps its lines as `<level>: <message>`. */
function createLogRecorder(): Logger & { lines: string[] } {
  const lines: string[] = [];
  // Keeps the message only; further arguments, such as an error object, are dropped.
  const record = (level: string) => (message: string) => void lines.push(`${level}: ${message}`);
  return { lines, debug: record('debug'), info: record('info'), warn: record('warn'), error: record('error') };
}

export function register(plugins: readonly TestPlugin[], part: 'main' | 'web'): PluginRegistration<PluginEntry>[] {
  // The test's manifest is spread last, so its fields win over the defaults. A plugin without code
  // for this part gets an undefined `entry`.
  return plugins.map(({ manifest, definitions, ...parts }) => ({
    manifest: { manifestVersion: 1, displayName: manifest.id, version: '1.0.0', ...manifest },
    definitions,
    source: 'bundled',
    entry: parts[part] && { register: parts[part] },
  }));
}

/** The kernel of a main process and those of its windows, joined in memory. */
export function createJoinedKernels(plugins: readonly TestPlugin[], options: Partial<KernelCoreOptions> = {}) {
  const transport = createInMemoryTransport();
  const shared = { kernelDefinitions: builtInKernelDefinitions, kernelContextKeys };
  const logger = createLogRecorder();
  const main = createKernelCore({
    ...shared,
    process: 'main',
    registrations: register(plugins, 'main'),
    transport: transport.main,
    logger,
    ...options,
  });
  // `wrap` lets a test put something of its own between this window and main, for instance to hold
  // messages back.
  const openWindow = async (windowId = 'main', wrap = (end: WindowTransport) => end): Promise<KernelCore> => {
    const kernel = createKernelCore({
      ...shared,
      process: 'renderer',
      windowId,
      registrations: register(plugins, 'web'),
      transport: wrap(transport.connectRenderer(windowId)),
      logger,
    });
    await kernel.activate();
    await kernel.flush();
    return kernel;
  };
  return { main, openWindow, transport, logger };
}
