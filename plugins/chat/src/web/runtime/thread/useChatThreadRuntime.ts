import {
  type AppendMessage,
  type AssistantRuntime,
  type AttachmentAdapter,
  type ExternalStoreAdapter,
  fromThreadMessageLike,
  type ThreadMessage,
  type ThreadMessageLike,
  useAui,
  useAuiState,
  useExternalStoreRuntime,
} from '@assistant-ui/react';
import { type RefObject, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import type { AgentSessionController } from '../controller/AgentSessionController';
import type { QueueController } from '../queue/createQueueAdapter';
import type { AgentSessionState } from '../state/AgentSessionState';
import type { RuntimeRegistry } from './createRuntimeRegistry';
import { returnToComposer } from './returnToComposer';
import { type QueueControls, sessionExtras } from './sessionExtras';
import { idleSessionController, sendOrStage, useSessionThreadRuntime } from './useSessionThreadRuntime';

interface ChatThreadOptions {
  registry: RuntimeRegistry;
  createQueue: (threadId: string) => QueueController;
  attachments: AttachmentAdapter;
  /** Hears of the prompt with which a chat begins, before it is sent. */
  onFirstPrompt: (chatId: string, prompt: ThreadMessageLike) => void;
  /** Takes back a prompt that was not sent when the pane with its composer has gone. */
  returnToDraft: (message: AppendMessage) => void;
  onError: (error: unknown) => void;
}

const hasUserMessage = (state: AgentSessionState): boolean =>
  Object.keys(state.pendingUserMessages).length > 0 ||
  state.messageOrder.some((id) => {
    const message = state.messagesById[id];
    // The stream may have told of the message and not yet of its words.
    return message?.info.role === 'user' && (message.shadowParts ?? message.parts).length > 0;
  });

/** A chat that cannot be loaded says so itself. */
const showsItself = (state: AgentSessionState): boolean => hasUserMessage(state) || state.loadState.type === 'error';

const isSessionController = (controller: unknown): controller is AgentSessionController =>
  controller !== idleSessionController;

let sentCount = 0;

const toNewMessage = ({ content, attachments }: AppendMessage): ThreadMessageLike => ({
  id: `vazureza-new-user:${++sentCount}`,
  role: 'user',
  createdAt: new Date(),
  content: [...content] as ThreadMessageLike['content'],
  ...(attachments?.length && { attachments: [...attachments] }),
});

const toThreadMessage = (message: ThreadMessageLike): ThreadMessage =>
  fromThreadMessageLike(message, message.id ?? '', { type: 'complete', reason: 'unknown' });

/** What is shown of the prompts with which a chat begins, until its session shows them itself. */
function useNewMessages(registry: RuntimeRegistry, threadId: string, isShownBySession: boolean) {
  const [newMessages, setNewMessages] = useState(() => registry.newMessagesOf(threadId));
  if (isShownBySession && newMessages.length > 0) setNewMessages([]);
  useEffect(() => {
    if (isShownBySession) registry.setNewMessages(threadId, []);
  }, [isShownBySession, registry, threadId]);
  const changeNewMessages = (change: (messages: readonly ThreadMessageLike[]) => readonly ThreadMessageLike[]) => {
    registry.setNewMessages(threadId, change(registry.newMessagesOf(threadId)));
    setNewMessages(registry.newMessagesOf(threadId));
  };
  return { newMessages, changeNewMessages };
}

/** Gives prompts that were not sent back to the composer, each once. */
function useGiveBack(
  runtime: RefObject<AssistantRuntime | undefined>,
  { registry, returnToDraft, onError }: Pick<ChatThreadOptions, 'registry' | 'returnToDraft' | 'onError'>,
) {
  const returned = useRef(new WeakSet<AppendMessage>()).current;
  const returning = useRef<AppendMessage[]>([]).current;
  const giveBack = (message: AppendMessage) => {
    if (returned.has(message)) return;
    returned.add(message);
    if (!registry.isAttached()) returnToDraft(message);
    // Each goes above what is there, so the last one goes first.
    returning.unshift(message);
    // On the next turn: the kit still empties the composer of what it has just handed over.
    setTimeout(() => {
      const composer = runtime.current?.thread.composer;
      for (const one of returning.splice(0)) if (composer) returnToComposer(composer, one).catch(onError);
    }, 0);
  };
  return { giveBack, wasGivenBack: (message: AppendMessage) => returned.has(message) };
}

/** The runtime of one thread of a pane, before and after its chat exists. */
export function useChatThreadRuntime(options: ChatThreadOptions): AssistantRuntime {
  const { registry, createQueue, attachments, onFirstPrompt, onError } = options;
  const aui = useAui();
  const threadId = useAuiState(({ threadListItem }) => threadListItem.id);
  const isNew = useAuiState(({ threadListItem }) => threadListItem.status === 'new');
  const sessionId = useAuiState(({ threadListItem }) => threadListItem.externalId ?? threadListItem.remoteId);
  const controller = sessionId === undefined ? idleSessionController : registry.controllerOf(sessionId);
  const sessionRuntime = useSessionThreadRuntime(controller, onError);

  const isShownBySession = isSessionController(controller) && showsItself(controller.getState());
  const { newMessages, changeNewMessages } = useNewMessages(registry, threadId, isShownBySession);

  const runtime = useRef<AssistantRuntime>(undefined);
  const { giveBack, wasGivenBack } = useGiveBack(runtime, options);
  const initialization = useRef<Promise<AgentSessionController>>(undefined);

  async function createChat(): Promise<AgentSessionController> {
    aui
      .threadListItem()
      .initialize()
      .catch(() => {});
    const { id } = await registry.createdSession();
    return registry.controllerOf(id);
  }

  async function sendFirst(message: AppendMessage): Promise<void> {
    const shown = toNewMessage(message);
    const isFirst = initialization.current === undefined;
    changeNewMessages((messages) => [...messages, shown]);
    try {
      initialization.current ??= isSessionController(controller) ? Promise.resolve(controller) : createChat();
      const created = await initialization.current.catch((error: unknown) => {
        initialization.current = undefined;
        giveBack(message);
        throw error;
      });
      if (!isFirst) {
        changeNewMessages((messages) => messages.filter((one) => one !== shown));
        return queue.adapter.enqueue(message);
      }
      onFirstPrompt(created.sessionId, shown);
      await sendOrStage(created, message);
    } catch (error) {
      changeNewMessages((messages) => messages.filter((one) => one !== shown));
      onError(error);
      throw error;
    }
  }

  const isWaitingForSession = !isSessionController(controller) || (newMessages.length > 0 && !isShownBySession);
  const messages = useMemo(() => newMessages.map(toThreadMessage), [newMessages]);
  const queue = registry.queueOf(threadId, createQueue);
  const queueVersion = useSyncExternalStore(queue.subscribe, queue.getSnapshot);
  const active: ExternalStoreAdapter = isWaitingForSession
    ? {
        messages,
        isLoading: false,
        isRunning: false,
        onNew: async (message) => queue.adapter.enqueue(message),
        // With a queue the kit would hold the first prompt back, out of sight, until the chat is created.
        ...(!isNew && { queue: queue.adapter }),
      }
    : { ...sessionRuntime, queue: queue.adapter };
  const send = isWaitingForSession ? sendFirst : sessionRuntime.onNew;

  queue.setRunning(active.isRunning ?? false);
  queue.setAwaitingFirstPrompt(isWaitingForSession && !isNew && initialization.current === undefined);
  queue.setDriver({
    async send(message) {
      try {
        await send(message);
      } catch (error) {
        if (wasGivenBack(message)) return 'returned-to-composer';
        throw error;
      }
    },
    cancel: async () => active.onCancel?.(),
    returnToComposer: giveBack,
  });
  const messageQueue = useMemo(() => controlsOf(queue, queueVersion), [queue, queueVersion]);
  const { extras } = active;
  const extrasWithQueue = useMemo(() => {
    const session = sessionExtras.tryGet(extras);
    return session ? sessionExtras.provide({ ...session, messageQueue }) : { messageQueue };
  }, [extras, messageQueue]);

  const current = useExternalStoreRuntime({
    ...active,
    adapters: { attachments },
    extras: extrasWithQueue,
  });
  runtime.current = current;
  return current;
}

/** The controls of the queue as it stands at a version of it. */
function controlsOf(queue: QueueController, _version: number): QueueControls {
  const { pause, resume, reorder, beginEdit, setEditDraft, getEditDraft, commitEdit, cancelEdit } = queue;
  const operations = { pause, resume, reorder, beginEdit, setEditDraft, getEditDraft, commitEdit, cancelEdit };
  return { ...queue.getControlsState(), ...operations };
}
