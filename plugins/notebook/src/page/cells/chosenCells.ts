import { NOTEBOOK_PAGE_PARAMETERS } from '../../contracts/frameHandshake';
import type { NotebookEditor } from './NotebookEditor';

const KEY = 'chosenCells';
const NOTEBOOKS = 50;

const notebookId = new URLSearchParams(location.search).get(NOTEBOOK_PAGE_PARAMETERS.notebookId) ?? '';

/** The cell that was chosen last, by notebook; the one used last comes last. */
function readAll(): Map<string, string> {
  try {
    return new Map(JSON.parse(localStorage.getItem(KEY) ?? '[]') as [string, string][]);
  } catch {
    return new Map();
  }
}

/** Where the person was in this notebook: its page begins anew in another window, and each time that it is shown again. */
export const lastChosenCell = (): string | undefined => readAll().get(notebookId);

export function rememberChosenCell(editor: NotebookEditor): void {
  let known: string | undefined;
  editor.subscribe(() => {
    const { cellId } = editor.getSelection();
    if (!cellId || cellId === known) return;
    known = cellId;
    const all = readAll();
    all.delete(notebookId);
    try {
      localStorage.setItem(KEY, JSON.stringify([...all, [notebookId, cellId]].slice(-NOTEBOOKS)));
    } catch {
      // Without a storage the notebook begins at its first cell.
    }
  });
}
