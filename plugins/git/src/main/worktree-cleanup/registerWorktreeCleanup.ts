import type { GitClient } from '@vorn/git-client';
import { type DisposableStore, messageOf, type PluginSdk, provideStored } from '@vorn/kernel';
import { chatsObject, serverObject } from '@vorn/plugin-core/contracts';
import {
  copyAround,
  createCleanupService,
  findBusySessions,
  findSessionsInUse,
  ignoresPathCase,
  primaryFolderOf,
  type VcsImplementation,
  type WorkSession,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import {
  defaultWorktreeCleanupSettings,
  gitPlugin,
  pullRequestsObject,
  type WorktreeCleanupSettings,
  worktreeCleanupObject,
} from '../../contracts';
import { defaultPathIdentity, isManagedWorktree, mainRootOfCopy } from '../repository/pathIdentity';
import { groupWorktreeSessions, isMerged, type WorktreeGroup, worktreeCleanupReason } from './worktreeGroups';
import { isFolder, WorktreeInspector } from './WorktreeInspector';

const CHECK_MS = 3_600_000;
/** A worktree that had to stay is not looked at again before, unless something about its sessions changes. */
const STAYS_MS = 300_000;

interface WorktreeCleanupOptions {
  client: GitClient;
  vcs: Pick<VcsImplementation, 'defaultBranch' | 'removeCopy' | 'restoreCopy'>;
  now?: () => number;
}

const isMergeReason = (reason: string) => reason.startsWith('merged:');

const isSweepOn = ({ deleteMerged, deleteInactive, deleteArchived }: WorktreeCleanupSettings) =>
  deleteMerged || deleteInactive || deleteArchived;

/** Removes worktrees that nobody needs any more. Their sessions, chats and branches stay. */
export function registerWorktreeCleanup(sdk: PluginSdk, { client, vcs, now = Date.now }: WorktreeCleanupOptions): void {
  const { domainObjects, logger } = sdk;
  const inspector = new WorktreeInspector(client, now);
  /** Worktrees of sessions that were just deleted, by their place. */
  const leftBehind = new Map<string, { directory: string; branch: string }>();
  /** Worktrees that had to stay, with what was known of them then. */
  const staying = new Map<string, { seen: string; at: number }>();

  const settings = () => domainObjects.get(worktreeCleanupObject)?.getState() ?? defaultWorktreeCleanupSettings;
  const listSessions = () => domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
  const pullRequestOf = ({ sessions }: WorktreeGroup) => {
    const known = domainObjects.get(pullRequestsObject)?.getState().byDirectory ?? {};
    return sessions.map(({ directory }) => known[directory ?? '']).find(Boolean)?.snapshot.pullRequest;
  };

  provideStored(sdk, worktreeCleanupObject, defaultWorktreeCleanupSettings, (stored) => ({
    update(patch) {
      stored.save(patch);
      staying.clear();
      if (!stored.state.deleteOnSessionDelete) leftBehind.clear();
      service.requestPass();
      return stored.state;
    },
    async preview(patch) {
      const patched = { ...stored.state, ...patch };
      if (!isSweepOn(patched)) return { matchCount: 0 };
      const time = now();
      const isFree = findFree();
      const matches = (await listGroups()).filter(
        (group) => isFree(group) && findReason(group, patched, time) !== undefined,
      );
      const areThere = await Promise.all(matches.map(({ directory }) => isFolder(copyAround(directory))));
      return { matchCount: areThere.filter(Boolean).length };
    },
  }));

  /** The real place of a worktree that was made for sessions; undefined for every other folder. */
  async function keyOf(directory: string): Promise<string | undefined> {
    const path = await defaultPathIdentity.canonical(copyAround(directory));
    if (!isManagedWorktree(defaultPathIdentity, path, mainRootOfCopy(path))) return undefined;
    return ignoresPathCase() ? path.toLowerCase() : path;
  }

  /** The keys of all folders in which sessions work, by their paths. */
  async function findKeys(sessions: readonly WorkSession[]): Promise<Map<string, string | undefined>> {
    const directories = new Set(sessions.map(({ directory }) => directory).filter((directory) => directory !== null));
    return new Map(await Promise.all([...directories].map(async (path) => [path, await keyOf(path)] as const)));
  }

  async function listGroups(): Promise<WorktreeGroup[]> {
    const sessions = listSessions();
    const keys = await findKeys(sessions);
    return groupWorktreeSessions(sessions, (directory) => keys.get(directory));
  }

  /** Whether a session is pinned, at work, open or otherwise in use, as everything is now. */
  function findTaken(): (session: WorkSession) => boolean {
    const isBusy = findBusySessions(domainObjects.get(chatsObject)?.getState().chats ?? {});
    const isInUse = findSessionsInUse(sdk, now());
    return (session) => session.pinned || isBusy(session) || isInUse(session);
  }

  /** Which worktrees may go at all: their sessions agree on the branch, and nobody needs one of them. */
  function findFree(): (group: WorktreeGroup) => boolean {
    const isTaken = findTaken();
    return ({ branch, sessions }) => branch !== null && !sessions.some(isTaken);
  }

  /** Why the settings let the worktree go, as far as can be told without git. */
  function findReason(group: WorktreeGroup, current: WorktreeCleanupSettings, time: number): string | undefined {
    const reason = worktreeCleanupReason(group, current, time);
    if (reason !== undefined || !current.deleteMerged) return reason;
    const pullRequest = pullRequestOf(group);
    return isMerged(pullRequest, group) ? `merged:${pullRequest.url}` : undefined;
  }

  /** Whether the default branch has all that was done in the worktree. */
  async function isMergeComplete(group: WorktreeGroup, head: string): Promise<boolean> {
    const workspaceId = group.sessions[0]?.workspaceId ?? '';
    const folders = domainObjects.get(workspacesObject)?.lookup(workspaceId)?.folders ?? [];
    const repository = primaryFolderOf(folders)?.path ?? group.directory;
    const defaultBranch = await vcs.defaultBranch(repository).catch(() => null);
    if (defaultBranch === null) return false;
    const { baseBranch, headSha } = pullRequestOf(group) ?? {};
    // A squashed merge leaves no trace of the branch's commits in the default branch.
    if (baseBranch === defaultBranch && headSha === head) return true;
    return inspector.isIntegrated(group.directory, repository, defaultBranch);
  }

  /** The commit of a worktree in which nothing would be lost. */
  async function findSafeHead(group: WorktreeGroup, reason: string): Promise<string | undefined> {
    const head = await inspector.cleanHead(group.directory, group.branch ?? '');
    const isSafe = head !== undefined && (!isMergeReason(reason) || (await isMergeComplete(group, head)));
    return isSafe ? head : undefined;
  }

  /** Much may have changed while git was asked. */
  async function stillHolds({ key, directory, branch }: WorktreeGroup, reason: string, head: string): Promise<boolean> {
    const group = (await listGroups()).find((current) => current.key === key);
    if (!group || group.branch !== branch || !findFree()(group)) return false;
    const isWanted = isMergeReason(reason)
      ? settings().deleteMerged
      : worktreeCleanupReason(group, settings(), now()) !== undefined;
    return isWanted && (await inspector.cleanHead(directory, branch ?? '')) === head;
  }

  async function remove({ directory, branch }: { directory: string; branch: string }, reason: string): Promise<void> {
    await domainObjects
      .get(serverObject)
      ?.methods.disposeInstance({ directory })
      .catch(() => {});
    try {
      await vcs.removeCopy({ directory, deleteBranch: false });
      logger.info('Removed worktree automatically', { directory, branch, reason });
    } catch (error) {
      logger.warn('Could not remove worktree automatically', { directory, branch, reason, error: messageOf(error) });
    }
  }

  async function removeLeftBehind(): Promise<void> {
    const candidates = [...leftBehind.values()];
    leftBehind.clear();
    for (const { directory, branch } of candidates) {
      if (!service.isRunning || !settings().deleteOnSessionDelete) return;
      const key = await keyOf(directory);
      if (key === undefined || (await inspector.cleanHead(directory, branch)) === undefined) continue;
      const isUsed = [...(await findKeys(listSessions())).values()].includes(key);
      if (!isUsed && settings().deleteOnSessionDelete) await remove({ directory, branch }, 'session-deleted');
    }
  }

  /** What decides whether a worktree that had to stay is worth another look. */
  const describe = (group: WorktreeGroup) => {
    const { state, headSha } = pullRequestOf(group) ?? {};
    return JSON.stringify([group.sessions.map(({ id, updatedAt }) => [id, updatedAt]), state, headSha]);
  };

  async function runPass(): Promise<void> {
    await removeLeftBehind();
    if (!isSweepOn(settings())) return;
    const time = now();
    const isFree = findFree();
    for (const group of await listGroups()) {
      if (!service.isRunning) return;
      const reason = isFree(group) ? findReason(group, settings(), time) : undefined;
      if (reason === undefined) continue;
      const seen = describe(group);
      const known = staying.get(group.key);
      if (known?.seen === seen && now() - known.at < STAYS_MS) continue;
      const head = await findSafeHead(group, reason);
      if (head !== undefined && (await stillHolds(group, reason, head))) await removeOf(group, reason);
      else staying.set(group.key, { seen, at: now() });
    }
  }

  async function removeOf({ directory, branch, key }: WorktreeGroup, reason: string): Promise<void> {
    if (branch === null) return;
    await remove({ directory, branch }, reason);
    // Somebody may have opened a session of it at the last moment.
    const isTaken = findTaken();
    const group = (await listGroups()).find((current) => current.key === key);
    if (group?.sessions.some(isTaken)) await vcs.restoreCopy({ directory, branch });
  }

  function follow(subscriptions: DisposableStore): void {
    const track = domainObjects.track(workSessionsObject, {
      added(sessions) {
        subscriptions.add(
          sessions.on('updated', ({ before, after }) => {
            const { deleteArchived, archivedDays } = settings();
            if (!before.archived && after.archived && deleteArchived && archivedDays === 0) service.requestPass();
          }),
        );
        subscriptions.add(
          sessions.on('deleted', ({ workSession: { directory, branch }, removeCopy, keepCopy }) => {
            if (removeCopy || keepCopy || !directory || !branch || !settings().deleteOnSessionDelete) return;
            leftBehind.set(copyAround(directory), { directory, branch });
            service.requestPass();
          }),
        );
        service.requestPass();
      },
    });
    subscriptions.add(track);
  }

  const service = createCleanupService(sdk, {
    intervalMs: CHECK_MS,
    pass: runPass,
    follow,
    failure: 'worktree cleanup sweep failed',
  });
  sdk.extensions.implement(gitPlugin.services['worktree-cleanup'], service);
}
