import type { PluginSdk } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import {
  copyAround,
  findBusySessions,
  findSessionsInUse,
  ignoresPathCase,
  primaryFolderOf,
  type VcsImplementation,
  type WorkSession,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { pullRequestsObject, type WorktreeCleanupSettings } from '../../contracts';
import { defaultPathIdentity, isManagedWorktree, mainRootOfCopy } from '../repository/pathIdentity';
import { groupWorktreeSessions, isMerged, type WorktreeGroup, worktreeCleanupReason } from './worktreeGroups';
import type { WorktreeInspector } from './WorktreeInspector';

const isMergeReason = (reason: string) => reason.startsWith('merged:');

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

/** Tells which worktrees of sessions nobody needs any more, and why. Removes none. */
export class UnneededWorktrees {
  readonly #sdk: PluginSdk;
  readonly #inspector: WorktreeInspector;
  readonly #vcs: Pick<VcsImplementation, 'defaultBranch'>;
  readonly #now: () => number;

  constructor(
    sdk: PluginSdk,
    inspector: WorktreeInspector,
    vcs: Pick<VcsImplementation, 'defaultBranch'>,
    now: () => number,
  ) {
    this.#sdk = sdk;
    this.#inspector = inspector;
    this.#vcs = vcs;
    this.#now = now;
  }

  #sessions(): readonly WorkSession[] {
    return this.#sdk.domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
  }

  #pullRequestOf({ sessions }: WorktreeGroup) {
    const known = this.#sdk.domainObjects.get(pullRequestsObject)?.getState().byDirectory ?? {};
    return sessions.map(({ directory }) => known[directory ?? '']).find(Boolean)?.snapshot.pullRequest;
  }

  async #listGroups(): Promise<WorktreeGroup[]> {
    const sessions = this.#sessions();
    const keys = await findKeys(sessions);
    return groupWorktreeSessions(sessions, (directory) => keys.get(directory));
  }

  /** Whether a session is pinned, at work, open or otherwise in use, as everything is now. */
  #findTaken(): (session: WorkSession) => boolean {
    const isBusy = findBusySessions(this.#sdk.domainObjects.get(chatsObject)?.getState().chats ?? {});
    const isInUse = findSessionsInUse(this.#sdk, this.#now());
    return (session) => session.pinned || isBusy(session) || isInUse(session);
  }

  /** Which worktrees may go at all: their sessions agree on the branch, and nobody needs one of them. */
  #findFree(): (group: WorktreeGroup) => boolean {
    const isTaken = this.#findTaken();
    return ({ branch, sessions }) => branch !== null && !sessions.some(isTaken);
  }

  /** Why the settings let the worktree go, as far as can be told without git. */
  #findReason(group: WorktreeGroup, settings: WorktreeCleanupSettings, time: number): string | undefined {
    const reason = worktreeCleanupReason(group, settings, time);
    if (reason !== undefined || !settings.deleteMerged) return reason;
    const pullRequest = this.#pullRequestOf(group);
    return isMerged(pullRequest, group) ? `merged:${pullRequest.url}` : undefined;
  }

  /** The worktrees that the settings let go, as far as can be told without git. */
  async list(settings: WorktreeCleanupSettings): Promise<{ group: WorktreeGroup; reason: string }[]> {
    const time = this.#now();
    const isFree = this.#findFree();
    return (await this.#listGroups()).flatMap((group) => {
      const reason = isFree(group) ? this.#findReason(group, settings, time) : undefined;
      return reason === undefined ? [] : [{ group, reason }];
    });
  }

  /** What decides whether a worktree that had to stay is worth another look. */
  describe(group: WorktreeGroup): string {
    const { state, headSha } = this.#pullRequestOf(group) ?? {};
    return JSON.stringify([group.sessions.map(({ id, updatedAt }) => [id, updatedAt]), state, headSha]);
  }

  /** Whether the worktree can go without a loss, and is still unneeded once git has said so. */
  async mayGo(group: WorktreeGroup, reason: string, settings: () => WorktreeCleanupSettings): Promise<boolean> {
    const head = await this.#findSafeHead(group, reason);
    return head !== undefined && (await this.#stillHolds(group, reason, head, settings));
  }

  /** The commit of a worktree in which nothing would be lost. */
  async #findSafeHead(group: WorktreeGroup, reason: string): Promise<string | undefined> {
    const head = await this.#inspector.cleanHead(group.directory, group.branch ?? '');
    const isSafe = head !== undefined && (!isMergeReason(reason) || (await this.#isMergeComplete(group, head)));
    return isSafe ? head : undefined;
  }

  /** Whether the default branch has all that was done in the worktree. */
  async #isMergeComplete(group: WorktreeGroup, head: string): Promise<boolean> {
    const workspaceId = group.sessions[0]?.workspaceId ?? '';
    const folders = this.#sdk.domainObjects.get(workspacesObject)?.lookup(workspaceId)?.folders ?? [];
    const repository = primaryFolderOf(folders)?.path ?? group.directory;
    // A repository that cannot be asked keeps its worktrees.
    const defaultBranch = await this.#vcs.defaultBranch(repository).catch(() => null);
    if (defaultBranch === null) return false;
    const { baseBranch, headSha } = this.#pullRequestOf(group) ?? {};
    // A squashed merge leaves no trace of the branch's commits in the default branch.
    if (baseBranch === defaultBranch && headSha === head) return true;
    return this.#inspector.isIntegrated(group.directory, repository, defaultBranch);
  }

  /** Much may have changed while git was asked. */
  async #stillHolds(
    { key, directory, branch }: WorktreeGroup,
    reason: string,
    head: string,
    settings: () => WorktreeCleanupSettings,
  ): Promise<boolean> {
    const group = (await this.#listGroups()).find((current) => current.key === key);
    if (!group || group.branch !== branch || !this.#findFree()(group)) return false;
    const isWanted = isMergeReason(reason)
      ? settings().deleteMerged
      : worktreeCleanupReason(group, settings(), this.#now()) !== undefined;
    return isWanted && (await this.#inspector.cleanHead(directory, branch ?? '')) === head;
  }

  /** Whether somebody has taken up a session of the worktree. */
  async isTaken({ key }: WorktreeGroup): Promise<boolean> {
    const isTaken = this.#findTaken();
    const group = (await this.#listGroups()).find((current) => current.key === key);
    return group?.sessions.some(isTaken) ?? false;
  }

  /** Whether the worktree of a deleted session has nothing to lose, and no other session works in it. */
  async isLeftBehind({ directory, branch }: { directory: string; branch: string }): Promise<boolean> {
    const key = await keyOf(directory);
    if (key === undefined || (await this.#inspector.cleanHead(directory, branch)) === undefined) return false;
    return ![...(await findKeys(this.#sessions())).values()].includes(key);
  }
}
