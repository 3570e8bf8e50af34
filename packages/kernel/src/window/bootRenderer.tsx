import type { ReactNode } from 'react';
import { buildRegistrations, type BundledPlugin } from '../manifest/registrations';
import type { PluginEntry } from '../sdk/types';
import { createBridgeTransport, type KernelBridge } from '../transport/bridgeTransport';
import { bootLogger } from './bootLogger';
import { createRendererKernel } from './createRendererKernel';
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
}

export interface BootedWindow {
  kernel: RendererKernel;
  App: () => ReactNode;
}

/** Starts a window's kernel: over the bridge to the main process, or without one with the main kernel in the page. */
export async function bootRenderer(options: BootOptions): Promise<BootedWindow> {
  const registrations = buildRegistrations(options.webEntries, options.bundled, 'web');
  const bridge = globalThis.kernelBridge;
  const kernel = bridge
    ? await bootOverBridge(bridge, registrations)
    : await import('./browser-only/bootInBrowser').then(({ bootInBrowser }) => bootInBrowser(options, registrations));
  followTexts(kernel);
  return { kernel, App: () => <AppRoot kernel={kernel} /> };
}

async function bootOverBridge(
  bridge: KernelBridge,
  registrations: ReturnType<typeof buildRegistrations<PluginEntry>>,
): Promise<RendererKernel> {
  const kernel = createRendererKernel({
    windowId: bridge.window.id,
    window: bridge.window,
    platform: bridge.platform,
    transport: createBridgeTransport(bridge),
    pathForFile: (file) => bridge.getPathForFile(file),
    registrations,
    logger: bootLogger,
  });
  await kernel.activate();
  syncKeyboardToMain(kernel, bridge);
  return kernel;
}
