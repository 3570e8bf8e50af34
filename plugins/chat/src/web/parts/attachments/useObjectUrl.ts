import { useCallback, useSyncExternalStore } from 'react';
import { askInTurn } from '../../runtime/attachments/askInTurn';
import { isLarge } from '../../runtime/attachments/largeFiles';
import { blobOfDataUrl } from '../../runtime/attachments/mediaTypes';
// The build makes the default export, which starts the worker.
// oxlint-disable-next-line import/default
import ThumbnailWorker from './thumbnailWorker?worker';

type Draw = (file: File) => Promise<string>;

const drawers: Draw[] = [];
let turn = 0;

/** Several are drawn at once, and a part of the processor is left for the window. */
function drawThumbnail(file: File): Promise<string> {
  const most = Math.max(1, Math.floor(navigator.hardwareConcurrency / 3));
  if (drawers.length < most) drawers.push(askInTurn(ThumbnailWorker));
  const draw = drawers[turn++ % drawers.length] as Draw;
  return draw(file);
}

/** A picture of the chat: its file, the URL that stands for it in messages, or both. */
export interface Picture {
  file?: File | undefined;
  url?: string | undefined;
}

interface HeldPicture {
  objectUrl: string;
  /** The data URL of a thumbnail, once it is drawn. */
  thumbnail: string | undefined;
  /** Those who show the picture. */
  holders: Set<() => void>;
  /** Under what it is held. Of a file that is still being read the URL comes later. */
  names: Set<File | string>;
}

/** A view that gives way to another one with the same picture lets go of it first. */
const LINGER_MS = 1000;

/** The pictures that are shown. Their addresses end with the last view that shows them. */
const held = new Map<File | string, HeldPicture>();

/** Those of the pictures shown last, by their URL: who comes back to a chat sees them at once. */
const lastThumbnails = new Map<string, string>();
const MOST_THUMBNAILS = 200;

const find = ({ file, url }: Picture): HeldPicture | undefined =>
  (url !== undefined && held.get(url)) || (file && held.get(file));

/** What moves is shown as it is. */
const hasThumbnail = (file: File | undefined): file is File =>
  file !== undefined && isLarge(file) && file.type !== 'image/gif';

async function addThumbnail(entry: HeldPicture, file: File): Promise<void> {
  // What cannot be drawn is shown as it is, or that it cannot be.
  entry.thumbnail = await drawThumbnail(file).catch(() => entry.objectUrl);
  for (const changed of entry.holders) changed();
}

function open({ file, url = '' }: Picture): HeldPicture {
  // A long data URL holds the page up whenever a picture gets it.
  const bytes = file ?? blobOfDataUrl(url);
  const objectUrl = bytes ? URL.createObjectURL(bytes) : url;
  const thumbnail = hasThumbnail(file) ? lastThumbnails.get(url) : objectUrl;
  const entry: HeldPicture = { objectUrl, thumbnail, holders: new Set(), names: new Set() };
  if (hasThumbnail(file) && !thumbnail) void addThumbnail(entry, file);
  return entry;
}

function close(entry: HeldPicture): void {
  const { names, thumbnail, objectUrl } = entry;
  for (const name of names) {
    if (held.get(name) !== entry) continue;
    held.delete(name);
    if (typeof name === 'string' && thumbnail && thumbnail !== objectUrl) lastThumbnails.set(name, thumbnail);
  }
  for (const name of lastThumbnails.keys()) if (lastThumbnails.size > MOST_THUMBNAILS) lastThumbnails.delete(name);
  URL.revokeObjectURL(objectUrl);
}

function hold(picture: Picture, changed: () => void): () => void {
  const entry = find(picture) ?? open(picture);
  // Each time the chat is read again its files are others. Held by them, all would stay as long as the picture shows.
  const name = picture.url ?? picture.file;
  if (name !== undefined && !held.has(name)) {
    entry.names.add(name);
    held.set(name, entry);
  }
  entry.holders.add(changed);
  return () => {
    entry.holders.delete(changed);
    setTimeout(() => {
      if (entry.holders.size === 0) close(entry);
    }, LINGER_MS);
  };
}

function useHeld({ file, url }: Picture, addressOf: (entry: HeldPicture) => string | undefined): string | undefined {
  const subscribe = useCallback(
    (changed: () => void) => {
      if (!file && url === undefined) return () => {};
      const release = hold({ file, url }, changed);
      changed();
      return release;
    },
    [file, url],
  );
  return useSyncExternalStore(subscribe, () => {
    const entry = find({ file, url });
    return entry && addressOf(entry);
  });
}

/** An address under which the page can load a picture; undefined without one, and until the view is there. */
export const useObjectUrl = (picture: Picture): string | undefined => useHeld(picture, ({ objectUrl }) => objectUrl);

/** The same for a tile. Many large pictures would take seconds to decode, and the window with them. */
export const useThumbnailUrl = (picture: Picture): string | undefined => useHeld(picture, ({ thumbnail }) => thumbnail);
