import { trackEvent } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useCallback } from 'react';
import {
  fileBaseName,
  FILES_PANE_KIND,
  FILES_TELEMETRY_EVENTS,
  joinWorkspacePath,
  openFileInSession,
} from '../contracts';
import { isNotebookPath } from './document/documentState';

/** Opens a file of the folder beside the tree or the page in which it was chosen. */
export function useOpenFile(workSessionId: string, folder: string | null): (relativePath: string) => void {
  const sdk = useSdk();
  const panes = useDomainObject(panesObject);
  return useCallback(
    (relativePath) => {
      if (!panes || !folder) return;
      void runAction(sdk, `Could not open ${fileBaseName(relativePath)}`, async () => {
        const opened = await openFileInSession(panes, { workSessionId, path: joinWorkspacePath(folder, relativePath) });
        if (!opened) return;
        const { fileOpened, notebookOpened } = FILES_TELEMETRY_EVENTS;
        const isNotebook = isNotebookPath(relativePath);
        if (isNotebook && opened.kind === FILES_PANE_KIND) return;
        trackEvent(sdk, isNotebook ? notebookOpened : fileOpened, { source: 'tree' });
      });
    },
    [sdk, panes, workSessionId, folder],
  );
}
