import { type ThreadMessage, useAuiState } from '@assistant-ui/react';
import type { AgentSession } from '@vorn/agent-client';
import { useMemo, useSyncExternalStore } from 'react';
import type { AgentSessionController } from '../controller/AgentSessionController';
import type { QueueController } from '../queue/createQueueAdapter';
import type { MessageContent } from '../queue/preparePrompt';
import { type AgentSessionState, type OlderHistory, PLACEHOLDER_SESSION_STATE } from '../state/AgentSessionState';
import type { PermissionRequest, QuestionRequest } from '../state/requests';
import { createRuntimeExtras } from './kit';
import type { ShowMessages } from './useNewestMessages';

export interface QueueControls extends Pick<
  QueueController,
  'pause' | 'resume' | 'reorder' | 'beginEdit' | 'setEditDraft' | 'getEditDraft' | 'commitEdit' | 'cancelEdit'
> {
  paused: boolean;
  editingId: string | undefined;
}

/** What the person can do to a session. */
export type SessionActions = Pick<
  AgentSessionController,
  'fork' | 'unrevert' | 'cancel' | 'refresh' | 'replyToPermission' | 'replyToQuestion' | 'rejectQuestion'
>;

/** What a chat thread shows its views besides the messages. */
export interface SessionExtras extends SessionActions {
  session: AgentSession | null;
  state: AgentSessionState;
  permissions: Readonly<Record<string, PermissionRequest>>;
  questions: Readonly<Record<string, QuestionRequest>>;
  /** An edited prompt is about to take the place of what came after it. */
  isEditing: boolean;
  /** All messages before the newest. */
  earlierMessages: readonly ThreadMessage[];
  /** So many of the thread's own messages are earlier ones that a view shows. They stand before the newest. */
  recalledCount: number;
  showMessages: ShowMessages;
  /** Puts a prompt into the chat's draft, above what is written there. */
  putBack: (prompt: MessageContent) => void;
  /** Takes the chat back to a prompt, which then stands there. */
  takeBack: (prompt: MessageContent & { id: string }) => Promise<void>;
  messageQueue?: QueueControls;
}

export const sessionExtras = createRuntimeExtras<SessionExtras>('useVazuRezaRuntime');

const NO_MESSAGES: readonly ThreadMessage[] = [];

/** For selectors over the thread's state: all messages before the newest. */
export const earlierMessagesOf = ({ extras }: { extras: unknown }): readonly ThreadMessage[] =>
  sessionExtras.tryGet(extras)?.earlierMessages ?? NO_MESSAGES;

const newest = new WeakMap<readonly ThreadMessage[], readonly ThreadMessage[]>();

/** The same for the newest: the same list as long as they are the same. */
export function newestMessagesOf({ extras, messages }: { extras: unknown; messages: readonly ThreadMessage[] }) {
  const recalledCount = sessionExtras.tryGet(extras)?.recalledCount ?? 0;
  if (recalledCount === 0) return messages;
  const known = newest.get(messages) ?? messages.slice(recalledCount);
  newest.set(messages, known);
  return known;
}

/** The extras of the thread around a view, or what the selector makes of them; undefined outside a chat's thread. */
export const useSessionExtras = (): SessionExtras | undefined => sessionExtras.use((extras) => extras, undefined);

export const useSessionExtrasValue = <Value>(selector: (extras: SessionExtras) => Value): Value | undefined =>
  sessionExtras.use<Value | undefined>(selector, undefined);

const wholeState = (state: AgentSessionState) => state;

export function useSessionState(): AgentSessionState;
export function useSessionState<Value>(selector: (state: AgentSessionState) => Value): Value;
export function useSessionState(selector: (state: AgentSessionState) => unknown = wholeState): unknown {
  return sessionExtras.use(({ state }) => selector(state), selector(PLACEHOLDER_SESSION_STATE));
}

export const useSessionRecord = (): AgentSession | null | undefined => useSessionExtrasValue(({ session }) => session);

const NOTHING = {};

const notReady = () => Promise.reject(new Error('VazuReza runtime is not ready yet'));

/** @public */
export function usePendingPermissions() {
  const permissions = useSessionExtrasValue((extras) => extras.permissions) ?? NOTHING;
  const reply = useSessionExtrasValue((extras) => extras.replyToPermission) ?? notReady;
  const pending = useMemo<PermissionRequest[]>(() => Object.values(permissions), [permissions]);
  return { pending, reply };
}

export function usePendingQuestions(): QuestionRequest[] {
  const questions = useSessionExtrasValue((extras) => extras.questions) ?? NOTHING;
  return useMemo(() => Object.values(questions), [questions]);
}

export const useOlderHistoryStatus = (): OlderHistory['type'] =>
  useSessionExtrasValue(({ state }) => state.olderHistory?.type) ?? 'complete';

/** Whether it is known what the chat holds, or that this cannot be told now. */
export function useIsHistoryKnown(): boolean {
  const hasMessages = useAuiState(({ thread }) => thread.messages.length > 0);
  const isRead = useSessionState(({ loadState: { type } }) => type === 'ready' || type === 'error');
  return hasMessages || isRead;
}

/** The controls of the thread's prompt queue. A thread has one before it has its chat. */
export const useQueueControls = (): QueueControls | undefined =>
  useAuiState(({ thread }) => (thread.extras as Pick<SessionExtras, 'messageQueue'> | undefined)?.messageQueue);

export const useSessionControllerState = (
  controller: Pick<AgentSessionController, 'subscribe' | 'getState'>,
): AgentSessionState => useSyncExternalStore(controller.subscribe, controller.getState);
