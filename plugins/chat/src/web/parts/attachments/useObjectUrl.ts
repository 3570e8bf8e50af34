import { useCallback, useSyncExternalStore } from 'react';
import { blobOfDataUrl } from '../../runtime/attachments/mediaTypes';

interface HeldUrl {
  /** Missing while the picture waits for its turn. */
  url?: string;
  /** Those who show the picture. */
  holders: Set<() => void>;
  /** Under what it is held: a file that was sent comes back as text. */
  names: (File | string)[];
}

/** A view that gives way to another one with the same picture lets go of it first. */
const LINGER_MS = 1000;

/** The address of each picture that is shown, by its file or its data URL. It ends with the last view that shows it. */
const held = new Map<File | string, HeldUrl>();

/** A picture this long is not turned into bytes together with others: the page goes on in between. */
const LONG = 500_000;
let lastLong = Promise.resolve();

/** A long data URL holds the page up whenever a picture gets it. */
function shorten(dataUrl: string): string {
  const blob = blobOfDataUrl(dataUrl);
  return blob ? URL.createObjectURL(blob) : dataUrl;
}

function shortenInTurn(dataUrl: string, entry: HeldUrl): void {
  lastLong = lastLong
    .then(() => new Promise<void>((resolve) => setTimeout(resolve)))
    .then(() => {
      if (entry.holders.size === 0) return;
      entry.url = shorten(dataUrl);
      for (const changed of entry.holders) changed();
    });
}

function open(picture: File | string): HeldUrl {
  const entry: HeldUrl = { holders: new Set(), names: [picture] };
  held.set(picture, entry);
  if (typeof picture !== 'string') entry.url = URL.createObjectURL(picture);
  else if (picture.length < LONG) entry.url = shorten(picture);
  else shortenInTurn(picture, entry);
  return entry;
}

function hold(picture: File | string, text: string | undefined, changed: () => void): () => void {
  const entry = held.get(picture) ?? open(picture);
  // Of a file that is still being read the text comes later.
  if (text !== undefined && !held.has(text)) {
    entry.names.push(text);
    held.set(text, entry);
  }
  entry.holders.add(changed);
  const end = () => {
    if (entry.holders.size > 0) return;
    for (const name of entry.names) if (held.get(name) === entry) held.delete(name);
    if (entry.url !== undefined) URL.revokeObjectURL(entry.url);
  };
  return () => {
    entry.holders.delete(changed);
    setTimeout(end, LINGER_MS);
  };
}

/**
 * An address under which the page can load a picture; undefined without one, and until the view is there. `text` is the
 * data URL of a file, where that is known.
 */
export function useObjectUrl(picture: File | string | undefined, text?: string): string | undefined {
  const subscribe = useCallback(
    (changed: () => void) => {
      if (!picture) return () => {};
      const release = hold(picture, text, changed);
      changed();
      return release;
    },
    [picture, text],
  );
  return useSyncExternalStore(subscribe, () => picture && held.get(picture)?.url);
}
