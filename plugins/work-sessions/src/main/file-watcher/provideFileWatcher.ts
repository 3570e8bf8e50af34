/*
 * Keeps one watcher on the folders that workspaces and sessions use, and passes its batches on as
 * `changed` events of a domain object whose state lists what is watched. A change to workspaces or
 * sessions leads to `reconcile`, which works out the folders anew and hands them to the watcher.
 * Chats that finish and turns to another pane ask it to tell of what it does not watch. `start`
 * fills the shared `stops` list, which `stop` empties.
 */
import { realpath } from 'node:fs/promises';
import type { PluginSdk, StateOf } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { fileWatcherObject, panesObject, workSessionsObject, workspacesObject } from '../../contracts';
import { foldersToWatch } from './foldersToWatch';
import { watchTree } from './watchTree';
import { WorkspaceWatcher } from './WorkspaceWatcher';

/** Tells of every change in the folders that sessions work in, from `start` until `stop`. */
export function provideFileWatcher(sdk: PluginSdk): { start: () => Promise<void>; stop: () => Promise<void> } {
  const object = sdk.domainObjects.provide(fileWatcherObject, () => ({ initialState: { watched: [] }, methods: {} }));
  const stops: (() => unknown)[] = [];

  async function start(): Promise<void> {
    const watcher = new WorkspaceWatcher({
      subscribe: watchTree,
      realPath: realpath,
      logger: sdk.logger,
      onChanges: (batch) => object.emit('changed', batch),
      onStatus: (watched) => object.setState({ watched }),
    });
    let isStopped = false;
    let reconcileQueue = Promise.resolve();
    let known = '';
    const reconcile = () => {
      const { workspaces = [], unavailableFolderIds } = sdk.domainObjects.get(workspacesObject)?.getState() ?? {};
      const sessions = sdk.domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
      const places = JSON.stringify([
        workspaces.map(({ folders }) => folders.map(({ path }) => path)),
        // One that is there again gets a new chance, too.
        unavailableFolderIds,
        sessions.map(({ workspaceId, directory }) => directory && [workspaceId, directory]),
      ]);
      // A change of state that leaves paths, unavailable ids and session directories alone gives
      // the same text and ends here, without another look at the disk.
      if (places === known) return;
      known = places;
      // Looking for folders takes time, so the runs are chained: an older answer cannot reach the
      // watcher after a newer one.
      reconcileQueue = reconcileQueue.then(async () => {
        const folders = await foldersToWatch(workspaces, sessions);
        // `stop` may come while the folders are still being looked for, and a disposed watcher
        // must not be given new ones.
        if (!isStopped) watcher.reconcile(folders);
      });
    };
    let activePanes = '';
    /** Whoever turns to another pane may have changed something in a terminal. */
    const noteTurn = ({ byWorkSession }: StateOf<typeof panesObject>) => {
      const active = Object.values(byWorkSession).map(({ activePaneId }) => activePaneId);
      if (active.join() !== activePanes) watcher.tellOfUnwatched();
      activePanes = active.join();
    };
    stops.push(
      sdk.domainObjects.track(workspacesObject, { added: (handle) => void handle.subscribe(reconcile) }),
      sdk.domainObjects.track(workSessionsObject, { added: (handle) => void handle.subscribe(reconcile) }),
      sdk.domainObjects.track(chatsObject, {
        added: (chats) =>
          void chats.on('updated', ({ before, after }) => {
            // Only the step from busy to idle counts; an update from idle to idle tells nothing.
            const hasWorked = before.activity.status !== 'idle' && after.activity.status === 'idle';
            if (hasWorked) watcher.tellOfUnwatched();
          }),
      }),
      sdk.domainObjects.track(panesObject, { added: (panes) => void panes.subscribe(noteTurn) }),
      async () => {
        isStopped = true;
        await watcher.dispose();
        object.setState({ watched: [] });
      },
    );
    reconcile();
    await reconcileQueue;
  }

  return {
    start,
    async stop() {
      // `splice(0)` empties the list as it is read, so a second `stop` does not run the same
      // functions again.
      await Promise.all(stops.splice(0).map((stop) => stop()));
    },
  };
}
