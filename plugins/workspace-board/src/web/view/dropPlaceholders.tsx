const box =
  'shrink-0 rounded-md border border-dashed border-[color-mix(in_oklab,var(--muted-foreground)_70%,transparent)]';

/** Where a dragged column would land, as wide as a column and as high as a card. */
export const ColumnDropPlaceholder = () => (
  <div aria-hidden data-testid="workspace-board-column-drop-preview" className={`${box} h-15 w-72 rounded-lg`} />
);

/** Where a dragged card would land, as high as a card. */
export const CardDropPlaceholder = () => (
  <div aria-hidden data-testid="workspace-board-drop-preview" className={`${box} h-15`} />
);
