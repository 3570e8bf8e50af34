/*
 * Joins a main kernel and a window kernel through the two ends of one in-memory transport, which
 * stands where the bridge would be. The main kernel is awaited first, then the window's is created
 * and activated, and only then does the page's keyboard get connected.
 */
import { detectPlatform } from '../../keys/platform';
import { buildRegistrations, type PluginRegistration } from '../../manifest/registrations';
import type { PluginEntry } from '../../sdk/types';
import { createInMemoryTransport } from '../../transport/inMemoryTransport';
import { bootLogger } from '../bootLogger';
import type { BootOptions } from '../bootRenderer';
import { createRendererKernel } from '../createRendererKernel';
import { listenPageKeyboard } from '../keyboardInput';
import type { RendererKernel } from '../RendererKernel';
import { startBrowserKernel } from './startBrowserKernel';

const WINDOW_ID = 'main';

/** Starts both kernels in this page, for development in an ordinary browser. */
export async function bootInBrowser(
  { bundled, webEntries }: BootOptions,
  registrations: readonly PluginRegistration<PluginEntry>[],
): Promise<RendererKernel> {
  const transport = createInMemoryTransport();
  const main = await startBrowserKernel({
    registrations: buildRegistrations({}, bundled),
    webPlugins: Object.keys(webEntries),
    transport: transport.main,
    logger: bootLogger,
  });
  const kernel = createRendererKernel({
    windowId: WINDOW_ID,
    platform: detectPlatform(),
    transport: transport.connectRenderer(WINDOW_ID),
    registrations,
    logger: bootLogger,
  });
  await kernel.activate();
  // Not awaited, so the caller gets its kernel without waiting for this. A failed activation
  // throws above and does not reach it.
  void main.windowShown();
  listenPageKeyboard(kernel);
  return kernel;
}
