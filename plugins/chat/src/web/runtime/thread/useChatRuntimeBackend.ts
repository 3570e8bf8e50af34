import { type AssistantRuntime, useRemoteThreadListRuntime } from '@assistant-ui/react';
import { toast } from '@vorn/ui';
import { useDomainObject } from '@vorn/kernel/react';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { promptQueuesObject } from '@vorn/plugin-chat/contracts';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { KeepSent } from '../../composer/service/SentPrompts';
import { EagerAttachmentAdapter } from '../attachments/attachmentAdapter';
import { type ChatRuntimeBackendOptions, createChatRuntimeBackend } from '../backend/createChatRuntimeBackend';
import { createQueueAdapter } from '../queue/createQueueAdapter';
import type { PromptChoices } from '../queue/preparePrompt';
import { createRuntimeRegistry } from './createRuntimeRegistry';
import { createSessionThreadListAdapter } from './createSessionThreadListAdapter';
import { useChatThreadRuntime } from './useChatThreadRuntime';

export interface ChatPaneRuntimeOptions extends ChatRuntimeBackendOptions {
  /** Only the first value counts: a pane that shows another chat gets another runtime. */
  chatId: string | null;
  onChatId: (chatId: string | undefined) => void;
  /** A prompt has left the pane: it goes to the agent, or waits for its chat. */
  onPrompted?: () => void;
  /** Whether the chosen model has to be loaded before it can say anything. */
  isModelLoading: () => boolean;
  /** Asked for each prompt. */
  choices: () => PromptChoices;
  /** Keeps the words of a prompt until the main process has them. */
  keepSent: KeepSent;
}

const NOT_SENT = 'Could not send the prompt';

/** Everything of a chat pane that is not seen: its agent session, its queue and the runtime of its threads. */
export function useChatRuntimeBackend(options: ChatPaneRuntimeOptions): AssistantRuntime {
  const latest = useRef(options);
  latest.current = options;
  const objects = { queues: useDomainObject(promptQueuesObject), chats: useDomainObject(chatsObject) };
  const latestObjects = useRef(objects);
  latestObjects.current = objects;
  const [firstChatId] = useState(options.chatId ?? undefined);
  const chatId = useRef(firstChatId);
  const { services } = options;

  const parts = useMemo(() => {
    const backend = createChatRuntimeBackend({
      services,
      async createChat() {
        const chat = await latest.current.createChat();
        chatId.current = chat.id;
        return chat;
      },
      directoryOf: (id) => latest.current.directoryOf(id),
      onCreateFailed: (error) => latest.current.onCreateFailed?.(error),
    });
    const registry = createRuntimeRegistry(backend, services.sessionStates);
    const keepSent: KeepSent = (...prompt) => latest.current.keepSent(...prompt);
    const createQueue = () =>
      createQueueAdapter({
        prompts: services.prompts,
        queue: () => latestObjects.current.queues,
        chatId: () => chatId.current,
        chatWorking: () => {
          const known = latestObjects.current.chats?.getState().chats;
          const chat = chatId.current === undefined ? undefined : known?.[chatId.current];
          return chat !== undefined && chat.activity.status !== 'idle';
        },
        choices: () => latest.current.choices(),
        keepSent,
        onError: (error) => console.error('[vorn.chat] Queued prompt', error),
        onTaken: () => latest.current.onPrompted?.(),
        onNotSent: (reason) =>
          toast.error(reason.startsWith(NOT_SENT) ? reason : `${NOT_SENT}: ${reason}`, {
            description: 'It waits in the queue.',
          }),
        onNotQueued: () => void toast.error("The prompt couldn't be queued."),
      });
    const attachments = new EagerAttachmentAdapter((message) => toast.error(message));
    const onError = (_error: unknown, failure?: string) => {
      if (failure !== undefined) toast.error(failure);
    };
    const isModelLoading = () => latest.current.isModelLoading();
    const { prompts } = services;
    const useThread = () =>
      useChatThreadRuntime({ registry, createQueue, prompts, attachments, keepSent, isModelLoading, onError });
    const sessions = { ...backend, initializeSession: registry.createSession };
    const adapter = createSessionThreadListAdapter(sessions, registry.titleOf);
    return {
      adapter: {
        ...adapter,
        /** The agent server may still be starting, and the pane's own chat takes words meanwhile. */
        fetch: async (id: string) => {
          if (id !== firstChatId) return adapter.fetch(id);
          const title = latestObjects.current.chats?.getState().chats[id]?.title;
          return { status: 'regular' as const, remoteId: id, externalId: id, ...(title !== undefined && { title }) };
        },
      },
      registry,
      useThread,
    };
  }, [services, firstChatId]);

  const { adapter, registry, useThread } = parts;
  useEffect(() => registry.attach(), [registry]);

  return useRemoteThreadListRuntime({
    runtimeHook: useThread,
    adapter,
    allowNesting: true,
    ...(firstChatId !== undefined && { initialThreadId: firstChatId }),
    onThreadIdChange: (id) => {
      if (id) chatId.current = id;
      latest.current.onChatId(id);
    },
  });
}
