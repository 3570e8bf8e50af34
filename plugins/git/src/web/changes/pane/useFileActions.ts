/*
 * Gives the changes pane its actions on a file: copying text, finding the file's path on disk and
 * opening it in a pane. Paths in a patch are relative to the top of the repository, so
 * `openTarget` joins them with the top directory from the repository query and then looks for the
 * workspace folder that holds the result. `open` takes a full path and hands it to the panes of
 * the work session.
 */
import { useQuery } from '@tanstack/react-query';
import { kernelClipboardObject } from '@vorn/kernel';
import { useContributions, useDomainObject, useSdk } from '@vorn/kernel/react';
import {
  fileType,
  openerPoint,
  panesObject,
  resolveWorkspacePath,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { repositoryObject } from '../../../contracts';
import { repositoryTypeQuery } from '../../queries/gitQueries';

interface FileActionsOptions {
  workSessionId: string;
  /** The folder that is shown. */
  folder: string;
  folders: readonly WorkspacePathFolder[];
}

export interface ChangesFileActions {
  writeText(text: string): Promise<void>;
  /** Where the file of a patch lies, when a pane of the session can open it. */
  openTarget(patchPath: string): string | undefined;
  open(path: string): Promise<void>;
}

/** What can be done with a changed file besides reading its diff. */
export function useFileActions({ workSessionId, folder, folders }: FileActionsOptions): ChangesFileActions {
  const sdk = useSdk();
  const panes = useDomainObject(panesObject);
  const canOpenFiles = useContributions(openerPoint).some(({ metadata }) => metadata.match.type === fileType.id);
  const { data: repository } = useQuery(repositoryTypeQuery(useDomainObject(repositoryObject), folder));
  // Stays undefined until the query has answered, and for other kinds of repository, so no file
  // has a target then.
  const top = repository?.kind === 'regular' ? repository.topLevelWorkingDirectory : undefined;

  // The object stays the same between renders as long as `folders` does too; a new array each time
  // would rebuild it.
  return useMemo(
    () => ({
      async writeText(text) {
        const clipboard = sdk.domainObjects.get(kernelClipboardObject);
        await (clipboard ? clipboard.methods.writeText({ text }) : navigator.clipboard.writeText(text));
      },
      openTarget(patchPath) {
        if (!panes || !canOpenFiles || top === undefined) return undefined;
        const place = resolveWorkspacePath(folders, `${top}/${patchPath}`);
        // Also refuses a path that is the workspace folder itself, where the relative path is
        // empty.
        if (!place?.relativePath) return undefined;
        // The separator follows the folder: `C:\work\` and `src/a.ts` give `C:\work\src\a.ts`.
        // Trailing separators are cut first, so none is doubled.
        const separator = place.workspaceDirectory.includes('\\') ? '\\' : '/';
        const start = place.workspaceDirectory.replace(/[\\/]+$/, '');
        return start + separator + place.relativePath.replaceAll('/', separator);
      },
      async open(path) {
        if (!panes) throw new Error("Files can't be opened here.");
        const pane = await panes.methods.openObject({ workSessionId, ref: { type: fileType.id, id: path } });
        if (!pane) throw new Error('No pane here opens this kind of file.');
      },
    }),
    [sdk, panes, canOpenFiles, top, folders, workSessionId],
  );
}
