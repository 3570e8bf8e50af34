/*
 * Defines the two kinds of saved item by their source, and reads their stored anchors back from
 * JSON. Anchors that do not fit give null instead of an exception.
 */
import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';

export const SAVED_TEXT_SOURCE = 'vorn.chat/chat-text';
export const SAVED_CHAT_SOURCE = 'vorn.chat/chat-bookmark';

/** Where a saved passage stands in its chat. Stored as text. */
const SavedTextAnchor = z.object({
  v: z.literal(1),
  messageId: z.string(),
  selector: z.object({
    exact: z.string().min(1),
    prefix: z.string().catch(''),
    suffix: z.string().catch(''),
    startHint: z.number().catch(0),
  }),
});
export type SavedTextAnchor = z.infer<typeof SavedTextAnchor>;

const BookmarkAnchor = z.object({ v: z.literal(1) });

/**
 * Malformed JSON throws and is caught, while a wrong shape leaves data undefined; both end as
 * null. Surroundings or a hint that are absent or of the wrong type fall back to defaults, but an
 * empty exact text rejects the anchor.
 */
function parseAnchor<Schema extends z.ZodType>(schema: Schema, anchor: string): z.infer<Schema> | null {
  try {
    return schema.safeParse(JSON.parse(anchor)).data ?? null;
  } catch {
    return null;
  }
}

export const parseSavedTextAnchor = (anchor: string): SavedTextAnchor | null => parseAnchor(SavedTextAnchor, anchor);
export const parseBookmarkAnchor = (anchor: string) => parseAnchor(BookmarkAnchor, anchor);

export const savedItemKind = ({ source }: Pick<SavedItem, 'source'>): 'chat' | 'text' =>
  source === SAVED_CHAT_SOURCE ? 'chat' : 'text';
