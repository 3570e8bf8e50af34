import { dirname, isAbsolute, join } from 'node:path';
import {
  type AuthorizationRule,
  COPIES_FOLDER_SEGMENTS,
  type PathAuthorization,
  type Workspace,
} from '../../contracts';
import { isInside, isSameRealPath, resolveRealPath } from './realPaths';

/** Where a work session works when that is not a workspace folder. */
interface SessionDirectory {
  workspaceId: string | null;
  directory: string | null;
}

/** Whether a path belongs to a workspace, as the rule wants it, and to which. */
export async function authorizeWorkspacePath(
  workspaces: readonly Workspace[],
  sessions: readonly SessionDirectory[],
  path: string,
  rule: AuthorizationRule,
): Promise<PathAuthorization> {
  if (!isAbsolute(path)) return { allowed: false };
  const asked = await resolveRealPath(path);

  for (const { id, folders } of workspaces) {
    for (const folder of folders) {
      if (rule === 'primary' && !folder.isPrimary) continue;
      const real = await resolveRealPath(folder.path);
      const isCopy = () => isSameRealPath(dirname(asked), join(real, ...COPIES_FOLDER_SEGMENTS));
      if (rule === 'inside' ? isInside(real, asked) : isSameRealPath(real, asked) || isCopy()) {
        return { allowed: true, workspaceId: id, folder: folder.path, path: asked };
      }
    }
  }

  // A workspace may be a folder within its repository. The copies then lie outside of every workspace folder.
  for (const { workspaceId, directory } of sessions) {
    if (!directory || !workspaceId || !workspaces.some(({ id }) => id === workspaceId)) continue;
    const real = await resolveRealPath(directory);
    if (rule === 'inside' ? isInside(real, asked) : isSameRealPath(real, asked)) {
      return { allowed: true, workspaceId, folder: directory, path: asked };
    }
  }
  return { allowed: false };
}
