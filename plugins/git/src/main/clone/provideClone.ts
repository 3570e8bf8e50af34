/*
 * Offers cloning a repository into a new workspace, and listing and resolving GitHub repositories,
 * as domain objects. A clone asks the workspaces plugin for a folder path, fills that folder
 * through the GitHub tool or plain git, and then registers it as a workspace. Each request holds
 * an AbortController in a shared map while it runs, through which cancelling and disposing of the
 * plugin stop it.
 */
import { rm } from 'node:fs/promises';
import type { GitClient } from '@vorn/git-client';
import { hostServicesOf, KernelError, openRepairedStore, type PluginSdk, whenEnvironmentReady } from '@vorn/kernel';
import { type Workspace, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';
import { cloneObject, type CloneSource, githubRepositoriesObject, GitHubRepository } from '../../contracts';
import type { GitHubCli } from '../github/GitHubCli';
import { withReadiness } from '../shared/pluginGitClient';
import { cloneFromGitUrl } from './cloneFromGitUrl';
import { GitHubRepositories } from './GitHubRepositories';

type CloneInput = z.output<(typeof cloneObject)['methods']['cloneWorkspace']['input']>;

/** Makes workspaces out of repositories that lie elsewhere. */
export function provideClone(sdk: PluginSdk, { client, gh }: { client: GitClient; gh: GitHubCli }): void {
  const git = withReadiness(client, () => whenEnvironmentReady(sdk));
  // Holds an entry from the start of a request until it settles, by request id.
  const running = new Map<string, AbortController>();

  const github = new GitHubRepositories({
    store: openRepairedStore(hostServicesOf(sdk).storage, {
      namespace: 'github-repositories',
      fields: { repositories: z.array(GitHubRepository), fetchedAt: z.number() },
      defaults: { repositories: [], fetchedAt: 0 },
    }),
    gh,
    // The constant repositories is declared further down, so this callback must not run before
    // provide has returned.
    onRefreshed: () => repositories.emit('refreshed', {}),
  });
  const repositories = sdk.domainObjects.provide(githubRepositoriesObject, () => ({
    initialState: {},
    methods: {
      list: ({ refresh }) => github.list(refresh),
      resolve: ({ repository }) => github.resolve(repository),
    },
  }));

  const clone = (source: CloneSource, destination: string, signal: AbortSignal) =>
    source.kind === 'github'
      ? github.clone(source.repository, destination, signal)
      : cloneFromGitUrl(git, { url: source.url, destination, signal });

  async function cloneWorkspace(input: CloneInput, signal: AbortSignal): Promise<Workspace> {
    const { source, name, color, parentPath } = input;
    const workspaces = sdk.domainObjects.get(workspacesObject)?.methods;
    if (!workspaces) {
      throw new KernelError('BUSINESS', "Workspaces are unavailable, so a repository can't be cloned into one.");
    }
    const { path } = await workspaces.newFolderPath({ parentPath, name });
    // Tells a failure of git, which tidies up after itself, from a later one, which leaves a whole
    // clone behind.
    let isCloned = false;
    try {
      await clone(source, path, signal);
      isCloned = true;
      // A cancel may arrive just as git finishes. Without this check a workspace would still be
      // made from a clone that the person gave up.
      signal.throwIfAborted();
      const workspace = await workspaces.create({
        name,
        ...(color !== undefined && { color }),
        folders: [{ path, isPrimary: true }],
        source: source.kind === 'github' ? 'github-clone' : 'git-url-clone',
      });
      // Only the next question for a folder begins elsewhere.
      workspaces.rememberNewFolderLocation({ path: parentPath }).catch(() => {});
      return workspace;
    } catch (error) {
      // Nobody knows of the folder, and it would be in the way of the next try. Git itself removes what it began.
      if (isCloned || signal.aborted) await rm(path, { recursive: true, force: true }).catch(() => {});
      // Once the signal is aborted, whatever error came up is reported as a cancel, also the one
      // about time that cloneFromGitUrl throws.
      throw signal.aborted ? new KernelError('BUSINESS', 'Cloning was cancelled.') : error;
    }
  }

  sdk.domainObjects.provide(cloneObject, () => ({
    initialState: {},
    methods: {
      async cloneWorkspace(input) {
        const stop = new AbortController();
        // A request without an id gets a random key. Its caller can't cancel it by id, but
        // disposal still stops it.
        const key = input.requestId ?? crypto.randomUUID();
        running.set(key, stop);
        try {
          return await cloneWorkspace(input, stop.signal);
        } finally {
          running.delete(key);
        }
      },
      // An id that is unknown or already finished does nothing.
      cancel: ({ requestId }) => running.get(requestId)?.abort(),
    },
  }));
  sdk.onDispose(() => running.forEach((clone) => clone.abort()));
}
