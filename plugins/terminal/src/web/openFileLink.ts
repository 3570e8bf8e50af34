import { decodeEscapes, type PluginSdk, requireObject } from '@vorn/kernel';
import { documentsObject, fileBaseName, joinWorkspacePath, openFileInSession } from '@vorn/plugin-files/contracts';
import { runAction } from '@vorn/plugin-shell/contracts';
import {
  panesObject,
  resolveWorkspacePath,
  sessionsWindowObject,
  workSessionFolders,
} from '@vorn/plugin-work-sessions/contracts';

/** What a `file:` address names. Programs write the line and the column behind it. */
export function fileOfLink(address: string): { path: string; line?: number; column?: number } {
  const [, path = '', line, column] = /^(.*?)(?::(\d+))?(?::(\d+))?$/s.exec(new URL(address).pathname) ?? [];
  return { path: decodeEscapes(path), ...(line && { line: Number(line) }), ...(column && { column: Number(column) }) };
}

/** Shows the file that a program in a terminal has named by its address. */
export async function openFileLink(sdk: PluginSdk, workSessionId: string, address: string): Promise<void> {
  const { path, ...place } = fileOfLink(address);
  await runAction(sdk, `Could not open ${fileBaseName(path)}`, async () => {
    const file = resolveWorkspacePath(workSessionFolders(sdk, workSessionId), path);
    if (!file) throw new Error('This file is outside the current workspace.');
    const { workspaceDirectory, relativePath } = file;
    const documents = requireObject(sdk.domainObjects, documentsObject, 'Files are unavailable.').methods;
    const look = () => documents.existingPaths({ workspaceDirectory, relativePaths: [relativePath] });
    const isFile = relativePath !== '' && (await look()).paths.length > 0;
    if (!isFile) throw new Error(`File not found: ${relativePath || path}`);
    const panes = requireObject(sdk.domainObjects, panesObject, "The session's panes are unavailable.");
    const found = { workSessionId, path: joinWorkspacePath(workspaceDirectory, relativePath), ...place };
    // Nobody but the terminal has heard the click, so the keyboard would stay there.
    if (document.activeElement instanceof HTMLIFrameElement) document.activeElement.blur();
    const pane = await openFileInSession(panes, found);
    if (pane) await sdk.domainObjects.get(sessionsWindowObject)?.methods.openPane({ kind: pane.kind, paneId: pane.id });
  });
}
