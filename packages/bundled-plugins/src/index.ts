import type { PluginDefinitions, PluginManifestInput } from '@vorn/kernel';
import { browserDefinitions, browserManifest } from '@vorn/plugin-browser/contracts';
import { chatDefinitions, chatManifest } from '@vorn/plugin-chat/contracts';
import { coreDefinitions, coreManifest } from '@vorn/plugin-core/contracts';
import { developerManifest, domainMapManifest } from '@vorn/plugin-developer-tools/contracts';
import { environmentsDefinitions, environmentsManifest } from '@vorn/plugin-environments/contracts';
import { fernholdDefinitions, fernholdManifest } from '@vorn/plugin-fernhold/contracts';
import { filesDefinitions, filesManifest } from '@vorn/plugin-files/contracts';
import { gitDefinitions, gitManifest } from '@vorn/plugin-git/contracts';
import { localInferenceDefinitions, localInferenceManifest } from '@vorn/plugin-local-inference/contracts';
import { marketplaceDefinitions, marketplaceManifest } from '@vorn/plugin-marketplace/contracts';
import { notebookDefinitions, notebookManifest } from '@vorn/plugin-notebook/contracts';
import { nvidiaManifest } from '@vorn/plugin-nvidia/contracts';
import { shellDefinitions, shellManifest } from '@vorn/plugin-shell/contracts';
import { terminalDefinitions, terminalManifest } from '@vorn/plugin-terminal/contracts';
import { workSessionsDefinitions, workSessionsManifest } from '@vorn/plugin-work-sessions/contracts';
import { workspaceBoardDefinitions, workspaceBoardManifest } from '@vorn/plugin-workspace-board/contracts';

interface BuiltInPlugin {
  manifest: PluginManifestInput;
  definitions: PluginDefinitions;
  /** Has no window part, so windows may not call in its name. */
  mainOnly?: boolean;
}

/** What the program ships, for both processes. Plugins that do not need each other start in this order. */
export const builtInPlugins: readonly BuiltInPlugin[] = [
  { manifest: coreManifest, definitions: coreDefinitions, mainOnly: true },
  { manifest: shellManifest, definitions: shellDefinitions },
  { manifest: workSessionsManifest, definitions: workSessionsDefinitions },
  { manifest: chatManifest, definitions: chatDefinitions },
  { manifest: gitManifest, definitions: gitDefinitions },
  { manifest: filesManifest, definitions: filesDefinitions },
  { manifest: terminalManifest, definitions: terminalDefinitions },
  { manifest: browserManifest, definitions: browserDefinitions },
  { manifest: notebookManifest, definitions: notebookDefinitions },
  { manifest: marketplaceManifest, definitions: marketplaceDefinitions },
  { manifest: localInferenceManifest, definitions: localInferenceDefinitions },
  { manifest: environmentsManifest, definitions: environmentsDefinitions },
  { manifest: fernholdManifest, definitions: fernholdDefinitions },
  { manifest: nvidiaManifest, definitions: {}, mainOnly: true },
  { manifest: workspaceBoardManifest, definitions: workspaceBoardDefinitions },
  { manifest: developerManifest, definitions: {} },
  { manifest: domainMapManifest, definitions: {} },
];

/** The plugins in whose name windows may call the main process. */
export const webPluginIds: readonly string[] = builtInPlugins
  .filter(({ mainOnly }) => !mainOnly)
  .map(({ manifest }) => manifest.id);

/** The URL schemes that plugins serve. */
export const pluginProtocolSchemes: readonly string[] = builtInPlugins.flatMap(
  ({ manifest }) => manifest.permissions?.protocols ?? [],
);

/** The hosts of the pages that plugins show inside frames. */
export const pluginEmbeddedHosts: readonly string[] = builtInPlugins.flatMap(
  ({ manifest }) => manifest.permissions?.embeddedHosts ?? [],
);
