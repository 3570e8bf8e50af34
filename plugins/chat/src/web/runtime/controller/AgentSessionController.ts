import type { AgentClient, PermissionReply } from '@vorn/agent-client';
import { Listeners } from '@vorn/kernel';
import { type AgentEvent, type AgentEventSource, STREAM_RECONNECTED } from '../events/agentEvents';
import {
  type AgentSessionState,
  createEmptySessionState,
  isSessionBusy,
  type SessionEvent,
} from '../state/AgentSessionState';
import { reduceSessionEvent } from '../state/reduceSessionEvent';
import { SessionChildren } from './SessionChildren';
import { findMissedRequests } from './findMissedRequests';
import { SessionHistory } from './SessionHistory';
import { toSessionEvent } from './toSessionEvent';
import { whenIdle } from './whenIdle';

export type SessionClient = Pick<AgentClient, 'session' | 'permission' | 'question'>;

type TextDelta = Extract<SessionEvent, { type: 'part.delta' }>;

/** What the window knew of a session before. */
interface KnownState {
  look(): AgentSessionState | undefined;
  /** Whoever followed the session until now lets go of it. */
  take(): AgentSessionState | undefined;
}

/** After these a status that was asked for earlier is old. */
const STATUS_EVENTS = new Set(['session.status', 'session.idle', 'run.cancelling', 'run.reverting']);

/**
 * Keeps what is known of one agent session and carries out what the person does to it. It follows the session while
 * somebody watches or the agent works, and knows when it has missed something in between.
 */
export class AgentSessionController {
  readonly sessionId: string;
  readonly #client: SessionClient;
  readonly #getEventSource: () => AgentEventSource;
  /** This session and those above it: a session never becomes its own child. */
  readonly #ancestorSessionIds: ReadonlySet<string>;
  readonly #listeners = new Listeners();
  #latest: AgentSessionState;
  #known?: KnownState | undefined;
  /** Text that streams while nobody looks, by its part. Each time it is added to a long chat, that is copied. */
  readonly #unseen = new Map<string, TextDelta>();
  #unsubscribeFromEvents?: () => void;
  #stopStaleWatch?: () => void;
  #stale = false;
  #disposed = false;
  readonly #history: SessionHistory;
  readonly #children: SessionChildren;
  // Each counts up when what was asked for before must not count any more.
  #statusEpoch = 0;
  #reconnectSyncToken = 0;

  constructor(
    client: SessionClient,
    getEventSource: () => AgentEventSource,
    sessionId: string,
    { ancestors = [], known }: { ancestors?: Iterable<string>; known?: KnownState } = {},
  ) {
    this.sessionId = sessionId;
    this.#client = client;
    this.#getEventSource = getEventSource;
    this.#ancestorSessionIds = new Set([...ancestors, sessionId]);
    this.#known = known;
    this.#latest = known?.look() ?? createEmptySessionState(sessionId);
    this.#stale = this.#latest.loadState.type === 'ready';
    this.#history = new SessionHistory(client, {
      sessionId,
      getState: this.getState,
      dispatch: (event) => this.#dispatch(event),
    });
    this.#children = new SessionChildren({
      getState: this.getState,
      keep: (childSessionsById) => void (this.#state = { ...this.#state, childSessionsById }),
      notify: () => this.#listeners.notify(),
      isWatched: () => this.#listeners.size > 0,
      create: (id) =>
        this.#ancestorSessionIds.has(id)
          ? undefined
          : new AgentSessionController(client, getEventSource, id, { ancestors: this.#ancestorSessionIds }),
    });
  }

  readonly getState = (): AgentSessionState => this.#state;

  get #state(): AgentSessionState {
    for (const text of this.#unseen.values()) this.#latest = reduceSessionEvent(this.#latest, text);
    this.#unseen.clear();
    return this.#latest;
  }

  set #state(state: AgentSessionState) {
    this.#latest = state;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#disposed = false;
    const isFirst = this.#listeners.size === 0;
    const leave = this.#listeners.add(listener);
    this.#ensureEventSubscription();
    if (isFirst) this.#children.follow();
    return () => {
      leave();
      this.#detachWhenUnneeded();
    };
  };

  get #isChildSession(): boolean {
    return this.#ancestorSessionIds.size > 1;
  }

  get isAttachedToEvents(): boolean {
    return this.#unsubscribeFromEvents !== undefined;
  }

  /** The last owner lets go. A session that works is still followed to its end. */
  dispose(): void {
    this.#disposed = true;
    this.#listeners.clear();
    this.#stopWatching();
    this.#detachWhenUnneeded();
  }

  /** Another controller follows the session from now on. This one reads it anew if it is ever shown again. */
  giveWay(): void {
    if (this.#listeners.size > 0) return;
    this.#stopFollowing();
    this.#stale = true;
  }

  /** Stops everything at once; what is still on its way changes nothing any more. */
  discard(): void {
    this.#history.discard();
    this.#statusEpoch++;
    this.#reconnectSyncToken++;
    this.#disposed = true;
    this.#listeners.clear();
    this.#stopWatching();
    this.#stopFollowing();
    this.#children.discard();
  }

  load(): Promise<void> {
    return this.#history.reading ?? this.#history.read();
  }

  /** Reads the session anew, or the one of a subagent below it. */
  refresh(sessionId = this.sessionId): Promise<void> {
    return sessionId === this.sessionId ? this.#history.read() : this.#children.refresh(sessionId);
  }

  // --- what the person does -----------------------------------------------------------------------------------------

  async cancel(): Promise<void> {
    this.#dispatch({ type: 'run.cancelling' });
    await this.#failingRun(() => this.#client.session.abort({ sessionID: this.sessionId }));
    // An agent that has not got the prompt yet had nothing to stop, and tells of no end.
    if (this.#state.runState.type === 'cancelling') void this.#syncStatus();
  }

  revert(messageID: string): Promise<void> {
    const { sessionId: sessionID } = this;
    return this.#moveRevertPoint('Revert', () => this.#client.session.revert({ sessionID, messageID }));
  }

  unrevert(): Promise<void> {
    const { sessionId: sessionID } = this;
    return this.#moveRevertPoint('Redo', () => this.#client.session.unrevert({ sessionID }));
  }

  async #moveRevertPoint(
    name: string,
    request: () => Promise<{ data?: NonNullable<AgentSessionState['session']> }>,
  ): Promise<void> {
    this.#dispatch({ type: 'run.reverting' });
    await this.#failingRun(async () => {
      const { data: session } = await request();
      if (!session) throw new Error(`${name} returned no session`);
      this.#dispatch({ type: 'session.updated', session });
      this.#dispatch({ type: 'session.idle' });
    });
  }

  async #failingRun(work: () => Promise<unknown>): Promise<void> {
    try {
      await work();
    } catch (error) {
      this.#dispatch({ type: 'run.failed', error });
      throw error;
    }
  }

  /** Answers the id of the new session. */
  async fork(messageID: string): Promise<string> {
    const { data } = await this.#client.session.fork({ sessionID: this.sessionId, messageID });
    if (!data?.id) throw new Error('Failed to fork VazuReza session');
    return data.id;
  }

  async replyToPermission(requestID: string, reply: PermissionReply): Promise<void> {
    await this.#client.permission.reply({ requestID, reply, ...(reply !== 'reject' && { interactive: true }) });
    this.#dispatch({ type: 'permission.replied', permissionId: requestID, reply });
  }

  async replyToQuestion(requestID: string, answers: readonly (readonly string[])[]): Promise<void> {
    await this.#client.question.reply({ requestID, answers: answers.map((answer) => [...answer]) });
    this.#dispatch({ type: 'question.replied', questionId: requestID });
  }

  async rejectQuestion(requestID: string): Promise<void> {
    await this.#client.question.reject({ requestID });
    this.#dispatch({ type: 'question.rejected', questionId: requestID });
  }

  // --- following the session ----------------------------------------------------------------------------------------

  #dispatch(event: SessionEvent): void {
    if (STATUS_EVENTS.has(event.type)) this.#statusEpoch++;
    const next = reduceSessionEvent(this.#state, event);
    if (next === this.#state) return;
    this.#state = next;
    this.#children.onEvent(event);
    this.#listeners.notify();
  }

  #ensureEventSubscription(): void {
    if (this.#unsubscribeFromEvents) return;
    this.#stopWatching();
    // The agent writes on while the chat is drawn for the first time.
    const known = this.#known?.take();
    if (this.#stale && known) this.#state = known;
    this.#known = undefined;
    if (this.#stale && this.#state.loadState.type === 'ready') this.#history.readInBackground({ keepsOlder: true });
    this.#stale = false;
    this.#unsubscribeFromEvents = this.#getEventSource().subscribe((event) => this.#onEvent(event));
    void this.#syncStatus();
  }

  #onEvent(event: AgentEvent): void {
    if (event.type === STREAM_RECONNECTED) return void this.#onReconnected();
    if (event.sessionId !== this.sessionId) return;
    const change = toSessionEvent(event, this.#latest);
    if (change === 'refresh') {
      this.#history.readInBackground();
    } else if (change === 'missing') {
      this.#history.readMissing(event);
    } else if (change) {
      this.#history.onChange(change);
      if (change.type === 'part.delta' && this.#listeners.size === 0) {
        const earlier = this.#unseen.get(change.partId);
        const text = earlier ? { ...earlier, delta: earlier.delta + change.delta } : change;
        return void this.#unseen.set(change.partId, text);
      }
      this.#dispatch(change);
    }
    this.#detachWhenUnneeded();
  }

  /**
   * What was asked for before the stream was there may lack what happened in between. It is shown all the same: the first
   * chat of a window opens while the stream does.
   */
  async #readMissed(sync: number): Promise<void> {
    const { reading } = this.#history;
    if (reading && !this.#state.olderHistory) {
      // However it ends, the history is read again.
      await reading.catch(() => {});
      await whenIdle();
    }
    if (sync === this.#reconnectSyncToken && this.isAttachedToEvents) this.#history.readInBackground();
  }

  async #onReconnected(): Promise<void> {
    const sync = ++this.#reconnectSyncToken;
    void this.#readMissed(sync);
    void this.#syncStatus();
    if (this.#isChildSession) return;
    const missed = await findMissedRequests(this.#client, this.getState);
    if (sync === this.#reconnectSyncToken) for (const event of missed) this.#dispatch(event);
  }

  async #syncStatus(): Promise<void> {
    const epoch = this.#statusEpoch;
    // After the current step: a send that follows at once says more than the server does now.
    await Promise.resolve();
    const answer = await this.#client.session.status().catch(() => undefined);
    if (!answer?.data || epoch !== this.#statusEpoch) return;
    const status = answer.data[this.sessionId];
    this.#dispatch(status ? { type: 'session.status', status } : { type: 'session.idle' });
  }

  #detachWhenUnneeded(): void {
    if (this.#listeners.size > 0 || (this.#unsubscribeFromEvents && isSessionBusy(this.#state))) return;
    this.#stopFollowing();
    // Without an owner nobody hears what happens from now on.
    if (this.#disposed) this.#stale = true;
    else this.#watchForChanges();
  }

  #stopFollowing(): void {
    this.#unsubscribeFromEvents?.();
    this.#unsubscribeFromEvents = undefined;
    this.#children.stopFollowing();
  }

  /** While nobody looks, one event is enough to know that the history is old. */
  #watchForChanges(): void {
    this.#stopWatching();
    this.#stopStaleWatch = this.#getEventSource().subscribe((event) => {
      if (event.type !== STREAM_RECONNECTED && event.sessionId !== this.sessionId) return;
      this.#stale = true;
      this.#stopWatching();
    });
  }

  #stopWatching(): void {
    this.#stopStaleWatch?.();
    this.#stopStaleWatch = undefined;
  }
}
