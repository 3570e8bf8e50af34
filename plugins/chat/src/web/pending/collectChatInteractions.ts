/*
 * Flattens the pending requests of a session tree into two lists sorted by time, with a title for
 * each asking subagent that has one. The walk over the tree yields parents before children, and
 * the scope check depends on that order. Results are compared by content through
 * interactionsEqual, and subagentOrigin reads the titles back to say who asks.
 */
import { isPlanFollowupRequest } from '../runtime/plans/planFollowup';
import type { AgentSessionState } from '../runtime/state/AgentSessionState';
import { isSameList } from '../runtime/state/isSameList';
import type { PermissionRequest, QuestionRequest } from '../runtime/state/requests';
import { taskTitleOf, walkSessionTree } from './sessionTree';

/** What the agent and its subagents wait for, in the order in which they asked. */
export interface ChatInteractions {
  rootSessionId?: string;
  activeSessionId?: string;
  permissions: readonly PermissionRequest[];
  questions: readonly QuestionRequest[];
  /** What the asking subagents work on, by session. */
  subagentTitles: ReadonlyMap<string, string>;
}

export const NO_INTERACTIONS: ChatInteractions = { permissions: [], questions: [], subagentTitles: new Map() };

const byTime = (one: { askedAt: number }, other: { askedAt: number }) => one.askedAt - other.askedAt;

/** With a scope only that session and its subagents count. */
export function collectChatInteractions(root: AgentSessionState | undefined, scope?: string): ChatInteractions {
  // Without state a scope is still kept as the active session, while the root stays unknown.
  if (!root) return scope === undefined ? NO_INTERACTIONS : { ...NO_INTERACTIONS, activeSessionId: scope };
  const permissions: PermissionRequest[] = [];
  const questions: QuestionRequest[] = [];
  const subagentTitles = new Map<string, string>();
  const included = new Set<string>();
  for (const { state, parent } of walkSessionTree(root)) {
    const { sessionId, interactions, session } = state;
    // A session counts if it is the scope or its parent was already included. With scope 'child'
    // the root is skipped, 'child' matches, and a grandchild follows because 'child' is in the set
    // by then.
    if (scope !== undefined && sessionId !== scope && !(parent && included.has(parent.sessionId))) continue;
    included.add(sessionId);
    const asked = Object.values(interactions.permissions.pending);
    // A plan's card asks whether to carry it out.
    const open = Object.values(interactions.questions.pending).filter((request) => !isPlanFollowupRequest(request));
    permissions.push(...asked);
    questions.push(...open);
    // Titles are looked up only for subagents with something pending; the root has no parent and
    // gets none.
    if (!parent || asked.length + open.length === 0) continue;
    // The parent's task call goes before the session's own title.
    const title = taskTitleOf(parent, sessionId) ?? session?.title;
    if (title) subagentTitles.set(sessionId, title);
  }
  const sessions = { rootSessionId: root.sessionId, activeSessionId: scope ?? root.sessionId };
  // The empty lists are the shared ones, but the session ids still have to be the real ones.
  if (permissions.length + questions.length === 0) return { ...NO_INTERACTIONS, ...sessions };
  // Sorting in place touches only the arrays built above; requests with equal times keep the order
  // of the walk.
  return { ...sessions, permissions: permissions.sort(byTime), questions: questions.sort(byTime), subagentTitles };
}

export const interactionsEqual = (one: ChatInteractions, other: ChatInteractions): boolean =>
  one.rootSessionId === other.rootSessionId &&
  one.activeSessionId === other.activeSessionId &&
  isSameList(one.permissions, other.permissions) &&
  isSameList(one.questions, other.questions) &&
  isSameList([...one.subagentTitles].flat(), [...other.subagentTitles].flat());

/** The subagent that asks, or undefined when the chat's own agent does. */
export function subagentOrigin(
  { rootSessionId, subagentTitles }: ChatInteractions,
  sessionId: string | undefined,
): { title?: string } | undefined {
  if (!rootSessionId || !sessionId || sessionId === rootSessionId) return undefined;
  const title = subagentTitles.get(sessionId);
  // An empty object still means that a subagent asks, only without a known title.
  return title === undefined ? {} : { title };
}
