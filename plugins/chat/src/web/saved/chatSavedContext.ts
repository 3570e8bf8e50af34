import { useDomainState } from '@vorn/kernel/react';
import { type SavedItem, savedItemsObject } from '@vorn/plugin-work-sessions/contracts';
import { createContext, use, useCallback } from 'react';
import { isSameList } from '../runtime/state/isSameList';
import type { SavedItemsService, SavedPlace } from './SavedItemsService';

/** What the chats of this window save into. */
export const SavedItemsContext = createContext<SavedItemsService | null>(null);

export interface SavedNotice {
  message: string;
  hasFailed?: boolean;
  onUndo?: () => void;
  onView?: () => void;
}

export interface ChatSaved extends SavedPlace {
  saved: SavedItemsService;
  showToast: (notice: SavedNotice) => void;
  /** Goes to the page of all that was saved. */
  viewSaved: () => void;
}

/** Stands around a transcript from which something can be saved. */
export const ChatSavedContext = createContext<ChatSaved | null>(null);
export const useChatSavedContext = (): ChatSaved | null => use(ChatSavedContext);

const NONE: readonly SavedItem[] = [];

/** What was saved from a chat. The same list as long as only others change. */
export function useChatSavedItems(chatId: string | null): readonly SavedItem[] {
  const ofChat = useCallback(
    ({ items }: { items: readonly SavedItem[] }) => items.filter(({ ref }) => ref.id === chatId),
    [chatId],
  );
  return useDomainState(savedItemsObject, ofChat, isSameList) ?? NONE;
}
