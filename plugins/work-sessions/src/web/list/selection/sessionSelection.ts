/** The sessions that are chosen for a common action. The anchor is where a range begins. */
export interface SessionSelection {
  ids: ReadonlySet<string>;
  anchor: string | null;
}

export const NO_SELECTION: SessionSelection = { ids: new Set(), anchor: null };

/** The rows from one to the other, both included, whichever comes first. */
function rowsBetween(one: string, other: string, rowOrder: readonly string[]): readonly string[] {
  const [start = 0, end = 0] = [rowOrder.indexOf(one), rowOrder.indexOf(other)].toSorted((a, b) => a - b);
  return rowOrder.slice(start, end + 1);
}

interface RowClick {
  id: string;
  /** Shift is held: everything from the anchor on is meant. */
  range: boolean;
  rowOrder: readonly string[];
  activeId: string | null;
}

/** A click with a modifier key. The open session counts as chosen from the start. */
export function toggleSessionSelection(
  selection: SessionSelection,
  { id, range, rowOrder, activeId }: RowClick,
): SessionSelection {
  const startsWithActive = activeId !== null && activeId !== id && rowOrder.includes(activeId);
  const { ids, anchor } =
    selection.ids.size === 0 && startsWithActive ? { ids: new Set([activeId]), anchor: activeId } : selection;
  if (range && anchor !== null && rowOrder.includes(anchor) && rowOrder.includes(id)) {
    return { ids: new Set([...ids, ...rowsBetween(anchor, id, rowOrder)]), anchor };
  }
  const next = new Set(ids);
  if (!next.delete(id)) next.add(id);
  return { ids: next, anchor: id };
}

/** Shift and an arrow key: the range ends at the row that the focus goes to. */
export function selectSessionRange(
  selection: SessionSelection,
  from: string,
  to: string,
  rowOrder: readonly string[],
): SessionSelection {
  const isAnchored = selection.ids.size > 0 && selection.anchor !== null && rowOrder.includes(selection.anchor);
  const anchor = isAnchored && selection.anchor !== null ? selection.anchor : from;
  return { ids: new Set(rowsBetween(anchor, to, rowOrder)), anchor };
}
