/*
 * Assembles the main-process side of the git plugin. Registration makes one git client and one
 * GitHubCli and hands them to the features, so these share what the tool last said about its
 * sign-in. registerRepository has to run before the parts that take its service or vcs: pull
 * requests, worktree cleanup and the branch namer.
 */
import type { GitClient } from '@vorn/git-client';
import { definePlugin, type PluginEntry, whenEnvironmentReady } from '@vorn/kernel';
import { CHANGES_TOOL, gitPlugin } from '../contracts';
import { createChangesTool } from './changesTool';
import { registerBranchNamer } from './branch-namer/registerBranchNamer';
import { provideClone } from './clone/provideClone';
import { GitHubCli } from './github/GitHubCli';
import { providePullRequests } from './pull-requests/providePullRequests';
import { registerSessionCleanupRules } from './pull-requests/registerSessionCleanupRules';
import { registerRepository } from './repository/registerRepository';
import { createPluginGitClient } from './shared/pluginGitClient';
import { registerWorktreeCleanup } from './worktree-cleanup/registerWorktreeCleanup';

interface GitMainPluginOptions {
  /**
   * Replaces the default git client, and is called once per registration.
   */
  createClient?: () => GitClient;
}

export function createGitMainPlugin({ createClient }: GitMainPluginOptions = {}): PluginEntry {
  return definePlugin({
    register(sdk) {
      const client = createClient?.() ?? createPluginGitClient(sdk.logger);
      // The wait for the environment is passed as a function, so registering doesn't wait for it;
      // each run of the tool does.
      const gh = new GitHubCli({ environmentReady: () => whenEnvironmentReady(sdk), client });
      const { service, vcs } = registerRepository(sdk, { createClient: () => client, gh });
      provideClone(sdk, { client, gh });
      providePullRequests(sdk, service.pullRequests);
      // The rules look up the pull requests once.
      registerSessionCleanupRules(sdk);
      registerWorktreeCleanup(sdk, { client, vcs });
      registerBranchNamer(sdk, vcs);
      sdk.extensions.implement(gitPlugin.tools[CHANGES_TOOL], createChangesTool(sdk));
    },
  });
}
