/*
 * Provides the domain object that holds the workspaces and the active one, and keeps both in the
 * store. Each change goes through save, which writes to the store, then replaces the state in
 * memory and publishes it; announce afterwards emits the event with the state before and after.
 * Beside that, checkFolders runs at the start, on a timer and after changes of folders: it finds
 * the folders that are missing and stores the marks by which moved folders are recognised. Its
 * slow steps run while methods may change the workspaces, so code after an await must not rely on
 * what was read before it.
 */
import { randomUUID } from 'node:crypto';
import { basename, dirname } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { KernelError, messageOf, type PluginSdk, trackEvent } from '@vorn/kernel';
import type { z } from 'zod';
import {
  DEFAULT_IDENTITY_COLOR,
  HAS_WORKSPACES_CONTEXT_KEY,
  type PathAuthorization,
  type Workspace,
  workSessionsObject,
  workspacesObject,
} from '../../contracts';
import { openStore } from '../storage/stores';
import { authorizeWorkspacePath } from './authorizeWorkspacePath';
import { markOf } from './movedFolders';
import { createNewFolders, findNewFolderLocation, newFolderPath } from './newFolders';
import { revealInWorkspace } from './revealInWorkspace';
import { takeSessionsAlong } from './takeSessionsAlong';
import { findUnavailableFolders, normalizeWorkspaceFolders, withFolderIds } from './workspaceFolders';

interface WorkspacesOptions {
  createId?: () => string;
  now?: () => number;
  /** Where new folders are offered first. */
  usualLocations?: readonly string[];
  folderCheckMs?: number;
}

type Methods = (typeof workspacesObject)['methods'];
type MethodInput<Name extends keyof Methods> = z.output<Methods[Name]['input']>;

const names = new Intl.Collator(undefined, { sensitivity: 'base' });
const compareWorkspaceNames = (one: Workspace, other: Workspace) => names.compare(one.name, other.name);
/**
 * Cuts off the part up to the first slash: "plugin/key" becomes "key". A key without a slash stays
 * whole, since indexOf then gives -1 and the slice starts at 0.
 */
const localName = (key: string) => key.slice(key.indexOf('/') + 1);

/** The name that was given, else that of the primary folder, with a number when another workspace has it. */
function chooseName(given: string | undefined, primaryPath: string, others: readonly Workspace[]): string {
  // A given name is only trimmed and may equal that of another workspace; numbers are added to
  // derived names alone.
  if (given?.trim()) return given.trim();
  const name = basename(primaryPath);
  const taken = new Set(others.map((workspace) => workspace.name.toLocaleLowerCase()));
  let candidate = name;
  // Letter case doesn't count. For the folder /code/app beside workspaces "App" and "app (2)", the
  // candidates "app" and "app (2)" are taken, and the result is "app (3)".
  for (let number = 2; taken.has(candidate.toLocaleLowerCase()); number++) candidate = `${name} (${number})`;
  return candidate;
}

/** Keeps the workspaces, watches whether their folders are there, and says which paths belong to them. */
export function provideWorkspaces(sdk: PluginSdk, options: WorkspacesOptions = {}): void {
  const { createId = randomUUID, now = Date.now, usualLocations, folderCheckMs = 30_000 } = options;
  const store = openStore(sdk, 'workspaces');
  const locationStore = openStore(sdk, 'new-folder-location');
  // These are the working copies for all methods below. The workspaces array is replaced as a
  // whole by save and never changed in place, which is why readState sorts a copy.
  let { workspaces, activeId } = store.snapshot();
  let unavailableFolderIds: string[] = [];
  let isDisposed = false;

  const readState = () => ({
    workspaces: [...workspaces].sort(compareWorkspaceNames),
    activeId,
    unavailableFolderIds,
  });
  const hasWorkspaces = () => sdk.context.set(localName(HAS_WORKSPACES_CONTEXT_KEY), workspaces.length > 0);
  const find = (id: string) => {
    const workspace = workspaces.find((candidate) => candidate.id === id);
    if (!workspace) throw new KernelError('NOT_FOUND', 'Workspace not found.');
    return workspace;
  };

  const object = sdk.domainObjects.provide(workspacesObject, () => ({
    initialState: readState(),
    methods: {
      create,
      update,
      remove: ({ id }) => remove(id),
      setActive: ({ id }) => {
        // Null is a valid choice and means that no workspace is active.
        if (id !== null && !workspaces.some((workspace) => workspace.id === id)) {
          throw new KernelError('VALIDATION', `There is no workspace "${id}".`);
        }
        save(workspaces, id);
      },
      authorize: ({ path, rule }) => authorize(path, rule),
      checkFolders: () => checkFolders(),
      newFolderLocation: async () => ({ path: await findNewFolderLocation(locationStore, usualLocations) }),
      newFolderPath: ({ parentPath, name }) => ({ path: newFolderPath(parentPath, name) }),
      rememberNewFolderLocation: ({ path }) => void locationStore.set({ lastParentPath: path }),
      revealInFileManager: ({ path }) => revealInWorkspace(sdk, path, authorize),
    },
  }));

  function create(input: MethodInput<'create'>): Workspace {
    const { folders, createFolders = [], source } = input;
    // The folders have to exist before they are normalized, because that resolves them on the
    // disk. Normalizing and saving both happen inside the callback, so that createNewFolders
    // removes the new folders again if either throws.
    const workspace = createNewFolders(folders, createFolders, (made): Workspace => {
      const normalized = normalizeWorkspaceFolders(made);
      const time = now();
      const created: Workspace = {
        id: createId(),
        name: chooseName(input.name, normalized[0]?.path ?? '', workspaces),
        color: input.color ?? DEFAULT_IDENTITY_COLOR,
        folders: withFolderIds(normalized, [], createId),
        createdAt: time,
        updatedAt: time,
      };
      save([...workspaces, created]);
      return created;
    });
    announce('created', null, workspace, source);
    trackEvent(sdk, 'workspace-created', {
      ...(source !== undefined && { source }),
      folderCount: workspace.folders.length,
    });
    const [firstNew] = createFolders;
    // Reached only after the workspace was saved, so a failed attempt doesn't change the
    // suggestion. With several new folders, the parent of the first one counts.
    if (firstNew !== undefined) rememberLocation(dirname(firstNew));
    // Not awaited: a slow disk must not hold back the answer, and a change in availability is
    // published later.
    void checkFolders();
    return workspace;
  }

  async function update({ id, name, color, folders, source }: MethodInput<'update'>): Promise<Workspace> {
    const normalized = normalizeWorkspaceFolders(folders);
    const known = find(id);
    const { name: knownName, color: knownColor = DEFAULT_IDENTITY_COLOR } = known;
    // A field that was left out counts as unchanged, and a workspace without a color compares as
    // if it had the default one.
    const hasNewLook = (name ?? knownName) !== knownName || (color ?? knownColor) !== knownColor;
    const hasSameFolders = normalized.every(({ path }, index) => path === known.folders[index]?.path);
    // The workspace comes last: who is ended meanwhile finds its folder still missing, and does this again.
    if (!hasNewLook || !hasSameFolders) await takeSessionsAlong(sdk, store, known, normalized);
    // Looked up again because the questions to the user may have taken long. Changes made
    // meanwhile are kept, and a workspace that was removed meanwhile ends in NOT_FOUND instead of
    // coming back.
    const before = find(id);
    const others = workspaces.filter((workspace) => workspace.id !== id);
    const after: Workspace = {
      ...before,
      name: name === undefined ? before.name : chooseName(name, normalized[0]?.path ?? '', others),
      ...(color !== undefined && { color }),
      folders: withFolderIds(normalized, before.folders, createId),
      updatedAt: now(),
    };
    save(workspaces.map((workspace) => (workspace.id === id ? after : workspace)));
    announce('updated', before, after, source);
    void checkFolders();
    return after;
  }

  function remove(id: string): { deleted: boolean } {
    const before = workspaces.find((workspace) => workspace.id === id);
    if (!before) return { deleted: false };
    const remaining = workspaces.filter((workspace) => workspace.id !== id);
    const [next] = [...remaining].sort(compareWorkspaceNames);
    // If the active workspace goes, the first of the rest by name takes its place: without an
    // active "B", "A" follows out of "C" and "A". After the last one, it is null. Removing another
    // workspace leaves the choice alone.
    save(remaining, activeId === id ? (next?.id ?? null) : activeId);
    announce('deleted', before, null);
    trackEvent(sdk, 'workspace-removed', { folderCount: before.folders.length });
    return { deleted: true };
  }

  /** Stores first: what is shown as saved is on the disk. */
  function save(changed: Workspace[], active = activeId): void {
    try {
      // If this throws, the assignments below are not reached, so memory and the published state
      // still show the old workspaces.
      store.set({ workspaces: changed, activeId: active });
    } catch (error) {
      throw new KernelError('INTERNAL', `Could not save the workspaces: ${messageOf(error)}`, { cause: error });
    }
    workspaces = changed;
    activeId = active;
    publish();
  }

  function publish(): void {
    // Every publish also renews the context key, so that it follows the number of workspaces.
    object.setState(readState());
    hasWorkspaces();
  }

  function announce(
    event: 'created' | 'updated' | 'deleted',
    before: Workspace | null,
    after: Workspace | null,
    source?: string,
  ): void {
    object.emit(event, { before, after, ...(source !== undefined && { source }) });
  }

  function rememberLocation(path: string): void {
    try {
      // The workspace is already saved when this runs, so a failure is logged and doesn't make the
      // creation fail.
      locationStore.set({ lastParentPath: path });
    } catch (error) {
      sdk.logger.warn("Couldn't remember the new folder location.", error);
    }
  }

  async function checkFolders(): Promise<void> {
    const missing = await findUnavailableFolders(workspaces);
    await rememberMarks(missing);
    // The check may end after the plugin was disposed, and then nothing may be published. The ids
    // come in the order of the folders, so joining them is enough to notice a change, and an
    // unchanged result causes no update.
    if (isDisposed || missing.join() === unavailableFolderIds.join()) return;
    unavailableFolderIds = missing;
    publish();
  }

  /** They stay as they were, whatever stands at the old place by now: by them a folder is known again at its new one. */
  async function rememberMarks(missing: readonly string[]): Promise<void> {
    const known = store.get('marks');
    const entries = workspaces
      .flatMap(({ folders }) => folders)
      .map(async ({ id, path }) => {
        // A mark that is known is kept without looking at the disk. A missing folder without one
        // gets an empty mark, which counts as unknown, so the next check tries again.
        const mark = known[path] || (missing.includes(id) ? '' : await markOf(path));
        return [path, mark ?? ''] as const;
      });
    // Built from the present folders alone, so marks of paths that no workspace has any more drop
    // out with the next write.
    const marks = Object.fromEntries(await Promise.all(entries));
    // Without this comparison the timer would write to the store on every round.
    if (isDisposed || isDeepStrictEqual(marks, known)) return;
    try {
      store.set({ marks });
    } catch (error) {
      sdk.logger.warn("Couldn't remember by what the folders of workspaces are known again.", error);
    }
  }

  function authorize(path: string, rule: 'folder' | 'primary' | 'inside'): Promise<PathAuthorization> {
    // Read anew on every call, as sessions come and go; as long as their object isn't provided,
    // the list is empty.
    const sessions = sdk.domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
    return authorizeWorkspacePath(workspaces, sessions, path, rule);
  }

  hasWorkspaces();
  void checkFolders();
  const timer = setInterval(() => void checkFolders(), folderCheckMs);
  // The timer alone must not keep the process running.
  timer.unref();
  sdk.onDispose(() => {
    isDisposed = true;
    clearInterval(timer);
  });
}
