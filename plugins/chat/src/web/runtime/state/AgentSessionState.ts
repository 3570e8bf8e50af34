import type {
  AgentMessage,
  AgentMessageInfo,
  AgentPart,
  AgentSession,
  PermissionReply,
  SessionStatus,
} from '@vorn/agent-client';
import type { SessionMessages } from './SessionMessages';
import type { PermissionRequest, QuestionRequest, ResolvedPermission } from './requests';

export interface SessionMessage {
  id: string;
  info: AgentMessageInfo;
  /** In the order in which each first arrived. */
  parts: readonly AgentPart[];
}

type LoadState = { type: 'idle' | 'loading' | 'ready' } | { type: 'error'; error: unknown };
type RunState = { type: 'idle' | 'streaming' | 'cancelling' | 'reverting' } | { type: 'error'; error: unknown };
/** Whether messages before the first loaded page are still missing. */
export type OlderHistory = { type: 'complete' | 'loading' } | { type: 'failed'; error: unknown };

type ById<Value> = Readonly<Record<string, Value>>;

/** All that the window knows of one agent session. Records that an event does not touch keep their identity. */
export interface AgentSessionState {
  readonly sessionId: string;
  readonly session: AgentSession | null;
  /** What the server says; null while unknown. */
  readonly sessionStatus: SessionStatus | { type: string } | null;
  readonly loadState: LoadState;
  /** What this window believes that the agent is doing. */
  readonly runState: RunState;
  readonly olderHistory?: OlderHistory;
  readonly messageOrder: readonly string[];
  readonly messagesById: SessionMessages;
  /** The sessions that this one's task calls started. */
  readonly childSessionsById: ById<AgentSessionState>;
  readonly interactions: {
    readonly permissions: { readonly pending: ById<PermissionRequest>; readonly resolved: ById<ResolvedPermission> };
    readonly questions: { readonly pending: ById<QuestionRequest> };
  };
}

export type SessionEvent =
  | { type: 'history.loading' }
  | {
      type: 'history.loaded';
      session: AgentSession | null;
      messages: readonly AgentMessage[];
      olderHistory: OlderHistory;
    }
  | {
      type: 'history.prepended';
      messages: readonly AgentMessage[];
      boundaryId?: string | undefined;
      /** Still older ones are to come. */
      isPiece: boolean;
    }
  | { type: 'history.olderFailed'; error: unknown }
  | { type: 'history.failed'; error: unknown }
  | { type: 'run.cancelling' | 'run.reverting' | 'session.idle' }
  | { type: 'run.failed'; error: unknown }
  | { type: 'session.updated'; session: AgentSession }
  | { type: 'session.status'; status: SessionStatus | { type: string } }
  | { type: 'message.updated'; info: AgentMessageInfo }
  | { type: 'message.removed'; messageId: string }
  | { type: 'part.updated'; messageId: string; part: AgentPart }
  | {
      type: 'part.delta';
      messageId: string;
      partId: string;
      field: string;
      delta: string;
      /** Where in the text it begins. */
      offset?: number;
    }
  | { type: 'part.removed'; messageId: string; partId: string }
  | { type: 'permission.asked'; request: PermissionRequest }
  | { type: 'permission.replied'; permissionId: string; reply: PermissionReply }
  | { type: 'question.asked'; request: QuestionRequest }
  | { type: 'question.replied' | 'question.rejected'; questionId: string };

export function createEmptySessionState(sessionId: string): AgentSessionState {
  return {
    sessionId,
    session: null,
    sessionStatus: null,
    loadState: { type: 'idle' },
    runState: { type: 'idle' },
    messageOrder: [],
    messagesById: new Map(),
    childSessionsById: {},
    interactions: { permissions: { pending: {}, resolved: {} }, questions: { pending: {} } },
  };
}

/** The state that a view reads before it has a session. */
export const PLACEHOLDER_SESSION_STATE = createEmptySessionState('__pending__');

export function isSessionBusy({ runState, sessionStatus }: AgentSessionState): boolean {
  return (
    ['streaming', 'cancelling', 'reverting'].includes(runState.type) ||
    ['busy', 'retry'].includes(sessionStatus?.type ?? '')
  );
}

export const newestMessageTime = ({ messageOrder, messagesById }: AgentSessionState): number =>
  messagesById.get(messageOrder.at(-1) ?? '')?.info.time?.created ?? 0;
