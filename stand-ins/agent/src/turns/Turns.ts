import type {
  AgentPart,
  AssistantMessageInfo,
  ModelReference,
  PromptPart,
  SessionStatus,
  UserMessageInfo,
} from '@vorn/agent-client';
import type { EventHub } from '../events/EventHub';
import { badRequest, HttpError } from '../http/errors';
import { createId } from '../ids';
import { ContextFullError } from '../models/model';
import type { Providers, ResolvedModel } from '../models/Providers';
import { REJECTED } from '../permissions/Permissions';
import { forgetReverted } from '../sessions/revert';
import type { SessionRecord } from '../sessions/Sessions';
import type { Snapshots } from '../sessions/Snapshots';
import type { ToolContext } from '../tools/tool';
import { brokenStepIn, closeStep } from './brokenStep';
import { TurnStoppedError, toAgentError } from './errors';
import { askToImplement } from './planFollowUp';
import { defaultModel } from './defaultModel';
import { SnapshotKeeper } from './SnapshotKeeper';
import { isTooLong, needsSummary } from './room';
import { compactionIn, promptBefore, requestSummary, summarize } from './summarize';
import { dropSummaryOnTrial, requestOnTrial } from './summaryOnTrial';
import { newReply, takeStep } from './takeStep';
import type { Step, StepServices } from './takeStep';
import { shortTitleOf, titleOf } from './titleOf';

export type Prompt = {
  /** What the message is to be called; else it gets a new id. */
  messageID?: string;
  parts: PromptPart[];
  agent?: string;
  model?: ModelReference;
  variant?: string;
  system?: string;
  format?: UserMessageInfo['format'];
};

type Run = {
  abort: AbortController;
  status: SessionStatus;
  /** The model that has answered last, in this turn or in the one that it belongs to. */
  answeredBy: string | undefined;
  /** The newest prompt that no step has seen yet. */
  waiting: UserMessageInfo | undefined;
  /** Ends a wait that a new prompt makes pointless. */
  interrupt?: () => void;
  /** Settles when this run is over. */
  ended: Promise<unknown>;
  /** Settles when the session has nothing left to answer, with the failure that its last turn ended with. */
  atRest: Promise<unknown>;
};

export type Reply = { info: AssistantMessageInfo; parts: AgentPart[] };

const nameOf = ({ providerID, modelID }: ModelReference) => `${providerID}/${modelID}`;

/** Who gave a task would take for done what its last words only announce. */
function requireUnrejected({ parts }: Reply): void {
  const rejected = parts.flatMap((part) =>
    part.type === 'tool' && part.state.status === 'error' && part.state.error === REJECTED
      ? `${part.tool} ${JSON.stringify(part.state.input)}`
      : [],
  );
  if (rejected.length === 0) return;
  throw new Error(`The user rejected this, which ended the agent's work. It was not done:\n${rejected.join('\n')}`);
}

type Services = Omit<StepServices, 'startSubagent'> & {
  events: EventHub;
  providers: Providers;
  snapshots: Snapshots;
};

/** Answers prompts: one run for each session, which takes up whatever is prompted meanwhile. */
export class Turns {
  readonly #services: Services;
  readonly #runs = new Map<string, Run>();

  constructor(services: Services) {
    this.#services = services;
  }

  get areAtRest(): boolean {
    return this.#runs.size === 0;
  }

  /** The sessions that work, with what they do. */
  statuses(directory: string): Record<string, SessionStatus> {
    const { sessions } = this.#services;
    const working = [...this.#runs].filter(([sessionID]) => sessions.find(sessionID)?.directory === directory);
    return Object.fromEntries(working.map(([sessionID, { status }]) => [sessionID, status]));
  }

  /** Stores what the person says, without an answer. What was reverted is gone for good then. */
  write(session: SessionRecord, prompt: Prompt): UserMessageInfo {
    const { sessions, instances } = this.#services;
    forgetReverted(session, sessions);
    const agent = instances.get(session.directory).agent(prompt.agent ?? session.agent).name;
    const { variant = prompt.model ? undefined : session.model?.variant, system, format } = prompt;
    const { providerID, modelID } = prompt.model ?? defaultModel(session, instances.get(session.directory));
    const next = sessions.nextMessage(session.id);
    const info: UserMessageInfo = {
      ...next,
      id: prompt.messageID ?? next.id,
      sessionID: session.id,
      role: 'user',
      agent,
      model: { providerID, modelID, ...(variant && { variant }) },
      ...(system && { system }),
      ...(format && { format }),
    };
    sessions.putInfo(info);
    for (const part of prompt.parts) {
      sessions.putPart({ ...part, id: createId('prt'), messageID: info.id, sessionID: session.id });
    }
    return info;
  }

  /** Answers a prompt and returns what was said last; fails with what the turn failed with. */
  async ask(session: SessionRecord, prompt: Prompt): Promise<Reply> {
    const failure = await this.prompt(session, prompt);
    if (failure !== undefined) throw failure;
    const messages = this.#services.sessions.messages(session.id);
    return messages.findLast(({ info }) => info.role === 'assistant') as Reply;
  }

  /** Stores what the person says and begins to answer. Settles when the session has come to rest. */
  prompt(session: SessionRecord, prompt: Prompt): Promise<unknown> {
    if (prompt.parts.length === 0) throw badRequest('A prompt needs at least one part.');
    const info = this.write(session, prompt);
    const { providerID, modelID: id, variant } = info.model;
    const hasTitle = session.title !== '';
    this.#services.sessions.update(session.id, {
      agent: info.agent,
      model: { providerID, id, ...(variant && { variant }) },
      ...(!hasTitle && { title: titleOf(prompt.parts) }),
    });
    const answering = this.answer(info);
    // A model on this computer may have time for one thing only: first comes the answer.
    if (!hasTitle) {
      // Where that fails, the session keeps the title that it has.
      void answering.then((failure) => failure ?? this.#shortenTitle(info, prompt.parts)).catch(() => {});
    }
    return answering;
  }

  async #shortenTitle({ sessionID, model }: UserMessageInfo, parts: PromptPart[]): Promise<void> {
    const { sessions, instances, providers } = this.#services;
    const session = sessions.find(sessionID);
    if (!session) return;
    const resolved = await providers.resolve(model, instances.get(session.directory).config.merged);
    const title = await shortTitleOf(parts, resolved);
    if (title && sessions.find(sessionID)?.title === titleOf(parts)) sessions.update(sessionID, { title });
  }

  /** Answers a stored prompt, after whatever the session is at. */
  answer(info: UserMessageInfo): Promise<unknown> {
    const running = this.#runs.get(info.sessionID);
    if (running) {
      running.waiting = info;
      running.interrupt?.();
      return running.atRest;
    }
    return this.#start(info.sessionID, info, (run) => this.#answerAll(info.sessionID, run));
  }

  /** Draws the conversation together, so that it fits the model again. */
  async summarize(session: SessionRecord, reference: ModelReference): Promise<void> {
    if (this.#runs.has(session.id)) throw new HttpError(409, 'BusyError', 'The session is at work.');
    const instance = this.#services.instances.get(session.directory);
    const model = await this.#services.providers.resolve(reference, instance.config.merged);
    forgetReverted(session, this.#services.sessions);
    const failure = await this.#start(session.id, undefined, (run) =>
      this.#summarize(this.#requestSummary(session.id, model, false), run, model),
    );
    // Whoever stopped it knows.
    if (failure !== undefined && !(failure instanceof TurnStoppedError)) throw failure;
  }

  /** Stops the session with all that it was asked so far, and its subagents, which may work while it rests. */
  async stop(sessionID: string, reason: Error = new TurnStoppedError()): Promise<void> {
    const run = this.#runs.get(sessionID);
    if (run) {
      run.waiting = undefined;
      run.abort.abort(reason);
    }
    const children = this.#services.sessions.childrenOf(sessionID).map(({ id }) => this.stop(id, reason));
    await Promise.all([run?.ended, ...children]);
  }

  async stopAll(reason?: Error): Promise<void> {
    await Promise.all([...this.#runs.keys()].map((sessionID) => this.stop(sessionID, reason)));
  }

  /** Waits until neither the session nor one of its subagents has anything left to do. */
  async whenAtRest(sessionID: string): Promise<void> {
    for (let run = this.#runOfFamily(sessionID); run; run = this.#runOfFamily(sessionID)) await run.atRest;
  }

  #runOfFamily(sessionID: string): Run | undefined {
    const own = this.#runs.get(sessionID);
    if (own) return own;
    for (const child of this.#services.sessions.childrenOf(sessionID)) {
      const run = this.#runOfFamily(child.id);
      if (run) return run;
    }
    return undefined;
  }

  #start(sessionID: string, waiting: UserMessageInfo | undefined, work: (run: Run) => Promise<void>) {
    const run: Run = {
      abort: new AbortController(),
      status: { type: 'busy' },
      answeredBy: this.#callerOf(sessionID),
      waiting,
      ended: Promise.resolve(),
      atRest: Promise.resolve(),
    };
    this.#runs.set(sessionID, run);
    this.#setStatus(sessionID, run, run.status);
    const working = this.closeBrokenStep(sessionID).then(() => work(run));
    run.ended = working.then(
      () => this.#end(sessionID),
      (failure: unknown) => this.#end(sessionID, run.abort.signal.aborted ? run.abort.signal.reason : failure),
    );
    // What was asked while the run was failing or being stopped still wants its answer.
    run.atRest = run.ended.then((failure) => (run.waiting ? this.answer(run.waiting) : failure));
    return run.atRest;
  }

  /** Whoever calls a subagent has just had an answer. */
  #callerOf(sessionID: string): string | undefined {
    const { sessions } = this.#services;
    const { parentID } = sessions.get(sessionID);
    const model = parentID && this.#runs.has(parentID) ? sessions.get(parentID).model : undefined;
    return model && nameOf({ ...model, modelID: model.id });
  }

  #end(sessionID: string, failure?: unknown): unknown {
    const { sessions, instances, events } = this.#services;
    const { directory } = sessions.get(sessionID);
    dropSummaryOnTrial(sessionID, sessions);
    this.#runs.delete(sessionID);
    instances.disposeOutdated();
    if (failure !== undefined) {
      events.publish(directory, 'session.error', { sessionID, error: toAgentError(failure) });
    }
    sessions.update(sessionID);
    events.publish(directory, 'session.status', { sessionID, status: { type: 'idle' } });
    events.publish(directory, 'session.idle', { sessionID });
    return failure;
  }

  #snapshotsFor(sessionID: string): SnapshotKeeper {
    const { sessions, instances, snapshots } = this.#services;
    const { directory } = sessions.get(sessionID);
    const { keepsSnapshots } = instances.get(directory);
    return new SnapshotKeeper(snapshots, sessions.rootOf(sessionID).id, directory, keepsSnapshots);
  }

  /** What the agent did to the files before it ended suddenly has to be known before anything else changes them. */
  async closeBrokenStep(sessionID: string): Promise<void> {
    const { sessions } = this.#services;
    dropSummaryOnTrial(sessionID, sessions);
    const step = brokenStepIn(sessions.messages(sessionID));
    if (!step) return;
    await closeStep(step, sessions, this.#snapshotsFor(sessionID)).catch((error: unknown) => {
      console.error(`What the agent last did to the files of ${sessionID} is not known:`, error);
    });
  }

  async #answerAll(sessionID: string, run: Run): Promise<void> {
    const { sessions, providers } = this.#services;
    const { signal } = run.abort;
    const files = this.#snapshotsFor(sessionID);
    let prompt = run.waiting!;
    // Who wants a record, such as the message of a commit, mostly has no files changed for it.
    if (!prompt.format) void files.prepare();
    let isAnswered = false;
    while (run.waiting || !isAnswered) {
      prompt = run.waiting ?? prompt;
      run.waiting = undefined;
      const { instance, model } = await this.#prepareStep(prompt, run);
      signal.throwIfAborted();
      const compaction = compactionIn(sessions.messages(sessionID).get(prompt.id));
      if (compaction) {
        await this.#summarize(prompt, run, model);
        // The prompt that there was no room for still wants its answer.
        if (compaction.auto) run.waiting ??= promptBefore(prompt.id, sessions.messages(sessionID));
        isAnswered = true;
        continue;
      }
      const onStatus = (status: SessionStatus) => this.#setStatus(sessionID, run, status);
      let refusal: unknown;
      const outcome = await takeStep(
        { prompt, instance, model, snapshots: files, signal, onStatus, isUnderWay: run.answeredBy === nameOf(model) },
        { ...this.#services, startSubagent: (task, context) => this.#startSubagent(task, context, prompt) },
      ).catch((failure: unknown) => {
        if (!this.#isForItsPast(failure, prompt, model)) throw failure;
        refusal = failure;
        return 'too-long' as const;
      });
      if (outcome === 'too-long') {
        isAnswered = false;
        // Its server may have been started anew with a longer context since it was asked.
        const current = await providers.resolve(prompt.model, instance.config.merged, { asksAnew: true });
        if (refusal instanceof ContextFullError && refusal.least >= current.info.limit.context) throw refusal;
        const messages = sessions.messages(sessionID);
        sessions.removeMessages(sessionID, [messages.findLast(({ info }) => info.role === 'assistant')!.info.id]);
        if (refusal || needsSummary(messages, current)) {
          await this.#summarize(this.#requestSummary(sessionID, current, true), run, current);
        }
        continue;
      }
      run.answeredBy = nameOf(model);
      isAnswered = outcome !== 'continue';
      if (outcome === 'planned' && !run.waiting) await this.#followUpPlan(sessions.get(sessionID), run);
    }
  }

  /** What a step works with, as it is configured now. A turn under way that fails here would look as if it was stopped. */
  async #prepareStep(prompt: UserMessageInfo, { answeredBy }: Run): Promise<Pick<Step, 'instance' | 'model'>> {
    const { sessions, instances, providers } = this.#services;
    try {
      const instance = await instances.current(sessions.get(prompt.sessionID).directory);
      return { instance, model: await providers.resolve(prompt.model, instance.config.merged) };
    } catch (failure) {
      if (answeredBy === undefined) throw failure;
      const reply = newReply(sessions, prompt, prompt.model);
      const time = { ...reply.time, completed: reply.time.created };
      sessions.putInfo({ ...reply, error: toAgentError(failure), time });
      throw failure;
    }
  }

  /** A finished plan is carried out by another agent, if the person wants it so and says nothing else meanwhile. */
  async #followUpPlan(session: SessionRecord, run: Run): Promise<void> {
    const interruption = new AbortController();
    run.interrupt = () => interruption.abort();
    const signal = AbortSignal.any([run.abort.signal, interruption.signal]);
    const next = await askToImplement(session, this.#services.questions, signal).catch(() => undefined);
    run.interrupt = undefined;
    run.abort.signal.throwIfAborted();
    if (!next || run.waiting) return;
    if (next.agent) this.#services.sessions.update(session.id, { agent: next.agent });
    run.waiting = this.write(this.#services.sessions.get(session.id), next);
  }

  /** Whether a step may have failed for what was said before its prompt, so that a summary helps. */
  #isForItsPast(failure: unknown, prompt: UserMessageInfo, model: ResolvedModel): boolean {
    const messages = this.#services.sessions.messages(prompt.sessionID);
    const isAlone = messages.ids.length === 2;
    return !isAlone && isTooLong(failure, messages, model) && !requestOnTrial(messages);
  }

  #requestSummary(sessionID: string, model: ResolvedModel, auto: boolean): UserMessageInfo {
    const { sessions, instances } = this.#services;
    const { directory, agent } = sessions.get(sessionID);
    return requestSummary({ sessionID, agent: instances.get(directory).agent(agent).name, auto, model }, sessions);
  }

  async #summarize(request: UserMessageInfo, run: Run, model: ResolvedModel): Promise<void> {
    const { sessions, events } = this.#services;
    const { sessionID } = request;
    const onStatus = (status: SessionStatus) => this.#setStatus(sessionID, run, status);
    const isUnderWay = run.answeredBy === nameOf(model);
    await summarize({ request, model, signal: run.abort.signal, onStatus, isUnderWay }, sessions);
    events.publish(sessions.get(sessionID).directory, 'session.compacted', { sessionID });
  }

  #startSubagent(
    task: { description: string; prompt: string; agent: string },
    { sessionID: parentID, signal }: ToolContext,
    { model: ownModel, agent: caller }: UserMessageInfo,
  ) {
    const { sessions, instances } = this.#services;
    const parent = sessions.get(parentID);
    const { model = ownModel, variant } = instances.get(parent.directory).agent(task.agent);
    const child = sessions.create({
      directory: parent.directory,
      title: task.description,
      parentID,
      callers: [caller, ...(parent.callers ?? [])],
      ...(parent.permission && { permission: parent.permission }),
    });
    const run = async () => {
      const stop = () => void this.stop(child.id, signal.reason);
      signal.addEventListener('abort', stop, { once: true });
      try {
        const parts = [{ type: 'text' as const, text: task.prompt }];
        const reply = await this.ask(child, { parts, agent: task.agent, model, variant });
        requireUnrejected(reply);
        return reply.parts.flatMap((part) => (part.type === 'text' && !part.ignored ? part.text : [])).join('\n\n');
      } finally {
        signal.removeEventListener('abort', stop);
      }
    };
    return { sessionID: child.id, run };
  }

  #setStatus(sessionID: string, run: Run, status: SessionStatus): void {
    run.status = status;
    const { directory } = this.#services.sessions.get(sessionID);
    this.#services.events.publish(directory, 'session.status', { sessionID, status });
  }
}
