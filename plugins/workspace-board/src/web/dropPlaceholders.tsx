/** The width of a column, which its placeholder takes while another one is dragged. */
const COLUMN_WIDTH = 'w-72 shrink-0';

const box = 'h-16 rounded-lg border border-dashed border-border bg-muted/50';

/** Where a dragged column would land. */
export function ColumnDropPlaceholder() {
  return <div aria-hidden data-testid="workspace-board-column-drop-preview" className={`${box} ${COLUMN_WIDTH}`} />;
}

/** Where a dragged card would land. */
export function CardDropPlaceholder() {
  return <div aria-hidden data-testid="workspace-board-drop-preview" className={`${box} shrink-0`} />;
}
