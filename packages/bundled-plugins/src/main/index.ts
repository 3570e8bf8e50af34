import type { PluginEntry } from '@vorn/kernel';
import { createBrowserMainPlugin } from '@vorn/plugin-browser/main';
import { chatMainPlugin } from '@vorn/plugin-chat/main';
import { createCoreMainPlugin } from '@vorn/plugin-core/main';
import { createEnvironmentsMainPlugin } from '@vorn/plugin-environments/main';
import { fernholdMainPlugin } from '@vorn/plugin-fernhold/main';
import { filesMainPlugin } from '@vorn/plugin-files/main';
import { createGitMainPlugin } from '@vorn/plugin-git/main';
import { createLocalInferenceMainPlugin } from '@vorn/plugin-local-inference/main';
import { createMarketplaceMainPlugin } from '@vorn/plugin-marketplace/main';
import { createNotebookMainPlugin } from '@vorn/plugin-notebook/main';
import { createNvidiaMainPlugin } from '@vorn/plugin-nvidia/main';
import { createShellMainPlugin } from '@vorn/plugin-shell/main';
import { createTerminalMainPlugin } from '@vorn/plugin-terminal/main';
import { createWorkSessionsMainPlugin } from '@vorn/plugin-work-sessions/main';
import { createWorkspaceBoardMainPlugin } from '@vorn/plugin-workspace-board/main';

/** The code that plugins run in the main process, by the plugin's id. */
export const mainPluginEntries: Readonly<Record<string, PluginEntry>> = {
  'vorn.core': createCoreMainPlugin(),
  'vorn.shell': createShellMainPlugin(),
  'vorn.work-sessions': createWorkSessionsMainPlugin(),
  'vorn.chat': chatMainPlugin,
  'vorn.git': createGitMainPlugin(),
  'vorn.files': filesMainPlugin,
  'vorn.terminal': createTerminalMainPlugin(),
  'vorn.workspace-board': createWorkspaceBoardMainPlugin(),
  'vorn.browser': createBrowserMainPlugin(),
  'vorn.local-inference': createLocalInferenceMainPlugin(),
  'vorn.nvidia': createNvidiaMainPlugin(),
  'vorn.marketplace': createMarketplaceMainPlugin(),
  'vorn.notebook': createNotebookMainPlugin(),
  'vorn.environments': createEnvironmentsMainPlugin(),
  'vorn.fernhold': fernholdMainPlugin,
};
