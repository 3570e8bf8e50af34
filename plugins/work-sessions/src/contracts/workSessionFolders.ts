import type { PluginSdk } from '@vorn/kernel';
import { withPrimaryFolder, workSessionsObject } from './sessions';
import { type WorkspaceFolderInput, workspacesObject } from './workspaces';

/**
 * Where a session works: the folders of its workspace, with its own copy in place of the primary one. Given other folders, it
 * answers where it would work if the workspace had these.
 */
export function workSessionFolders(
  { domainObjects }: { domainObjects: Pick<PluginSdk['domainObjects'], 'get'> },
  workSessionId: string,
  otherFolders?: readonly WorkspaceFolderInput[],
): WorkspaceFolderInput[] {
  const session = domainObjects.get(workSessionsObject)?.lookup(workSessionId);
  if (!session) return [];
  const workspace = session.workspaceId && domainObjects.get(workspacesObject)?.lookup(session.workspaceId);
  const folders = otherFolders ?? (workspace ? workspace.folders : []);
  const usesOwnDirectory = session.branch !== null || folders.length === 0;
  return withPrimaryFolder(folders, usesOwnDirectory ? session.directory : null);
}
