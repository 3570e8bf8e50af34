/*
 * Draws a dropdown that starts a new agent or goes to a chat of one work session. Each render
 * reads the domain objects and has the chats split by whether a pane shows them. A click on an
 * open chat goes to its window or pane, and one on a closed chat opens a pane for it. The
 * component keeps no state of its own: a click calls a method of a domain object, and a failure
 * ends in a toast.
 */
import { kernelWindowsObject } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { AGENT_PANE_KIND, chatRef } from '@vorn/plugin-chat/contracts';
import { type ChatRecord, chatsObject } from '@vorn/plugin-core/contracts';
import { panesObject, paneWindows, type WorkSession } from '@vorn/plugin-work-sessions/contracts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  PaneStatusDot,
  TipButton,
  toast,
} from '@vorn/ui';
import { AppWindow, MessageSquare, Plus, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { sortChatsByPane } from './sessionChats';

interface ChatItemProps {
  chat: ChatRecord;
  icon: ReactNode;
  onClick: () => void;
  children?: ReactNode;
}

/**
 * An empty title counts as missing, so the chat is listed as "New chat". What differs between open
 * and closed chats comes from the caller: the icon, the click and what follows the title.
 */
const ChatItem = ({ chat: { id, title }, icon, onClick, children }: ChatItemProps) => (
  <DropdownMenuItem data-qa-id={`agents-menu-${id}`} onClick={onClick}>
    {icon}
    <span className="min-w-0 flex-1 truncate">{title || 'New chat'}</span>
    {children}
  </DropdownMenuItem>
);

/**
 * Nobody waits for the call, so its rejection has to be caught here. The action completes the
 * sentence: "open the chat" is shown as "Could not open the chat".
 */
const attempt = (action: string, call: Promise<unknown> | undefined): void =>
  void call?.catch(() => toast.error(`Could not ${action}`));

/** The chats of a session: those in panes, and those whose pane was closed. */
export function AgentsMenu({ workSession }: { workSession: WorkSession }) {
  const workSessionId = workSession.id;
  const panes = useDomainObject(panesObject);
  const windows = useDomainObject(kernelWindowsObject);
  const sessionPanes = useDomainState(panesObject, ({ byWorkSession }) => byWorkSession[workSessionId]);
  const chats = useDomainState(chatsObject, (state) => state.chats);
  const windowsState = useDomainState(kernelWindowsObject, (state) => state);
  // New agent and closed chats need this object, so without it there is no menu. The return must
  // stay below the hooks, because React needs them in the same order in each render.
  if (!panes) return null;

  // Panes or chats without a state count as none, so that New agent can be offered all the same.
  const { open, closed } = sortChatsByPane(workSession, sessionPanes?.panes ?? [], chats ?? {});
  const poppedOut = windowsState ? paneWindows(windowsState) : [];
  // What New agent opens as it is, and a closed chat with its own reference added as the object.
  const agentPane = { workSessionId, kind: AGENT_PANE_KIND, placement: 'tab' as const };
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={<TipButton size="icon-sm" side="bottom" aria-label="Agents" data-qa-id="agents-menu-button" />}
      >
        <MessageSquare />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-72" data-qa-id="agents-menu">
        <DropdownMenuItem
          data-qa-id="agents-menu-new"
          onClick={() => attempt('start a new agent', panes.methods.open(agentPane))}
        >
          <Plus />
          New agent
        </DropdownMenuItem>
        {open.length > 0 && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuGroup>
              <DropdownMenuLabel>Open</DropdownMenuLabel>
              {open.map(({ chat, pane }) => {
                // The list comes from the state of all windows and is not narrowed to this
                // session, so both ids are compared.
                const own = poppedOut.find(
                  (entry) => entry.workSessionId === workSessionId && entry.paneId === pane.id,
                );
                // A pane with its own window is reached by focusing that window. Without the
                // windows object it is activated like the others.
                const show = () =>
                  own && windows
                    ? attempt('show the window', windows.methods.focus({ windowId: own.windowId }))
                    : attempt('show the chat', panes.methods.activate({ workSessionId, paneId: pane.id }));
                // The chat's id can be the key because a chat is listed once, even when two panes
                // show it.
                return (
                  <ChatItem
                    key={chat.id}
                    chat={chat}
                    icon={
                      <PaneStatusDot status={pane.status}>
                        {pane.status === 'attention' ? <TriangleAlert /> : <MessageSquare />}
                      </PaneStatusDot>
                    }
                    onClick={show}
                  >
                    {own && <AppWindow role="img" aria-label="In its own window" className="text-muted-foreground" />}
                  </ChatItem>
                );
              })}
            </DropdownMenuGroup>
          </>
        )}
        {closed.length > 0 && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuGroup>
              <DropdownMenuLabel>Closed</DropdownMenuLabel>
              {closed.map((chat) => (
                <ChatItem
                  key={chat.id}
                  chat={chat}
                  icon={<MessageSquare className="text-muted-foreground" />}
                  onClick={() =>
                    attempt('open the chat', panes.methods.open({ ...agentPane, object: chatRef(chat.id) }))
                  }
                />
              ))}
            </DropdownMenuGroup>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
