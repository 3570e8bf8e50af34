/*
 * Builds the services that one plugin receives from what the application offers. Storage, files,
 * network, environment and assets are there in any case; protocols, embedded hosts and the browser
 * appear only if the manifest asks for them. File calls are bound to the plugin's id, and
 * registrations are compared with the manifest before they go on to the host.
 */
import { join } from 'node:path';
import {
  type BrowserHost,
  type Disposer,
  type EmbeddedHost,
  type HostServices,
  KernelError,
  type PluginManifest,
  type ProtocolHandler,
} from '@vorn/kernel';
import { featureKvStore, isClosedFolder } from '../platform/stores/featureKvStore';
import type { ScopedFsService } from '../platform/stores/ScopedFsService';
import type { StoreWarning } from '../platform/stores/storeFiles';
import { resolvePluginAsset } from './resolvePluginAsset';

/** What the application has to offer; each plugin gets the share that its manifest declares. */
export interface HostServicesHost {
  /** Holds a storage folder for each plugin. */
  pluginsFolder: string;
  warn: StoreWarning;
  /** Says that a folder belongs to somebody else. */
  warnOfFolder: (folder: string) => void;
  files: ScopedFsService;
  fetch: typeof fetch;
  environmentReady: () => Promise<void>;
  registerScheme: (scheme: string, handler: ProtocolHandler) => Disposer;
  registerEmbeddedHost: (host: EmbeddedHost) => Disposer;
  /**
   * When this is left out, even a plugin with the `browser-host` permission finds no `browser`
   * among its services.
   */
  browser?: BrowserHost;
  resourcesFolder: string;
}

export function createHostServices(host: HostServicesHost, pluginId: string, manifest?: PluginManifest): HostServices {
  const dir = join(host.pluginsFolder, pluginId);
  // Without a manifest or permissions all three lists are empty, and the optional services are
  // left out altogether.
  const { protocols = [], embeddedHosts = [], host: permissions = [] } = manifest?.permissions ?? {};
  const { files } = host;
  const refuse = (what: string) => new KernelError('PERMISSION_DENIED', `"${pluginId}" did not declare the ${what}.`);

  return {
    storage: {
      // Some plugins have only files of their own there.
      get dir() {
        // Runs at each read of `dir`, not when the services are built. The path is returned
        // whatever the check answers.
        isClosedFolder(dir, host.warnOfFolder);
        return dir;
      },
      kv: featureKvStore(dir, { file: host.warn, folder: host.warnOfFolder }),
    },
    fs: {
      readFile: (path) => files.readFile(pluginId, path),
      writeFile: (path, text) => files.writeFile(pluginId, path, text),
      exists: (path) => files.exists(pluginId, path),
      mkdir: (path) => files.mkdir(pluginId, path),
      readdir: (path) => files.readdir(pluginId, path),
      remove: (path) => files.remove(pluginId, path),
    },
    net: { fetch: host.fetch },
    warnOfFile: host.warn,
    environment: { ready: host.environmentReady },
    assets: { resolve: (path) => resolvePluginAsset(host.resourcesFolder, path) },
    ...(protocols.length > 0 && {
      protocol: {
        handle(scheme, handler) {
          // Declaring one scheme opens the service but not other schemes: with `['vorn-git']`, a
          // handler for `https` is refused here.
          if (!protocols.includes(scheme)) throw refuse(`"${scheme}" protocol`);
          return host.registerScheme(scheme, handler);
        },
      },
    }),
    ...(embeddedHosts.length > 0 && {
      embeddedHosts: {
        register(definition) {
          if (!embeddedHosts.includes(definition.host)) throw refuse(`"${definition.host}" embedded host`);
          return host.registerEmbeddedHost(definition);
        },
      },
    }),
    ...(permissions.includes('browser-host') && host.browser && { browser: host.browser }),
  };
}
