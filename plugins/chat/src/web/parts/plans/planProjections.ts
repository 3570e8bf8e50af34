/*
 * Works out from a session's messages which plans it holds, and which of them a card or a pane
 * should show. turnsOf groups successive assistant messages into turns, readPlans derives at most
 * one plan from each, and planProjectionsOf remembers the index for each state. The derivation
 * runs oldest to newest, because a later turn may continue the text of an earlier plan.
 */
import type { AgentPart } from '@vorn/agent-client';
import type { AgentSessionState, SessionMessage } from '../../runtime/state/AgentSessionState';
import { isSessionBusy } from '../../runtime/state/AgentSessionState';
import { derivePlanProjection, isPlanPart, type PlanProjection } from './derivePlanProjection';
import { IMPLEMENT_PROMPT, isPlanningAgent } from './planFollowup';

/** The plans of a session. */
export interface PlanProjectionIndex {
  byAnchorCallId: ReadonlyMap<string, PlanProjection>;
  /** By every call that belongs to a plan. */
  byCallId: ReadonlyMap<string, PlanProjection>;
  /**
   * The last plan in the session, whatever its status.
   */
  newest?: PlanProjection;
}

const NO_PLANS: PlanProjectionIndex = { byAnchorCallId: new Map(), byCallId: new Map() };

interface Turn {
  parts: readonly AgentPart[];
  isPlanning: boolean;
  settled: boolean;
  isApproved: boolean;
}

/**
 * Keyed by the message object itself, so a changed message has to be a new object for its parts to
 * be read again.
 */
const planParts = new WeakMap<SessionMessage, readonly AgentPart[]>();

function planPartsOf(message: SessionMessage): readonly AgentPart[] {
  const parts = planParts.get(message) ?? message.parts.filter(isPlanPart);
  planParts.set(message, parts);
  return parts;
}

/**
 * A reply without a finish reason, or one that stopped for tool calls, may still go on. An error
 * ends it in any case.
 */
const hasEnded = ({ info }: SessionMessage) =>
  info.role === 'assistant' && (Boolean(info.error) || !['', 'tool-calls', 'unknown'].includes(info.finish ?? ''));

/** The program's own prompt may be hidden in the transcript. */
const asksToImplement = (message: SessionMessage | undefined) =>
  message?.info.role === 'user' &&
  message.parts.some((part) => part.type === 'text' && part.text.trim() === IMPLEMENT_PROMPT);

/** The runs of replies in which a file was written or a plan handed over. */
function turnsOf(state: AgentSessionState): Turn[] {
  const turns: Turn[] = [];
  let run: SessionMessage[] = [];
  // Closes the run before the given message. That message also decides the approval: a plan counts
  // as approved if the prompt right after it is IMPLEMENT_PROMPT.
  const endTurn = (next: SessionMessage | undefined, isOver: boolean) => {
    const parts = run.flatMap(planPartsOf);
    if (parts.length > 0) {
      turns.push({
        parts,
        isPlanning: run.some(({ info }) => isPlanningAgent(info.role === 'assistant' ? info.agent : undefined)),
        settled: isOver || run.some(hasEnded),
        isApproved: asksToImplement(next),
      });
    }
    run = [];
  };
  for (const id of state.messageOrder) {
    const message = state.messagesById[id];
    if (message?.info.role === 'assistant') run.push(message);
    else endTurn(message, true);
  }
  // The last run has no message after it, so it is over once the session is idle or one of its
  // replies has ended.
  endTurn(undefined, !isSessionBusy(state));
  return turns;
}

function readPlans(state: AgentSessionState): PlanProjectionIndex {
  const turns = turnsOf(state);
  if (turns.length === 0) return NO_PLANS;
  const byAnchorCallId = new Map<string, PlanProjection>();
  const byCallId = new Map<string, PlanProjection>();
  const earlier: PlanProjection[] = [];
  let newest: PlanProjection | undefined;
  for (const { parts, isPlanning, settled, isApproved } of turns) {
    // A handover makes the turn's writes count as a plan even if no planning agent took part.
    const isHandover = parts.some((part) => part.type === 'tool' && part.tool === 'plan_exit');
    const options = { treatWritesAsPlan: isPlanning || isHandover, settled };
    // The path is known only after a first derivation. With it the latest earlier plan of the same
    // file is found, and the turn is derived again on top of that text.
    const first = derivePlanProjection(parts, options);
    if (!first) continue;
    // A turn that only edits the plan goes on from the text that was there.
    const prior = earlier.findLast(({ path }) => path === first.path);
    const derived = (prior && derivePlanProjection(parts, { ...options, priorMarkdown: prior.markdown })) ?? first;
    const plan = isApproved ? { ...derived, isApproved } : derived;
    byAnchorCallId.set(plan.anchorCallId, plan);
    for (const callId of plan.hiddenCallIds) byCallId.set(callId, plan);
    // A plan without a path or text gives later edits nothing to build on.
    if (plan.path !== '' && plan.markdown !== '') earlier.push(plan);
    newest = plan;
  }
  return { byAnchorCallId, byCallId, ...(newest && { newest }) };
}

/**
 * States are compared by identity, so an unchanged state gives the same index object again.
 */
const known = new WeakMap<AgentSessionState, PlanProjectionIndex>();

export function planProjectionsOf(state: AgentSessionState): PlanProjectionIndex {
  const index = known.get(state) ?? readPlans(state);
  known.set(state, index);
  return index;
}

/** The plan that a pane shows: the one it was opened on, until a newer one is ready. */
export function projectionForPlanPane(
  { byAnchorCallId, newest }: PlanProjectionIndex,
  anchorCallId: string | null,
  newestAnchorCallIdAtOpen: string | null,
): PlanProjection | undefined {
  const anchored = anchorCallId === null ? undefined : byAnchorCallId.get(anchorCallId);
  // An unknown or absent anchor falls back to the newest plan.
  if (!anchored) return newest;
  // With A anchored and B the newest at opening, B does not replace A, but a later C does once it
  // is ready. Without a record of the newest, the anchor takes its place.
  const isFollowed = newest?.status === 'ready' && newest.anchorCallId !== (newestAnchorCallIdAtOpen ?? anchorCallId);
  return isFollowed ? newest : anchored;
}

export const isNewestProjection = ({ newest }: PlanProjectionIndex, anchorCallId: string): boolean =>
  newest === undefined || newest.anchorCallId === anchorCallId;
