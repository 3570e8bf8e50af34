import type { PluginEntry } from '@vorn/kernel';
import { createBrowserMainPlugin } from '@vorn/plugin-browser/main';
import { chatMainPlugin } from '@vorn/plugin-chat/main';
import { createCorePlugin } from '@vorn/plugin-core/main';
import { createEnvironmentsPlugin } from '@vorn/plugin-environments/main';
import { fernholdMainPlugin } from '@vorn/plugin-fernhold/main';
import { filesMainPlugin } from '@vorn/plugin-files/main';
import { createGitMainPlugin } from '@vorn/plugin-git/main';
import { createLocalInferencePlugin } from '@vorn/plugin-local-inference/main';
import { createMarketplacePlugin } from '@vorn/plugin-marketplace/main';
import { createNotebookMainPlugin } from '@vorn/plugin-notebook/main';
import { createNvidiaPlugin } from '@vorn/plugin-nvidia/main';
import { createShellMainPlugin } from '@vorn/plugin-shell/main';
import { createTerminalMainPlugin } from '@vorn/plugin-terminal/main';
import { createWorkSessionsEntry } from '@vorn/plugin-work-sessions/main';
import { createBoardEntry } from '@vorn/plugin-workspace-board/main';

/** The code that plugins run in the main process, by the plugin's id. */
export const mainPluginEntries: Readonly<Record<string, PluginEntry>> = {
  'vorn.core': createCorePlugin(),
  'vorn.shell': createShellMainPlugin(),
  'vorn.work-sessions': createWorkSessionsEntry(),
  'vorn.chat': chatMainPlugin,
  'vorn.git': createGitMainPlugin(),
  'vorn.files': filesMainPlugin,
  'vorn.terminal': createTerminalMainPlugin(),
  'vorn.workspace-board': createBoardEntry(),
  'vorn.browser': createBrowserMainPlugin(),
  'vorn.local-inference': createLocalInferencePlugin(),
  'vorn.nvidia': createNvidiaPlugin(),
  'vorn.marketplace': createMarketplacePlugin(),
  'vorn.notebook': createNotebookMainPlugin(),
  'vorn.environments': createEnvironmentsPlugin(),
  'vorn.fernhold': fernholdMainPlugin,
};
