/*
 * Holds the state of one domain object in this process and tells its followers about new states
 * and events. Subscriptions to both share one list, in which a missing event name marks a state
 * listener. The list is replaced and never changed in place, so a round of notifications works on
 * the list it began with. The registry creates the entries and hears through the options when the
 * set of followers changes or a listener fails.
 */
import type { SubscriptionRecord } from '../builtin/plugins';
import type { DomainObjectDefinition } from '../definitions/domainObjects';
import type { Disposer } from '../disposables';
import type { Owned } from '../manifest/types';
import type { CallerContext, Subscriber } from './types';

export type ProvidedMethods = Readonly<Record<string, (input: unknown, caller: CallerContext) => unknown>>;

/** `what` names the listener that failed. */
export type ListenerErrorHandler = (error: unknown, what: string) => void;

interface Subscription {
  subscriber: Subscriber;
  /** Absent for a listener of the state. */
  event?: string;
  listener: (value: unknown) => void;
}

interface EntryOptions {
  /** Present when the object is provided in this process; without them the entry is a mirror. */
  methods?: ProvidedMethods;
  onSubscriptionsChange: () => void;
  onListenerError: ListenerErrorHandler;
}

/**
 * Includes the point for contributions, so that equal ids at two points count as two subscribers.
 */
export function subscriberKey(subscriber: Subscriber): string {
  return subscriber.kind === 'contribution'
    ? `contribution:${subscriber.pointId}:${subscriber.id}`
    : `${subscriber.kind}:${subscriber.id}`;
}

function subscriberLabel(subscriber: Subscriber): string {
  return subscriber.kind === 'contribution' ? `${subscriber.id} (${subscriber.pointId})` : subscriber.id;
}

/** One provision or mirror of a domain object, with its state and who follows it. */
export class DomainObjectEntry {
  readonly owner: string;
  readonly definition: DomainObjectDefinition;
  readonly methods?: ProvidedMethods;
  state: unknown;
  readonly #options: EntryOptions;
  #subscriptions: readonly Subscription[] = [];

  constructor({ owner, definition }: Owned<DomainObjectDefinition>, state: unknown, options: EntryOptions) {
    this.owner = owner;
    this.definition = definition;
    this.state = state;
    this.methods = options.methods;
    this.#options = options;
  }

  get id(): string {
    return this.definition.id;
  }

  subscribe(subscription: Subscription): Disposer {
    const key = subscriberKey(subscription.subscriber);
    const isFollowed = () =>
      this.#subscriptions.some(
        ({ subscriber, event }) => event === subscription.event && subscriberKey(subscriber) === key,
      );
    // Must be asked before the subscription joins the list. Only the first and the last listener
    // of a subscriber for the same event, or for the state, are reported: with two state
    // listeners, adding the second and removing either one stays silent.
    const isNew = !isFollowed();
    this.#subscriptions = [...this.#subscriptions, subscription];
    if (isNew) this.#options.onSubscriptionsChange();
    return () => {
      // Makes a repeated undo, or one after `clearSubscriptions`, do nothing and report nothing.
      if (!this.#subscriptions.includes(subscription)) return;
      this.#subscriptions = this.#subscriptions.filter((other) => other !== subscription);
      if (!isFollowed()) this.#options.onSubscriptionsChange();
    };
  }

  /** Ends every subscription, and answers whether there were any. */
  clearSubscriptions(): boolean {
    // Does not call `onSubscriptionsChange`; the caller uses the answer to report the change when
    // its own work is done.
    const hadSubscriptions = this.#subscriptions.length > 0;
    this.#subscriptions = [];
    return hadSubscriptions;
  }

  setState(state: unknown): void {
    this.state = state;
    // A listener may change the state again; those after it hear only of the newest.
    this.#notify(undefined, () => this.state);
  }

  emit(event: string, payload: unknown): void {
    this.#notify(event, () => payload);
  }

  lookup(key: string): unknown {
    const entry = this.definition.lookup?.(this.state, key);
    // A record answers `constructor` and the like although it holds no such key.
    const inherited = (Object.prototype as unknown as Record<string, unknown>)[key];
    // For the key `constructor`, a lookup that reads `state[key]` finds the inherited `Object`
    // function; it equals `inherited`, so the answer is null.
    return entry === undefined || entry === inherited ? null : entry;
  }

  subscriptions(): SubscriptionRecord[] {
    const records = new Map<string, SubscriptionRecord>();
    for (const { subscriber, event } of this.#subscriptions) {
      const key = subscriberKey(subscriber);
      const record = records.get(key) ?? { domainId: this.id, subscriber, state: false, events: [] };
      records.set(key, record);
      // One record gathers all that a subscriber follows: a state listener and listeners for `b`,
      // `a` and `b` give `state: true` and `events: ['a', 'b']`.
      if (event === undefined) record.state = true;
      else if (!record.events.includes(event)) record.events = [...record.events, event].sort();
    }
    return Array.from(records.values());
  }

  #notify(event: string | undefined, value: () => unknown): void {
    for (const subscription of this.#subscriptions) {
      if (subscription.event !== event) continue;
      // Caught for each listener, so one that throws does not keep the others from hearing.
      try {
        subscription.listener(value());
      } catch (error) {
        const what = event === undefined ? 'state listener' : `listener for "${event}"`;
        this.#options.onListenerError(error, `"${subscriberLabel(subscription.subscriber)}" ${what} on "${this.id}"`);
      }
    }
  }
}
