import type { GitClient } from '@vorn/git-client';
import { definePlugin, type PluginEntry } from '@vorn/kernel';
import { CHANGES_TOOL, gitPlugin } from '../contracts';
import { createChangesTool } from './changes-tool';
import { registerRepository } from './repository/register-repository';
import { createPluginGitClient } from './shared/plugin-git-client';

interface GitMainPluginOptions {
  createClient?: () => GitClient;
}

export function createGitMainPlugin({ createClient }: GitMainPluginOptions = {}): PluginEntry {
  return definePlugin({
    register(sdk) {
      const client = createClient?.() ?? createPluginGitClient(sdk.logger);
      registerRepository(sdk, () => client);
      sdk.extensions.implement(gitPlugin.tools[CHANGES_TOOL], createChangesTool(sdk));
    },
  });
}
