import { focusFirstControl } from '@vorn/ui';
import { useCallback, useEffect, useState } from 'react';
import type { InstalledItem } from '../../contracts';
import { itemKey } from '../model/items';
import type { MarketplaceRow } from '../model/rows';

interface OpenRowsOptions {
  /** Absent while they load. */
  shown: readonly MarketplaceRow[] | undefined;
  installed: readonly InstalledItem[] | undefined;
  isCovered: boolean;
  /** What was just installed. */
  revealed: { key: string } | undefined;
}

/** Which rows show their details. One that a filter hides closes, and one that was just installed opens. */
export function useOpenRows({ shown, installed, isCovered, revealed }: OpenRowsOptions) {
  const [keys, setKeys] = useState<ReadonlySet<string>>(new Set());
  const [handled, setHandled] = useState(revealed);
  const isShown = (wanted: string) => !shown || shown.some(({ key }) => key === wanted);
  const remaining = isCovered ? [] : [...keys].filter(isShown);
  if (remaining.length < keys.size) setKeys(new Set(remaining));
  if (revealed !== handled && !isCovered && installed?.some((item) => itemKey(item) === revealed?.key)) {
    setHandled(revealed);
    if (revealed && isShown(revealed.key)) setKeys(new Set([...remaining, revealed.key]));
  }
  useEffect(() => {
    if (!handled) return;
    const row = document.querySelector(`[data-marketplace-row="${CSS.escape(handled.key)}"]`);
    row?.scrollIntoView({ block: 'nearest' });
    // The button that opened the catalog may be gone: it stands where nothing is installed.
    focusFirstControl(row);
  }, [handled]);

  const toggle = useCallback(
    (key: string) =>
      setKeys((open) => new Set(open.has(key) ? [...open].filter((one) => one !== key) : [...open, key])),
    [],
  );
  return { keys, toggle };
}
