/*
 * Checks, creates and, on failure, takes back the folders that a workspace wants new, and suggests
 * where the next one could go. Both ways in, createNewFolders and newFolderPath, resolve the
 * parent to its real path and check the name before they join the two. Only createNewFolders
 * writes: it checks every request, makes the folders, hands the final paths to its save callback,
 * and undoes its own work when anything in between throws. Failures of the file system are turned
 * into KernelErrors with a sentence for the user.
 */
import { existsSync, mkdirSync, realpathSync, rmdirSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, join } from 'node:path';
import { KernelError } from '@vorn/kernel';
import { personalFolder, QUOTA_USED_UP } from '@vorn/kernel/files';
import type { WorkspaceFolderInput } from '../../contracts';
import type { StoreOf } from '../storage/stores';
import { probeDirectory } from './realPaths';

const invalid = (message: string) => new KernelError('VALIDATION', message);

export function validateFolderName(name: string): string {
  const trimmed = name.trim();
  // Windows forbids more characters than other systems, so "a:b" is refused there and accepted on
  // Linux. Both lists hold the two slashes, so a name can't reach into another folder.
  const forbidden = process.platform === 'win32' ? /[/\\\0<>:"|?*]/ : /[/\\\0]/;
  if (['', '.', '..'].includes(trimmed) || forbidden.test(trimmed)) {
    throw invalid(`"${trimmed}" can't be used as a folder name.`);
  }
  return trimmed;
}

export function resolveFolderLocation(path: string): string {
  try {
    // A relative path gives false here and ends in the error below, so nothing is resolved against
    // the working directory of the process.
    const real = isAbsolute(path) && realpathSync(path);
    if (real && statSync(real).isDirectory()) return real;
  } catch {
    // Whatever is wrong with it, it is no place for a folder.
  }
  throw invalid('Choose an existing folder location.');
}

const alreadyThere = (name: string) => invalid(`A folder named "${name}" already exists in that location.`);

export function folderCreationError(error: unknown, name: string): KernelError {
  const business = (message: string) => new KernelError('BUSINESS', message, { cause: error });
  switch ((error as NodeJS.ErrnoException).code) {
    case 'EEXIST':
      return alreadyThere(name);
    case 'EACCES':
    case 'EPERM':
      return business("You don't have permission to create a folder in that location. Choose another location.");
    case 'EROFS':
      return business('That location is read-only. Choose another location for the new folder.');
    case 'ENOSPC':
    case QUOTA_USED_UP:
      return business("There isn't enough disk space to create the folder.");
    case 'ENAMETOOLONG':
      return invalid(`"${name}" is too long for a folder name.`);
    default:
      return business(`The folder "${name}" couldn't be created.`);
  }
}

function createFolder(path: string): void {
  try {
    // Not recursive on purpose of the checks around it: an existing folder raises EEXIST instead
    // of passing silently, so createNewFolders never counts a folder as made that was there
    // before.
    mkdirSync(path);
  } catch (error) {
    throw folderCreationError(error, basename(path));
  }
}

function destinationOf(requested: string, folders: readonly WorkspaceFolderInput[]): string {
  if (!folders.some(({ path }) => path === requested)) {
    throw invalid("A new folder must also be one of the workspace's folders.");
  }
  // This has to look at the path as it was sent, because join and realpathSync would resolve such
  // segments away. Both kinds of slash are split on every platform.
  if (requested.split(/[/\\]/).some((segment) => segment === '.' || segment === '..')) {
    throw invalid("A new folder's path can't contain . or .. segments.");
  }
  return join(resolveFolderLocation(dirname(requested)), validateFolderName(basename(requested)));
}

/** Makes the requested folders and saves the workspace that wants them. Without the workspace no folder stays. */
export function createNewFolders<Result>(
  folders: readonly WorkspaceFolderInput[],
  requested: readonly string[],
  save: (folders: WorkspaceFolderInput[]) => Result,
): Result {
  // All requests are checked before the first folder is made, so an invalid one leaves the disk
  // untouched. As a map, it makes a path that is requested twice only once.
  const destinations = new Map(requested.map((path) => [path, destinationOf(path, folders)]));
  const made: string[] = [];
  try {
    for (const destination of destinations.values()) {
      createFolder(destination);
      made.push(destination);
    }
    // Folders that were not requested keep their path. The save must do its work synchronously: a
    // promise that rejects later would not reach the catch below, and the folders would stay.
    return save(folders.map(({ path, isPrimary }) => ({ path: destinations.get(path) ?? path, isPrimary })));
  } catch (error) {
    for (const path of made.reverse()) {
      try {
        // rmdirSync removes only empty folders, so content that has arrived meanwhile survives. A
        // failure here must not hide the first error, which is thrown afterwards.
        rmdirSync(path);
      } catch {
        // Somebody has put something into it.
      }
    }
    throw error;
  }
}

/** Where a new folder would lie, when nothing is there yet. */
export function newFolderPath(parentPath: string, name: string): string {
  const valid = validateFolderName(name);
  const path = join(resolveFolderLocation(parentPath), valid);
  if (existsSync(path)) throw alreadyThere(valid);
  return path;
}

const defaultFolderLocations = () => [personalFolder('DOCUMENTS'), homedir()];

/** The place to offer for a new folder: the last one chosen, if it is still there. */
export async function findNewFolderLocation(
  store: StoreOf<'new-folder-location'>,
  usual: readonly string[] = defaultFolderLocations(),
): Promise<string | null> {
  for (const path of [store.get('lastParentPath'), ...usual]) {
    // The candidates are probed one after the other and the first that answers wins; an empty
    // entry is passed over without a probe.
    if (path !== '' && (await probeDirectory(path))) return path;
  }
  return null;
}
