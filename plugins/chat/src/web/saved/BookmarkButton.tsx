/*
 * Shows a bookmark toggle for the whole chat under its last assistant message. The outer component
 * decides whether the button belongs here, and the inner one reads the saved items and carries out
 * the click.
 */
import { useAuiState } from '@assistant-ui/react';
import { Bookmark } from 'lucide-react';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { type ChatSaved, useChatSavedContext, useChatSavedItems } from './chatSavedContext';
import { SAVED_CHAT_SOURCE } from './anchors/savedAnchors';
import { removeSaved, tellSaved } from './savedSteps';

function ChatBookmark({ chat }: { chat: ChatSaved }) {
  const bookmark = useChatSavedItems(chat.chatId).find(({ source }) => source === SAVED_CHAT_SOURCE);
  const toggle = async () => {
    // The step taken depends on the bookmark seen at the last render: a found one is removed,
    // otherwise one is added. An undefined answer from bookmark means that it could not be saved.
    if (bookmark) return removeSaved(chat, bookmark, 'bookmark-button');
    const item = await chat.saved.bookmark(chat);
    return item
      ? tellSaved(chat, item, true)
      : chat.showToast({ message: "Couldn't bookmark this chat", hasFailed: true });
  };
  return (
    <TooltipIconButton
      tooltip={bookmark ? 'Remove bookmark' : 'Bookmark chat'}
      aria-pressed={bookmark !== undefined}
      data-qa-id="chat-message-bookmark"
      className="aria-pressed:not-hover:bg-transparent"
      onClick={() => void toggle()}
    >
      <Bookmark fill={bookmark ? 'currentColor' : 'none'} />
    </TooltipIconButton>
  );
}

/** Keeps the whole chat. It stands below the last reply. */
export function BookmarkButton() {
  // Null where no saving is offered. The inner component is separate so that its hook, which needs
  // a chatId, runs only when there is a chat.
  const chat = useChatSavedContext();
  const isLastReply = useAuiState(
    ({ thread, message }) => thread.messages.findLast(({ role }) => role === 'assistant')?.id === message.id,
  );
  return chat && isLastReply ? <ChatBookmark chat={chat} /> : null;
}
