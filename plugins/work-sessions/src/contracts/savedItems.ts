import { defineDomainObject, defineMethod } from '@vorn/kernel';
import { z } from 'zod';

export const SAVED_TEXT_MAX = 10_000;
export const SAVED_ANCHOR_MAX = 16_384;

const Id = z.string().min(1);

export const SavedItemInput = z.object({
  /** The key of the contribution to `vorn.work-sessions/saved-source` that saved it. */
  source: Id,
  workSessionId: Id,
  /** The object that it was saved from. */
  ref: z.object({ type: Id, id: Id }),
  title: z.string(),
  text: z.string().max(SAVED_TEXT_MAX),
  /** Where in the object it points, in the source's own form. */
  anchor: z.string().max(SAVED_ANCHOR_MAX),
});
export type SavedItemInput = z.infer<typeof SavedItemInput>;

export const SavedItem = SavedItemInput.extend({ id: z.string(), createdAt: z.number() });
export type SavedItem = z.infer<typeof SavedItem>;

const ItemPayload = z.object({ item: SavedItem });

export const savedItemsObject = defineDomainObject({
  id: 'vorn.work-sessions/saved-items',
  home: 'main',
  description: 'Bookmarked chats and saved text from every work session.',
  state: z.object({
    /** Newest first. */
    items: z.array(SavedItem),
    /** How many were ever added. */
    addedTotal: z.int().min(0),
  }),
  lookup: (state, id) => state.items.find((item) => item.id === id),
  methods: {
    /** Answers the item that is already there when the same place is saved again. */
    add: defineMethod(SavedItemInput, ItemPayload.extend({ created: z.boolean() })),
    remove: defineMethod(z.object({ id: z.string() }), z.object({ removed: SavedItem.nullable() })),
    /** Puts a removed item back. */
    restore: defineMethod(ItemPayload, SavedItem),
  },
  events: { added: ItemPayload, removed: ItemPayload },
});

/** Whether both were saved from the same place. */
export function isSameSavedItem(one: SavedItemInput, other: SavedItemInput): boolean {
  return (
    one.source === other.source &&
    one.workSessionId === other.workSessionId &&
    one.ref.type === other.ref.type &&
    one.ref.id === other.ref.id &&
    one.anchor === other.anchor
  );
}
