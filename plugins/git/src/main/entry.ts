import type { GitClient } from '@vorn/git-client';
import { definePlugin, type PluginEntry } from '@vorn/kernel';
import { registerRepository } from './repository/registerRepository';
import { createPluginGitClient } from './pluginGitClient';

interface GitMainPluginOptions {
  createClient?: () => GitClient;
}

export function createGitMainPlugin({ createClient }: GitMainPluginOptions = {}): PluginEntry {
  return definePlugin({
    register(sdk) {
      const client = createClient?.() ?? createPluginGitClient(sdk.logger);
      registerRepository(sdk, () => client);
    },
  });
}
