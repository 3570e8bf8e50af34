import type { ThreadMessageLike } from '@assistant-ui/react';
import type { ChatRuntimeBackend } from '../backend/createChatRuntimeBackend';
import { AgentSessionController } from '../controller/AgentSessionController';
import type { AgentEventSource } from '../events/agentEvents';
import type { QueueController } from '../queue/createQueueAdapter';

/** What the threads of one backend share and keep while their views come and go. */
export function createRuntimeRegistry(backend: Pick<ChatRuntimeBackend, 'createEventSource' | 'getSessionClient'>) {
  const controllers = new Map<string, AgentSessionController>();
  const queues = new Map<string, QueueController>();
  const newMessages = new Map<string, readonly ThreadMessageLike[]>();
  let events: AgentEventSource | undefined;
  const getEventSource = () => (events ??= backend.createEventSource());

  return {
    controllerOf(id: string): AgentSessionController {
      const controller =
        controllers.get(id) ?? new AgentSessionController(backend.getSessionClient({ id }), getEventSource, id);
      controllers.set(id, controller);
      return controller;
    },
    titleOf: (id: string): string | undefined => controllers.get(id)?.getState().session?.title,
    queueOf(threadId: string, create: (threadId: string) => QueueController): QueueController {
      const queue = queues.get(threadId) ?? create(threadId);
      queues.set(threadId, queue);
      return queue;
    },
    /** What was sent in a thread whose chat does not show it yet. */
    newMessagesOf: (threadId: string): readonly ThreadMessageLike[] => newMessages.get(threadId) ?? [],
    setNewMessages(threadId: string, messages: readonly ThreadMessageLike[]): void {
      newMessages.set(threadId, messages);
    },
    dispose(): void {
      for (const controller of controllers.values()) controller.dispose();
      if ([...controllers.values()].some(({ isAttachedToEvents }) => isAttachedToEvents)) return;
      events?.dispose();
      events = undefined;
    },
  };
}

export type RuntimeRegistry = ReturnType<typeof createRuntimeRegistry>;
