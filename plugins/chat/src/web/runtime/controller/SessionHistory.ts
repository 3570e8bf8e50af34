import type { AgentMessage } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';
import { betweenLetters } from '@vorn/ui/typing';
import type { AgentEvent } from '../events/agentEvents';
import type { AgentSessionState, SessionEvent } from '../state/AgentSessionState';
import { isTextLikePart } from '../state/reduceSessionEvent';
import type { SessionClient } from './AgentSessionController';
import { changedRecordOf, keepNewerRecords } from './keepNewerRecords';
import { packTexts } from './packTexts';
import { toSessionEvent } from './toSessionEvent';
import { whenIdle } from './whenIdle';

const PAGE_SIZE = 50;
/** Of what is older, so much comes at once: the window stands still while it takes in thousands of messages. */
const PIECE_SIZE = 200;
/** Pieces wait for one another until they are so many messages. */
const MOST_GATHERED = 1000;
/** By then the last of them is on the screen. */
const FRAME_MS = 50;
const ALL_MESSAGES = 1_000_000;
const partIdOf = ({ properties: { part, partID } }: AgentEvent): unknown => (isRecord(part) ? part.id : partID);

/** Where what has been read is kept. */
interface SessionRecords {
  readonly sessionId: string;
  readonly getState: () => AgentSessionState;
  readonly dispatch: (event: SessionEvent) => void;
}

/** Reads the messages of a session: the newest page at once, then all before it. Joins what the stream says meanwhile. */
export class SessionHistory {
  readonly #client: SessionClient;
  readonly #records: SessionRecords;
  #reading?: Promise<void> | undefined;
  /** Counts up when what was asked for before must not count any more. */
  #epoch = 0;
  /** What the stream has changed since the newest page was asked for. */
  #changedRecords = new Set<string>();
  /** What the stream said of messages and parts that the page under way will bring. */
  #early: AgentEvent[] = [];
  /** Parts that the stream speaks of and the server does not show. */
  readonly #unshownPartIds = new Set<unknown>();

  constructor(client: SessionClient, records: SessionRecords) {
    this.#client = client;
    this.#records = records;
  }

  /** The newest page, as long as it is on its way. */
  get reading(): Promise<void> | undefined {
    return this.#reading;
  }

  /** With `keepsOlder` the messages before the page are asked for only when the page does not join what is known. */
  read({ keepsOlder = false } = {}): Promise<void> {
    const reading = this.#readNewestPage(keepsOlder);
    this.#reading = reading;
    const forget = () => {
      if (this.#reading === reading) this.#reading = undefined;
    };
    reading.then(forget, forget);
    return reading;
  }

  readInBackground(options?: { keepsOlder: boolean }): void {
    const reading = this.read(options);
    const epoch = this.#epoch;
    reading.catch((error: unknown) => {
      // A newer page may have brought what this one did not.
      if (epoch === this.#epoch) this.#records.dispatch({ type: 'run.failed', error });
    });
  }

  /** The stream speaks of something that is not known. */
  readMissing(event: AgentEvent): void {
    if (this.#unshownPartIds.has(partIdOf(event))) return;
    this.#early.push(event);
    // One at a time: an agent that writes speaks of it many times a second, and would never let one come to its end.
    if (!this.#reading) this.readInBackground();
  }

  /** The stream has changed something. A page that is on its way is older. */
  onChange(change: SessionEvent): void {
    const changed = changedRecordOf(change);
    if (changed !== undefined) this.#changedRecords.add(changed);
  }

  /** What is still on its way changes nothing any more. */
  discard(): void {
    this.#reading = undefined;
    this.#epoch++;
  }

  async #readNewestPage(keepsOlder: boolean): Promise<void> {
    const { sessionId: sessionID, dispatch, getState } = this.#records;
    dispatch({ type: 'history.loading' });
    const epoch = ++this.#epoch;
    this.#changedRecords = new Set();
    const askedFor = new Set(this.#early);
    try {
      const [{ data: session }, page] = await Promise.all([
        this.#client.session.get({ sessionID }),
        this.#client.session.messages({ sessionID, limit: PAGE_SIZE }),
      ]);
      if (epoch !== this.#epoch) return;
      let messages = page.data ?? [];
      let cursor = page.response.headers.get('X-Next-Cursor') || undefined;
      const firstId = messages[0]?.info.id;
      const revertPoint = session?.revert?.messageID;
      if (cursor && revertPoint && (!firstId || revertPoint <= firstId)) {
        // What is visible ends before this page: without the older messages there would be nothing to show.
        messages = [...(await this.#fetchBefore(cursor, ALL_MESSAGES)).messages, ...messages];
        if (epoch !== this.#epoch) return;
        cursor = undefined;
      }
      const known = cursor && keepsOlder ? this.#knownBefore(firstId) : undefined;
      if (known) {
        messages = [...known, ...messages];
        cursor = undefined;
      }
      const state = getState();
      dispatch({
        type: 'history.loaded',
        session: this.#changedRecords.has(sessionID) ? state.session : session,
        messages: keepNewerRecords(messages, state.messagesById, this.#changedRecords),
        olderHistory: { type: cursor ? 'loading' : 'complete' },
      });
      this.#applyEarly(askedFor);
      if (cursor) void this.#readOlder(cursor, firstId, epoch);
    } catch (error) {
      if (epoch === this.#epoch) {
        this.#early = [];
        dispatch({ type: 'history.failed', error });
      }
      throw error;
    }
  }

  /** The messages before this one, when all of them are known. */
  #knownBefore(firstId = ''): AgentMessage[] | undefined {
    const { messageOrder, messagesById, olderHistory } = this.#records.getState();
    const place = messageOrder.indexOf(firstId);
    if (place < 0 || olderHistory?.type !== 'complete') return undefined;
    const known = messageOrder.slice(0, place).flatMap((id) => messagesById.get(id) ?? []);
    return known.map(({ info, parts }) => ({ info, parts: [...parts] }));
  }

  /** Joins what was said meanwhile to the page. The texts that the page has are as far as the stream already. */
  #applyEarly(askedFor: ReadonlySet<AgentEvent>): void {
    const { getState, dispatch } = this.#records;
    const early = this.#early;
    this.#early = [];
    const texts = new Set(
      [...getState().messagesById.values()].flatMap(({ parts }) => parts.filter(isTextLikePart).map(({ id }) => id)),
    );
    for (const event of early) {
      const partId = partIdOf(event) as string;
      const change = toSessionEvent(event, getState());
      if (change === 'missing' && askedFor.has(event)) this.#unshownPartIds.add(partId);
      if (typeof change === 'object' && !texts.has(partId) && !this.#changedRecords.has(partId)) dispatch(change);
    }
  }

  async #readOlder(cursor: string, boundaryId: string | undefined, epoch: number): Promise<void> {
    const { dispatch, getState } = this.#records;
    let next: string | undefined = cursor;
    let boundary = boundaryId;
    let gathered: AgentMessage[] = [];
    const join = () => {
      const pieces = gathered;
      gathered = [];
      const messages = keepNewerRecords(pieces, getState().messagesById, this.#changedRecords);
      dispatch({ type: 'history.prepended', messages, boundaryId: boundary, isPiece: true });
      boundary = pieces[0]?.info.id;
    };
    try {
      while (next) {
        await whenIdle();
        if (epoch !== this.#epoch) return;
        const piece = await this.#fetchBefore(next, PIECE_SIZE);
        if (epoch !== this.#epoch) return;
        next = piece.messages.length > 0 ? piece.next : undefined;
        gathered = [...piece.messages, ...gathered];
        // Each time all of the chat is looked through, so they join it less often the longer it is.
        const fewest = Math.min(getState().messageOrder.length, MOST_GATHERED);
        if (gathered.length === 0 || (next && gathered.length < fewest)) continue;
        await betweenLetters();
        if (epoch !== this.#epoch) return;
        join();
      }
      // What shows only once all is known comes in a frame of its own.
      await new Promise((resolve) => setTimeout(resolve, FRAME_MS));
      await betweenLetters();
      if (epoch !== this.#epoch) return;
      dispatch({ type: 'history.prepended', messages: [], boundaryId: boundary, isPiece: false });
    } catch (error) {
      if (epoch !== this.#epoch) return;
      // What has come by then shows all the same.
      if (gathered.length > 0) join();
      dispatch({ type: 'history.olderFailed', error });
    }
  }

  async #fetchBefore(before: string, limit: number): Promise<{ messages: AgentMessage[]; next: string | undefined }> {
    const { sessionId: sessionID } = this.#records;
    const { data, response } = await this.#client.session.messages({ sessionID, limit, before });
    return { messages: packTexts(data ?? []), next: response.headers.get('X-Next-Cursor') || undefined };
  }
}
