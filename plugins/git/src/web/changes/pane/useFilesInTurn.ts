import { type RefObject, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import type { DiffListItem } from '../stream/DiffTreeBuilder';
import type { PrepareFiles } from './prepareFiles';

/** More than fit into the view, before and after its first file. */
const VIEW_FILES = 100;
/** As many come while they are being read: they need no preparation. */
const FEW_FILES = 200;

const idsOf = (items: readonly DiffListItem[]): ReadonlySet<string> => new Set(items.map(({ id }) => id));
const NONE = idsOf([]);

function idsAround(items: readonly DiffListItem[], id: string | undefined): ReadonlySet<string> {
  const place = Math.max(
    0,
    items.findIndex((item) => item.id === id),
  );
  return idsOf(items.slice(Math.max(0, place - VIEW_FILES), place + VIEW_FILES));
}

/** What is in view comes into the list at once, and thousands of further files as soon as they are prepared. */
export function useFilesInTurn(
  items: readonly DiffListItem[],
  firstInView: string | undefined,
  prepare: RefObject<PrepareFiles | null>,
) {
  const [listed, setListed] = useState(NONE);
  // The library's list ends with a session that is left, and takes in all files anew when the person comes back.
  useLayoutEffect(() => () => setListed(NONE), []);
  const missing = useMemo(() => items.filter(({ id }) => !listed.has(id)), [items, listed]);
  const isWhole = missing.length === 0;
  if (!isWhole && missing.length === items.length) setListed(idsAround(items, firstInView));
  else if (missing.length <= FEW_FILES && (!isWhole || items.length !== listed.size)) setListed(idsOf(items));
  useEffect(() => {
    if (isWhole) return undefined;
    const preparation = new AbortController();
    const { signal } = preparation;
    void prepare.current?.(missing, signal).then(() => signal.aborted || setListed(idsOf(items)));
    return () => preparation.abort();
  }, [items, missing, isWhole, prepare]);
  const files = useMemo(() => (isWhole ? items : items.filter(({ id }) => listed.has(id))), [items, listed, isWhole]);
  return { files, listAround: (id: string) => setListed(new Set([...listed, ...idsAround(items, id)])) };
}
