import { useCallback, useSyncExternalStore } from 'react';
import { blobOfDataUrl } from '../../runtime/attachments/mediaTypes';

interface HeldUrl {
  url: string;
  holders: number;
}

/** The address of each picture that is shown, by its file or its data URL. It ends with the last view that shows it. */
const held = new Map<File | string, HeldUrl>();

/** A long data URL holds the page up whenever a picture gets it. */
function shorten(dataUrl: string): string {
  const blob = blobOfDataUrl(dataUrl);
  return blob ? URL.createObjectURL(blob) : dataUrl;
}

function hold(picture: File | string): () => void {
  const entry = held.get(picture) ?? {
    url: typeof picture === 'string' ? shorten(picture) : URL.createObjectURL(picture),
    holders: 0,
  };
  entry.holders++;
  held.set(picture, entry);
  return () => {
    entry.holders--;
    if (entry.holders > 0) return;
    held.delete(picture);
    URL.revokeObjectURL(entry.url);
  };
}

/** An address under which the page can load a picture; undefined without one, and until the view is there. */
export function useObjectUrl(picture: File | string | undefined): string | undefined {
  const subscribe = useCallback(
    (changed: () => void) => {
      if (!picture) return () => {};
      const release = hold(picture);
      changed();
      return release;
    },
    [picture],
  );
  return useSyncExternalStore(subscribe, () => picture && held.get(picture)?.url);
}
