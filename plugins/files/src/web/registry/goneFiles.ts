import { createValue, type PluginSdk } from '@vorn/kernel';
import {
  type ContributedStore,
  type Pane,
  panesObject,
  toSlashPath,
  watchFileChanges,
  workSessionFolders,
} from '@vorn/plugin-work-sessions/contracts';
import { documentsObject, FILES_PANE_KIND, filesPaneLocation, filesPanePath, openFilesObject } from '../../contracts';
import { hasUnreadableName } from '../../shared/unreadableNames';

/** Who writes a file anew may delete it first. */
const REST_MS = 200;

export interface GoneFiles extends ContributedStore<ReadonlySet<string>> {
  /** Looks whether the pane's file is there. */
  look(workSessionId: string, pane: Pane): Promise<void>;
}

/** Whether the path, or a folder above it, is among these. */
function isInOneOf(places: ReadonlySet<string>, path = ''): boolean {
  const whole = toSlashPath(path);
  for (let end = whole.length; end > 0; end = whole.lastIndexOf('/', end - 1)) {
    if (places.has(whole.slice(0, end))) return true;
  }
  return false;
}

/** The panes whose files were deleted, renamed or moved by something else than the tree. */
export function createGoneFiles(sdk: PluginSdk): GoneFiles {
  const gone = createValue<ReadonlySet<string>>(new Set());

  async function look(workSessionId: string, pane: Pane): Promise<void> {
    const place = filesPaneLocation(pane, workSessionFolders(sdk, workSessionId));
    const documents = sdk.domainObjects.get(documentsObject);
    if (!place || !documents) return;
    const { workspaceDirectory, relativePath } = place;
    // Where nobody can look, nothing is said to be gone.
    const found = await documents.methods
      .existingPaths({ workspaceDirectory, relativePaths: [relativePath] })
      .catch(() => null);
    // A pipe or a socket is no file, and still there.
    const isThere = () =>
      documents.methods.read(place).then(
        () => true,
        () => false,
      );
    const isGone = found?.paths.length === 0 && !hasUnreadableName(relativePath) && !(await isThere());
    const { panes = [] } = sdk.domainObjects.get(panesObject)?.getState().byWorkSession[workSessionId] ?? {};
    const now = panes.find(({ id }) => id === pane.id);
    // Renamed in the tree meanwhile, so another look tells how its file is.
    if (now && filesPanePath(now) !== filesPanePath(pane)) return;
    gone.set((before) => {
      if (before.has(pane.id) === isGone) return before;
      return new Set(isGone ? [...before, pane.id] : [...before].filter((id) => id !== pane.id));
    });
    const openFiles = sdk.domainObjects.get(openFilesObject);
    const isUnsaved = openFiles?.getState().documents.some(({ paneId, dirty }) => paneId === pane.id && dirty);
    // No view of a covered pane would.
    if (isGone === false && isUnsaved)
      await openFiles?.methods.letGoOfUnedited({ workSessionId, paneId: pane.id }).catch(() => {});
  }

  /** Since the last look. */
  let changed = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  function lookAtChanged(): void {
    const { byWorkSession = {} } = sdk.domainObjects.get(panesObject)?.getState() ?? {};
    for (const [workSessionId, { panes }] of Object.entries(byWorkSession)) {
      for (const pane of panes) {
        if (pane.kind === FILES_PANE_KIND && isInOneOf(changed, filesPanePath(pane))) void look(workSessionId, pane);
      }
    }
    changed = new Set();
  }
  const stop = watchFileChanges(sdk, {}, (changes) => {
    for (const { path } of changes) changed.add(toSlashPath(path));
    clearTimeout(timer);
    timer = setTimeout(lookAtChanged, REST_MS);
  });
  sdk.onDispose(() => {
    clearTimeout(timer);
    return stop();
  });
  return { subscribe: gone.subscribe, get: gone.get, look };
}
