import { NOTEBOOK_PAGE_PARAMETERS } from '../../contracts/frameHandshake';
import type { NotebookEditor, Selection } from './NotebookEditor';

/** Where the person was in a notebook. */
interface NotebookPlace {
  chosenCell?: string;
  /** Whether they wrote in it. Else letters are commands. */
  isEditing?: boolean;
  /** The first cell in view, and how much of it was scrolled away. */
  top?: { cellId: string; hidden: number };
}

const KEY = 'places';
const NOTEBOOKS = 50;

const notebookId = new URLSearchParams(location.search).get(NOTEBOOK_PAGE_PARAMETERS.notebookId) ?? '';

/** By notebook; the one used last comes last. */
function readAll(): Map<string, NotebookPlace> {
  try {
    return new Map(JSON.parse(localStorage.getItem(KEY) ?? '[]') as [string, NotebookPlace][]);
  } catch {
    return new Map();
  }
}

/** The page of a notebook begins anew in another window, and each time that it is shown again. */
export const lastPlace = (): NotebookPlace => readAll().get(notebookId) ?? {};

export function rememberPlace(change: NotebookPlace): void {
  const all = readAll();
  const place = { ...all.get(notebookId), ...change };
  all.delete(notebookId);
  try {
    localStorage.setItem(KEY, JSON.stringify([...all, [notebookId, place]].slice(-NOTEBOOKS)));
  } catch {
    // Without a storage the notebook begins at its first cell.
  }
}

export function rememberChosenCell(editor: NotebookEditor): void {
  let known: Selection | undefined;
  const remember = () => {
    const selection = editor.getSelection();
    if (!selection.cellId || selection === known) return;
    known = selection;
    rememberPlace({ chosenCell: selection.cellId, isEditing: selection.isEditing });
  };
  remember();
  editor.subscribe(remember);
}
