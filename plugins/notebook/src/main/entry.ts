/*
 * Puts the notebook plugin together in the main process. Registering makes the runtime, provides
 * the notebook objects on top of it, registers the host for the embedded pages and hands the agent
 * the variables it needs to reach the same socket. Page files or a node binding that are not on
 * disk do not stop the registration: the host goes without a root, and the agent gets no
 * variables.
 */
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { definePlugin, hostServicesOf, type PluginEntry, type PluginSdk } from '@vorn/kernel';
import { NOTEBOOK_EMBEDDED_HOST, NOTEBOOK_ENV_VARS, notebookPlugin, OUTPUT_DOCUMENT_PATH } from '../contracts';
import { provideNotebooks } from './provideNotebooks';
import { createRuntime } from './runtime/createRuntime';

/** The folder of an earlier version's settings, beside the plugin's own. */
const ORIGIN_FOLDER = 'notebook';

export function createNotebookMainPlugin(): PluginEntry {
  // Set by `register` and shared with `stop`, which does nothing if registering did not get that
  // far.
  let end: (() => Promise<void>) | undefined;
  return definePlugin({
    register(sdk) {
      const { storage } = hostServicesOf(sdk);
      const runtime = createRuntime(sdk);
      end = provideNotebooks(sdk, { ...runtime, originFolder: join(dirname(storage.dir), ORIGIN_FOLDER) });
      sdk.onDispose(end);
      servePage(sdk);
      tellAgent(sdk, runtime.socketPath);
    },
    stop: () => end?.(),
  });
}

/** The pages in which a notebook and its results are drawn. */
function servePage(sdk: PluginSdk): void {
  const { assets, embeddedHosts } = hostServicesOf(sdk);
  const root = assets.resolve('resources/notebook');
  // Spreading `false` adds nothing, so without an `index.html` the host is registered with no
  // `root` key at all.
  const remove = embeddedHosts?.register({
    host: NOTEBOOK_EMBEDDED_HOST,
    ...(existsSync(join(root, 'index.html')) && { root }),
    securityProfiles: { [OUTPUT_DOCUMENT_PATH]: 'active-untrusted-content' },
    permissions: ['clipboard-sanitized-write'],
  });
  if (remove) sdk.onDispose(remove);
}

/** The agent's own notebook tools reach the same runtime. */
function tellAgent(sdk: PluginSdk, socketPath: string): void {
  const binding = hostServicesOf(sdk).assets.resolve('resources/runtimed-node/index.mjs');
  // Looked up once, at registration: a binding that appears later is not noticed until the plugin
  // is registered again.
  const isThere = existsSync(binding);
  if (!isThere) {
    sdk.logger.warn(
      "The agent's notebook plugin is skipped, because the runtime daemon's node binding entry is unavailable.",
    );
  }
  const variables = { [NOTEBOOK_ENV_VARS.runtimedNodePath]: binding, [NOTEBOOK_ENV_VARS.socketPath]: socketPath };
  sdk.extensions.implement(notebookPlugin.serverEnvs.runtimed, { read: () => (isThere ? variables : {}) });
}
