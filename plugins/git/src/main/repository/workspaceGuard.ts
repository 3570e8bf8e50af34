/*
 * Asks the workspaces whether a folder may be used, and turns a refusal into a VALIDATION error.
 * The domain object is looked up on each call, so a guard made early answers as soon as the object
 * is there. Until then the answer is null, which assertWorkspaceDirectory refuses with a message
 * of its own.
 */
import { isAbsolute, relative, resolve, sep } from 'node:path';
import { KernelError, type PluginSdk } from '@vorn/kernel';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';

/** What the workspaces say of a folder. Each answer is null while there are no workspaces to ask. */
export interface WorkspaceGuard {
  authorize(path: string): Promise<boolean | null>;
  folderPaths(): string[] | null;
}

export function createWorkspaceGuard(sdk: Pick<PluginSdk, 'domainObjects'>): WorkspaceGuard {
  return {
    authorize: async (path) => {
      const handle = sdk.domainObjects.get(workspacesObject);
      if (!handle) return null;
      return (await handle.methods.authorize({ path, rule: 'inside' })).allowed;
    },
    folderPaths: () => {
      const handle = sdk.domainObjects.get(workspacesObject);
      if (!handle) return null;
      return handle.getState().workspaces.flatMap(({ folders }) => folders.map(({ path }) => path));
    },
  };
}

export async function assertWorkspaceDirectory(guard: WorkspaceGuard, directory: string): Promise<void> {
  const allowed = await guard.authorize(directory);
  if (allowed) return;
  throw new KernelError(
    'VALIDATION',
    allowed === null
      ? 'Workspaces are unavailable, so the directory cannot be verified as part of a workspace.'
      : `"${directory}" is not inside a workspace folder.`,
  );
}

export function assertInsideWorkingDirectory(workingDirectory: string, path: string): void {
  // The separator matters: from "/a", the path "../x" gives the way "../x" and is refused, while a
  // file called "..x" gives "..x" and passes. An absolute path is refused even where it leads
  // inside.
  const way = relative(workingDirectory, resolve(workingDirectory, path));
  if (isAbsolute(path) || way === '..' || way.startsWith(`..${sep}`)) {
    throw new KernelError('VALIDATION', `"${path}" is not a path inside the working directory.`);
  }
}
