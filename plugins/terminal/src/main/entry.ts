/*
 * Sets the terminal plugin going and ends it again. Registering starts the import of older
 * histories and hands its promise on without awaiting it, so later steps wait for the copy while
 * registration doesn't. The session manager built here sits in a variable outside `register`,
 * because both the dispose hook and `stop` reach it there. Last of all, the page's folder is
 * announced to the embedded hosts.
 */
import { dirname, join } from 'node:path';
import { definePlugin, hostServicesOf, messageOf, type PluginEntry, type PluginSdk } from '@vorn/kernel';
import { TERMINAL_EMBEDDED_HOST } from '../contracts';
import { runHistoryImportOnce } from './legacy/importOriginHistory';
import { provideTerminals } from './provideTerminals';
import { TerminalSessionManager } from './sessions/TerminalSessionManager';

/** The folder of an earlier version's histories, beside the plugin's own. */
const ORIGIN_FOLDER = 'terminal';

export function createTerminalMainPlugin(): PluginEntry {
  let manager: TerminalSessionManager | undefined;
  return definePlugin({
    register(sdk) {
      const { storage } = hostServicesOf(sdk);
      // With a storage folder of `/data/plugin`, this looks in `/data/terminal`.
      const imported = runHistoryImportOnce(sdk, join(dirname(storage.dir), ORIGIN_FOLDER));
      manager = provideTerminals(
        sdk,
        (options) => new TerminalSessionManager({ storageFolder: storage.dir, ...options }),
        imported,
      );
      sdk.onDispose(() => manager?.dispose());
      servePage(sdk);
    },
    stop: () => manager?.dispose(),
  });
}

/** The page in which a terminal is drawn. */
function servePage(sdk: PluginSdk): void {
  const { assets, embeddedHosts } = hostServicesOf(sdk);
  let root: string | undefined;
  try {
    root = assets.resolve('resources/terminal');
  } catch (error) {
    // A missing page is logged and not thrown: the host is still registered, with `root`
    // undefined, and the agent's tools stay available.
    sdk.logger.error(`The terminal page is missing: ${messageOf(error)}`);
  }
  const host = { host: TERMINAL_EMBEDDED_HOST, root, permissions: ['clipboard-sanitized-write'] };
  const remove = embeddedHosts?.register(host);
  if (remove) sdk.onDispose(remove);
}
