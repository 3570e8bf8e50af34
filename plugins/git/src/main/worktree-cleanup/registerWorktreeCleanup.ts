/*
 * Removes the folders of worktrees whose sessions no longer need them, in passes run by a cleanup
 * service. Changed settings, session events and the service's interval lead to a pass. It first
 * takes the folders noted in leftBehind when a session was deleted, then the groups that
 * UnneededWorktrees lists, and has git asked about each before the folder goes. The staying map
 * remembers refusals, so that frequent passes do not put the same questions to git again. Settings
 * are read anew after waits, because they can change while a pass runs.
 */
import type { GitClient } from '@vorn/git-client';
import { type DisposableStore, messageOf, type PluginSdk, provideStored } from '@vorn/kernel';
import { serverObject } from '@vorn/plugin-core/contracts';
import {
  copyAround,
  createCleanupService,
  type VcsImplementation,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import {
  defaultWorktreeCleanupSettings,
  gitPlugin,
  type WorktreeCleanupSettings,
  worktreeCleanupObject,
} from '../../contracts';
import { UnneededWorktrees } from './UnneededWorktrees';
import type { WorktreeGroup } from './worktreeGroups';
import { isRealFolder, WorktreeInspector } from './WorktreeInspector';

const CHECK_MS = 3_600_000;
/** A worktree that had to stay is not looked at again before, unless something about its sessions changes. */
const STAYS_MS = 300_000;

interface WorktreeCleanupOptions {
  client: GitClient;
  vcs: Pick<VcsImplementation, 'defaultBranch' | 'removeCopy' | 'restoreCopy'>;
  now?: () => number;
}

/**
 * The deletion of a session has no part in this: deleteOnSessionDelete works through leftBehind,
 * even with these three switches off.
 */
const isSweepOn = ({ deleteMerged, deleteInactive, deleteArchived }: WorktreeCleanupSettings) =>
  deleteMerged || deleteInactive || deleteArchived;

/** Removes worktrees that nobody needs any more. Their sessions, chats and branches stay. */
export function registerWorktreeCleanup(sdk: PluginSdk, { client, vcs, now = Date.now }: WorktreeCleanupOptions): void {
  const { domainObjects, logger } = sdk;
  const unneeded = new UnneededWorktrees(sdk, new WorktreeInspector(client, now), vcs, now);
  /** Worktrees of sessions that were just deleted, by their place. */
  const leftBehind = new Map<string, { directory: string; branch: string }>();
  /** Worktrees that had to stay, with what was known of them then. */
  const staying = new Map<string, { seen: string; at: number }>();

  const settings = () => domainObjects.get(worktreeCleanupObject)?.getState() ?? defaultWorktreeCleanupSettings;

  provideStored(sdk, worktreeCleanupObject, defaultWorktreeCleanupSettings, (stored) => ({
    // The settings are saved first, since the requested pass reads them. Earlier refusals are
    // forgotten, as one given under other settings could hold a worktree back for up to five
    // minutes.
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
      const matches = await unneeded.list(patched);
      // Sessions outlive their worktree and go on naming its folder, so folders that are gone must
      // not count. What git would object to is not looked at, so the number can be higher than
      // what a pass removes.
      const areThere = await Promise.all(matches.map(({ group }) => isRealFolder(copyAround(group.directory))));
      return { matchCount: areThere.filter(Boolean).length };
    },
  }));

  async function remove({ directory, branch }: { directory: string; branch: string }, reason: string): Promise<void> {
    await domainObjects
      .get(serverObject)
      ?.methods.disposeInstance({ directory })
      // An agent that does not run holds nothing there.
      .catch(() => {});
    // A failure is logged and goes no further, so that the pass can turn to the next worktree.
    try {
      await vcs.removeCopy({ directory, deleteBranch: false });
      logger.info('Removed worktree automatically', { directory, branch, reason });
    } catch (error) {
      logger.warn('Could not remove worktree automatically', { directory, branch, reason, error: messageOf(error) });
    }
  }

  async function removeLeftBehind(): Promise<void> {
    const candidates = [...leftBehind.values()];
    // Emptied before the first wait: a session deleted while the loop runs is then noted for the
    // next pass instead of being wiped out.
    leftBehind.clear();
    for (const { directory, branch } of candidates) {
      if (!service.isRunning || !settings().deleteOnSessionDelete) return;
      const isLeftBehind = await unneeded.isLeftBehind({ directory, branch });
      if (isLeftBehind && settings().deleteOnSessionDelete) await remove({ directory, branch }, 'session-deleted');
    }
  }

  async function runPass(): Promise<void> {
    await removeLeftBehind();
    if (!isSweepOn(settings())) return;
    for (const { group, reason } of await unneeded.list(settings())) {
      if (!service.isRunning) return;
      const seen = unneeded.describe(group);
      const known = staying.get(group.key);
      // With the same description, a refusal noted at 0 ms still holds at 299,999 ms and is looked
      // at anew at 300,000 ms. A changed session or pull request ends it at once.
      if (known?.seen === seen && now() - known.at < STAYS_MS) continue;
      // The settings go in as a function, so that mayGo can read them once more after git has
      // answered.
      if (await unneeded.mayGo(group, reason, settings)) await removeOf(group, reason);
      else staying.set(group.key, { seen, at: now() });
    }
  }

  async function removeOf(group: WorktreeGroup, reason: string): Promise<void> {
    const { directory, branch } = group;
    if (branch === null) return;
    await remove({ directory, branch }, reason);
    // Somebody may have opened a session of it at the last moment.
    if (await unneeded.isTaken(group)) await vcs.restoreCopy({ directory, branch });
  }

  function follow(subscriptions: DisposableStore): void {
    const track = domainObjects.track(workSessionsObject, {
      added(sessions) {
        subscriptions.add(
          sessions.on('updated', ({ before, after }) => {
            // With 0 days a session is due the moment it is archived; with more, a later pass
            // finds it.
            const { deleteArchived, archivedDays } = settings();
            if (!before.archived && after.archived && deleteArchived && archivedDays === 0) service.requestPass();
          }),
        );
        subscriptions.add(
          sessions.on('deleted', ({ workSession: { directory, branch }, removeCopy, keepCopy }) => {
            if (removeCopy || keepCopy || !directory || !branch || !settings().deleteOnSessionDelete) return;
            // Sessions for which copyAround gives the same folder share one entry, and the later
            // replaces the earlier.
            leftBehind.set(copyAround(directory), { directory, branch });
            service.requestPass();
          }),
        );
        service.requestPass();
      },
    });
    subscriptions.add(track);
  }

  // The functions above use this constant, so those that do must not run before it is set.
  const service = createCleanupService(sdk, {
    intervalMs: CHECK_MS,
    pass: runPass,
    follow,
    failure: 'worktree cleanup sweep failed',
  });
  sdk.extensions.implement(gitPlugin.services['worktree-cleanup'], service);
}
