/*
 * Builds the controller that reads, keeps and saves a pane's file, and ties it to the time that
 * the pane is shown. The controller is created once, from the target of the first render; a later
 * target does not reach it through this hook. The effect resumes it, and on the way out stores how
 * the file was looked at before disposing of it.
 */
import { requireObject } from '@vorn/kernel';
import { PaneMemory, workSessionFolders } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useState } from 'react';
import { openFilesObject } from '../../contracts';
import { type FileDocument, isNotebookPath } from '../document/documentState';
import { FileDocumentController, type OpenRequest } from '../document/FileDocumentController';
import { requireDocuments, useFilesServices } from '../services';
import { NOT_IN_WORKSPACE } from './FileNotices';
import type { FileViewPaneProps } from './FileView';
import type { PaneTarget } from './paneLocation';

/** Whether a pane's file was shown as what it means, or as its source. */
const looks = new PaneMemory<Pick<FileDocument, 'selectedPath' | 'rendered'>>(100, 'looks');

/** What a pane's file is read, kept and saved with, as long as the pane is shown. */
export function useFileController({ workSessionId, pane, target }: FileViewPaneProps): FileDocumentController {
  const { sdk, registry } = useFilesServices();
  const [controller] = useState(() => {
    const address = { workSessionId, paneId: pane.id };
    // Looked up at each call instead of held from the first render. The functions that use it are
    // async, so a throw in here reaches the controller as a rejected promise.
    const openFiles = () => requireObject(sdk.domainObjects, openFilesObject, 'Files are unavailable.').methods;
    const created = new FileDocumentController(
      {
        saves: registry.savesOf(workSessionId, pane.id),
        // A notebook is not read at all: it gets an unsupported answer with a length of 0, which
        // is not measured.
        read: async (file) =>
          isNotebookPath(file.relativePath)
            ? { kind: 'unsupported', reason: 'preview-deferred', byteLength: 0 }
            : requireDocuments(sdk).read(file),
        write: async (file) => {
          // Asked at each write, because the session can lose a folder while its file is open. A
          // file of '/app' is written only while '/app' is still among the folders.
          const isInSession = workSessionFolders(sdk, workSessionId).some(
            ({ path }) => path === file.workspaceDirectory,
          );
          if (!isInSession) throw new Error(NOT_IN_WORKSPACE);
          return requireDocuments(sdk).write(file);
        },
        keepText: async (text) => openFiles().keepText({ ...address, text }),
        changeKeptText: async (change) => openFiles().changeKeptText({ ...address, change }),
        keptText: async () => openFiles().keptText(address),
      },
      target.file ? requestOf(target, target.file) : undefined,
    );
    // The pane can have shown another file when its look was kept, so the look is taken over only
    // for the same path.
    const look = looks.recall(pane.id);
    if (look && look.selectedPath === created.getState().selectedPath) created.setRendered(look.rendered);
    return created;
  });
  // React can run this again for the same controller, as when a hidden Activity shows again;
  // resume then follows a dispose.
  useEffect(() => {
    void controller.resume();
    return () => {
      const { selectedPath, rendered } = controller.getState();
      looks.keep(pane.id, { selectedPath, rendered });
      controller.dispose();
    };
  }, [controller, pane.id]);
  return controller;
}

export const requestOf = ({ line, column }: PaneTarget, file: NonNullable<PaneTarget['file']>): OpenRequest => ({
  ...file,
  ...(line !== undefined && { revealLine: line, ...(column !== undefined && { revealColumn: column }) }),
});
