/*
 * Joins a chat's session, its prompt queue and the chat kit's external store into one thread
 * runtime. The session is found by chat id but the queue by thread id, so prompts can be taken
 * before there is a chat. The queue reaches the session through the driver set on each render: it
 * opens the chat and asks whether the session is busy and how new its messages are. Sent prompts
 * go the other way, into the session runtime that feeds the store.
 */
import {
  type AssistantRuntime,
  type AttachmentAdapter,
  useAui,
  useAuiState,
  useExternalStoreRuntime,
} from '@assistant-ui/react';
import { useSdk } from '@vorn/kernel/react';
import { useMemo, useRef, useSyncExternalStore } from 'react';
import type { KeepSent } from '../../composer/service/SentPrompts';
import type { QueueController } from '../queue/createQueueAdapter';
import { type Prompts, useSentPrompts } from '../queue/Prompts';
import { useSentElsewhere } from '../queue/useSentElsewhere';
import { isSessionBusy, newestMessageTime } from '../state/AgentSessionState';
import type { RuntimeRegistry } from './createRuntimeRegistry';
import { takeBackUnanswered } from './takeBackUnanswered';
import { type QueueControls, sessionExtras, useSessionControllerState } from './sessionExtras';
import { idleSessionController, useSessionThreadRuntime } from './useSessionThreadRuntime';

interface ChatThreadOptions {
  registry: RuntimeRegistry;
  createQueue: () => QueueController;
  prompts: Prompts;
  attachments: AttachmentAdapter;
  /** Keeps the words of a prompt until they are somewhere else. */
  keepSent: KeepSent;
  /** Whether the chat's model has to be loaded before it can say anything. */
  isModelLoading: () => boolean;
  onError: (error: unknown, failure?: string) => void;
}

/** The runtime of one thread of a pane, before and after its chat exists. */
export function useChatThreadRuntime(options: ChatThreadOptions): AssistantRuntime {
  const { registry, createQueue, prompts, attachments, keepSent, onError } = options;
  const sdk = useSdk();
  const aui = useAui();
  const threadId = useAuiState(({ threadListItem }) => threadListItem.id);
  const isNew = useAuiState(({ threadListItem }) => threadListItem.status === 'new');
  const chatId = useAuiState(({ threadListItem }) => threadListItem.externalId ?? threadListItem.remoteId);
  // The idle controller stands in until there is a chat id, so the hooks below run in the same
  // order before and after.
  const controller = chatId === undefined ? idleSessionController : registry.controllerOf(chatId);
  const queue = registry.queueOf(threadId, createQueue);
  const queueVersion = useSyncExternalStore(queue.subscribe, queue.getSnapshot);
  const elsewhere = useSentElsewhere(chatId);
  // What the queue itself has sent goes before what was sent elsewhere.
  const place = { threadKey: queue.threadKey, chatId, sent: queue.sent ?? elsewhere };
  const sent = useSentPrompts(prompts, place, useSessionControllerState(controller));
  const session = useSessionThreadRuntime(controller, { sent, take: queue.take, keepSent, onError });

  const runtime = useRef<AssistantRuntime>(undefined);
  const creation = useRef<Promise<string>>(undefined);
  async function createChat(): Promise<string> {
    // The session that is awaited below fails with it.
    aui
      .threadListItem()
      .initialize()
      .catch(() => {});
    return (await registry.createdSession()).id;
  }
  // Set anew on each render, since the functions close over this render's chat id and controller.
  queue.setDriver({
    openChat() {
      if (chatId !== undefined) return chatId;
      // Calls made while a chat is being created share one promise, so two quick prompts do not
      // create two chats. A failure clears it, and the next call tries again.
      creation.current ??= createChat().catch((error: unknown) => {
        creation.current = undefined;
        throw error;
      });
      return creation.current;
    },
    isRunning: () => isSessionBusy(controller.getState()),
    newestTime: () => newestMessageTime(controller.getState()),
  });

  // The version is there only to make the controls anew when the queue changes, as the queue
  // object itself stays the same.
  const messageQueue = useMemo(() => controlsOf(queue, queueVersion), [queue, queueVersion]);
  const extras = useMemo(() => {
    const known = chatId === undefined ? undefined : sessionExtras.tryGet(session.extras);
    // Without a chat the extras are a bare object, which useQueueControls can read but
    // sessionExtras.tryGet is not asked for.
    return known ? sessionExtras.provide({ ...known, messageQueue }) : { messageQueue };
  }, [chatId, session.extras, messageQueue]);

  const current = useExternalStoreRuntime({
    ...session,
    async onCancel() {
      // Read before the wait, because the model may have finished loading by the time the cancel
      // is through.
      const wasLoading = options.isModelLoading();
      await session.onCancel?.();
      // Read through the ref after the cancel, so that these are the messages of the latest
      // render's runtime and not of the one this callback was made in.
      const messages = runtime.current?.thread.getState().messages ?? [];
      if (!wasLoading) return;
      await takeBackUnanswered(controller, messages, keepSent, sdk).catch(onError);
    },
    // With a queue the kit would hold the first prompt back, out of sight, until the chat is created.
    ...(isNew ? { onNew: async (message) => queue.take(message) } : { queue: queue.adapter }),
    adapters: { attachments },
    extras,
  });
  runtime.current = current;
  return current;
}

/** The controls of the queue as it stands at a version of it. */
function controlsOf(queue: QueueController, _version: number): QueueControls {
  // The functions are taken off the queue and called without it, so they must not depend on
  // "this".
  const { pause, resume, reorder, beginEdit, setEditDraft, getEditDraft, commitEdit, cancelEdit } = queue;
  const operations = { pause, resume, reorder, beginEdit, setEditDraft, getEditDraft, commitEdit, cancelEdit };
  return { ...queue.getControlsState(), ...operations };
}
