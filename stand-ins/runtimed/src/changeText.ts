import type { YNotebook } from '@jupyter/ydoc';

/** Replaces the part of a cell's text that differs, so that a person who writes in it keeps their place. */
export function changeText(cell: YNotebook['cells'][number], text: string) {
  const old = cell.getSource();
  if (old === text) return;
  const shorter = Math.min(old.length, text.length);
  let start = 0;
  while (start < shorter && old[start] === text[start]) start++;
  let end = 0;
  while (end < shorter - start && old.at(-1 - end) === text.at(-1 - end)) end++;
  cell.updateSource(start, old.length - end, text.slice(start, text.length - end));
}
