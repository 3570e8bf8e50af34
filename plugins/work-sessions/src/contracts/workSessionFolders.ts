import type { PluginSdk } from '@vorn/kernel';
import { withPrimaryFolder, workSessionsObject } from './sessions';
import { type WorkspaceFolderInput, workspacesObject } from './workspaces';

/** Where a session works: the folders of its workspace, with its own copy in place of the primary one. */
export function workSessionFolders(
  { domainObjects }: { domainObjects: Pick<PluginSdk['domainObjects'], 'get'> },
  workSessionId: string,
): WorkspaceFolderInput[] {
  const session = domainObjects.get(workSessionsObject)?.lookup(workSessionId);
  if (!session) return [];
  const workspace = session.workspaceId && domainObjects.get(workspacesObject)?.lookup(session.workspaceId);
  const folders = workspace ? workspace.folders : [];
  const usesOwnDirectory = session.branch !== null || folders.length === 0;
  return withPrimaryFolder(folders, usesOwnDirectory ? session.directory : null);
}
