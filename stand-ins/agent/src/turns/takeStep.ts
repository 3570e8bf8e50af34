/*
 * Carries out one step of a turn: it gathers rules and tools, sends the conversation to the model,
 * runs the calls that come back and records changes, cost and outcome in one assistant message.
 * Calls are only collected while the answer streams in and run after its end. The message list is
 * shared with the session and grows meanwhile, so the ids to send are fixed at the start. Whatever
 * goes wrong after the message exists passes through one catch, which writes it down and throws it
 * on.
 */
import type {
  AgentMessage,
  AssistantMessageInfo,
  ModelReference,
  SessionStatus,
  TokenUsage,
  ToolPart,
  UserMessageInfo,
} from '@vorn/agent-client';
import type { Instance } from '../instances/Instance';
import type { Instances } from '../instances/Instances';
import { ContextFullError, ModelCallError } from '../models/model';
import type { ConversationEntry, FinishReason } from '../models/model';
import type { ResolvedModel } from '../models/Providers';
import type { Permissions } from '../permissions/Permissions';
import type { Questions } from '../permissions/Questions';
import { asAdded } from '../permissions/rules';
import type { Sessions } from '../sessions/Sessions';
import { lastKnown } from '../tools/knownFiles';
import { withRealPlaces } from '../tools/paths';
import type { Plugins } from '../tools/plugins';
import { answerInWords, STRUCTURED_OUTPUT } from '../tools/structuredOutput';
import type { SubagentStarter } from '../tools/task';
import { unlessAborted } from '../wait';
import { conversationOf, isSummary, sinceSummary } from './conversation';
import { toAgentError } from './errors';
import { hopelessLoopIn } from './goesInCircles';
import { ReplyWriter } from './ReplyWriter';
import { canSummaryHelp, needsSummary, tellRoom } from './room';
import type { SnapshotKeeper } from './SnapshotKeeper';
import { estimateTokens, streamReply } from './streamReply';
import { systemPrompt } from './systemPrompt';
import { requireFolder, ToolRunner } from './ToolRunner';
import type { StepOutcome } from './ToolRunner';
import { toolsFor } from './toolsFor';

export type StepServices = {
  sessions: Sessions;
  instances: Instances;
  permissions: Permissions;
  questions: Questions;
  plugins: Plugins;
  startSubagent: SubagentStarter;
};

export type Step = {
  /**
   * Its id parts the turn from all that came before: the messages after it are the earlier steps.
   */
  prompt: UserMessageInfo;
  instance: Instance;
  model: ResolvedModel;
  snapshots: SnapshotKeeper;
  signal: AbortSignal;
  onStatus: (status: SessionStatus) => void;
  isUnderWay: boolean;
};

/** Answers that are not whole, and must not look as if they were. */
const CUT_SHORT: Partial<Record<FinishReason, string>> = {
  length: 'The answer was cut off: it had reached the longest length that this model may write.',
  refused: 'The model refused to go on with this answer.',
};
const EMPTY = 'The model gave an empty answer.';

/**
 * Gives a sentence for an answer that is not whole, and undefined for one that is. A provider's
 * word may tell more than the reason: "length" with a word that contains "context" means a full
 * context, not a limit on the answer.
 */
function cutShortBy(finish: FinishReason, word = ''): string | undefined {
  if (finish === 'length' && word.includes('context')) {
    return 'The answer was cut off: the conversation fills all that this model can keep in mind.';
  }
  // Each provider has reasons of its own, and new ones come.
  return finish === 'other' ? `The provider ended this answer early, for the reason "${word}".` : CUT_SHORT[finish];
}

/** For a model that answered in words when a record was wanted. */
const ASK_AGAIN: ConversationEntry = {
  role: 'user',
  content: [{ type: 'text', text: `Give this answer by calling ${STRUCTURED_OUTPUT}, or as JSON and nothing else.` }],
};
/** How long a turn waits for the tools of servers without a word. */
const PATIENCE_MS = 500;

/**
 * Also means "not counted": tokensIn passes over a reply without tokens and takes the last real
 * count before it, so a reply that has just begun does not make the conversation look empty.
 */
export const NO_TOKENS: TokenUsage = { input: 0, output: 0, reasoning: 0, cache: { read: 0, write: 0 } };

export function newReply(sessions: Sessions, prompt: UserMessageInfo, model: ModelReference): AssistantMessageInfo {
  return {
    ...sessions.nextMessage(prompt.sessionID),
    sessionID: prompt.sessionID,
    role: 'assistant',
    parentID: prompt.id,
    agent: prompt.agent,
    mode: prompt.agent,
    providerID: model.providerID,
    modelID: model.modelID,
    cost: 0,
    tokens: NO_TOKENS,
  };
}

/**
 * One message of the model and the tools that it calls. A failure is written into the message and passed on. It stays empty
 * where the conversation has to be summed up first.
 */
export async function takeStep(step: Step, services: StepServices): Promise<StepOutcome | 'too-long'> {
  const { prompt, instance, model, snapshots, signal, onStatus, isUnderWay } = step;
  const { sessions, instances, permissions, questions, plugins, startSubagent } = services;
  const session = sessions.get(prompt.sessionID);
  const agent = instance.agent(prompt.agent);
  // Makes one set for the agent and one for each caller of the session, each with the rules of the
  // configuration, of that agent and of the session, in this order. It is a function because the
  // runner reads them again later.
  const rulesIn = (current: Instance) =>
    [prompt.agent, ...(session.callers ?? [])].map((name) =>
      withRealPlaces([...current.config.rules, ...current.agent(name).rules, ...asAdded(session.permission ?? [])]),
    );
  const ruleSets = rulesIn(instance);
  const messages = sessions.messages(session.id);
  const since = messages.after(prompt.id);
  // Copied before the reply is made, so that the request and the look at known files see the
  // messages as they were when the step began.
  const ids = [...messages.ids];
  const writer = new ReplyWriter(sessions, newReply(sessions, prompt, model));
  try {
    // From here on a failure finds a message to be written into, even if the folder is gone or the
    // tools cannot be listed.
    const stepStart = writer.add({ type: 'step-start' });
    requireFolder(session.directory);
    const listing = toolsFor({
      instance,
      ruleSets,
      format: prompt.format,
      acceptAnswer: (structured) => writer.update({ structured }),
      questions,
      plugins,
      startSubagent,
    });
    const tools = await sayingWhatStarts(unlessAborted(listing, signal), instance, onStatus);
    const earlierCalls = callsBetweenSummaries(since);
    const runner = new ToolRunner(writer, {
      tools,
      ruleSets,
      // Asks for the instance that is current by then, so rules changed while the step runs can
      // still count.
      readRules: async () => rulesIn(await instances.current(session.directory)),
      directory: session.directory,
      protectedPaths: instance.protectedPaths,
      signal,
      permissions,
      plugins,
      earlierCalls,
      // Looks no further back than the last summary, since what a file held before it is no longer
      // in the conversation.
      lastKnown: (path) => lastKnown(sinceSummary(messages, ids), path),
      onEdited: (files) => snapshots.noteEdits(files),
      beforeChanges: async () => {
        const start = await snapshots.before(writer, signal);
        // Stored under the id of the part from the beginning, so the snapshot is added to that
        // part and does not make a second one.
        if (start) sessions.putPart({ ...stepStart, type: 'step-start', ...start });
      },
    });
    // True once a reply to this prompt has ended in words though a record was wanted. The request
    // then closes with ASK_AGAIN, and a second failure is not followed by a third try.
    const isAskedAgain =
      prompt.format !== undefined &&
      since.some(({ info }) => info.role === 'assistant' && info.parentID === prompt.id && info.finish === 'stop');
    const request = {
      system: systemPrompt(agent, session.directory, prompt.system),
      conversation: () => [
        ...conversationOf(messages, model, { ids, promptID: prompt.id }),
        ...(isAskedAgain ? [ASK_AGAIN] : []),
      ],
      tools: tools.map(({ name, description, parameters }) => ({ name, description, parameters })),
      mustCallTool: prompt.format !== undefined,
      effort: prompt.model.variant,
      signal,
    };
    /** What would be left of the request without all that was said before the prompt. */
    const countLeast = () => {
      // Holds the prompt alone. Each count below empties what it does not measure, so that
      // tellRoom can say whether tools or prompt take most of the room.
      const conversation = () => conversationOf(messages, model, { ids: [prompt.id] });
      return {
        all: estimateTokens({ ...request, conversation }).input,
        ofTools: estimateTokens({ ...request, system: '', conversation: () => [] }).input,
        ofPrompt: estimateTokens({ ...request, system: '', tools: [], conversation }).input,
      };
    };
    // Where it does not help the provider says that there is no room left, or has more than is known here.
    if (needsSummary(messages, model) && canSummaryHelp(countLeast(), model)) {
      // With a context of 200,000 tokens this is reached above 180,000, and only while tools and
      // prompt alone stay under 170,000. No `finish` is set, so the empty reply does not pass for
      // a step that worked with the last summary.
      writer.update({ time: { ...writer.info.time, completed: Date.now() } });
      return 'too-long';
    }
    const { finish, word, tokens, text, isEmpty } = await streamReply({
      stream: model.stream,
      request,
      writer,
      onCall: (call) => runner.add(call),
      onStatus,
      isUnderWay,
    }).catch((failure: unknown) => {
      // Calls collected from an answer that then failed are given up before the failure goes on.
      runner.abandon();
      throw failure instanceof ContextFullError ? tellRoom(failure, countLeast(), model) : failure;
    });

    let outcome: StepOutcome = 'answered';
    let problem: string | undefined;
    if (runner.hasCalls) {
      outcome = await runner.runAll();
      // Read from the session, where the results stand by now; hopelessLoopIn compares results as
      // well as inputs.
      const calls = messages.get(writer.info.id)!.parts.filter((part) => part.type === 'tool');
      problem = hopelessLoopIn([...earlierCalls.flat(), ...calls]);
      // What a stopped turn has written can be taken back, too.
      const changes = await snapshots.changes();
      if (changes) {
        const patch = writer.add({ type: 'patch', ...changes });
        const earlier = since.flatMap(({ parts }) => parts);
        // The prompt carries the line changes of the whole turn, so the patches of earlier steps
        // are counted together with this one.
        sessions.putInfo({ ...prompt, summary: { diffs: await snapshots.lineChanges([...earlier, patch]) } });
      }
    } else if (prompt.format && text.trim() !== '' && !cutShortBy(finish, word)) {
      // Words may still hold the record that was wanted. If they don't, the first time leads to
      // another step, and the second leaves the outcome at "answered".
      const structured = answerInWords(text, prompt.format.schema, isAskedAgain);
      if (structured) writer.update({ structured });
      else if (!isAskedAgain) outcome = 'continue';
    }
    // A step with calls never ends as "stop", whatever the provider said, so isAskedAgain does not
    // take it for an answer in words.
    const reason = runner.hasCalls ? 'tool-calls' : finish;
    const cost = costOf(tokens, model);
    writer.add({ type: 'step-finish', reason, cost, tokens });
    writer.update({ finish: reason, cost, tokens, time: { ...writer.info.time, completed: Date.now() } });
    // Comes after cost and changes are on record, so a turn stopped while its tools ran keeps
    // both.
    if (runner.hasCalls) signal.throwIfAborted();
    // After its work a model may have nothing to add.
    const isAnswer = runner.hasCalls || !isEmpty || earlierCalls.flat().length > 0;
    // After calls only the loop found above counts as a problem, not a cut or empty answer.
    if (!runner.hasCalls) problem = cutShortBy(finish, word) ?? (isAnswer ? undefined : EMPTY);
    if (problem) throw new ModelCallError({ message: problem });
    return outcome;
  } catch (failure) {
    writer.endText();
    const error = toAgentError(signal.aborted ? signal.reason : failure);
    writer.update({ error, time: { ...writer.info.time, completed: Date.now() } });
    throw failure;
  }
}

/** The tool calls of a turn so far, oldest first, parted where the conversation was summed up. */
function callsBetweenSummaries(messages: readonly AgentMessage[]): ToolPart[][] {
  // With a summary at index 2 of five messages the starts are 0 and 2, which gives the calls of
  // messages 0 to 1 and of 2 to 4. The last slice has no end and runs to the newest.
  const starts = [0, ...messages.flatMap((message, index) => (isSummary(message) ? index : []))];
  return starts.map((start, index) =>
    messages.slice(start, starts[index + 1]).flatMap(({ parts }) => parts.filter((part) => part.type === 'tool')),
  );
}

/** Servers that start for the first time may keep a turn waiting. The person reads for what. */
async function sayingWhatStarts<Tools>(listing: Promise<Tools>, { mcp }: Instance, onStatus: Step['onStatus']) {
  let hasSaid = false;
  const timer = setTimeout(() => {
    // Asked once, when the patience is over. If no server is starting then, nothing is said, and
    // nothing has to be taken back below.
    const names = mcp.starting();
    hasSaid = names.length > 0;
    if (hasSaid) onStatus({ type: 'busy', message: `Starting ${names.join(', ')}…` });
  }, PATIENCE_MS);
  try {
    return await listing;
  } finally {
    // Also runs if the listing fails or is aborted, so no late message about starting servers can
    // follow.
    clearTimeout(timer);
    if (hasSaid) onStatus({ type: 'busy' });
  }
}

/**
 * Prices are per million tokens, and a missing one counts as zero. Reasoning costs as much as
 * written words.
 */
export function costOf({ input, output, reasoning, cache }: TokenUsage, { info }: ResolvedModel): number {
  if (info.isFree) return 0;
  const { input: newWords = 0, output: written = 0 } = info.cost ?? {};
  // Where nobody tells the prices of the cache, those of most providers.
  const { cache_read: read = newWords * 0.1, cache_write: kept = newWords * 1.25 } = info.cost ?? {};
  // At 3 for input and 15 for output, 10,000 new tokens, 100,000 read from the cache at 0.3 and
  // 1000 written make 30,000 + 30,000 + 15,000, which is 0.075 after the division.
  const total = input * newWords + cache.read * read + cache.write * kept + (output + reasoning) * written;
  return total / 1_000_000;
}
