import type { DeclaredPlugin } from '@vorn/kernel';
import { browserPlugin } from '@vorn/plugin-browser/contracts';
import { chatPlugin } from '@vorn/plugin-chat/contracts';
import { corePlugin } from '@vorn/plugin-core/contracts';
import { developerPlugin, domainMapPlugin } from '@vorn/plugin-developer-tools/contracts';
import { environmentsPlugin } from '@vorn/plugin-environments/contracts';
import { fernholdPlugin } from '@vorn/plugin-fernhold/contracts';
import { filesPlugin } from '@vorn/plugin-files/contracts';
import { gitPlugin } from '@vorn/plugin-git/contracts';
import { localInferencePlugin } from '@vorn/plugin-local-inference/contracts';
import { marketplacePlugin } from '@vorn/plugin-marketplace/contracts';
import { notebookPlugin } from '@vorn/plugin-notebook/contracts';
import { nvidiaPlugin } from '@vorn/plugin-nvidia/contracts';
import { shellPlugin } from '@vorn/plugin-shell/contracts';
import { terminalPlugin } from '@vorn/plugin-terminal/contracts';
import { workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { workspaceBoardPlugin } from '@vorn/plugin-workspace-board/contracts';

/** What the program ships, for both processes. Plugins that do not need each other start in this order. */
export const builtInPlugins: readonly DeclaredPlugin[] = [
  corePlugin,
  shellPlugin,
  workSessionsPlugin,
  chatPlugin,
  gitPlugin,
  filesPlugin,
  terminalPlugin,
  browserPlugin,
  notebookPlugin,
  marketplacePlugin,
  localInferencePlugin,
  environmentsPlugin,
  fernholdPlugin,
  nvidiaPlugin,
  workspaceBoardPlugin,
  developerPlugin,
  domainMapPlugin,
];

/** The plugins in whose name windows may call the main process. */
export const webPluginIds: readonly string[] = builtInPlugins
  .filter(({ manifest }) => manifest.web !== undefined)
  .map(({ manifest }) => manifest.id);

/** The URL schemes that plugins serve. */
export const pluginProtocolSchemes: readonly string[] = builtInPlugins.flatMap(
  ({ manifest }) => manifest.permissions?.protocols ?? [],
);

/** The hosts of the pages that plugins show inside frames. */
export const pluginEmbeddedHosts: readonly string[] = builtInPlugins.flatMap(
  ({ manifest }) => manifest.permissions?.embeddedHosts ?? [],
);
