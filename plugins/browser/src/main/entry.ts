import { type BrowserHost, definePlugin, hostServicesOf, type PluginEntry, type PluginSdk } from '@vorn/kernel';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { browserPlugin } from '../contracts';
import { createOpenUrlTool } from './openUrlTool';
import { providePages } from './providePages';

interface BrowserMainOptions {
  /** Stands in for the browser host that the plugin gets. */
  browserHost?: (sdk: PluginSdk) => BrowserHost | undefined;
  isWindows?: boolean;
}

export function createBrowserMainPlugin({
  browserHost = (sdk) => hostServicesOf(sdk).browser,
  isWindows = process.platform === 'win32',
}: BrowserMainOptions = {}): PluginEntry {
  return definePlugin({
    register(sdk) {
      const host = browserHost(sdk);
      host?.serveLocalFiles(createLocalFileAuthorizer(sdk));
      providePages(sdk, host, isWindows);
      sdk.extensions.implement(browserPlugin.tools.open, createOpenUrlTool(sdk));
    },
  });
}

/** Panes may show the files of every workspace, and nothing else of this computer. */
function createLocalFileAuthorizer({ domainObjects }: PluginSdk) {
  return async (path: string): Promise<string | undefined> => {
    const answer = await domainObjects.get(workspacesObject)?.methods.authorize({ path, rule: 'inside' });
    return answer?.allowed ? answer.folder : undefined;
  };
}
