import { useCallback, useSyncExternalStore } from 'react';
import { blobOfDataUrl } from '../../runtime/attachments/mediaTypes';

/** A picture of the chat: its file, the URL that stands for it in messages, or both. */
export interface Picture {
  file?: File | undefined;
  url?: string | undefined;
}

interface HeldUrl {
  objectUrl: string;
  /** Those who show the picture. */
  holders: Set<() => void>;
  /** Under what it is held. Of a file that is still being read the URL comes later. */
  names: Set<File | string>;
}

/** A view that gives way to another one with the same picture lets go of it first. */
const LINGER_MS = 1000;

/** The address of each picture that is shown. It ends with the last view that shows it. */
const held = new Map<File | string, HeldUrl>();

const find = ({ file, url }: Picture): HeldUrl | undefined =>
  (url !== undefined && held.get(url)) || (file && held.get(file));

/** A long data URL holds the page up whenever a picture gets it. */
function open({ file, url = '' }: Picture): HeldUrl {
  const bytes = file ?? blobOfDataUrl(url);
  return { objectUrl: bytes ? URL.createObjectURL(bytes) : url, holders: new Set(), names: new Set() };
}

function hold(picture: Picture, changed: () => void): () => void {
  const entry = find(picture) ?? open(picture);
  for (const name of [picture.file, picture.url]) {
    if (name === undefined || held.has(name)) continue;
    entry.names.add(name);
    held.set(name, entry);
  }
  entry.holders.add(changed);
  const end = () => {
    if (entry.holders.size > 0) return;
    for (const name of entry.names) if (held.get(name) === entry) held.delete(name);
    URL.revokeObjectURL(entry.objectUrl);
  };
  return () => {
    entry.holders.delete(changed);
    setTimeout(end, LINGER_MS);
  };
}

/** An address under which the page can load a picture; undefined without one, and until the view is there. */
export function useObjectUrl({ file, url }: Picture): string | undefined {
  const subscribe = useCallback(
    (changed: () => void) => {
      if (!file && url === undefined) return () => {};
      const release = hold({ file, url }, changed);
      changed();
      return release;
    },
    [file, url],
  );
  return useSyncExternalStore(subscribe, () => find({ file, url })?.objectUrl);
}
