import { builtInKernelDefinitions, kernelContextKeys } from '../builtin/definitions';
import { kernelPluginsObject } from '../builtin/plugins';
import { CommandRegistry } from '../commands/CommandRegistry';
import { createKernelCore } from '../core/createKernelCore';
import type { KernelCoreOptions } from '../core/types';
import type { Platform } from '../keys/platform';
import type { WindowIdentity } from '../transport/bridgeTransport';
import type { WindowTransport } from '../transport/types';
import { RendererKeyboard } from './RendererKeyboard';
import type { RendererKernel } from './RendererKernel';

export interface RendererKernelOptions extends Pick<KernelCoreOptions, 'registrations' | 'discovery' | 'logger'> {
  windowId: string;
  /** What the window shows; a main window when absent. */
  window?: Partial<Omit<WindowIdentity, 'id'>>;
  platform: Platform;
  /** The link to the main process. */
  transport?: WindowTransport;
  pathForFile?: (file: File) => string | null | undefined;
}

/** The kernel of a window. Its `activate` is still to be called. */
export function createRendererKernel(options: RendererKernelOptions): RendererKernel {
  const { windowId, platform, transport, registrations, discovery, logger, pathForFile } = options;
  const { role = 'main', view, params = {} } = options.window ?? {};
  const core = createKernelCore({
    process: 'renderer',
    windowId,
    registrations,
    discovery,
    transport,
    logger,
    kernelDefinitions: builtInKernelDefinitions,
    kernelContextKeys,
    skipActivation: () => core.contextKeys.get('kernel/safeMode'),
    isDisabled: (pluginId) =>
      core.kernelSdk.domainObjects.get(kernelPluginsObject)?.lookup(pluginId)?.state === 'disabled',
  });
  const { kernelSdk, extensions } = core;
  kernelSdk.context.set('secondaryWindow', role === 'secondary');
  const commands = new CommandRegistry({ process: 'renderer', extensions, transport, logger: kernelSdk.logger });
  return {
    ...core,
    window: { id: windowId, role, ...(view && { view }), params },
    commands,
    keyboard: new RendererKeyboard(core, commands, platform),
    pathForFile: (file) => pathForFile?.(file) ?? null,
  };
}
