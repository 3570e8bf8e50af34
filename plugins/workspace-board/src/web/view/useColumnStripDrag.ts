/*
 * Turns native drag events into a column move: a header's drag start puts the column's id into
 * both the drag data and state, dragging over the strip updates the preview, and a drop calls
 * `move`. Browsers hide the data's content until the drop, so hovering relies on the state.
 */
import { type DragEvent, useRef, useState } from 'react';
import { COLUMN_DRAG_TYPE, insertionIndex } from './cards';

export interface ColumnHeaderDrag {
  onDragStart(event: DragEvent, columnId: string): void;
  onDragEnd(): void;
}

/** Moves columns by their headers. `placeholder` is the place of the preview among all columns. */
export function useColumnStripDrag(columnIds: readonly string[], move: (columnId: string, index: number) => void) {
  const [dragged, setDragged] = useState<string>();
  const [placeholder, setPlaceholder] = useState<number>();
  const end = () => {
    setDragged(undefined);
    setPlaceholder(undefined);
  };
  // Keeps the first render's object, so headers get the same props each time; the state setters it
  // calls never change.
  const headerProps = useRef<ColumnHeaderDrag>({
    onDragStart({ dataTransfer }, columnId) {
      dataTransfer.setData(COLUMN_DRAG_TYPE, columnId);
      dataTransfer.effectAllowed = 'move';
      setDragged(columnId);
    },
    onDragEnd: end,
  }).current;

  /** Among the other columns. */
  const indexAt = ({ currentTarget, clientX }: DragEvent, columnId: string | undefined) => {
    const columns = [...currentTarget.querySelectorAll(':scope > [data-board-column]')];
    const others = columns.filter((column) => column.getAttribute('data-board-column') !== columnId);
    return insertionIndex(others, clientX, 'x');
  };
  const isColumn = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes(COLUMN_DRAG_TYPE);

  return {
    dragged,
    placeholder,
    headerProps,
    stripProps: {
      onDragOver(event: DragEvent) {
        if (!isColumn(event)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'move';
        const index = indexAt(event, dragged);
        // `index` leaves out the dragged column, the preview counts it. With A, B, C and B
        // dragged, 1 among A and C becomes 2, behind B; 0 stays 0. Without a known dragged column
        // nothing shifts.
        const own = dragged === undefined ? -1 : columnIds.indexOf(dragged);
        setPlaceholder(own >= 0 && index >= own ? index + 1 : index);
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        // Moving onto a child of the strip fires this event too, and must not clear the preview.
        const isWithin = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
        if (!isWithin) setPlaceholder(undefined);
      },
      onDrop(event: DragEvent) {
        if (!isColumn(event)) return;
        event.preventDefault();
        const columnId = event.dataTransfer.getData(COLUMN_DRAG_TYPE);
        move(columnId, indexAt(event, columnId));
        end();
      },
    },
  };
}
