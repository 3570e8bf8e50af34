/*
 * Renders a composer for a workspace in which no work session exists yet. The first prompt makes
 * the runtime call `createChat`, which starts a session, creates its chat and opens the pane for
 * it. The finished session is kept in a ref, from which `openStarted` takes it when the runtime
 * reports a chat id. Until a chat record exists, the system text is built from the starter's own
 * directory and folders.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useDomainObject } from '@vorn/kernel/react';
import { AGENT_PANE_KIND, chatRef } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { toastFloorAttribute } from '@vorn/plugin-shell/contracts';
import {
  panesObject,
  type SessionStartHandle,
  workSessionsObject,
  type WorkSessionStarterProps,
} from '@vorn/plugin-work-sessions/contracts';
import { type CSSProperties, useEffect, useMemo, useRef } from 'react';
import { ComposerActionSlot } from '../composer/ComposerActionSlot';
import { ComposerShell } from '../composer/ComposerShell';
import { ChatWindowContext } from '../runtime/service/ChatWindowContext';
import { ChatRuntimeRoot } from './ChatRuntimeRoot';
import { chatSystemText, useSystemTextTools } from './chatSystemText';
import { focusComposerInput } from '../composer/focusComposerInput';
import { useWorkspaceFolders } from './useWorkspaceFolders';
import type { ChatViewServices } from './windowServices';
import { withWorkingDirectory } from './workspaceContext';

/**
 * The cast is needed because React's style type does not know custom CSS properties.
 */
const LAYOUT = { '--composer-radius': '1rem', '--composer-padding': '8px' } as CSSProperties;

/** A composer whose first prompt creates a work session and its chat. Until then there is nothing. */
export function SessionStarter({
  services: { chat, composers, queries },
  workspaceId,
  directory,
  focusRequest,
  keyboardRef,
  start,
}: WorkSessionStarterProps & { services: ChatViewServices }) {
  const root = useRef<HTMLDivElement>(null);
  // Set only after the session, its chat and its pane have all been made, so a failed attempt is
  // never opened. A ref serves here because nothing on screen depends on it.
  const started = useRef<SessionStartHandle>(undefined);
  const workSessions = useDomainObject(workSessionsObject);
  const panes = useDomainObject(panesObject);
  const chats = useDomainObject(chatsObject);
  const folders = useWorkspaceFolders(workspaceId);

  useEffect(() => {
    // A falsy request leaves the focus alone. Each new value runs the effect again, so the focus
    // can be asked for repeatedly.
    if (!focusRequest) return undefined;
    const frame = requestAnimationFrame(() => {
      // A dialog covers it, like the first run, over which the application menu can be used. `keyboardRef` is for afterwards.
      if (!document.querySelector('[data-slot="dialog-content"][data-open]')) focusComposerInput(root.current);
    });
    // Drops a frame that is still waiting when the request changes or the starter goes away, so
    // that it cannot take the focus late.
    return () => cancelAnimationFrame(frame);
  }, [focusRequest]);

  async function createChat() {
    // Checked before `start`, so that no session is created which could not get a chat.
    if (!workSessions || !chats) throw new Error("Vorn chats aren't available.");
    const session = await start();
    const { workSessionId } = session;
    try {
      const created = await workSessions.methods.createChat({ id: workSessionId });
      // Awaited, so a pane that cannot be opened also counts as a failure and discards the
      // session. If there is no panes object, the step is left out.
      await panes?.methods.open({ workSessionId, kind: AGENT_PANE_KIND, object: chatRef(created.id) });
      started.current = session;
      return { ...created, workSessionId };
    } catch (error) {
      // Why it could not be made matters more than what is left of it.
      await session.discard().catch(() => {});
      // Thrown again after the cleanup, so the caller learns that there is no chat to send to.
      throw error;
    }
  }

  /** The session shows the prompt from now on, which may still be on its way for a while, with many photos for example. */
  const openStarted = () => {
    const session = started.current;
    // Who has gone elsewhere meanwhile is not called away from there.
    if (!session || !root.current) return;
    // Comes before the opening, which is not waited for, so the composers know of the session by
    // the time its view appears.
    composers.sessionStarted(session.workSessionId);
    void session.open();
  };

  const tools = useSystemTextTools();
  // Reads the chat's record at the moment of the call rather than at render, since the chat may
  // have been created after the last one.
  const getSystem = (chatId: string) => {
    const record = chats?.getState().chats[chatId];
    const runsIn = record?.directory ?? directory;
    // An empty list counts as none, and the workspace's folders step in. With folders /a (primary)
    // and /b and a chat that runs in /a-copy, the text names /a-copy as primary and /b as
    // additional.
    const chatFolders = record?.workspaceFolders.length ? record.workspaceFolders : folders;
    return chatSystemText(
      chats,
      {
        chatId,
        workSessionId: record?.workSessionId ?? started.current?.workSessionId ?? null,
        workspaceId: record?.workspaceId ?? workspaceId,
        directory: runsIn,
      },
      withWorkingDirectory(chatFolders, runsIn),
      tools,
    );
  };

  // Kept the same object until one of its parts changes, so that its readers are not updated on
  // each render. Session and chat are null because neither exists before the first prompt.
  const place = useMemo(
    () => ({ workSessionId: null, chatId: null, directory, workspaceId, workspaceFolders: folders }),
    [directory, workspaceId, folders],
  );
  return (
    <div
      ref={root}
      data-qa-id="vorn-session-starter"
      {...{ [toastFloorAttribute]: '' }}
      className="chat-text on-tint"
      style={LAYOUT}
    >
      <QueryClientProvider client={queries}>
        <ChatWindowContext value={chat}>
          <ChatRuntimeRoot
            services={chat}
            composers={composers}
            keyboardRef={keyboardRef}
            paneId="new-session"
            chatId={null}
            place={place}
            createChat={createChat}
            directoryOf={(chatId) => chats?.getState().chats[chatId]?.directory}
            getSystem={getSystem}
            onChatId={openStarted}
            root={root}
          >
            <ComposerShell />
            <div
              data-qa-id="vorn-composer-draft-footer"
              className="px-2 pt-1 has-[[data-slot=composer-draft-actions]:empty]:hidden"
            >
              <ComposerActionSlot slot="draft-footer" />
            </div>
          </ChatRuntimeRoot>
        </ChatWindowContext>
      </QueryClientProvider>
    </div>
  );
}
