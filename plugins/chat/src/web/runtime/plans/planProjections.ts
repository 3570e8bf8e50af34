/*
 * Finds the plans of a session and indexes them by call. Replies are gathered into turns, which
 * end at a message that is not the assistant's; derivePlanProjection reads each turn that may hold
 * a plan, and a later turn can build on an earlier one's text. One cache goes by the state's
 * outline and the busy flag. A second goes by the chat's first message and hands back the same
 * index object while the turns are unchanged.
 */
import type { AgentPart } from '@vorn/agent-client';
import type { AgentSessionState, SessionMessage } from '../state/AgentSessionState';
import { isSessionBusy } from '../state/AgentSessionState';
import { outlineOf } from '../state/growth';
import { derivePlanProjection, isPlanPart, type PlanProjection } from './derivePlanProjection';
import { IMPLEMENT_PROMPT, isPlanningAgent } from './planFollowup';

/** The plans of a session. */
export interface PlanProjectionIndex {
  byAnchorCallId: ReadonlyMap<string, PlanProjection>;
  /** By every call that belongs to a plan. */
  byCallId: ReadonlyMap<string, PlanProjection>;
  /**
   * The plan of the last turn that yielded one, whatever its status.
   */
  newest?: PlanProjection;
}

const NO_PLANS: PlanProjectionIndex = { byAnchorCallId: new Map(), byCallId: new Map() };

/**
 * isSameTurn compares these fields one by one. A new field that affects plans must be added there
 * too, or a stale index is reused.
 */
interface Turn {
  parts: readonly AgentPart[];
  isPlanning: boolean;
  settled: boolean;
  /**
   * The message that ended the run is the prompt to implement.
   */
  isApproved: boolean;
  /** The agent carries out a plan here: what it writes into the plan's file is work, and no new plan. */
  isImplementing: boolean;
}

const planParts = new WeakMap<SessionMessage, readonly AgentPart[]>();

/**
 * Filters once per message object, so a message with changed parts must be a new object for them
 * to be seen.
 */
function planPartsOf(message: SessionMessage): readonly AgentPart[] {
  const parts = planParts.get(message) ?? message.parts.filter(isPlanPart);
  planParts.set(message, parts);
  return parts;
}

/**
 * A finish of 'tool-calls', 'unknown' or nothing leaves the turn open, while 'stop' or an error
 * ends it.
 */
const hasEnded = ({ info }: SessionMessage) =>
  info.role === 'assistant' && (Boolean(info.error) || !['', 'tool-calls', 'unknown'].includes(info.finish ?? ''));

const implementing = new WeakMap<SessionMessage, boolean>();

/** The program's own prompt may be hidden in the transcript. */
function asksToImplement(message: SessionMessage | undefined): boolean {
  if (message?.info.role !== 'user') return false;
  // A cached false counts as an answer, since ?? passes over null and undefined alone.
  const isAsked =
    implementing.get(message) ??
    message.parts.some((part) => part.type === 'text' && part.text.trim() === IMPLEMENT_PROMPT);
  implementing.set(message, isAsked);
  return isAsked;
}

/** The runs of replies in which a file was written or a plan handed over. */
function turnsOf(state: AgentSessionState, isBusy: boolean): Turn[] {
  const turns: Turn[] = [];
  let run: SessionMessage[] = [];
  let prompt: SessionMessage | undefined;
  const endTurn = (next: SessionMessage | undefined, isOver: boolean) => {
    const parts = run.flatMap(planPartsOf);
    if (parts.length > 0) {
      turns.push({
        parts,
        isPlanning: run.some(({ info }) => isPlanningAgent(info.role === 'assistant' ? info.agent : undefined)),
        settled: isOver || run.some(hasEnded),
        isApproved: asksToImplement(next),
        isImplementing: asksToImplement(prompt),
      });
    }
    // Reset even when the run had no plan parts, so the next run starts empty with the message
    // that ended this one as its prompt.
    run = [];
    prompt = next;
  };
  for (const id of state.messageOrder) {
    // An id without a message also ends the run, and leaves the next one without a prompt.
    const message = state.messagesById.get(id);
    if (message?.info.role === 'assistant') run.push(message);
    else endTurn(message, true);
  }
  // No message follows the last run, so it is settled when the session is idle or one of its
  // replies has ended.
  endTurn(undefined, !isBusy);
  return turns;
}

function readPlans(turns: readonly Turn[]): PlanProjectionIndex {
  if (turns.length === 0) return NO_PLANS;
  const byAnchorCallId = new Map<string, PlanProjection>();
  const byCallId = new Map<string, PlanProjection>();
  const earlier: PlanProjection[] = [];
  let newest: PlanProjection | undefined;
  for (const { parts, isPlanning, settled, isApproved, isImplementing } of turns) {
    const isHandover = parts.some((part) => part.type === 'tool' && part.tool === 'plan_exit');
    // While a plan is implemented, writes to its file make no new plan, unless a planning agent
    // replies or a plan is handed over.
    if (isImplementing && !isPlanning && !isHandover) continue;
    const options = { treatWritesAsPlan: isPlanning || isHandover, settled };
    const first = derivePlanProjection(parts, options);
    if (!first) continue;
    // A turn that only edits the plan goes on from the text that was there.
    const prior = earlier.findLast(({ path }) => path === first.path);
    // The path is known only after a first reading, so the turn is read again with the earlier
    // text. If one turn wrote 'A B' and the next edits 'B' to 'C', the first reading gives '' and
    // the second 'A C'.
    const derived = (prior && derivePlanProjection(parts, { ...options, priorMarkdown: prior.markdown })) ?? first;
    const plan = isApproved ? { ...derived, isApproved } : derived;
    byAnchorCallId.set(plan.anchorCallId, plan);
    for (const callId of plan.hiddenCallIds) byCallId.set(callId, plan);
    // Later turns look for earlier text by exact path, so a plan without a path or text has
    // nothing to offer them.
    if (plan.path !== '' && plan.markdown !== '') earlier.push(plan);
    newest = plan;
  }
  return { byAnchorCallId, byCallId, ...(newest && { newest }) };
}

/**
 * Parts are compared by reference: one replaced by a new object counts as a change, even with
 * equal content.
 */
const isSameTurn = (one: Turn, other: Turn | undefined) =>
  one.isPlanning === other?.isPlanning &&
  one.settled === other.settled &&
  one.isApproved === other.isApproved &&
  one.isImplementing === other.isImplementing &&
  one.parts.length === other.parts.length &&
  one.parts.every((part, index) => part === other.parts[index]);

/**
 * The busy flag stands beside the index because it helps decide whether the last turn is settled.
 */
const known = new WeakMap<object, { index: PlanProjectionIndex; isBusy: boolean }>();
/** By a chat's first message. Hardly any new state changes a plan. */
const latest = new WeakMap<SessionMessage, { turns: readonly Turn[]; index: PlanProjectionIndex }>();

export function planProjectionsOf(state: AgentSessionState): PlanProjectionIndex {
  const outline = outlineOf(state);
  const isBusy = isSessionBusy(state);
  const read = known.get(outline);
  if (read?.isBusy === isBusy) return read.index;
  const turns = turnsOf(state, isBusy);
  const first = state.messagesById.get(state.messageOrder[0] ?? '');
  const before = first && latest.get(first);
  const isSame = before?.turns.length === turns.length && turns.every((turn, at) => isSameTurn(turn, before.turns[at]));
  // Reusing the old index keeps its identity, so whoever compares by reference sees no change.
  const index = before && isSame ? before.index : readPlans(turns);
  known.set(outline, { index, isBusy });
  if (first) latest.set(first, { turns, index });
  return index;
}

/** The plan that a pane shows: the one it was opened on, until a newer one is ready. */
export function projectionForPlanPane(
  { byAnchorCallId, newest }: PlanProjectionIndex,
  anchorCallId: string | null,
  newestAnchorCallIdAtOpen: string | null,
): PlanProjection | undefined {
  // An unknown anchor falls back to the newest plan. If a pane was opened on 'a' while 'b' was
  // newest, it stays on 'a' until a plan with another anchor than 'b' is newest and ready.
  const anchored = anchorCallId === null ? undefined : byAnchorCallId.get(anchorCallId);
  if (!anchored) return newest;
  const isFollowed = newest?.status === 'ready' && newest.anchorCallId !== (newestAnchorCallIdAtOpen ?? anchorCallId);
  return isFollowed ? newest : anchored;
}

/**
 * Also true when the session has no plan at all.
 */
export const isNewestProjection = ({ newest }: PlanProjectionIndex, anchorCallId: string): boolean =>
  newest === undefined || newest.anchorCallId === anchorCallId;
