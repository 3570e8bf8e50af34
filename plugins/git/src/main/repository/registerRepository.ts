/*
 * Wires a single git service to its three kinds of callers, which therefore share its state and
 * its end: it is disposed together with the plugin. The two method tables hold little logic of
 * their own. They translate between the names in a request and the parameters of the service,
 * reshape a few results, and turn a renamed or newly begun branch into a toast, the renamed one
 * into an event as well.
 */
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import {
  hostServicesOf,
  kernelAppObject,
  type MethodImplementations,
  type PluginSdk,
  whenEnvironmentReady,
} from '@vorn/kernel';
import { showToast } from '@vorn/plugin-shell/contracts';
import { type VcsImplementation } from '@vorn/plugin-work-sessions/contracts';
import { GIT_PROTOCOL_SCHEME, type GitStatus, repositoryObject, gitPlugin } from '../../contracts';
import type { GitHubCli } from '../github/GitHubCli';
import { createGitProtocolHandler } from './gitProtocol';
import { GitService } from './GitService';
import { isManagedBranch } from './pathIdentity';
import { rejoinWorktrees } from './rejoinWorktrees';
import { createWorkspaceGuard } from './workspaceGuard';

/** Makes git on workspace folders reachable: for windows, for work sessions, and as the stream of a folder's diff. */
export function registerRepository(
  sdk: PluginSdk,
  { createClient, gh }: { createClient: () => GitClient; gh: GitHubCli },
) {
  const { protocol, storage } = hostServicesOf(sdk);
  const service = new GitService({
    createClient,
    gh,
    logger: sdk.logger,
    workspaces: createWorkspaceGuard(sdk),
    environmentReady: () => whenEnvironmentReady(sdk),
    patchFolder: join(storage.dir, 'patches'),
  });
  sdk.onDispose(() => service.dispose());

  // Provided before the version control is made, since the callback for a renamed branch emits
  // through it.
  const repository = provideRepository(sdk, service, gh);
  const vcs = createGitVcs(service, {
    onRenamed(renamed) {
      repository.emit('worktree-branch-renamed', renamed);
      showToast(sdk, { level: 'success', title: `Branch renamed to ${renamed.branch}` });
    },
    onNewBranch: (branch, base) =>
      showToast(sdk, {
        level: 'info',
        title: `The branch "${branch}" was gone`,
        description: `It begins anew from "${base}", and so does the session's worktree.`,
      }),
  });
  sdk.extensions.implement(gitPlugin.vcs.git, vcs);

  // A host without protocols still gets the domain object and the version control, only no stream
  // of diffs.
  if (protocol) {
    // Read at each call instead of once, so that a change of origins counts at once. While the app
    // object is missing the list is empty, and no origin is let in.
    const allowedOrigins = () => sdk.domainObjects.get(kernelAppObject)?.getState().rendererOrigins ?? [];
    sdk.onDispose(protocol.handle(GIT_PROTOCOL_SCHEME, createGitProtocolHandler({ service, allowedOrigins })));
  }
  return { service, vcs };
}

/**
 * Requests arrive as one object, while many methods of the service take their values by position.
 * The order in such a call matters: two swapped texts, such as `branch` and `startPoint`, would
 * still pass the type check.
 */
function provideRepository(sdk: PluginSdk, service: GitService, gh: GitHubCli) {
  const { pullRequests } = service;
  const methods: MethodImplementations<typeof repositoryObject> = {
    available: () => service.available(),
    status: ({ directory }) => service.status(directory),
    statusSummary: ({ directory }) => service.statusSummary(directory),
    branches: ({ directory }) => service.branches(directory),
    repositoryType: ({ directory }) => service.repositoryType(directory),
    defaultBranch: ({ directory }) => service.defaultBranch(directory),
    worktrees: ({ directory }) => service.worktrees(directory),
    checkout: ({ directory, branch, create, startPoint, kind }) =>
      service.checkout(directory, branch, create, startPoint, kind),
    init: ({ directory }) => service.init(directory),
    // `file` is whatever else the request holds, handed on as it is; only `directory` gets another
    // name.
    getDiffContents: ({ directory, ...file }) => service.getDiffContents({ workingDirectory: directory, ...file }),
    fetch: ({ directory }) => service.fetch(directory),
    resolveConflict: ({ directory, path }) => service.resolveConflict(directory, path),
    stageChanges: ({ directory }) => service.stageChanges(directory),
    commit: ({ directory, message }) => service.commit(directory, message),
    push: ({ directory }) => service.push(directory),
    pull: ({ directory }) => service.pull(directory),
    stop: ({ directory }) => service.stop(directory),
    originUrl: ({ directory }) => service.originUrl(directory),
    workingTreeStats: ({ directory }) => service.workingTreeStats(directory),
    githubCliStatus: async ({ force }) => ({ status: await gh.status(force) }),
    // Takes the same path as `pullRequestSnapshot` and keeps only the pull request out of the
    // result.
    pullRequest: async ({ directory }) => (await pullRequests.snapshot(directory)).pullRequest,
    pullRequestSnapshot: ({ directory }) => pullRequests.snapshot(directory),
    // The service answers with pairs, which become a list of objects: a pair of "/a" and its
    // snapshot turns into `{ directory: '/a', snapshot }`.
    pullRequestSnapshots: async ({ directories }) =>
      Array.from(await pullRequests.snapshots(directories), ([directory, snapshot]) => ({ directory, snapshot })),
    createPullRequest: (request) => pullRequests.create(request),
    pullRequestContext: ({ directory, baseBranch }) => service.pullRequestContext(directory, baseBranch),
  };
  // The state stays empty, so callers learn of a renamed branch by the event and of everything
  // else by calling a method.
  return sdk.domainObjects.provide(repositoryObject, () => ({ initialState: {}, methods }));
}

/**
 * `directory` does not go to the same parameter everywhere. `createCopy` and `resolveCopy` pass it
 * as `workingDirectory`, while the methods that remove, restore, rename or link a copy pass it as
 * `path`.
 */
function createGitVcs(
  service: GitService,
  {
    onRenamed,
    onNewBranch,
  }: {
    onRenamed: (renamed: { directory: string; branch: string }) => void;
    onNewBranch: (branch: string, base: string) => void;
  },
): VcsImplementation<GitStatus | null> {
  return {
    available: () => service.available(),
    status: (directory) => service.status(directory),
    branches: (directory) => service.branches(directory),
    defaultBranch: (directory) => service.defaultBranch(directory),
    copies: (directory) => service.worktrees(directory),
    createCopy: ({ directory, ...wishes }) => service.createWorktree({ workingDirectory: directory, ...wishes }),
    // Two names shift here: the request's `directory` becomes `workingDirectory`, and its `copy`
    // takes the name `directory`.
    resolveCopy: ({ directory, copy }) => service.resolveWorktree({ workingDirectory: directory, directory: copy }),
    removeCopy: ({ directory, ...wishes }) => service.removeWorktree({ path: directory, ...wishes }),
    restoreCopy: ({ directory, ...wishes }) =>
      service.restoreWorktree({
        path: directory,
        ...wishes,
        // The service reports only the base, so the branch is added from the request for the toast
        // to name both.
        onNewBranch: (base) => onNewBranch(wishes.branch, base),
      }),
    isSameProject: (one, other) => service.isSameProject(one, other),
    rejoinCopies: rejoinWorktrees,
    removeUnusedCopy: (request) => service.removeUnusedWorktree(request),
    // Without a result neither the event nor the toast goes out. Otherwise both carry the branch
    // that the service reports, not a name from the request.
    renameCopyBranch: async ({ directory, ...names }) => {
      const renamed = await service.renameWorktreeBranch({ path: directory, ...names });
      if (renamed) onRenamed({ directory, branch: renamed.branch });
      return renamed;
    },
    hasCopyWork: (request) => service.hasWorktreeWork(request),
    isManagedBranch,
    // What the request calls `chatId` is the `sessionId` of the service.
    linkAgentManagerSession: ({ directory, chatId, baseRef }) =>
      service.linkAgentManagerSession({ path: directory, sessionId: chatId, baseRef }),
  };
}
