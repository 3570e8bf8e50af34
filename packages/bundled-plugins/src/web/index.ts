import type { PluginEntry } from '@vorn/kernel';
import { browserRendererPlugin } from '@vorn/plugin-browser/web';
import { chatWebPlugin } from '@vorn/plugin-chat/web';
import { developerWebPlugin, domainMapWebPlugin } from '@vorn/plugin-developer-tools/web';
import { environmentsRendererPlugin } from '@vorn/plugin-environments/web';
import { fernholdWebPlugin } from '@vorn/plugin-fernhold/web';
import { filesWebPlugin } from '@vorn/plugin-files/web';
import { gitWebPlugin } from '@vorn/plugin-git/web';
import { marketplaceWindowPlugin } from '@vorn/plugin-marketplace/web';
import { notebookWebPlugin } from '@vorn/plugin-notebook/web';
import { localInferenceWebPlugin } from '@vorn/plugin-local-inference/web';
import { createShellRendererPlugin } from '@vorn/plugin-shell/web';
import { terminalWebPlugin } from '@vorn/plugin-terminal/web';
import { createWorkSessionsRendererPlugin } from '@vorn/plugin-work-sessions/web';
import { workspaceBoardWebPlugin } from '@vorn/plugin-workspace-board/web';

/** The code that plugins run in each window, by the plugin's id. */
export const windowPluginEntries: Readonly<Record<string, PluginEntry>> = {
  'vorn.shell': createShellRendererPlugin(),
  'vorn.work-sessions': createWorkSessionsRendererPlugin(),
  'vorn.chat': chatWebPlugin,
  'vorn.git': gitWebPlugin,
  'vorn.terminal': terminalWebPlugin,
  'vorn.files': filesWebPlugin,
  'vorn.developer': developerWebPlugin,
  'vorn.domain-map': domainMapWebPlugin,
  'vorn.workspace-board': workspaceBoardWebPlugin,
  'vorn.browser': browserRendererPlugin,
  'vorn.environments': environmentsRendererPlugin,
  'vorn.marketplace': marketplaceWindowPlugin,
  'vorn.notebook': notebookWebPlugin,
  'vorn.local-inference': localInferenceWebPlugin,
  'vorn.fernhold': fernholdWebPlugin,
};
