import type { ReactNode } from 'react';
import { builtInKernelDefinitions, kernelContextKeys } from '../builtin/definitions';
import { discoverPlugins } from '../manifest/discovery';
import { buildRegistrations, type BundledPlugin } from '../manifest/registrations';
import type { PluginEntry } from '../sdk/types';
import { createBridgeTransport, type KernelBridge } from '../transport/bridgeTransport';
import { bootLogger } from './bootLogger';
import { createRendererKernel, type RendererKernelOptions } from './createRendererKernel';
import { followTexts, syncKeyboardToMain } from './keyboardInput';
import type { RendererKernel } from './RendererKernel';
import { AppRoot } from './RootView';

declare global {
  /** Absent when the page runs in an ordinary browser. */
  var kernelBridge: KernelBridge | undefined;
}

export interface BootOptions {
  /** The plugins of the program. */
  bundled: readonly BundledPlugin[];
  /** Their window parts, by plugin id. */
  webEntries: Readonly<Record<string, PluginEntry>>;
  /** Settles once the page has its bridge, where it gets one. */
  connected?: Promise<void>;
}

export interface BootedWindow {
  kernel: RendererKernel;
  App: () => ReactNode;
}

/** Starts a window's kernel: over the bridge to the main process, or without one with the main kernel in the page. */
export async function bootRenderer(options: BootOptions): Promise<BootedWindow> {
  const registrations = buildRegistrations(options.webEntries, options.bundled, 'web');
  // The page would only wait for the main process meanwhile.
  const discovery = discoverPlugins(registrations, { kernelDefinitions: builtInKernelDefinitions, kernelContextKeys });
  await options.connected;
  const bridge = globalThis.kernelBridge;
  const kernel = bridge
    ? await bootOverBridge(bridge, { registrations, discovery })
    : await import('./browser-only/bootInBrowser').then(({ bootInBrowser }) => bootInBrowser(options, registrations));
  followTexts(kernel);
  return { kernel, App: () => <AppRoot kernel={kernel} /> };
}

async function bootOverBridge(
  bridge: KernelBridge,
  plugins: Pick<RendererKernelOptions, 'registrations' | 'discovery'>,
): Promise<RendererKernel> {
  const kernel = createRendererKernel({
    windowId: bridge.window.id,
    window: bridge.window,
    platform: bridge.platform,
    transport: createBridgeTransport(bridge),
    pathForFile: (file) => bridge.getPathForFile(file),
    ...plugins,
    logger: bootLogger,
  });
  await kernel.activate();
  syncKeyboardToMain(kernel, bridge);
  return kernel;
}
