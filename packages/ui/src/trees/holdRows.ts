import type { FileTree } from '@pierre/trees';

export const findTreeScroller = (model: FileTree) =>
  model.getFileTreeContainer()?.shadowRoot?.querySelector('[data-file-tree-virtualized-scroll]');

/**
 * Call what it answers once entries have come and gone: the rows in view stay where they are, and who is about to click one
 * gets that one.
 */
export function holdRows(model: FileTree): () => void {
  const scroller = findTreeScroller(model);
  if (!scroller?.scrollTop) return () => {};
  const { scrollTop: before } = scroller;
  const height = model.getItemHeight();
  const first = Math.floor(before / height);
  const inView = model.getVisibleRows(first, first + Math.ceil(scroller.clientHeight / height));
  return () => {
    const indexes = new Map(model.getVisibleRows(0, model.getVisibleCount()).map(({ path, index }) => [path, index]));
    const held = inView.find(({ path }) => indexes.has(path));
    if (!held) return;
    const scrollTop = before + ((indexes.get(held.path) ?? held.index) - held.index) * height;
    scroller.scrollTop = scrollTop;
    // The tree becomes longer when it is drawn.
    if (scroller.scrollTop !== scrollTop) requestAnimationFrame(() => (scroller.scrollTop = scrollTop));
  };
}
