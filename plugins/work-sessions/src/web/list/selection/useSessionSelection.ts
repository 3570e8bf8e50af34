/*
 * Holds the raw selection and derives from it the ids that count at the moment.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { NO_SELECTION, selectSessionRange, toggleSessionSelection } from './sessionSelection';

/** What is selected in the list. Rows that a filter or a folded section hides do not count. */
export function useSessionSelection(rowOrder: readonly string[], activeId: string | null) {
  const [selection, setSelection] = useState(NO_SELECTION);
  // Lets `selectRow` keep one identity for the memoized rows and still see the newest order and
  // open session when a click comes.
  const latest = useRef({ rowOrder, activeId });
  latest.current = { rowOrder, activeId };

  // Returning the same object when nothing is selected spares a render.
  const clear = useCallback(() => setSelection((before) => (before.ids.size > 0 ? NO_SELECTION : before)), []);
  const selectRow = useCallback(
    (id: string, range: boolean) =>
      setSelection((before) => toggleSessionSelection(before, { id, range, ...latest.current })),
    [],
  );
  // Hidden ids are left out here but stay in the raw selection, so they count again when their
  // rows return. The result follows the row order.
  const selectedIds = useMemo(() => new Set(rowOrder.filter((id) => selection.ids.has(id))), [rowOrder, selection]);

  // The effect depends on this flag and not on the set, so the key listener is not replaced
  // whenever the selection grows.
  const isEmpty = selectedIds.size === 0;
  useEffect(() => {
    if (isEmpty) return undefined;
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') clear();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [isEmpty, clear]);

  return {
    selectedIds,
    clear,
    selectRow,
    selectAll: (anchor: string) => setSelection({ ids: new Set(rowOrder), anchor }),
    extend: (from: string, to: string) => setSelection((before) => selectSessionRange(before, from, to, rowOrder)),
  };
}
