/*
 * Shows folders in a window's page and turns what the person does there into absolute paths. One
 * loop carries it: each pass lists the current folder, shows it and waits for an action that
 * changes the filter, changes the folder or names a choice. A choice is checked against the disk;
 * a good one closes the chooser and ends the loop, while others show a folder again, with a
 * problem where there is one. Cancelling gives an empty list, which becomes undefined when saving.
 */
import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { FileFilter, OpenDialogOptions, SaveDialogOptions } from '../DesktopShell';
import type { Surfaces } from '../surfaces/Surfaces';
import type { FolderEntry, FolderView } from '../surfaces/views';

type Picks = FolderView['picks'];

const WORDS: Record<Picks, { title: string; action: string }> = {
  files: { title: 'Open file', action: 'Open' },
  folders: { title: 'Choose folder', action: 'Choose' },
  name: { title: 'Save as', action: 'Save' },
};

/** Lets the person choose in the window's page, where the system has no file dialog. */
export function openInPage(surfaces: Surfaces, options: OpenDialogOptions): Promise<string[]> {
  return choose(surfaces, options.directory ? 'folders' : 'files', options);
}

export async function saveInPage(surfaces: Surfaces, options: SaveDialogOptions): Promise<string | undefined> {
  return (await choose(surfaces, 'name', options))[0];
}

async function choose(
  surfaces: Surfaces,
  picks: Picks,
  options: OpenDialogOptions & SaveDialogOptions,
): Promise<string[]> {
  const filters = options.filters ?? [];
  const start = await startOf(options.defaultPath, picks);
  let { folder, name } = start;
  let filter = 0;
  let problem = '';
  // The path of the last choice that met a problem. Saving over an existing file fails once, and
  // goes through when the same path comes again.
  let refused = '';
  let { isUnexpected = false } = options;
  while (true) {
    // A folder that cannot be read gives undefined, not an empty list: the chooser then says so
    // and the person can go elsewhere. Without filters, index 0 finds undefined, which admits
    // every name.
    const entries = await list(folder, picks, filters[filter]).catch(() => undefined);
    const action = await surfaces.showFolder({
      ...WORDS[picks],
      ...(options.title && { title: options.title }),
      picks,
      multiple: options.multiple === true,
      path: folder,
      entries: entries ?? [],
      filters: filters.map((kind) => kind.name),
      filter,
      name,
      problem: problem || (entries ? '' : `"${folder}" cannot be read.`),
      isUnexpected,
    });
    isUnexpected = false;
    problem = '';
    if (!action) return [];
    if (action.kind === 'filter') filter = action.filter;
    else if (action.kind === 'go') folder = resolvePath(folder, action.path);
    else {
      const paths = action.names.map((chosen) => resolvePath(folder, chosen));
      // "Projects" chooses the folder, "Projects/" leads into it.
      const isWayOn = action.names[0]?.endsWith('/') === true;
      const outcome = await examine(paths, picks, isWayOn, refused);
      if (outcome.kind === 'done') {
        await surfaces.closeChooser();
        return paths;
      }
      // A save keeps its name on the way into another folder. When opening, the name belonged to
      // the folder that is left.
      if (outcome.kind === 'folder') ({ folder, name } = { folder: outcome.path, name: picks === 'name' ? name : '' });
      else {
        ({ problem } = outcome);
        name = action.names.length === 1 ? (action.names[0] ?? '') : '';
        refused = paths[0] ?? '';
      }
    }
  }
}

type Outcome = { kind: 'done' } | { kind: 'folder'; path: string } | { kind: 'problem'; problem: string };

/** What comes of a choice: it is good, it leads into another folder, or it is impossible. */
async function examine(paths: string[], picks: Picks, isWayOn: boolean, refused: string): Promise<Outcome> {
  const [first] = paths;
  if (!first) return { kind: 'problem', problem: 'Choose a file, or type its name.' };
  // The first path that is a folder to enter or a problem decides for all of them.
  for (const path of paths) {
    const found = await stat(path).catch(() => undefined);
    if (picks === 'name') {
      if (found?.isDirectory()) return { kind: 'folder', path };
      // The file may be missing, but nothing here makes folders, so its parent has to exist.
      if (!(await stat(dirname(path)).catch(() => undefined))) {
        return { kind: 'problem', problem: `There is no folder "${dirname(path)}".` };
      }
      // Saving under the same name a second time means it.
      if (found && refused !== path) {
        return { kind: 'problem', problem: `"${basename(path)}" exists already. Save again to replace it.` };
      }
    } else if (!found) return { kind: 'problem', problem: `There is no "${basename(path)}" in "${dirname(path)}".` };
    else if (found.isDirectory() && (picks === 'files' || isWayOn)) return { kind: 'folder', path };
    else if (!found.isDirectory() && picks === 'folders') {
      return { kind: 'problem', problem: `"${basename(path)}" is not a folder.` };
    }
  }
  return { kind: 'done' };
}

/**
 * A relative path counts from the home folder, which also steps in when the parent is missing. For
 * "notes/a.txt" where only "notes" exists, saving starts in "notes" with "a.txt" filled in, and
 * opening starts there without a name.
 */
async function startOf(path: string | undefined, picks: Picks): Promise<{ folder: string; name: string }> {
  const wanted = resolvePath(homedir(), path ?? '.');
  const found = await stat(wanted).catch(() => undefined);
  if (found?.isDirectory()) return { folder: wanted, name: '' };
  const folder = dirname(wanted);
  const exists = await stat(folder).catch(() => undefined);
  return { folder: exists ? folder : homedir(), name: picks === 'name' || found ? basename(wanted) : '' };
}

/**
 * An absolute path replaces the folder. Only "~" alone or before a slash means home: "~/a" leads
 * there, while "~a" is a name in the folder.
 */
function resolvePath(folder: string, path: string): string {
  return resolve(folder, path.replace(/^~(?=\/|$)/, homedir()));
}

async function list(folder: string, picks: Picks, filter: FileFilter | undefined): Promise<FolderEntry[]> {
  // The first ones of a process cost it 7 MB and some time: not before somebody looks at a folder.
  const changedFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });
  const nameOrder = new Intl.Collator(undefined, { numeric: true });
  const names = (await readdir(folder)).filter((name) => !name.startsWith('.'));
  const entries = await Promise.all(
    names.map(async (name) => {
      // A broken link, or a file that vanishes after readdir, drops out here and does not fail the
      // whole list.
      const found = await stat(join(folder, name)).catch(() => undefined);
      const isFolder = found?.isDirectory() === true;
      const isWanted = found !== undefined && (isFolder || (picks !== 'folders' && admits(filter, name)));
      return isWanted ? [{ name, isFolder, changed: changedFormat.format(found.mtime) }] : [];
    }),
  );
  // Folders come first, then names decide, with "file2" before "file10" because the collator is
  // numeric.
  return entries
    .flat()
    .toSorted((one, other) => Number(other.isFolder) - Number(one.isFolder) || nameOrder.compare(one.name, other.name));
}

/**
 * Case does not matter, but the dot does: "jpg" admits "A.JPG" and not a file named "jpg".
 */
function admits(filter: FileFilter | undefined, name: string): boolean {
  if (!filter || filter.extensions.includes('*')) return true;
  const lower = name.toLowerCase();
  return filter.extensions.some((extension) => lower.endsWith(`.${extension.toLowerCase()}`));
}
