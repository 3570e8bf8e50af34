import { useDomainObject } from '@vorn/kernel/react';
import { chatRef, paneChatId } from '@vorn/plugin-chat/contracts';
import { type Pane, panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { useState, useSyncExternalStore } from 'react';
import { ChatCreationTracker, nextMountedChat } from './ChatCreationTracker';

/** The chat that a pane shows, also while it is being created, and the way to a new one. */
export function usePaneChat(workSessionId: string, pane: Pane) {
  const workSessions = useDomainObject(workSessionsObject);
  const panes = useDomainObject(panesObject);
  const [tracker] = useState(() => new ChatCreationTracker());
  const creation = useSyncExternalStore(tracker.subscribe, tracker.getState);
  const paneChat = paneChatId(pane);
  const [held, setMounted] = useState(() => ({ generation: 0, chatId: paneChat, reports: 0 }));
  const mounted = nextMountedChat(held, paneChat, creation);
  if (mounted !== held) setMounted(mounted);

  async function createChat() {
    if (!workSessions) throw new Error("Vorn chats aren't available.");
    tracker.startCreating();
    try {
      const created = await workSessions.methods.createChat({ id: workSessionId });
      tracker.created(created.id);
      // The chat is there and in use already; the pane's record may follow later.
      panes?.methods.update({ workSessionId, paneId: pane.id, object: chatRef(created.id) }).catch(() => {});
      return created;
    } catch (error) {
      tracker.stopCreating();
      throw error;
    }
  }

  const showChat = (chatId: string | undefined) => {
    // The runtime also tells of the chat for which it was made.
    if (chatId !== mounted.chatId || creation.reports !== mounted.reports) tracker.show(chatId);
  };
  return { mounted, createChat, showChat };
}
