import type { ExportedMessageRepository, MessageTiming, ThreadMessage } from '@assistant-ui/react';
import { childSessionOf } from '../controller/childSessions';
import { messageOfPrompt, type Prompt } from '../queue/Prompts';
import {
  type AgentSessionState,
  isSessionBusy,
  PLACEHOLDER_SESSION_STATE,
  type SessionMessage,
} from '../state/AgentSessionState';
import { type Growth, growthOf } from '../state/growth';
import { isSameList } from '../state/isSameList';
import { planProjectionsOf } from '../plans/planProjections';
import { distantMessage, wholeMessage } from './DistantMessage';
import { type Place, toThreadPrompt, toThreadReply, unsentPrompt } from './threadMessages';
import { getMcpAppToolRefs } from './toolCalls';
import { groupMessages, type MessageGroup, renewGroup } from './visibleMessages';

type MessageTimings = Readonly<Record<string, MessageTiming>>;

/** Of the entries before these hardly any is looked at. */
const NEWEST = 50;

/** What its conversion reads beside a group itself and the session. */
interface Surroundings extends Place {
  timing: MessageTiming | undefined;
  written: Prompt | undefined;
}

interface ConvertedGroup {
  inputs: readonly unknown[];
  message: ThreadMessage;
  group: MessageGroup;
  around: Surroundings;
}

/** Converted messages of one session. What did not change keeps its object, so that its view is not drawn again. */
interface ThreadMessageCache {
  /** The latest one. */
  state: AgentSessionState;
  server: readonly ConvertedGroup[];
  /** What all of them were converted with. */
  surroundings: readonly unknown[];
  sent: WeakMap<Prompt, ThreadMessage>;
  latest?: {
    growth: Growth | undefined;
    inputs: readonly unknown[];
    sources: readonly unknown[];
    repository: ExportedMessageRepository;
  };
  /** With the latest state. Distant messages hold none of their own: each has all messages as they were. */
  convert: (group: MessageGroup, around: Surroundings) => ThreadMessage;
}

export function createThreadMessageCache(): ThreadMessageCache {
  const cache: ThreadMessageCache = {
    state: PLACEHOLDER_SESSION_STATE,
    server: [],
    surroundings: [],
    sent: new WeakMap(),
    convert: (group, around) => convertGroup(cache.state, group, around),
  };
  return cache;
}

const childThreads = new WeakMap<AgentSessionState, readonly ThreadMessage[]>();

/** The thread of a subagent, converted once for each state. */
export function threadOfChild(child: AgentSessionState): readonly ThreadMessage[] {
  const known = childThreads.get(child);
  if (known) return known;
  const cache = createThreadMessageCache();
  cache.state = child;
  const thread = convertSession({}, cache).map(wholeMessage);
  childThreads.set(child, thread);
  return thread;
}

const children = new WeakMap<SessionMessage, readonly string[]>();

function childSessionIdsOf(message: SessionMessage): readonly string[] {
  const ids = children.get(message) ?? message.parts.map(childSessionOf).filter((id) => id !== undefined);
  children.set(message, ids);
  return ids;
}

/** Which calls of the message belong to a plan. That may change with a later message. */
function planStepsOf(state: AgentSessionState, { parts }: SessionMessage): string {
  const { byCallId } = planProjectionsOf(state);
  if (byCallId.size === 0) return '';
  const steps = parts.flatMap((part) => (part.type === 'tool' && byCallId.has(part.callID) ? part.callID : []));
  return steps.map((callId) => `${callId} ${byCallId.get(callId)?.anchorCallId}`).join('\n');
}

/** All that the conversion of a group reads. As long as each is the same, so is the result. */
function inputsOf(state: AgentSessionState, group: MessageGroup, around: Surroundings): readonly unknown[] {
  // There are thousands of these lists: joined, none keeps room to grow.
  const inputs: readonly unknown[] = group.sources;
  if (group.message.info.role === 'user') return inputs.concat(around.written);
  return inputs.concat(
    around.timing,
    around.isLast,
    around.isActive,
    around.isOver,
    state.interactions.permissions,
    state.interactions.questions.pending,
    getMcpAppToolRefs(),
    planStepsOf(state, group.message),
    childSessionIdsOf(group.message).map((id) => state.childSessionsById[id]),
  );
}

/** The agent asks itself to sum up a long chat, also in the middle of a turn. */
const asksForSummary = (group: MessageGroup | undefined): boolean =>
  group?.message.parts.some((part) => part.type === 'compaction' && part.auto) ?? false;

/** Whether a reply had ended when the prompt after it was written. A prompt sent before that does not end the turn. */
function isFollowedByPrompt({ message: { info } }: MessageGroup, promptedAt: number | undefined): boolean {
  const endedAt = info.role === 'assistant' ? info.time?.completed : undefined;
  return endedAt !== undefined && promptedAt !== undefined && promptedAt > endedAt;
}

/** All that the conversion of a group may read, beside the messages that it and the next one consist of. */
const surroundingsOf = (state: AgentSessionState, ...others: readonly unknown[]): unknown[] => [
  ...others,
  isSessionBusy(state),
  state.interactions.permissions,
  state.interactions.questions.pending,
  getMcpAppToolRefs(),
  planProjectionsOf(state).byCallId,
  state.childSessionsById,
];

/** Until the first page is there, events bring fragments: an answer would stand without its prompt. */
const isFragment = ({ loadState, olderHistory }: AgentSessionState): boolean =>
  loadState.type === 'loading' && olderHistory === undefined;

/** All of a state that its thread is made of. Much else in it changes while the messages stay as they are. */
const sourcesOf = (state: AgentSessionState): unknown[] => [
  state.messagesById,
  state.session?.revert,
  isFragment(state),
  isSessionBusy(state),
  state.interactions.permissions,
  state.interactions.questions.pending,
  state.childSessionsById,
];

/** So many at the end are as they were: older history comes before them. */
function countSame(before: readonly ConvertedGroup[], groups: readonly MessageGroup[]): number {
  const most = Math.min(before.length, groups.length);
  for (let count = 0; count < most; count++) {
    const sources = before.at(-1 - count)?.group.sources ?? [];
    if (!isSameList(sources, groups.at(-1 - count)?.sources ?? [])) return count;
  }
  return most;
}

function convertGroup(state: AgentSessionState, group: MessageGroup, around: Surroundings): ThreadMessage {
  const { message } = group;
  return message.info.role === 'user'
    ? toThreadPrompt(message, around.written)
    : toThreadReply(state, group, { place: around, timing: around.timing, threadOfChild });
}

function convertSession(
  timings: MessageTimings,
  cache: ThreadMessageCache,
  sent: readonly Prompt[] = [],
): ThreadMessage[] {
  const { state } = cache;
  const groups = isFragment(state) ? [] : groupMessages(state);
  const arrived = new Map(sent.map((prompt) => [messageOfPrompt(state, prompt)?.id, prompt]));
  // Its message may be there and hidden: behind a revert that the prompt ends, or while the history loads.
  const pending = sent.filter((prompt) => {
    const message = messageOfPrompt(state, prompt);
    return !message || !groups.some(({ sources }) => sources.includes(message));
  });
  const isBusy = isSessionBusy(state);
  const lastReplyId = state.messageOrder.findLast((id) => state.messagesById.get(id)?.info.role === 'assistant');

  // Whether a prompt that is on its way has arrived may change any of them.
  const surroundings = sent.length > 0 ? [] : surroundingsOf(state, timings, lastReplyId);
  const isSameAround = surroundings.length > 0 && isSameList(cache.surroundings, surroundings);
  const sameCount = isSameAround ? countSame(cache.server, groups) : 0;
  const before = cache.server.slice(0, cache.server.length - sameCount);
  const same = cache.server.slice(before.length);
  const knownById = new Map(before.map((known) => [known.group.id, known]));

  const converted = groups.slice(0, groups.length - sameCount).map((group, index): ConvertedGroup => {
    const { id, message } = group;
    const isLast = message.id === lastReplyId;
    const next = groups[index + 1];
    const promptedAt = next?.message.info.time?.created ?? pending[0]?.createdAt;
    // Without a next one, what came later was taken back.
    const isOver = (!isBusy && (isLast || !next)) || (!asksForSummary(next) && isFollowedByPrompt(group, promptedAt));
    const around = {
      isLast,
      isActive: isLast && isBusy,
      isOver,
      timing: timings[message.id],
      written: arrived.get(message.id),
    };
    const inputs = inputsOf(state, group, around);
    const known = knownById.get(id);
    if (known && isSameList(known.inputs, inputs)) return known;
    const isDistant = index < groups.length - NEWEST;
    const shown = isDistant ? distantMessage(group, around, cache.convert) : convertGroup(state, group, around);
    return { inputs, message: shown, group, around };
  });
  cache.server = [...converted, ...same];
  cache.surroundings = surroundings;

  return mergeByTime(
    cache.server.map(({ message }) => message),
    pending.map((prompt) => {
      const message = cache.sent.get(prompt) ?? unsentPrompt(prompt);
      cache.sent.set(prompt, message);
      return message;
    }),
  );
}

/** Both lists keep their order. Messages of one moment stand as their ids compare. */
function mergeByTime(server: readonly ThreadMessage[], pending: readonly ThreadMessage[]): ThreadMessage[] {
  const merged: ThreadMessage[] = [];
  const waiting = [...pending];
  for (const message of server) {
    while (waiting[0] && isBefore(waiting[0], message)) merged.push(waiting.shift() as ThreadMessage);
    merged.push(message);
  }
  return [...merged, ...waiting];
}

function isBefore(one: ThreadMessage, other: ThreadMessage): boolean {
  const difference = one.createdAt.getTime() - other.createdAt.getTime();
  return difference < 0 || (difference === 0 && one.id.localeCompare(other.id) < 0);
}

/** With a word that streams in, only the message that it belongs to is converted, however long the chat is. */
function convertGrowth(
  state: AgentSessionState,
  timings: MessageTimings,
  cache: ThreadMessageCache,
  { messages, ...repository }: ExportedMessageRepository,
): ExportedMessageRepository | undefined {
  const grown = state.messagesById.get(growthOf(state)?.messageId ?? '');
  if (grown?.info.role !== 'assistant' || state.session?.revert) return undefined;
  const isGrown = ({ group }: ConvertedGroup) => group.sources.some(({ id }) => id === grown.id);
  const place = cache.server.findLastIndex(isGrown);
  const known = cache.server[place];
  const index = messages.findLastIndex(({ message }) => message === known?.message);
  const entry = messages[index];
  if (!known || !entry) return undefined;
  const group = renewGroup(known.group, grown);
  const around = { ...known.around, timing: timings[group.message.id] };
  const message = convertGroup(state, group, around);
  cache.server = cache.server.with(place, { inputs: inputsOf(state, group, around), message, group, around });
  return { ...repository, messages: messages.with(index, { ...entry, message }) };
}

const toRepository = (messages: readonly ThreadMessage[]): ExportedMessageRepository => ({
  headId: messages.at(-1)?.id ?? null,
  messages: messages.map((message, index) => ({ message, parentId: messages[index - 1]?.id ?? null })),
});

/** The session as the chat kit's list of messages, each the child of the one before it. */
export function buildThreadRepository(
  state: AgentSessionState,
  timings: MessageTimings = {},
  cache: ThreadMessageCache = createThreadMessageCache(),
  sent: readonly Prompt[] = [],
): ExportedMessageRepository {
  cache.state = state;
  const growth = growthOf(state);
  const inputs = [timings, sent, getMcpAppToolRefs()];
  const sources = sourcesOf(state);
  const latest = cache.latest && isSameList(cache.latest.inputs, inputs) ? cache.latest : undefined;
  const repository =
    (latest && isSameList(latest.sources, sources) && latest.repository) ||
    (latest && growth && latest.growth === growth && convertGrowth(state, timings, cache, latest.repository)) ||
    toRepository(convertSession(timings, cache, sent));
  cache.latest = { growth, inputs, sources, repository };
  return repository;
}
