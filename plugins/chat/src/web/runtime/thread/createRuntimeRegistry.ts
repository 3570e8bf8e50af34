import type { ChatRuntimeBackend } from '../backend/createChatRuntimeBackend';
import type { SessionStateCache } from '../caches/SessionStateCache';
import { AgentSessionController } from '../controller/AgentSessionController';
import type { AgentEventSource } from '../events/agentEvents';
import type { QueueController } from '../queue/createQueueAdapter';

/** What the threads of one backend share and keep while their views come and go. */
export function createRuntimeRegistry(
  backend: Pick<ChatRuntimeBackend, 'createEventSource' | 'getSessionClient' | 'initializeSession'>,
  states: SessionStateCache,
) {
  const controllers = new Map<string, AgentSessionController>();
  const queues = new Map<string, QueueController>();
  let events: AgentEventSource | undefined;
  let creation: ReturnType<typeof backend.initializeSession> | undefined;
  let isAttached = false;
  const getEventSource = () => (events ??= backend.createEventSource());

  return {
    controllerOf(id: string): AgentSessionController {
      const controller =
        controllers.get(id) ??
        new AgentSessionController(backend.getSessionClient({ id }), getEventSource, id, {
          known: { look: () => states.get(id), take: () => states.take(id) },
        });
      controllers.set(id, controller);
      // What is still sent when the pane has gone is followed to its end and no further.
      if (!isAttached) controller.dispose();
      return controller;
    },
    createSession: () => (creation = backend.initializeSession()),
    /** The session that was created last. The kit forgets about it when the pane goes meanwhile. */
    createdSession: () => creation ?? Promise.reject(new Error('No session was created.')),
    titleOf: (id: string): string | undefined => controllers.get(id)?.getState().session?.title,
    queueOf(threadId: string, create: () => QueueController): QueueController {
      const queue = queues.get(threadId) ?? create();
      queues.set(threadId, queue);
      return queue;
    },
    /** The pane is there. Answers what is to be done when it goes. */
    attach(): () => void {
      isAttached = true;
      return () => {
        isAttached = false;
        for (const controller of controllers.values()) {
          controller.dispose();
          states.keep(controller);
        }
        if ([...controllers.values()].some(({ isAttachedToEvents }) => isAttachedToEvents)) return;
        events?.dispose();
        events = undefined;
      };
    },
  };
}

export type RuntimeRegistry = ReturnType<typeof createRuntimeRegistry>;
