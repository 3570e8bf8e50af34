/** The order that is being dragged, with what was queued or sent meanwhile. */
export function mergeDragOrder(dragged: readonly string[], queued: readonly string[]): string[] {
  const kept = dragged.filter((id) => queued.includes(id));
  return [...kept, ...queued.filter((id) => !kept.includes(id))];
}

/** The ids with one moved by a place, or undefined at the end of the way. */
export function moveQueueItem(ids: readonly string[], id: string, step: -1 | 1): string[] | undefined {
  const from = ids.indexOf(id);
  const to = from + step;
  if (from < 0 || to < 0 || to >= ids.length) return undefined;
  return ids.toSpliced(from, 1).toSpliced(to, 0, id);
}
