import { useCallback, useSyncExternalStore } from 'react';
import { mediaTypeOfDataUrl } from '../../runtime/attachments/mediaTypes';

interface HeldUrl {
  url: string;
  holders: number;
}

/** The address of each picture that is shown, by its file or its data URL. It ends with the last view that shows it. */
const held = new Map<File | string, HeldUrl>();

/** The types are older than this. */
const { fromBase64 } = Uint8Array as typeof Uint8Array & { fromBase64(text: string): Uint8Array<ArrayBuffer> };

/** A long data URL holds the page up whenever a picture gets it. */
function shorten(dataUrl: string): string {
  const type = mediaTypeOfDataUrl(dataUrl);
  if (type === undefined) return dataUrl;
  try {
    const bytes = fromBase64(dataUrl.slice(dataUrl.indexOf(',') + 1));
    return URL.createObjectURL(new Blob([bytes], { type }));
  } catch {
    return dataUrl;
  }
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
