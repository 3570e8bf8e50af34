/*
 * Draws a chat as a pane of a work session and gives it the window's services. `usePaneChat` says
 * which chat is mounted; `ChatRuntimeRoot` builds the runtime for it, and the contexts below it
 * carry forking, the reading place and the saved items down to the thread. `ReadyThread` holds the
 * thread back until the runtime has caught up with the pane. While a fork runs, its phase makes
 * the content inert and puts a progress overlay over it.
 */
import { useAuiState } from '@assistant-ui/react';
import { QueryClientProvider } from '@tanstack/react-query';
import { trackEvent } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { chatTelemetryEvents } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { type PaneProps, panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { FindScope, Later, LoadingOverlay, UnseenContext } from '@vorn/ui';
import { ReadingContext, useReadingPlace } from '@vorn/ui/reading';
import { useContext, useMemo, useRef, useState } from 'react';
import { type ChatFork, ForkContext } from '../actions/ForkContext';
import { type ForkPhase, forkChatFromMessage } from '../actions/forkChatFromMessage';
import { ChatWindowContext } from '../runtime/service/ChatWindowContext';
import { SavedItemsContext } from '../saved/chatSavedContext';
import { useIsHistoryKnown } from '../runtime/thread/sessionExtras';
import { ChatThread } from '../transcript/ChatThread';
import { ChatRuntimeRoot } from './ChatRuntimeRoot';
import { chatSystemText, useSystemTextTools } from './chatSystemText';
import { usePaneChat } from './usePaneChat';
import { useWorkspaceFolders } from './useWorkspaceFolders';
import type { ChatViewServices } from './windowServices';
import { withWorkingDirectory } from './workspaceContext';

const FORK_TEXTS: Record<ForkPhase, string> = {
  forking: 'Forking the chat…',
  opening: 'Opening the chat…',
};

/**
 * Where nobody sees it yet, the thread is drawn once the runtime shows the chat and has its messages, apart from what stands
 * around it: when they came to a thread that has just been drawn, all of it would be drawn again in the same moment. That of
 * a new chat is drawn apart, too: it has nothing to show but its composer, and the keys for that wait.
 */
function ReadyThread({ chatId }: { chatId: string | null }) {
  // A thread without a stored chat has no remoteId. It is compared as null below, so that it
  // matches a pane without a chat.
  const threadId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const isUnseen = useContext(UnseenContext);
  // A new chat has no history to wait for, so it counts as known from the start.
  const isKnown = useIsHistoryKnown() || chatId === null;
  return (
    <Later isReady={(threadId ?? null) === chatId && isKnown} isAtOnce={chatId !== null && !isUnseen}>
      <ChatThread />
    </Later>
  );
}

/** A chat with the agent inside a work session. A pane without a chat creates one with its first prompt. */
export function AgentPane({
  services,
  workSessionId,
  pane,
  workspaceId,
  directory,
  keyboardRef,
}: PaneProps & { services: ChatViewServices }) {
  const { chat, composers, queries, reading, saved } = services;
  const root = useRef<HTMLDivElement>(null);
  const workSessions = useDomainObject(workSessionsObject);
  const chats = useDomainObject(chatsObject);
  const workspaceFolders = useWorkspaceFolders(workspaceId);
  // Both `place` and the system text use these folders. Keeping the same array between renders
  // keeps `place` the same object too.
  const folders = useMemo(() => withWorkingDirectory(workspaceFolders, directory), [workspaceFolders, directory]);

  // The generation is the key of `ChatRuntimeRoot`: when it changes, the runtime and all state
  // below it are built anew. While it stays the same, a changed chatId reaches the standing
  // runtime as a prop, as when the pane learns of the chat that it created itself.
  const { mounted, createChat, showChat } = usePaneChat(workSessionId, pane);

  // State is read when this is called, not when the pane is drawn, so a chat created since the
  // last render is found as well.
  const directoryOf = (chatId: string) => {
    const session = workSessions?.getState().workSessions.find(({ id }) => id === workSessionId);
    const known = chats?.getState().chats[chatId]?.directory;
    // The chat's own directory comes first. The session's directory stands in if the session lists
    // the chat: for a listed chat without a record and a session in /w the answer is /w, and for
    // an unlisted one it is undefined.
    return known ?? (session?.chatIds.includes(chatId) ? session.directory : undefined);
  };
  const tools = useSystemTextTools();
  // Folders recorded with the chat win over those of the pane, so an existing chat keeps its own
  // when the workspace's folders change.
  const getSystem = (chatId: string) =>
    chatSystemText(
      chats,
      { chatId, workSessionId, workspaceId, directory },
      chats?.getState().chats[chatId]?.workspaceFolders ?? folders,
      tools,
    );

  // Views below take this object as a dependency, so it must change when one of its parts does and
  // not with each render. The folders are copied into an array of its own.
  const place = useMemo(
    () => ({ workSessionId, chatId: mounted.chatId, directory, workspaceId, workspaceFolders: [...folders] }),
    [workSessionId, mounted.chatId, directory, workspaceId, folders],
  );
  const [forkPhase, fork] = useFork(workSessionId);
  const readingPlace = useReadingPlace(reading, { workSessionId, paneId: pane.id, chatId: mounted.chatId });

  // The overlay stands beside the inert element and not in it, so it isn't made inert along with
  // the chat. `root` is the outer element; the composer is looked for inside it.
  return (
    <div ref={root} data-qa-id="vorn-agent-pane" data-vorn-agent-session={workSessionId} className="relative h-full">
      <div
        data-qa-id="vorn-agent-pane-content"
        className="h-full"
        inert={forkPhase !== undefined}
        aria-busy={forkPhase !== undefined}
      >
        <FindScope
          className="h-full"
          qaPrefix="chat-find"
          placeholder="Find in transcript"
          searchRootSelector='[data-slot="aui_message-group"]'
        >
          <QueryClientProvider client={queries}>
            <ChatWindowContext value={chat}>
              <ChatRuntimeRoot
                key={mounted.generation}
                services={chat}
                paneId={pane.id}
                chatId={mounted.chatId}
                root={root}
                onChatId={showChat}
                onPrompted={() => reading.reports.notePromptSent(workSessionId)}
                {...{ composers, keyboardRef, place, createChat, directoryOf, getSystem }}
              >
                <ForkContext value={fork}>
                  <ReadingContext value={readingPlace}>
                    <SavedItemsContext value={saved}>
                      <ReadyThread chatId={mounted.chatId} />
                    </SavedItemsContext>
                  </ReadingContext>
                </ForkContext>
              </ChatRuntimeRoot>
            </ChatWindowContext>
          </QueryClientProvider>
        </FindScope>
      </div>
      {forkPhase && <LoadingOverlay data-qa-id="vorn-fork-progress" message={FORK_TEXTS[forkPhase]} />}
    </div>
  );
}

/** One fork at a time: its chat opens beside this one. */
function useFork(workSessionId: string): [phase: ForkPhase | undefined, fork: ChatFork] {
  const workSessions = useDomainObject(workSessionsObject);
  const panes = useDomainObject(panesObject);
  const sdk = useSdk();
  // Undefined means that no fork is running. That one value drives the overlay, the inert content
  // and `pending`.
  const [phase, setPhase] = useState<ForkPhase>();
  // The phase is seen only after the next render. Two calls from the same render would both find
  // it undefined, so this ref, which changes at once, is what turns the second away.
  const isForking = useRef(false);
  // The phase is a dependency because `pending` is part of the value: its readers are drawn again
  // when a fork starts, changes phase or ends.
  const fork = useMemo<ChatFork>(
    () => ({
      pending: phase !== undefined,
      fork({ chatId, messageId, midTurn }) {
        if (isForking.current) return;
        isForking.current = true;
        void forkChatFromMessage({
          workSessions,
          panes,
          workSessionId,
          chatId,
          messageId,
          // The end of the phases is reported as null, while the state and the checks against it
          // use undefined.
          onPhase: (next) => setPhase(next ?? undefined),
        }).then((success) => {
          isForking.current = false;
          trackEvent(sdk, chatTelemetryEvents.chatForked, { success, midTurn });
        });
      },
    }),
    [phase, workSessions, panes, sdk, workSessionId],
  );
  return [phase, fork];
}
