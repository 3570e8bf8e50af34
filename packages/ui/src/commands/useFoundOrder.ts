import { useCommandState } from 'cmdk';
import { useLayoutEffect, useState } from 'react';

/**
 * By itself a search brings the best entries to the top of their group only. This brings the best group to the top as
 * well, so that Enter takes the best entry of all.
 *
 * @returns a key for the list, another one after each search: drawn anew, the entries are in their own order again
 */
export function useFoundOrder(): number {
  const search = useCommandState((state) => state.search);
  const count = useCommandState((state) => state.filtered.count);
  const filtered = useCommandState((state) => state.filtered);
  const [lastSearch, setLastSearch] = useState(search);
  const [key, setKey] = useState(0);
  if (search !== lastSearch) {
    setLastSearch(search);
    if (!search) setKey(key + 1);
  }

  useLayoutEffect(() => {
    // Where the owner searches, no groups are found here, and the order is the owner's.
    if (!search || filtered.groups.size < 2) return;
    const best = new Map<Element, number>();
    for (const [id, score] of filtered.items) {
      const group = document.getElementById(id)?.closest('[cmdk-group]');
      if (group && score > 0) best.set(group, Math.max(score, best.get(group) ?? 0));
    }
    const parent = [...best.keys()][0]?.parentElement;
    const found = [...(parent?.children ?? [])].filter((child) => best.has(child));
    const end = found.at(-1)?.nextSibling ?? null;
    found.sort((a, b) => best.get(b)! - best.get(a)!);
    for (const group of found) parent?.insertBefore(group, end);
  }, [search, count, filtered]);

  return key;
}
