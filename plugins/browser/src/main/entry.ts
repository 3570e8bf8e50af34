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

/** Panes may show the files of every workspace, and nothing else of this computer. A page loads those of its own workspace. */
function createLocalFileAuthorizer({ domainObjects }: PluginSdk) {
  return async (path: string): Promise<string[]> => {
    const workspaces = domainObjects.get(workspacesObject);
    const answer = await workspaces?.methods.authorize({ path, rule: 'inside' });
    if (answer?.folder === undefined) return [];
    const own = workspaces?.getState().workspaces.find(({ id }) => id === answer.workspaceId);
    // A session may work in a copy that lies elsewhere.
    return [answer.folder, ...(own?.folders.map((folder) => folder.path) ?? [])];
  };
}
