import { useCallback, useSyncExternalStore } from 'react';

interface HeldUrl {
  url: string;
  holders: number;
}

/** The address of each file that is shown. It ends with the last view that shows it. */
const held = new Map<File, HeldUrl>();

function hold(file: File): () => void {
  const entry = held.get(file) ?? { url: URL.createObjectURL(file), holders: 0 };
  entry.holders++;
  held.set(file, entry);
  return () => {
    entry.holders--;
    if (entry.holders > 0) return;
    held.delete(file);
    URL.revokeObjectURL(entry.url);
  };
}

/** An address under which the page can load a file; undefined without one, and until the view is there. */
export function useObjectUrl(file: File | undefined): string | undefined {
  const subscribe = useCallback(
    (changed: () => void) => {
      if (!file) return () => {};
      const release = hold(file);
      changed();
      return release;
    },
    [file],
  );
  return useSyncExternalStore(subscribe, () => file && held.get(file)?.url);
}
