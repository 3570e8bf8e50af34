/*
 * Fills the canvas of a session that has no open panes, and offers its chats as buttons that open
 * them again as panes. Chats come from the shared chat state and are cut to a few; opening goes
 * through the panes object, and a failure is told to the person.
 */
import { objectRef } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { chatsObject, chatType } from '@vorn/plugin-core/contracts';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { panesObject, sessionChatsOf, type WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { Button, EmptyState } from '@vorn/ui';
import { AppWindow, MessageSquare } from 'lucide-react';

/** The rest stands in the header's menu. */
const MOST_CHATS = 5;

/** Whoever closed the last pane had the keyboard there. */
const takeKeyboard = (button: HTMLButtonElement | null) => {
  // Focus falls to the body when the focused element is removed. If it rests anywhere else, it is
  // left there. React passes null when the button goes away.
  if (document.activeElement === document.body) button?.focus();
};

interface EmptySessionProps {
  workSession: WorkSession;
  /**
   * Changes only the hint, which shows when there is no chat to offer.
   */
  canAddPanes: boolean;
}

/** A session whose panes were all closed. Its chats are still there, and open again from here. */
export function EmptySession({ workSession, canAddPanes }: EmptySessionProps) {
  const workSessionId = workSession.id;
  const panes = useDomainObject(panesObject);
  const sdk = useSdk();
  // Until the chats object is there the list is empty, and the hint stands in for the buttons.
  const known = useDomainState(chatsObject, (state) => state.chats) ?? {};
  const chats = sessionChatsOf(workSession, known).slice(0, MOST_CHATS);
  // Without a panes object the click does nothing, and the catch is skipped with it.
  const open = (chatId: string) =>
    void panes?.methods
      .openObject({ workSessionId, ref: objectRef(chatType, chatId) })
      .catch(tellFailure(sdk, 'Could not open the chat', 'Nothing changed.'));
  const hint = canAddPanes ? 'Open a pane with + in the header.' : 'No installed plugin adds panes to sessions yet.';
  return (
    <EmptyState
      data-qa-id="session-empty"
      className="on-tint h-full"
      icon={<AppWindow />}
      title="Nothing open in this session"
      description={chats.length > 0 ? 'Go on with a chat, or open another pane with +.' : hint}
    >
      {chats.length > 0 &&
        chats.map(({ id, title }, position) => (
          <Button
            key={id}
            ref={position === 0 ? takeKeyboard : undefined}
            variant="outline"
            className="max-w-full"
            onClick={() => open(id)}
          >
            <MessageSquare />
            <span className="truncate">{title || 'New chat'}</span>
          </Button>
        ))}
    </EmptyState>
  );
}
