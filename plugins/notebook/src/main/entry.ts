import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { definePlugin, hostServicesOf, type PluginEntry, type PluginSdk } from '@vorn/kernel';
import { NOTEBOOK_EMBEDDED_HOST, OUTPUT_DOCUMENT_PATH } from '../contracts';
import { provideNotebooks } from './provideNotebooks';
import { createRuntime } from './runtime/createRuntime';

/** The folder of an earlier version's settings, beside the plugin's own. */
const ORIGIN_FOLDER = 'notebook';

export function createNotebookMainPlugin(): PluginEntry {
  let end: (() => Promise<void>) | undefined;
  return definePlugin({
    register(sdk) {
      const { storage } = hostServicesOf(sdk);
      const runtime = createRuntime();
      end = provideNotebooks(sdk, { ...runtime, originFolder: join(dirname(storage.dir), ORIGIN_FOLDER) });
      sdk.onDispose(end);
      servePage(sdk);
    },
    stop: () => end?.(),
  });
}

/** The pages in which a notebook and its results are drawn. */
function servePage(sdk: PluginSdk): void {
  const { assets, embeddedHosts } = hostServicesOf(sdk);
  const root = assets.resolve('resources/notebook');
  const remove = embeddedHosts?.register({
    host: NOTEBOOK_EMBEDDED_HOST,
    ...(existsSync(join(root, 'index.html')) && { root }),
    securityProfiles: { [OUTPUT_DOCUMENT_PATH]: 'active-untrusted-content' },
    permissions: ['clipboard-sanitized-write'],
  });
  if (remove) sdk.onDispose(remove);
}
