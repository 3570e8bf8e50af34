import type { YNotebook } from '@jupyter/ydoc';
import { changeText } from '../../changeText';
import type { NotebookContent } from './notebookFile';

type Cell = NotebookContent['cells'][number];
type SharedCell = YNotebook['cells'][number];

const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Gives the notebook the file's content and touches only what differs, so that cursors stay where they are. */
export function followFile(notebook: YNotebook, content: NotebookContent) {
  notebook.transact(() => {
    if (notebook.nbformat !== content.nbformat) notebook.nbformat = content.nbformat;
    if (notebook.nbformat_minor !== content.nbformat_minor) notebook.nbformat_minor = content.nbformat_minor;
    if (!isEqual(notebook.getMetadata(), content.metadata)) notebook.setMetadata(content.metadata);
    // The notebook's own list changes only when all is done.
    const cells: (SharedCell | undefined)[] = [...notebook.cells];
    for (const [index, cell] of content.cells.entries()) {
      const at = cells.findIndex((shared, position) => position >= index && shared && isSameCell(shared, cell));
      if (at < 0) {
        notebook.insertCell(index, cell);
        cells.splice(index, 0, undefined);
      } else {
        if (at > index) notebook.deleteCellRange(index, at);
        cells.splice(index, at - index);
        changeCell(cells[index]!, cell);
      }
    }
    if (cells.length > content.cells.length) notebook.deleteCellRange(content.cells.length, cells.length);
  }, false);
}

/** Files of older formats name no cells; there a cell is known by what it says. */
const isSameCell = (shared: SharedCell, cell: Cell) =>
  shared.cell_type === cell.cell_type &&
  (typeof cell.id === 'string' ? shared.getId() === cell.id : shared.getSource() === cell.source);

function changeCell(shared: SharedCell, cell: Cell) {
  changeText(shared, String(cell.source));
  if (!isEqual(shared.getMetadata(), cell.metadata)) shared.setMetadata(cell.metadata);
  if (shared.cell_type !== 'code') {
    if (!isEqual(shared.attachments, cell.attachments)) shared.setAttachments(cell.attachments as never);
    return;
  }
  const { outputs, execution_count: count } = cell as { outputs?: never[]; execution_count?: number | null };
  if (!isEqual(shared.getOutputs(), outputs ?? [])) shared.setOutputs(outputs ?? []);
  shared.setExecutionCount(count ?? null);
}
