import {
  hostServicesOf,
  kernelFlagsObject,
  kernelWindowsObject,
  openRepairedStore,
  type PluginSdk,
} from '@vorn/kernel';
import {
  INACTIVE_CLEANUP_RULE,
  resolveCleanupAction,
  SESSION_CLEANUP_FLAG,
  sessionCleanupObject,
  sessionCleanupRulePoint,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import {
  type PullRequestEntry,
  type PullRequestSnapshot,
  pullRequestsObject,
  workSessionDirectory,
  worktreeCleanupObject,
} from '../../contracts';
import { type LoadResult, PullRequestScheduler, type PullRequestTarget } from './PullRequestScheduler';

const OLDEST_ENTRY_MS = 86_400_000;
/** How long a pull request that was just created is shown although GitHub does not find it yet. */
const CREATED_GRACE_MS = 30_000;
const BATCH_SIZE = 200;

export interface PullRequestSource {
  snapshot(directory: string): Promise<PullRequestSnapshot>;
  /** Null: the folder has to be asked about alone. */
  snapshots(directories: readonly string[]): Promise<ReadonlyMap<string, PullRequestSnapshot | null>>;
}

type Entries = Readonly<Record<string, PullRequestEntry>>;

/** What is kept of an entry when a look-up has answered. */
function mergeEntry(known: PullRequestEntry | undefined, snapshot: PullRequestSnapshot, now: number): PullRequestEntry {
  const isForgotten = known?.snapshot.pullRequest && !snapshot.pullRequest;
  const isJustCreated =
    known?.createdAt !== undefined &&
    known.snapshot.branch === snapshot.branch &&
    now - known.createdAt < CREATED_GRACE_MS;
  if (known && isForgotten && (snapshot.branch === null || isJustCreated)) return known;
  return { snapshot, updatedAt: now };
}

const recentEntries = (stored: Entries, now: number): Entries =>
  Object.fromEntries(Object.entries(stored).filter(([, { updatedAt }]) => now - updatedAt <= OLDEST_ENTRY_MS));

/** Whether a cleanup rule needs to know of pull requests while nobody looks. */
function doesCleanupAsk({ domainObjects, extensions }: PluginSdk): boolean {
  if (domainObjects.get(kernelFlagsObject)?.getState().flags[SESSION_CLEANUP_FLAG]?.value !== true) return false;
  if (domainObjects.get(worktreeCleanupObject)?.getState().deleteMerged) return true;
  const settings = domainObjects.get(sessionCleanupObject)?.getState();
  if (!settings) return false;
  const rules = extensions.list(sessionCleanupRulePoint);
  const isOn = (key: string) => resolveCleanupAction(rules, key, settings) !== 'off';
  return (
    isOn('vorn.git/pull-request-merged') ||
    isOn('vorn.git/pull-request-closed') ||
    (isOn(INACTIVE_CLEANUP_RULE) && isOn('vorn.git/pull-request-keep'))
  );
}

/** Keeps the pull request of each session's folder up to date, at a pace that follows what people look at. */
export function providePullRequests(sdk: PluginSdk, source: PullRequestSource): void {
  const store = openRepairedStore<{ byDirectory: Entries }>(hostServicesOf(sdk).storage, {
    namespace: 'pull-requests',
    fields: { byDirectory: pullRequestsObject.state.shape.byDirectory },
    defaults: { byDirectory: {} },
  });
  const reports = new Map<string, { directories: readonly string[]; visible: boolean }>();
  let targets: readonly PullRequestTarget[] = [];
  const isVisible = () => [...reports.values()].some(({ visible }) => visible);

  function setEntries(byDirectory: Entries): void {
    object.update((state) => ({ ...state, byDirectory }));
    store.set({ byDirectory });
  }

  function take(directory: string, snapshot: PullRequestSnapshot): LoadResult {
    if (!targets.some((target) => target.directory === directory)) return 'loaded';
    const { githubStatus: status } = snapshot;
    if (status !== 'unsupported' && object.state.githubStatus?.status !== status) {
      object.update((state) => ({ ...state, githubStatus: { status, checkedAt: Date.now() } }));
    }
    // What is known stays: that GitHub cannot be asked says nothing about it.
    if (status !== 'ready' && status !== 'unsupported') return 'unavailable';
    const { byDirectory } = object.state;
    const known = byDirectory[directory];
    const entry = mergeEntry(known, snapshot, Date.now());
    if (entry !== known) setEntries({ ...byDirectory, [directory]: entry });
    return 'loaded';
  }

  const scheduler = new PullRequestScheduler({
    getTargets: () => targets,
    load: async (directory) => take(directory, await source.snapshot(directory)),
    async loadMany(directories) {
      const results = new Map<string, LoadResult>();
      for (let start = 0; start < directories.length; start += BATCH_SIZE) {
        const answers = await source.snapshots(directories.slice(start, start + BATCH_SIZE));
        for (const [directory, snapshot] of answers) if (snapshot) results.set(directory, take(directory, snapshot));
      }
      return results;
    },
    isVisible,
    shouldPollInBackground: () => doesCleanupAsk(sdk),
  });

  const object = sdk.domainObjects.provide(pullRequestsObject, () => ({
    initialState: { byDirectory: recentEntries(store.get('byDirectory'), Date.now()), githubStatus: null },
    methods: {
      setActive({ windowId, directories, visible }) {
        const wasVisible = isVisible();
        reports.set(windowId, { directories, visible });
        followTargets();
        if (!isVisible()) return;
        if (!scheduler.isRunning) scheduler.start();
        else if (!wasVisible) void scheduler.refreshAll();
      },
      refresh: ({ directory, settle }) => scheduler.request(directory, settle),
      recordCreated({ directory, branch, pullRequest }) {
        const { byDirectory } = object.state;
        const { identity = null, repository = null, parentRepository = null } = byDirectory[directory]?.snapshot ?? {};
        const snapshot = {
          identity,
          repository,
          parentRepository,
          branch,
          pullRequest,
          githubStatus: 'ready' as const,
        };
        setEntries({ ...byDirectory, [directory]: { snapshot, updatedAt: Date.now(), createdAt: Date.now() } });
      },
    },
  }));

  /** The folders of all sessions, in the order of the sessions. */
  function readTargets(): PullRequestTarget[] {
    const shown = new Set([...reports.values()].flatMap(({ visible, directories }) => (visible ? directories : [])));
    const workspaces = sdk.domainObjects.get(workspacesObject)?.getState().workspaces ?? [];
    const found = new Map<string, PullRequestTarget>();
    for (const session of sdk.domainObjects.get(workSessionsObject)?.getState().workSessions ?? []) {
      const directory = workSessionDirectory(session, workspaces);
      if (directory === undefined) continue;
      const live = !session.archived || found.get(directory)?.live === true;
      found.set(directory, { directory, active: shown.has(directory), live });
    }
    return [...found.values()];
  }

  function followTargets(): void {
    targets = readTargets();
    if (targets.length === 0) return;
    const known = new Set(targets.map(({ directory }) => directory));
    const { byDirectory } = object.state;
    const kept = Object.entries(byDirectory).filter(([directory]) => known.has(directory));
    if (kept.length < Object.keys(byDirectory).length) setEntries(Object.fromEntries(kept));
    if (scheduler.isRunning) void scheduler.syncTargets(targets);
  }

  for (const followed of [workSessionsObject, workspacesObject]) {
    sdk.domainObjects.track(followed, {
      added(handle) {
        handle.subscribe(followTargets);
        followTargets();
      },
      removed: followTargets,
    });
  }
  sdk.domainObjects.track(kernelWindowsObject, {
    added: (windows) =>
      void windows.on('closed', ({ windowId }) => {
        if (reports.delete(windowId)) followTargets();
      }),
  });
  sdk.onDispose(() => scheduler.stop());
}
