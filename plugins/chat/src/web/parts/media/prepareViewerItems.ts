import { isMediaItem, MAX_VIEWER_ITEMS, type MediaItem, mediaItemSize } from '@vorn/plugin-chat/contracts';
import { readAsDataUrl } from '../../runtime/attachments/mediaTypes';
import type { GalleryItem } from './galleryItems';

/** For all items but the chosen one, in characters. */
const BUDGET = 8_388_608;
const LARGEST_IMAGE = 14_680_064;

/** The entries around one of them, alternately before and after it. A side ends at what would be too much. */
export function windowAroundItem<Entry>(
  entries: readonly Entry[],
  index: number,
  sizeOf: (entry: Entry) => number,
  limits: { count: number; budget: number } = { count: MAX_VIEWER_ITEMS, budget: BUDGET },
): Entry[] {
  if (index < 0 || index >= entries.length) return [];
  let [start, end, total] = [index, index + 1, 0];
  const isOpen = { before: true, after: true };
  const grow = (side: keyof typeof isOpen) => {
    const entry = entries[side === 'before' ? start - 1 : end];
    const size = entry === undefined ? 0 : sizeOf(entry);
    if (entry === undefined || total + size > limits.budget) {
      isOpen[side] = false;
      return;
    }
    total += size;
    if (side === 'before') start--;
    else end++;
  };
  for (let turn = 0; end - start < limits.count && (isOpen.before || isOpen.after); turn++) {
    if (turn % 2 === 0) grow(isOpen.before ? 'before' : 'after');
    else grow(isOpen.after ? 'after' : 'before');
  }
  return entries.slice(start, end);
}

const isInline = (src: string) => src.startsWith('data:');

function estimatedSize(item: GalleryItem): number {
  if (item.kind === 'mermaid') return item.code.length;
  if (item.kind === 'page') return item.html.length;
  const { src, file } = item;
  return file && !isInline(src) ? Math.ceil(file.size / 3) * 4 + 64 : src.length;
}

const canBeShown = (item: GalleryItem): boolean =>
  item.kind !== 'image' ||
  ((item.src.startsWith('data:image/') || item.file !== undefined) && estimatedSize(item) <= LARGEST_IMAGE);

export const readImageFile = (file: Blob): Promise<string> => readAsDataUrl(file, 'Could not read the image.');

/** An item that needs nothing of this chat any more. */
async function toMediaItem(item: GalleryItem): Promise<MediaItem> {
  if (item.kind !== 'image') return item;
  const { kind, id, src, file, alt, filename } = item;
  const data = file && !isInline(src) ? await readImageFile(file) : src;
  return { kind, id, src: data, ...(alt && { alt }), ...(filename && { filename }) };
}

/** What a viewer gets that is opened on one of the items; nothing when that one cannot be shown there. */
export async function prepareViewerItems(items: readonly GalleryItem[], chosenId: string): Promise<MediaItem[]> {
  const indexIn = (list: readonly { id: string }[]) => list.findIndex(({ id }) => id === chosenId);
  const eligible = items.filter(canBeShown);
  const chosen = windowAroundItem(eligible, indexIn(eligible), estimatedSize);
  const converted = await Promise.allSettled(chosen.map(toMediaItem));
  const valid = converted.flatMap((result) =>
    result.status === 'fulfilled' && isMediaItem(result.value) ? [result.value] : [],
  );
  return windowAroundItem(valid, indexIn(valid), mediaItemSize);
}
