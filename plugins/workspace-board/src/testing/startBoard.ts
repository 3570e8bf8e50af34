/*
 * Starts the board's real main part in joined kernels with storage in memory, next to a bare work
 * sessions plugin whose object the helper provides itself. Callers get the handles to change the
 * board, emit session events, open windows and inspect what was saved. Without readers `earlier`
 * is an empty object, not undefined, so the default file readers stay out.
 */
import type { HostServices, PluginSdk } from '@vorn/kernel';
import { createJoinedKernels, memoryStorage } from '@vorn/kernel/testing';
import { workSessionsObject, type WorkSession, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { boardObject, workspaceBoardPlugin } from '../contracts';
import type { EarlierBoards } from '../main/boardFile';
import { createWorkspaceBoardMainPlugin } from '../main/entry';

interface StartOptions extends EarlierBoards {
  /** What lies on the disk, by namespace. It changes as the board is saved. */
  saved?: Record<string, object>;
  sessions?: WorkSession[];
  web?: (sdk: PluginSdk) => void;
}

/** The board's main part beside a list of work sessions. */
export async function startBoard({ saved = {}, sessions = [], web, ...earlier }: StartOptions = {}) {
  const storage = memoryStorage(saved);
  let provideSessions: PluginSdk | undefined;
  const { main, openWindow, logger } = createJoinedKernels(
    [
      {
        manifest: { ...workSessionsPlugin.manifest, requires: {}, contributes: {} },
        definitions: workSessionsPlugin.definitions,
        // Keeps the plugin's sdk, so that the sessions can be provided further down.
        main: (sdk) => void (provideSessions = sdk),
      },
      {
        manifest: { ...workspaceBoardPlugin.manifest, requires: {}, contributes: {} },
        definitions: workspaceBoardPlugin.definitions,
        main: createWorkspaceBoardMainPlugin(earlier).register,
        ...(web && { web }),
      },
    ],
    { hostServices: () => ({ storage }) as Partial<HostServices> },
  );
  // Runs first because it sets `provideSessions`. The sessions therefore arrive when the board is
  // already up, which takes the `added` path of its tracking.
  await main.activate();
  // The board only reads the state and listens to events, so no methods are needed.
  const workSessions = provideSessions!.domainObjects.provide(workSessionsObject, () => ({
    initialState: { workSessions: sessions },
    methods: {} as never,
  }));
  const board = main.sdkFor(workspaceBoardPlugin.manifest.id).domainObjects.get(boardObject)!;
  return { board, storage, saved, workSessions, openWindow, lines: logger.lines };
}
