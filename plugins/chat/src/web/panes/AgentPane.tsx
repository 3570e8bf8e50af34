import { QueryClientProvider } from '@tanstack/react-query';
import { kernelTelemetryObject } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { chatRef, chatTelemetryEvents, paneChatId } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { type PaneProps, panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { FindScope, LoadingOverlay } from '@vorn/ui';
import { useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { type ChatFork, ForkContext } from '../actions/ForkContext';
import { type ForkPhase, forkChatFromMessage } from '../actions/forkChatFromMessage';
import { ChatWindowContext } from '../runtime/service/ChatWindowContext';
import { ChatThread } from '../transcript/ChatThread';
import { ChatCreationTracker, nextMountedChat } from './ChatCreationTracker';
import { ChatRuntimeRoot } from './ChatRuntimeRoot';
import { chatSystemText } from './chatSystemText';
import { useWorkspaceFolders } from './useWorkspaceFolders';
import type { ChatViewServices } from './windowServices';
import { withWorkingDirectory } from './workspaceContext';

const FORK_TEXTS: Record<ForkPhase, string> = {
  forking: 'Forking the chat…',
  opening: 'Opening the chat…',
};

/** A chat with the agent inside a work session. A pane without a chat creates one with its first prompt. */
export function AgentPane({
  services,
  workSessionId,
  pane,
  workspaceId,
  directory,
}: PaneProps & { services: ChatViewServices }) {
  const { chat, composers, queries } = services;
  const root = useRef<HTMLDivElement>(null);
  const workSessions = useDomainObject(workSessionsObject);
  const panes = useDomainObject(panesObject);
  const chats = useDomainObject(chatsObject);
  const workspaceFolders = useWorkspaceFolders(workspaceId);
  const folders = useMemo(() => withWorkingDirectory(workspaceFolders, directory), [workspaceFolders, directory]);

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

  const directoryOf = (chatId: string) => {
    const session = workSessions?.getState().workSessions.find(({ id }) => id === workSessionId);
    const known = chats?.getState().chats[chatId]?.directory;
    return known ?? (session?.chatIds.includes(chatId) ? session.directory : undefined);
  };
  const getSystem = (chatId: string) =>
    chatSystemText(
      chats,
      { chatId, workSessionId, workspaceId, directory },
      chats?.getState().chats[chatId]?.workspaceFolders ?? folders,
    );

  const place = useMemo(
    () => ({ workSessionId, chatId: mounted.chatId, directory, workspaceId, workspaceFolders: [...folders] }),
    [workSessionId, mounted.chatId, directory, workspaceId, folders],
  );
  const [forkPhase, fork] = useFork(workSessionId);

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
                onChatId={(chatId) => tracker.show(chatId)}
                {...{ composers, place, createChat, directoryOf, getSystem }}
              >
                <ForkContext value={fork}>
                  <ChatThread />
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
  const telemetry = useDomainObject(kernelTelemetryObject);
  const [phase, setPhase] = useState<ForkPhase>();
  const isForking = useRef(false);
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
          onPhase: (next) => setPhase(next ?? undefined),
        }).then((success) => {
          isForking.current = false;
          const event = { event: chatTelemetryEvents.chatForked, data: { success, midTurn } };
          telemetry?.methods.track(event).catch(() => {});
        });
      },
    }),
    [phase, workSessions, panes, telemetry, workSessionId],
  );
  return [phase, fork];
}
