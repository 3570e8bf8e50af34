import type { ObjectRef } from '@vorn/kernel';
import {
  fileType,
  resolveWorkspacePath,
  type ResolvedWorkspacePath,
  toSlashPath,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';

export const FILES_PANE_KIND = 'vorn.files/files';

/** The keys of a Files pane's metadata. */
export const FILE_PANE_METADATA_KEYS = {
  workspaceDirectory: 'workspaceDirectory',
  relativePath: 'relativePath',
  /** The place to reveal, counted from 1. */
  line: 'line',
  column: 'column',
  /** Another one for every request, so that the same place can be asked for again. */
  revealRequest: 'revealRequest',
} as const;

interface FilesPane {
  object?: ObjectRef | null;
  metadata: Readonly<Record<string, string>>;
}

/** The absolute path of a file in a folder, written with the folder's separators. */
export function joinWorkspacePath(folder: string, relativePath: string): string {
  if (folder.startsWith('/') || !folder.includes('\\'))
    return `${folder.replace(/\/+$/, '')}/${relativePath.replace(/^\/+/, '')}`;
  return `${folder.replace(/[/\\]+$/, '')}\\${relativePath.replace(/^[/\\]+/, '').replaceAll('/', '\\')}`;
}

export function fileBaseName(path: string): string {
  return toSlashPath(path).split('/').findLast(Boolean) ?? path;
}

/** Where a pane's file lies among the folders of its session; null when it shows none of theirs. */
export function filesPaneLocation(
  { object, metadata }: FilesPane,
  folders: readonly WorkspacePathFolder[],
): ResolvedWorkspacePath | null {
  if (object?.type === fileType.id) {
    const location = resolveWorkspacePath(folders, object.id);
    return location?.relativePath ? location : null;
  }
  const { workspaceDirectory, relativePath } = metadata;
  const isKnown = folders.some(({ path }) => path === workspaceDirectory);
  return workspaceDirectory && relativePath && isKnown ? { workspaceDirectory, relativePath } : null;
}

/** The absolute path of the file that a pane shows. */
export function filesPanePath({ object, metadata }: FilesPane): string | undefined {
  if (object?.type === fileType.id) return object.id || undefined;
  const { workspaceDirectory, relativePath } = metadata;
  return workspaceDirectory && relativePath ? joinWorkspacePath(workspaceDirectory, relativePath) : undefined;
}

const isAbsolutePath = (path: string) => /^(?:[/\\]|[a-z]:[/\\])/i.test(path);

/** The way from a path down to another one; undefined for what is not below it. */
export function pathBelow(top: string, path: string | null | undefined): string | undefined {
  if (!path || !isAbsolutePath(path)) return undefined;
  return resolveWorkspacePath([{ path: top, isPrimary: true }], path)?.relativePath;
}

/** Where a file is after it, or a folder above it, was renamed to `to`. */
export const movedPath = (to: string, below: string): string => (below ? joinWorkspacePath(to, below) : to);
