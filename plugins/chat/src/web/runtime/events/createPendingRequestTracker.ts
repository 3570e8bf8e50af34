/*
 * Wraps an event source and keeps account of the permission and question requests that are open.
 * Live events pass through `watch` into the account and then on to the listener; a sync asks the
 * clients for their open requests when somebody subscribes or the stream reconnects, and evens out
 * the differences. Both ways draw from one rising stamp, which tells whether an event came before
 * or after a listing began.
 */
import type { AgentClient } from '@vorn/agent-client';
import { type AgentEvent, type AgentEventSource, STREAM_RECONNECTED } from './agentEvents';

type Kind = 'permission' | 'question';
type Listener = (event: AgentEvent) => void;

interface RequestRecord {
  id: string;
  sessionID: string;
}

/** What the agent server says is open. */
interface Listing {
  kind: Kind;
  requests: RequestRecord[];
  isComplete: boolean;
}

const MAX_TRACKED = 500;
const KINDS = ['permission', 'question'] as const;
const SETTLING = new Set(['permission.replied', 'question.replied', 'question.rejected']);

const askedEvent = (kind: Kind, request: RequestRecord): AgentEvent => ({
  type: `${kind}.asked`,
  sessionId: request.sessionID,
  properties: { ...request },
});

/**
 * How the request really ended is not known here. For a question `question.rejected` is used
 * because it needs no answers, while `question.replied` without a list of them would be ignored by
 * `toSessionEvent`.
 */
function settledEvent(kind: Kind, requestID: string, sessionID: string): AgentEvent {
  const properties = { sessionID, requestID };
  return kind === 'permission'
    ? { type: 'permission.replied', sessionId: sessionID, properties: { ...properties, reply: 'once' } }
    : { type: 'question.rejected', sessionId: sessionID, properties };
}

/**
 * An event source whose listeners also learn of requests that were made before they came, or settled while the stream
 * was down. Every listing has a stamp, so that an old answer never undoes newer knowledge.
 */
export function createPendingRequestTracker(
  source: AgentEventSource,
  clients: () => readonly Pick<AgentClient, 'permission' | 'question'>[],
): AgentEventSource {
  const tracked = new Map<string, { kind: Kind; sessionId: string; since: number }>();
  const settledDuringSync = new Map<string, number>();
  const listeners = new Set<Listener>();
  let stamp = 0;
  let runningSyncs = 0;
  let lastReconnection: AgentEvent | undefined;

  function track(kind: Kind, id: string, sessionId: string): void {
    // A known request keeps its first stamp. Each subscriber passes the same event through here,
    // and a newer stamp would make the request look younger than a listing that lacks it.
    if (tracked.has(id)) return;
    tracked.set(id, { kind, sessionId, since: ++stamp });
    // A Map keeps the order of insertion, so the first key is the oldest: the 501st request pushes
    // out the first.
    const [oldest] = tracked.keys();
    if (tracked.size > MAX_TRACKED && oldest !== undefined) tracked.delete(oldest);
  }

  function settle(id: string): void {
    tracked.delete(id);
    // Outside a sync there is no listing under way that could bring the request back, so nothing
    // need be remembered.
    if (runningSyncs > 0) settledDuringSync.set(id, ++stamp);
  }

  function watch({ type, properties, sessionId = properties.sessionID as string | undefined }: AgentEvent): void {
    const kind = KINDS.find((candidate) => type === `${candidate}.asked`);
    if (kind && typeof properties.id === 'string' && typeof sessionId === 'string')
      track(kind, properties.id, sessionId);
    if (SETTLING.has(type) && typeof properties.requestID === 'string') settle(properties.requestID);
  }

  function tell(listener: Listener, event: AgentEvent): void {
    try {
      listener(event);
    } catch (error) {
      console.error('[vorn.chat] A pending-prompt listener threw', error);
    }
  }

  async function listOpen(kind: Kind): Promise<Listing> {
    const list = async ({ permission, question }: (typeof openClients)[number]): Promise<RequestRecord[]> => {
      return kind === 'permission' ? (await permission.list()).data : (await question.list()).data;
    };
    const openClients = clients();
    // One client that refuses does not cost the answers of the others, but it leaves the listing
    // incomplete.
    const answers = await Promise.allSettled(openClients.map(list));
    const requests = answers.flatMap((answer) => (answer.status === 'fulfilled' ? (answer.value ?? []) : []));
    return { kind, requests, isComplete: answers.every(({ status }) => status === 'fulfilled') };
  }

  /** Tracks what is open, and tells the one who has just come. */
  function adoptOpen({ kind, requests }: Listing, began: number, target: Listener | undefined): void {
    for (const request of requests) {
      // Settled after this listing was asked for: with `began` 5 and a settlement stamped 6, the
      // listing may still name the request, and adopting it would open it again. Stamps begin at
      // 1, so the 0 for an unknown id never skips.
      if ((settledDuringSync.get(request.id) ?? 0) > began) continue;
      track(kind, request.id, request.sessionID);
      // The listener may have left while the clients were answering.
      if (target && listeners.has(target)) tell(target, askedEvent(kind, request));
    }
  }

  /** What was known before the listing began and is not in it has been settled unheard. */
  function settleMissing({ kind, requests }: Listing, began: number): void {
    const open = new Set(requests.map(({ id }) => id));
    for (const [id, { kind: trackedKind, sessionId, since }] of tracked) {
      // A request stamped after `began` was asked while the listing was under way, so its absence
      // there proves nothing.
      if (trackedKind !== kind || since > began || open.has(id)) continue;
      settle(id);
      for (const listener of listeners) tell(listener, settledEvent(kind, id, sessionId));
    }
  }

  async function sync(target?: Listener): Promise<void> {
    const began = ++stamp;
    runningSyncs++;
    try {
      const listings = await Promise.all(KINDS.map(listOpen));
      for (const listing of listings) adoptOpen(listing, began, target);
      // A listing with a gap says nothing of what it does not hold.
      for (const listing of listings) if (listing.isComplete) settleMissing(listing, began);
    } catch (error) {
      console.error('[vorn.chat] Could not sync the pending prompts', error);
    } finally {
      // Syncs can overlap, and an earlier one still needs the settlements that a later one has
      // seen. The last to end clears them.
      if (--runningSyncs === 0) settledDuringSync.clear();
    }
  }

  return {
    subscribe(listener) {
      listeners.add(listener);
      const unsubscribe = source.subscribe((event) => {
        watch(event);
        listener(event);
        // Every subscriber has its own subscription to the source, and one reconnection reaches
        // them as the same object. Comparing it lets the first start a sync and the others pass.
        if (event.type !== STREAM_RECONNECTED || event === lastReconnection) return;
        lastReconnection = event;
        void sync();
      });
      // Comes after the subscription, so that whatever settles during the listing is heard and
      // stamped.
      void sync(listener);
      return () => {
        listeners.delete(listener);
        unsubscribe();
      };
    },
    dispose: () => source.dispose(),
  };
}
