/*
 * Turns the state of a session controller and the prompts still on their way into the adapter that
 * the chat kit renders from, and carries the kit's actions back to the controller. The
 * controller's state, the streaming timings and the sent prompts are built into a message
 * repository, which passes through useNewestMessages before the kit gets it. Callbacks read the
 * options through a ref, so they keep their identity and still see the current prompts and
 * handlers. While there is no session the idle controller is passed in, and the same hooks run
 * against an empty state.
 */
import { type AppendMessage, type ExternalStoreAdapter, useAui } from '@assistant-ui/react';
import { useSdk } from '@vorn/kernel/react';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { KeptPrompt } from '../../composer/service/SentPrompts';
import type { AgentSessionController } from '../controller/AgentSessionController';
import type { MessageContent } from '../queue/preparePrompt';
import type { Prompt } from '../queue/Prompts';
import { buildThreadRepository, createThreadMessageCache } from '../messages/buildThreadRepository';
import { type AgentSessionState, createEmptySessionState, isSessionBusy } from '../state/AgentSessionState';
import { useStreamingTiming } from './kit';
import { type SessionActions, sessionExtras, useSessionControllerState } from './sessionExtras';
import { bringBack, revertTo, takeBack } from './revertTo';
import { toPermissionReply } from './toPermissionReply';
import { useNewestMessages } from './useNewestMessages';
import { VazuRezaEditError } from './VazuRezaEditError';

type SessionOperations = SessionActions & Pick<AgentSessionController, 'getState' | 'subscribe' | 'load' | 'revert'>;

/**
 * One shared object, so getState of the idle controller returns the same reference on each call.
 */
const idleState = createEmptySessionState('');
const nothing = async () => {};

/** Stands in while a thread has no session. */
export const idleSessionController: SessionOperations = {
  getState: () => idleState,
  subscribe: () => () => {},
  load: nothing,
  refresh: nothing,
  cancel: nothing,
  fork: async () => '',
  revert: nothing,
  unrevert: nothing,
  replyToPermission: nothing,
  replyToQuestion: nothing,
  rejectQuestion: nothing,
};

interface SessionThreadOptions {
  /** Prompts that are on their way to the session. */
  sent: readonly Prompt[];
  take: (message: AppendMessage) => void;
  keepSent: (message: MessageContent) => KeptPrompt;
  /** `failure` is for the person: what they wanted and did not get. */
  onError: (error: unknown, failure?: string) => void;
}

/**
 * Kept outside the hook so that the accessors are the same objects on each render. A message with
 * 5 characters of text, 3 of reasoning and one tool part has a text length of 8 and a tool count
 * of 1; an unknown id gives 0 for both.
 */
const timingAccessors = {
  getAssistantMessageId: ([state]: readonly AgentSessionState[]) =>
    state?.messageOrder.findLast((id) => state.messagesById.get(id)?.info.role === 'assistant'),
  getTextLength: ([state]: readonly AgentSessionState[], id: string) =>
    (state?.messagesById.get(id)?.parts ?? []).reduce(
      (length, part) => length + (part.type === 'text' || part.type === 'reasoning' ? part.text.length : 0),
      0,
    ),
  getToolCallCount: ([state]: readonly AgentSessionState[], id: string) =>
    (state?.messagesById.get(id)?.parts ?? []).filter(({ type }) => type === 'tool').length,
};

/** The thread of one agent session: its messages, and the kit's actions carried out on it. */
export function useSessionThreadRuntime(
  controller: SessionOperations,
  options: SessionThreadOptions,
): ExternalStoreAdapter {
  const { sent } = options;
  const sdk = useSdk();
  const state = useSessionControllerState(controller);
  // A sent prompt that has a chatId and is not over counts as running even while the session
  // itself is not busy yet. One without a chatId does not.
  const isRunning = isSessionBusy(state) || sent.some(({ chatId, isOver }) => chatId !== undefined && !isOver);
  const timings = useStreamingTiming([state], isRunning, timingAccessors);
  // The message cache belongs to one controller: another controller gets a fresh one, so messages
  // built for one session are not reused in the next.
  const cache = useMemo(() => ({ controller, messages: createThreadMessageCache() }), [controller]);
  const all = useMemo(() => buildThreadRepository(state, timings, cache.messages, sent), [state, timings, cache, sent]);
  const {
    repository: messageRepository,
    earlier: earlierMessages,
    recalledCount,
    showMessages,
  } = useNewestMessages(all);
  // Refreshed on each render. The memoized callbacks and the load effect read from here, so new
  // options reach them without rebuilding them.
  const latest = useRef(options);
  latest.current = options;

  // Runs when the controller changes, not on each new state, so the load state is read straight
  // from the controller. A session that is ready or already loading is not loaded a second time.
  useEffect(() => {
    const { type } = controller.getState().loadState;
    if (controller === idleSessionController || type === 'ready' || type === 'loading') return;
    controller.load().catch((error: unknown) => latest.current.onError(error));
  }, [controller]);

  const aui = useAui();
  const title = state.session?.title?.trim();
  useEffect(() => {
    // When a session shows again its title is known before the kit has the thread in its list.
    const timer = setTimeout(() => {
      const item = aui.threadListItem();
      const { status, title: shown } = item.getState();
      // A thread that the kit still counts as new is left alone, and an equal title causes no
      // rename. Without a session title, what is shown stays.
      if (title && status !== 'new' && title !== shown) item.rename(title);
    });
    return () => clearTimeout(timer);
  }, [aui, title]);

  const [isEditing, setEditing] = useState(false);
  // Views see the same functions from state to state.
  const sessionActions = useMemo(() => actionsOf(controller), [controller]);
  const extras = useMemo(
    () =>
      sessionExtras.provide({
        session: state.session,
        state,
        permissions: state.interactions.permissions.pending,
        questions: state.interactions.questions.pending,
        isEditing,
        earlierMessages,
        recalledCount,
        showMessages,
        putBack: (prompt) => latest.current.keepSent(prompt).giveBack(),
        takeBack: (prompt) => takeBack(controller, prompt, latest.current.keepSent, sdk),
        ...sessionActions,
      }),
    [state, controller, sessionActions, isEditing, earlierMessages, recalledCount, showMessages, sdk],
  );

  const actions = useMemo(() => {
    // Reports a failure to the options and then throws it again, so the kit sees the rejection
    // too. A caller that ignores the promise has to catch it.
    const reporting =
      <Args extends unknown[]>(action: (...args: Args) => Promise<void>, failure?: string) =>
      async (...args: Args) => {
        try {
          await action(...args);
        } catch (error) {
          latest.current.onError(error, failure);
          throw error;
        }
      };
    return {
      onNew: async (message: AppendMessage) => latest.current.take(message),
      onCancel: reporting(async () => {
        // A prompt that is not ready yet goes back to the composer: at the agent there is nothing to stop.
        const isSent = latest.current.sent.some(({ messageId }) => messageId !== undefined);
        // With an idle session and one prompt whose messageId is undefined, nothing is cancelled.
        // Once that prompt has a messageId, cancel is called even if the session state does not
        // show it as busy yet.
        if (isSent || isSessionBusy(controller.getState())) await controller.cancel();
      }, 'Could not stop the agent.'),
      onEdit: reporting(async (message: AppendMessage) => {
        const { sourceId } = message;
        // Checked before the words are kept and the editing flag is set, so there is nothing to
        // undo when it throws.
        if (!sourceId) throw new Error('Editing needs the edited message id');
        setEditing(true);
        // Taking back a large project lasts a while, and the program may end meanwhile.
        const words = latest.current.keepSent(message);
        try {
          await revertTo(controller, sourceId, sdk).catch((error: unknown) => {
            throw new VazuRezaEditError(sourceId, message, error);
          });
          // Only reached when the revert has succeeded: the new prompt must not join a session
          // that still holds the old message.
          latest.current.take(message);
        } finally {
          // Runs after take on success, so the kept copy outlives the handover of the message.
          words.drop();
          setEditing(false);
        }
      }, 'Could not edit the message.'),
      onReload: reporting(async (parentId: string | null) => {
        // A null parent has no message to go back to, so the reload ends without doing anything.
        if (parentId) await revertTo(controller, parentId, sdk);
      }),
      onRespondToToolApproval: reporting(
        async ({ approvalId, ...answer }: { approvalId: string; approved: boolean; optionId?: string }) =>
          controller.replyToPermission(approvalId, toPermissionReply(answer)),
      ),
    };
  }, [controller, sdk]);

  // Prompts on their way are shown at once: the thread does not count as loading while there are
  // any, even if the session still is.
  return {
    isLoading: state.loadState.type === 'loading' && sent.length === 0,
    isRunning,
    messageRepository,
    extras,
    ...actions,
  };
}

/**
 * Methods are bound because views call them detached from the controller.
 */
const actionsOf = (controller: SessionOperations): SessionActions => ({
  fork: controller.fork.bind(controller),
  // Goes through bringBack, not straight to the controller's own unrevert.
  unrevert: () => bringBack(controller),
  cancel: controller.cancel.bind(controller),
  refresh: controller.refresh.bind(controller),
  replyToPermission: controller.replyToPermission.bind(controller),
  replyToQuestion: controller.replyToQuestion.bind(controller),
  rejectQuestion: controller.rejectQuestion.bind(controller),
});
