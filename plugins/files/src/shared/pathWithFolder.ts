import { folderLabel, type ResolvedWorkspacePath } from '@vorn/plugin-work-sessions/contracts';

/** A file's path as people read it. Where the session has several folders, it begins with the file's own. */
export const pathWithFolder = (
  { workspaceDirectory, relativePath }: ResolvedWorkspacePath,
  folders: readonly { path: string }[],
): string => (folders.length > 1 ? `${folderLabel(workspaceDirectory, folders)}/${relativePath}` : relativePath);
