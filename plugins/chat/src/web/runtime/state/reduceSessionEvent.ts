/*
 * Computes the next session state from the present one and an event, and leaves both as they were.
 * Pages of history are merged and sorted by time, while a change to a known message replaces that
 * record alone and keeps messageOrder. Helpers that find nothing to change return the object they
 * were given, and their callers compare by identity: that is how the part events decide whether to
 * mark the agent as active and whether to note a growth.
 */
import { replaceEqualDeep } from '@tanstack/react-query';
import type { AgentMessage, AgentMessageInfo, AgentPart } from '@vorn/agent-client';
import type { AgentSessionState, OlderHistory, SessionEvent, SessionMessage } from './AgentSessionState';
import { noteGrowth } from './growth';
import { toSessionMessages, withChangedMessage } from './SessionMessages';

type ById<Value> = Readonly<Record<string, Value>>;

/**
 * Copies the records, since earlier states may still hold the object that is passed in.
 */
function without<Value>(records: ById<Value>, id: string): ById<Value> {
  const { [id]: _removed, ...rest } = records;
  return rest;
}

// --- order --------------------------------------------------------------------------------------------------------

const createdAt = (message: { info: AgentMessageInfo } | undefined): number => {
  // A message without a numeric time counts as the newest and sorts after all that have one.
  const created: unknown = message?.info.time?.created;
  return typeof created === 'number' ? created : Infinity;
};

/** By time; ids decide between equal times. */
const compareMessages = (one: SessionMessage | undefined, other: SessionMessage | undefined): number => {
  const [first, second] = [createdAt(one), createdAt(other)];
  // Comparing instead of subtracting matters here: Infinity minus Infinity is NaN, which would
  // keep the ids from deciding between two messages without a time.
  if (first !== second) return first < second ? -1 : 1;
  return (one?.id ?? '').localeCompare(other?.id ?? '');
};

const inOrder = (messages: Iterable<SessionMessage>): Pick<AgentSessionState, 'messagesById' | 'messageOrder'> => {
  // When an id occurs twice, the later record wins and the id is listed once. The map itself keeps
  // the order of insertion, so the order by time is to be read from messageOrder.
  const messagesById = toSessionMessages(messages);
  return { messagesById, messageOrder: [...messagesById.values()].sort(compareMessages).map(({ id }) => id) };
};

// --- history ------------------------------------------------------------------------------------------------------

/** A message of a page. What is known already stays the same record: nothing of it is converted or drawn again. */
const recordOf = (state: AgentSessionState, { info, parts }: AgentMessage): SessionMessage =>
  replaceEqualDeep(state.messagesById.get(info.id), { id: info.id, info, parts });

function applyPage(
  state: AgentSessionState,
  { session, messages, olderHistory }: Extract<SessionEvent, { type: 'history.loaded' }>,
): AgentSessionState {
  const page = messages.map((message) => recordOf(state, message));
  // The first message is taken for the oldest of the page, so pages have to arrive with the oldest
  // first. With known times 1, 2, 3, 4 and an incomplete page that starts at 3, messages 1 and 2
  // are kept, and from 3 on only the page counts. With a complete history nothing but the page
  // remains.
  const [first] = page;
  const earlier: SessionMessage[] = [];
  if (olderHistory.type !== 'complete' && first) {
    // What earlier pages brought stays visible until the older messages are here again.
    for (const id of state.messageOrder) {
      const message = state.messagesById.get(id);
      // messageOrder is sorted, so the first message that is not older than the page ends the
      // search.
      if (!message || compareMessages(message, first) >= 0) break;
      earlier.push(message);
    }
  }
  return { ...state, session, loadState: { type: 'ready' }, olderHistory, ...inOrder([...page, ...earlier]) };
}

function prependHistory(
  state: AgentSessionState,
  { messages, boundaryId, isPiece }: Extract<SessionEvent, { type: 'history.prepended' }>,
): AgentSessionState {
  // Known messages from the boundary on are kept, and without a known boundary all of them are.
  // With known times 1, 2, 5, 6, a boundary at 5 and messages 3, 4, a piece gives 1 to 6, because
  // 1 and 2 lie before it. If it is no piece, the history is complete and 1 and 2 go, which leaves
  // 3 to 6.
  const boundary = boundaryId === undefined ? undefined : state.messagesById.get(boundaryId);
  const known = [...state.messagesById.values()];
  const later = boundary ? known.filter((message) => compareMessages(message, boundary) >= 0) : known;
  const older = messages.map((message) => recordOf(state, message));
  const [first] = older;
  // What was known before the piece stays visible until it has been read again.
  const earlier = isPiece && first ? known.filter((message) => compareMessages(message, first) < 0) : [];
  const olderHistory: OlderHistory = { type: isPiece ? 'loading' : 'complete' };
  // The same messages stay the same records: nothing that is read of them is read again.
  if (older.length === 0 && later.length === known.length) return { ...state, olderHistory };
  // The later messages come last, so a record that is already known from the boundary on wins over
  // the same id in the batch.
  return { ...state, ...inOrder([...earlier, ...older, ...later]), olderHistory };
}

// --- messages and parts -------------------------------------------------------------------------------------------

function updateMessage(state: AgentSessionState, info: AgentMessageInfo): AgentSessionState {
  const { messagesById } = state;
  const known = messagesById.get(info.id);
  // The order is not computed again, which is right as long as a message keeps its creation time.
  if (known) return { ...state, messagesById: withChangedMessage(messagesById, { ...known, info }) };
  return { ...state, ...inOrder([...messagesById.values(), { id: info.id, info, parts: [] }]) };
}

/** A part that changes shows that the agent works, unless it is known to be stopping or done. */
function withActivity(state: AgentSessionState): AgentSessionState {
  const { runState, sessionStatus } = state;
  // An idle status counts as done, so a part that arrives late does not set the session to
  // streaming again.
  const isSettled = ['cancelling', 'reverting'].includes(runState.type) || sessionStatus?.type === 'idle';
  if (isSettled) return state;
  const isKnown = runState.type === 'streaming' && ['busy', 'retry'].includes(sessionStatus?.type ?? '');
  // The same record tells the caller that nothing but the parts has changed.
  if (isKnown) return state;
  return {
    ...state,
    runState: { type: 'streaming' },
    sessionStatus: sessionStatus?.type === 'retry' ? sessionStatus : { type: 'busy' },
  };
}

function changeParts(
  state: AgentSessionState,
  messageId: string,
  change: (parts: readonly AgentPart[]) => readonly AgentPart[],
): AgentSessionState {
  const message = state.messagesById.get(messageId);
  // Parts of an unknown message are dropped, so the message has to come first, by message.updated
  // or with a page.
  if (!message) return state;
  const parts = change(message.parts);
  // The change function must return the array it was given when it has nothing to do; a new array
  // with equal contents counts as a change.
  if (parts === message.parts) return state;
  return { ...state, messagesById: withChangedMessage(state.messagesById, { ...message, parts }) };
}

function replacePart(parts: readonly AgentPart[], part: AgentPart): AgentPart[] {
  // A part without an id cannot be matched and is appended each time.
  const index = part.id ? parts.findIndex(({ id }) => id === part.id) : -1;
  return index < 0 ? [...parts, part] : parts.with(index, part);
}

export const isTextLikePart = (part: AgentPart): part is Extract<AgentPart, { type: 'text' | 'reasoning' }> =>
  part.type === 'text' || part.type === 'reasoning';

function appendText(
  parts: readonly AgentPart[],
  { partId, delta, offset }: Extract<SessionEvent, { type: 'part.delta' }>,
): readonly AgentPart[] {
  const index = parts.findIndex(({ id }) => id === partId);
  // An unknown part gives the index -1, which reads as undefined and is caught by the check below.
  const part = parts[index];
  // A part that was fetched when it had ended has all its text; the stream may still bring the last of it.
  if (!part || !isTextLikePart(part) || part.time?.end !== undefined) return parts;
  const text = part.text ?? '';
  // A text that was fetched may have some of it. One that lacks what came before is on its way anew.
  const known = offset === undefined ? 0 : text.length - offset;
  // With the text "Hello", a delta "lo wo" at offset 3 has 2 known characters, so " wo" is added.
  // A delta "lo" at 3 is known in full and one at offset 7 would leave a gap; both are dropped.
  // Without an offset the whole delta is appended.
  if (known < 0 || (known > 0 && known >= delta.length)) return parts;
  return parts.with(index, { ...part, text: text + delta.slice(known) });
}

// --- requests -----------------------------------------------------------------------------------------------------

type Interactions = AgentSessionState['interactions'];
const withInteractions = (state: AgentSessionState, change: Partial<Interactions>): AgentSessionState => ({
  ...state,
  interactions: { ...state.interactions, ...change },
});

function settleQuestion(state: AgentSessionState, questionId: string): AgentSessionState {
  const { pending } = state.interactions.questions;
  // A question that is not pending leaves the state alone, so a second reply or rejection does
  // nothing.
  return pending[questionId]
    ? withInteractions(state, { questions: { pending: without(pending, questionId) } })
    : state;
}

// --- the reducer --------------------------------------------------------------------------------------------------

/** The next state; the very same record when the event changes nothing. */
export function reduceSessionEvent(state: AgentSessionState, event: SessionEvent): AgentSessionState {
  switch (event.type) {
    case 'history.loading': {
      // Only a failed olderHistory goes back to loading; a complete one stays complete during a
      // reload.
      const isTriedAgain = state.olderHistory?.type === 'failed';
      return { ...state, loadState: { type: 'loading' }, ...(isTriedAgain && { olderHistory: { type: 'loading' } }) };
    }
    case 'history.loaded':
      return applyPage(state, event);
    case 'history.prepended':
      return prependHistory(state, event);
    case 'history.olderFailed':
      return { ...state, olderHistory: { type: 'failed', error: event.error } };
    case 'history.failed': {
      // An olderHistory that was never set counts as missing too, so a first load that fails marks
      // both it and loadState.
      const { error } = event;
      // All that may be shown now came with the stream.
      const isMissingOlder = state.olderHistory?.type !== 'complete';
      return {
        ...state,
        loadState: { type: 'error', error },
        ...(isMissingOlder && { olderHistory: { type: 'failed', error } }),
      };
    }

    case 'run.cancelling':
      return { ...state, runState: { type: 'cancelling' } };
    case 'run.reverting':
      return { ...state, runState: { type: 'reverting' } };
    case 'run.failed':
      return { ...state, runState: { type: 'error', error: event.error } };

    case 'session.updated':
      return { ...state, session: event.session };
    case 'session.status': {
      // Any status but idle means streaming, yet it does not displace a cancel or revert that is
      // under way. Idle ends those as well.
      const isStopping = ['cancelling', 'reverting'].includes(state.runState.type);
      const runState = event.status.type === 'idle' ? 'idle' : 'streaming';
      return {
        ...state,
        sessionStatus: event.status,
        runState: runState === 'streaming' && isStopping ? state.runState : { type: runState },
      };
    }
    case 'session.idle':
      // This also clears an error that an earlier run left in runState.
      return { ...state, sessionStatus: { type: 'idle' }, runState: { type: 'idle' } };

    case 'message.updated':
      return updateMessage(state, event.info);
    case 'message.removed': {
      // An unknown id returns the same state and spares the copy of all messages.
      if (!state.messagesById.get(event.messageId)) return state;
      const others = [...state.messagesById.values()].filter(({ id }) => id !== event.messageId);
      const messageOrder = state.messageOrder.filter((id) => id !== event.messageId);
      return { ...state, messagesById: toSessionMessages(others), messageOrder };
    }
    case 'part.updated': {
      // replacePart makes a new array each time, so an unchanged state means that the message is
      // unknown. No growth is noted, because more than the text of the part may differ.
      const changed = changeParts(state, event.messageId, (parts) => replacePart(parts, event.part));
      return changed === state ? state : withActivity(changed);
    }
    case 'part.delta': {
      if (event.field !== 'text') return state;
      const changed = changeParts(state, event.messageId, (parts) => appendText(parts, event));
      if (changed === state) return state;
      const next = withActivity(changed);
      // The first delta of an answer may also switch runState or sessionStatus. Such a state
      // differs in more than its text and must not count as growth, or readers that keep results
      // by growth would miss the switch.
      if (next === changed) noteGrowth(state, next, event.messageId);
      return next;
    }
    case 'part.removed':
      // filter makes a new array even when it drops nothing, so some is asked first to let
      // changeParts see that nothing changed.
      return changeParts(state, event.messageId, (parts) =>
        parts.some(({ id }) => id === event.partId) ? parts.filter(({ id }) => id !== event.partId) : parts,
      );

    case 'permission.asked': {
      const { pending, resolved } = state.interactions.permissions;
      const { request } = event;
      return withInteractions(state, { permissions: { pending: { ...pending, [request.id]: request }, resolved } });
    }
    case 'permission.replied': {
      const { pending, resolved } = state.interactions.permissions;
      // Only a pending request can be resolved, so each resolved entry has its request, and a
      // repeated reply keeps the first one.
      const request = pending[event.permissionId];
      if (!request) return state;
      return withInteractions(state, {
        permissions: {
          pending: without(pending, request.id),
          resolved: { ...resolved, [request.id]: { request, reply: event.reply } },
        },
      });
    }
    case 'question.asked': {
      const { pending } = state.interactions.questions;
      return withInteractions(state, { questions: { pending: { ...pending, [event.request.id]: event.request } } });
    }
    case 'question.replied':
    case 'question.rejected':
      return settleQuestion(state, event.questionId);
  }
}
