/** Whether this computer takes paths that differ only in letter case for the same path. */
export function ignoresPathCase(): boolean {
  const { process, navigator } = globalThis as {
    process?: { platform?: string };
    navigator?: { platform?: string };
  };
  return !/^linux/i.test(process?.platform ?? navigator?.platform ?? '');
}

/** Where a path begins with a slash, a backslash is a letter like others and stays. */
export function toSlashPath(path: string): string {
  return path.startsWith('/') ? path : path.replaceAll('\\', '/');
}

const ROOT = /^(?:\/|[a-z]:\/)/i;

/** The segments of an absolute path after its drive letter, if it has one. Undefined when `..` climbs above the root. */
function pathSegments(path: string): string[] | undefined {
  const [root] = ROOT.exec(path) ?? [];
  if (!root) return undefined;
  const segments: string[] = [];
  for (const segment of path.slice(root.length).split('/')) {
    if (segment === '' || segment === '.') continue;
    if (segment !== '..') segments.push(segment);
    else if (segments.pop() === undefined) return undefined;
  }
  return [root.slice(0, -1).toUpperCase(), ...segments];
}

/** The path without detours, with the slashes that it had. One that is not absolute stays as it is. */
export function withoutDetours(path: string): string {
  const slashPath = toSlashPath(path);
  const direct = pathSegments(slashPath)?.join('/') || path;
  return slashPath === path ? direct : direct.replaceAll('/', '\\');
}

/** Whether two texts name the same path, however each is spelled. Links are not followed. */
export function isSamePath(left: string, right: string): boolean {
  const [one, other] = [left, right].map((path) => pathSegments(toSlashPath(path.trim())));
  if (!one || !other) return left === right;
  return one.length === other.length && startsWithSegments(one, other, hasDrive(one) || ignoresPathCase());
}

const hasDrive = ([root]: readonly string[]) => root !== '';

function startsWithSegments(path: readonly string[], start: readonly string[], ignoreCase: boolean): boolean {
  const fold = (segment: string | undefined) => (ignoreCase ? segment?.toLowerCase() : segment);
  return start.every((segment, index) => fold(segment) === fold(path[index]));
}

export interface WorkspacePathFolder {
  path: string;
  isPrimary: boolean;
}

export interface ResolvedWorkspacePath {
  /** The folder's path as the workspace spells it. */
  workspaceDirectory: string;
  /** Empty for the folder itself. */
  relativePath: string;
}

export const lastPathSegment = (path: string): string => toSlashPath(path).split('/').findLast(Boolean) ?? path;

/** The folder that a workspace is mainly about. */
export const primaryFolderOf = <Folder extends { isPrimary: boolean }>(
  folders: readonly Folder[],
): Folder | undefined => folders.find(({ isPrimary }) => isPrimary) ?? folders[0];

/** Finds the innermost folder that holds a path. A relative path counts from the primary folder. */
export function resolveWorkspacePath(
  folders: readonly WorkspacePathFolder[],
  path: string,
  options: { ignoreCase?: boolean } = {},
): ResolvedWorkspacePath | null {
  // A file's name may end in a blank.
  const given = path.startsWith('/') ? path : path.trim();
  if (given === '') return null;
  const isAbsolute = ROOT.test(toSlashPath(given));
  const target = pathSegments(toSlashPath(isAbsolute ? given : `${primaryFolderOf(folders)?.path ?? ''}/${given}`));
  if (!target) return null;

  const ignoreCase = options.ignoreCase ?? (hasDrive(target) || ignoresPathCase());
  let found: { directory: string; depth: number } | undefined;
  for (const { path: directory } of folders) {
    const segments = pathSegments(toSlashPath(directory));
    if (!segments || segments.length <= (found?.depth ?? 0)) continue;
    if (startsWithSegments(target, segments, ignoreCase)) found = { directory, depth: segments.length };
  }
  return found ? { workspaceDirectory: found.directory, relativePath: target.slice(found.depth).join('/') } : null;
}

/** Where a folder was, and where it is by now. */
export interface FolderMove {
  from: string;
  to: string;
}

/** Where a path leads once the folder has moved. */
export function afterMove(path: string, { from, to }: FolderMove): string {
  const { relativePath } = resolveWorkspacePath([{ path: from, isPrimary: true }], path) ?? {};
  if (relativePath === undefined) return path;
  return relativePath ? `${to.replace(/\/+$/, '')}/${relativePath}` : to;
}
