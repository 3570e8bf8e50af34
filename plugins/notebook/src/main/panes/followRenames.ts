import { basename } from 'node:path';
import type { PluginSdk } from '@vorn/kernel';
import { type FileMove, movedPath, openFilesObject, pathBelow } from '@vorn/plugin-files/contracts';
import { fileType, type Pane } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND, notebookPanePath, paneNotebookId } from '../../contracts';
import { isNotebookFile } from '../host/NotebookHostService';
import type { PanesHandle } from './NotebookPaneResolver';

interface Effects {
  /** The notebooks that the runtime holds. */
  list(): Promise<{ notebookId: string; path: string | null }[]>;
  /** Has the runtime go on with the file at another path. */
  move(notebook: { notebookId: string; notebookPath: string }, path: string): Promise<void>;
  update(
    shown: { workSessionId: string; pane: Pane },
    changes: Pick<Pane, 'title' | 'metadata' | 'iconKey' | 'object'>,
  ): Promise<unknown>;
}

/** A notebook whose file the person renames, or a folder above it, is saved under the new name from then on. */
export function followRenames(
  sdk: PluginSdk,
  panes: () => PanesHandle | undefined,
  { list, move, update }: Effects,
): void {
  const sessions = () => panes()?.getState().byWorkSession ?? {};

  const follow = async (workSessionId: string, pane: Pane, { from, to }: FileMove) => {
    const notebookPath = notebookPanePath(pane);
    const notebookId = paneNotebookId(pane);
    const below = pathBelow(from, notebookPath);
    if (!notebookPath || !notebookId || below === undefined) return;
    const path = movedPath(to, below);
    if (!isNotebookFile(path)) return;
    // One that nobody has open is found under the new name when its page is shown.
    await move({ notebookId, notebookPath }, path).catch(() => {});
    const shown = sessions()[workSessionId]?.panes.find(({ id }) => id === pane.id);
    if (!shown) return;
    const [title, metadata] = [basename(path), { ...shown.metadata, notebookPath: path }];
    await update(
      { workSessionId, pane: shown },
      { title, iconKey: title, metadata, object: { type: fileType.id, id: path } },
    );
  };
  const followAll = async (notice: FileMove) => {
    await Promise.all(
      Object.entries(sessions()).flatMap(([workSessionId, { panes: shown }]) =>
        shown.filter(({ kind }) => kind === NOTEBOOK_PANE_KIND).map((pane) => follow(workSessionId, pane, notice)),
      ),
    );
    // Cells run on without a pane. Whoever opens the file under its new name is to find them.
    for (const { notebookId, path } of await list().catch(() => [])) {
      const below = pathBelow(notice.from, path);
      const place = below === undefined ? '' : movedPath(notice.to, below);
      if (path && isNotebookFile(place)) await move({ notebookId, notebookPath: path }, place).catch(() => {});
    }
  };

  /** The next rename begins where the last one has led. */
  let followed: Promise<unknown> = Promise.resolve();

  sdk.domainObjects.track(openFilesObject, {
    added: (openFiles) =>
      void openFiles.on('moved', (notice) => void (followed = followed.then(() => followAll(notice)))),
  });
}
