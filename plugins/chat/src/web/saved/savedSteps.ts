/*
 * Carries out what follows a save or a removal: the toast, its buttons and their telemetry. Both
 * functions work through the ChatSaved they are given and keep no state. Failures reach the person
 * as a second toast, worded by the kind of item.
 */
import { chatTelemetryEvents } from '@vorn/plugin-chat/contracts';
import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import type { ChatSaved } from './chatSavedContext';
import { savedItemKind } from './anchors/savedAnchors';

const removeFailures = { chat: "Couldn't remove this bookmark", text: "Couldn't remove this from Saved" };

const trackToast = ({ saved }: ChatSaved, action: 'view' | 'undo', item: SavedItem) =>
  saved.track(chatTelemetryEvents.savedToastAction, { action, kind: savedItemKind(item) });

/** Says that something is in Saved now, or was before. */
export function tellSaved(chat: ChatSaved, item: SavedItem, isNew: boolean): void {
  chat.showToast({
    message: isNew ? 'Added to Saved' : 'Already in Saved',
    onView() {
      trackToast(chat, 'view', item);
      chat.viewSaved();
    },
    ...(isNew && {
      // Only a new item gets an undo; for an older one it would remove what was saved earlier.
      async onUndo() {
        trackToast(chat, 'undo', item);
        const removed = await chat.saved.remove(item, 'undo');
        if (removed === 'failed') chat.showToast({ message: removeFailures[savedItemKind(item)], hasFailed: true });
      },
    }),
  });
}

/** Takes something out of Saved, and offers to put it back. */
export async function removeSaved(
  chat: ChatSaved,
  item: SavedItem,
  via: 'bookmark-button' | 'highlight-menu',
): Promise<void> {
  // Answers 'failed', something falsy, which ends without a toast, or the removed item. Undo
  // restores that answer, not the `item` passed in.
  const removed = await chat.saved.remove(item, via);
  if (removed === 'failed') return chat.showToast({ message: removeFailures[savedItemKind(item)], hasFailed: true });
  if (!removed) return undefined;
  return chat.showToast({
    message: 'Removed from Saved',
    async onUndo() {
      trackToast(chat, 'undo', removed);
      if (await chat.saved.restore(removed)) return;
      chat.showToast({ message: "Couldn't put this back in Saved", hasFailed: true });
    },
  });
}
