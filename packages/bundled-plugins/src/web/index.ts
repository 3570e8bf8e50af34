import type { PluginEntry } from '@vorn/kernel';
import { browserRendererPlugin } from '@vorn/plugin-browser/web';
import { chatRendererPlugin } from '@vorn/plugin-chat/web';
import { developerRendererPlugin, domainMapRendererPlugin } from '@vorn/plugin-developer-tools/web';
import { environmentsRendererPlugin } from '@vorn/plugin-environments/web';
import { fernholdRendererPlugin } from '@vorn/plugin-fernhold/web';
import { filesRendererPlugin } from '@vorn/plugin-files/web';
import { gitRendererPlugin } from '@vorn/plugin-git/web';
import { marketplaceRendererPlugin } from '@vorn/plugin-marketplace/web';
import { notebookRendererPlugin } from '@vorn/plugin-notebook/web';
import { localInferenceRendererPlugin } from '@vorn/plugin-local-inference/web';
import { createShellRendererPlugin } from '@vorn/plugin-shell/web';
import { terminalRendererPlugin } from '@vorn/plugin-terminal/web';
import { createWorkSessionsRendererPlugin } from '@vorn/plugin-work-sessions/web';
import { workspaceBoardRendererPlugin } from '@vorn/plugin-workspace-board/web';

/** The code that plugins run in each window, by the plugin's id. */
export const windowPluginEntries: Readonly<Record<string, PluginEntry>> = {
  'vorn.shell': createShellRendererPlugin(),
  'vorn.work-sessions': createWorkSessionsRendererPlugin(),
  'vorn.chat': chatRendererPlugin,
  'vorn.git': gitRendererPlugin,
  'vorn.terminal': terminalRendererPlugin,
  'vorn.files': filesRendererPlugin,
  'vorn.developer': developerRendererPlugin,
  'vorn.domain-map': domainMapRendererPlugin,
  'vorn.workspace-board': workspaceBoardRendererPlugin,
  'vorn.browser': browserRendererPlugin,
  'vorn.environments': environmentsRendererPlugin,
  'vorn.marketplace': marketplaceRendererPlugin,
  'vorn.notebook': notebookRendererPlugin,
  'vorn.local-inference': localInferenceRendererPlugin,
  'vorn.fernhold': fernholdRendererPlugin,
};
