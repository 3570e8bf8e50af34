/*
 * Manages the domain objects of one process: owners provide them, others get handles to read,
 * follow and call them. An entry with methods is provided here; one without is a mirror of an
 * object in the main process. State changes and events go from a provider to local listeners and
 * then, for objects of the main process, by broadcast to the mirrors. Method calls take the
 * opposite way: a handle on a mirror sends a request, which the main process answers from its own
 * entry. An entry counts only while the map holds that very instance, which cuts off providers and
 * handles left over from an earlier provision.
 */
import { z } from 'zod';
import type { HostPermission } from '../builtin/hostPermissions';
import type { SubscriptionRecord } from '../builtin/plugins';
import type { DomainObjectDefinition, KernelProcess, ObjectRef } from '../definitions/domainObjects';
import type { Disposer } from '../disposables';
import { KernelError } from '../errors';
import { KERNEL_OWNER, QualifiedId } from '../ids';
import { Listeners } from '../listeners';
import type { Owned } from '../manifest/types';
import type { KernelLink } from '../transport/KernelLink';
import type { TransportOrigin } from '../transport/types';
import { DomainObjectEntry, subscriberKey, type ListenerErrorHandler, type ProvidedMethods } from './DomainObjectEntry';
import { invokeMethod } from './invokeMethod';
import { createStateParser } from './immutableState';
import { applyStateMessage, createStateMessage, type StateMessage } from './stateChanges';
import type {
  CallerContext,
  DomainObjectCall,
  DomainObjectHandle,
  DomainObjectProvider,
  MethodImplementations,
  Subscriber,
  TrackCallbacks,
} from './types';

const channels = {
  call: 'kernel:domain-call',
  provided: 'kernel:domain-provided',
  state: 'kernel:domain-state',
  event: 'kernel:domain-event',
  withdrawn: 'kernel:domain-withdrawn',
} as const;

/**
 * Checks only the shape of a call from another kernel. `caller` is what the sender claims;
 * `#answerCall` decides whether it may use that name.
 */
const DomainCall = z.object({
  domainId: QualifiedId,
  method: z.string().min(1),
  input: z.unknown().optional(),
  caller: z.string().min(1),
});

export interface DomainObjectSnapshot {
  id: string;
  state: unknown;
}

interface DomainObjectRegistryOptions {
  process: KernelProcess;
  domainObjects: ReadonlyMap<string, Owned<DomainObjectDefinition>>;
  link?: KernelLink;
  permissionsOf: (pluginId: string) => readonly HostPermission[];
  /** Whether a window may call in the name of this plugin. */
  isWindowCaller?: (pluginId: string) => boolean;
  onUnexpectedError?: (error: unknown) => void;
  onListenerError?: ListenerErrorHandler;
}

/** Puts an undo where its owner keeps them, and answers what undoes it from there. */
type ScopeAdder = (disposer: Disposer) => Disposer;

const withoutScope: ScopeAdder = (disposer) => disposer;

/** The domain objects of one process: those it provides, and in a window mirrors of the main process's. */
export class DomainObjectRegistry {
  readonly #options: DomainObjectRegistryOptions;
  readonly #entries = new Map<string, DomainObjectEntry>();
  readonly #changeListeners: Listeners<[id: string, change: 'provided' | 'withdrawn']>;
  readonly #subscriptionListeners: Listeners;
  readonly #callListeners: Listeners<[id: string, call: DomainObjectCall]>;
  readonly #disposers: Disposer[] = [];

  constructor(options: DomainObjectRegistryOptions) {
    this.#options = options;
    this.#changeListeners = new Listeners((error) => this.#reportListener(error, 'change listener'));
    this.#subscriptionListeners = new Listeners((error) => this.#reportListener(error, 'subscription listener'));
    this.#callListeners = new Listeners((error) => this.#reportListener(error, 'call listener'));
    const { link } = options;
    // The main process answers calls and a window follows broadcasts; without a link the registry
    // does neither and serves its own process alone.
    if (link?.process === 'main') {
      this.#disposers.push(
        link.transport.handle(channels.call, (payload, origin) => this.#answerCall(payload, origin)),
      );
    } else if (link) {
      this.#disposers.push(...this.#followMainProcess(link.broadcasts));
    }
  }

  /** Of the definition only the id counts; the discovered definition of that id applies. */
  provide<Definition extends DomainObjectDefinition>(
    owner: string,
    { id }: Definition,
    provision: { initialState: z.input<Definition['state']>; methods: MethodImplementations<Definition> },
    onProvider?: (provider: DomainObjectProvider<Definition>) => void,
  ): { provider: DomainObjectProvider<Definition>; withdraw: () => void } {
    // Ownership, home, conflict and initial state are all checked before anything is registered,
    // so a provision that fails leaves no trace.
    const known = this.#requireProvidable(owner, id);
    const parse = createParser(known.definition);
    const state = parse(provision.initialState);
    const entry = this.#createEntry(known, state, provision.methods as ProvidedMethods);
    const provider = this.#createProvider(entry, parse) as DomainObjectProvider<Definition>;
    this.#entries.set(id, entry);
    onProvider?.(provider);
    this.#broadcast(entry, channels.provided, { id, state });
    this.#changeListeners.notify(id, 'provided');
    const withdraw = () => {
      // A second withdrawal, or one after the id was provided anew, must not remove the newer
      // entry.
      if (!this.#isCurrent(entry)) return;
      // Has to precede the removal, because `#broadcast` drops messages of an entry that is no
      // longer current.
      this.#broadcast(entry, channels.withdrawn, { id });
      this.#removeEntry(entry);
    };
    return { provider, withdraw };
  }

  /** Null while the object is neither provided nor mirrored here. */
  get<Definition extends DomainObjectDefinition>(
    subscriber: Subscriber,
    { id }: Definition,
    addToScope?: ScopeAdder,
  ): DomainObjectHandle<Definition> | null {
    // The handle stays bound to this entry. After a withdrawal it still reads the last state but
    // does not move on to a later provision of the same id.
    const entry = this.#entries.get(id);
    return entry ? (this.#createHandle(entry, subscriber, addToScope) as DomainObjectHandle<Definition>) : null;
  }

  track<Definition extends DomainObjectDefinition>(
    subscriber: Subscriber,
    definition: Definition,
    callbacks: TrackCallbacks<Definition>,
    addToScope?: ScopeAdder,
  ): Disposer {
    const added = () => {
      const handle = this.get(subscriber, definition, addToScope);
      if (handle) callbacks.added(handle);
    };
    // Covers an object that is already there; the listener below covers later ones. Each provision
    // brings a new handle, since the old one belongs to a removed entry. The disposer ends only
    // the tracking, not the subscriptions made through the handles.
    added();
    return this.onChange((id, change) => {
      if (id !== definition.id) return;
      if (change === 'provided') added();
      else callbacks.removed?.();
    });
  }

  onChange(listener: (id: string, change: 'provided' | 'withdrawn') => void): Disposer {
    return this.#changeListeners.add(listener);
  }

  /** Hears every call that is made in this process, before it is answered. */
  onCall<Definition extends DomainObjectDefinition>(
    owner: string,
    { id }: Definition,
    listener: (call: DomainObjectCall<Definition>) => void,
  ): Disposer {
    // An unknown id has no owner and is refused in the same way.
    if (this.#options.domainObjects.get(id)?.owner !== owner) {
      throw new KernelError('PERMISSION_DENIED', `Only the owner of "${id}" can hear what is asked of it.`);
    }
    return this.#callListeners.add((calledId, call) => {
      if (calledId === id) listener(call as DomainObjectCall<Definition>);
    });
  }

  onSubscriptionsChange(listener: () => void): Disposer {
    return this.#subscriptionListeners.add(listener);
  }

  subscriptions(): SubscriptionRecord[] {
    return Array.from(this.#entries.values())
      .flatMap((entry) => entry.subscriptions())
      .sort(
        (a, b) =>
          a.domainId.localeCompare(b.domainId) ||
          subscriberKey(a.subscriber).localeCompare(subscriberKey(b.subscriber)),
      );
  }

  isProvided(id: string): boolean {
    return this.#entries.has(id);
  }

  providedIds(): string[] {
    return Array.from(this.#entries.keys());
  }

  /** What a reference points at, or null. */
  resolve({ type, id }: ObjectRef): unknown {
    const entries = Array.from(this.#entries.values());
    // Takes the first entry whose object type matches. Null covers an unknown type, an object not
    // present here, a definition without `lookup` and a key that finds nothing.
    return entries.find(({ definition }) => definition.objectType?.id === type)?.lookup(id) ?? null;
  }

  /** The states that windows mirror. */
  snapshot(): DomainObjectSnapshot[] {
    // In a window this is empty: objects provided there have another home, and mirrors have no
    // methods.
    return Array.from(this.#entries.values())
      .filter(({ definition, methods }) => methods && definition.home === 'main')
      .map(({ id, state }) => ({ id, state }));
  }

  hydrate(snapshots: readonly DomainObjectSnapshot[]): void {
    // Adds or updates mirrors; one that the snapshots don't name stays as it is.
    for (const { id, state } of snapshots) this.#mirror(id, state);
  }

  dispose(): void {
    // `splice(0)` empties the list while handing it over, so a second call finds nothing to undo.
    // The entries themselves stay.
    for (const disposer of this.#disposers.splice(0)) void disposer();
  }

  #requireProvidable(owner: string, id: string): Owned<DomainObjectDefinition> {
    const known = this.#options.domainObjects.get(id);
    if (!known) throw new KernelError('NOT_FOUND', `Unknown domain object "${id}".`);
    if (known.owner !== owner) {
      throw new KernelError('PERMISSION_DENIED', `Domain object "${id}" is owned by "${known.owner}".`);
    }
    // Keeps a window from providing an object of the main process, whose id belongs to a mirror
    // there.
    if (known.definition.home !== this.#options.process) {
      throw new KernelError('VALIDATION', `Domain object "${id}" lives in the ${known.definition.home} process.`);
    }
    if (this.#entries.has(id)) throw new KernelError('CONFLICT', `Domain object "${id}" is already provided.`);
    return known;
  }

  #createEntry(owned: Owned<DomainObjectDefinition>, state: unknown, methods?: ProvidedMethods): DomainObjectEntry {
    return new DomainObjectEntry(owned, state, {
      methods,
      onSubscriptionsChange: () => this.#subscriptionListeners.notify(),
      onListenerError: (error, what) => this.#reportListener(error, what),
    });
  }

  #removeEntry(entry: DomainObjectEntry): void {
    // Removed before anybody is told, so a listener that asks for the object on `withdrawn` gets
    // null. The subscriptions are cleared first too, so their undo functions turn into no-ops and
    // one notification stands for all of them.
    this.#entries.delete(entry.id);
    const hadSubscriptions = entry.clearSubscriptions();
    this.#changeListeners.notify(entry.id, 'withdrawn');
    if (hadSubscriptions) this.#subscriptionListeners.notify();
  }

  #isCurrent(entry: DomainObjectEntry): boolean {
    return this.#entries.get(entry.id) === entry;
  }

  #reportListener(error: unknown, what: string): void {
    this.#options.onListenerError?.(error, what);
  }

  /** Tells the windows about an object of the main process, for as long as this is the provision they know. */
  #broadcast(entry: DomainObjectEntry, channel: string, payload: unknown): void {
    const { link } = this.#options;
    // A provider kept after its withdrawal can still set its state, but the windows no longer hear
    // of it.
    if (link?.process !== 'main' || entry.definition.home !== 'main' || !this.#isCurrent(entry)) return;
    link.broadcasts.send(channel, payload);
  }

  #createProvider(entry: DomainObjectEntry, parse: StateParser): DomainObjectProvider {
    const { id, definition } = entry;
    // The state that the windows were last told. Messages are made relative to it, so it must move
    // on with every message sent.
    let known = entry.state;
    const setState = (next: unknown) => {
      // Parsing throws before anything changes. Suppose the state is 0, `setState(1)` is called
      // and a listener then sets 2: the inner call broadcasts 0 to 2 and sets `known` to 2, and
      // the outer call finds both equal and sends nothing.
      entry.setState(parse(next, entry.state));
      // A listener that changed the state once more has told the windows already.
      if (entry.state === known) return;
      this.#broadcast(entry, channels.state, { id, ...createStateMessage(known, entry.state) });
      known = entry.state;
    };
    return {
      get state() {
        return entry.state;
      },
      setState,
      update: (change) => setState(change(entry.state)),
      emit: (event: string, given?: unknown) => {
        // Looks at own keys only; otherwise an event named `constructor` would find an inherited
        // function instead of a schema.
        const schema = Object.hasOwn(definition.events, event) ? definition.events[event] : undefined;
        if (!schema) throw new KernelError('NOT_FOUND', `Unknown event "${event}" on "${id}".`);
        const payload = schema.safeParse(given);
        if (!payload.success) {
          const message = `Invalid payload for event "${event}" on "${id}".`;
          throw new KernelError('VALIDATION', message, { cause: payload.error });
        }
        // Passes on what the schema made of the payload, not what was given. Failing listeners are
        // caught in the entry, so the windows are told regardless.
        entry.emit(event, payload.data);
        this.#broadcast(entry, channels.event, { id, event, payload: payload.data });
      },
    };
  }

  #createHandle(
    entry: DomainObjectEntry,
    subscriber: Subscriber,
    addToScope: ScopeAdder = withoutScope,
  ): DomainObjectHandle {
    const methodOf = (method: string) => (input?: unknown) => {
      // `#call` is async, so its failures arrive as a rejected promise. Call listeners get that
      // promise without waiting for it. Calls from other kernels enter through `#answerCall` and
      // do not pass here.
      const answer = this.#call(entry, method, input, subscriber.pluginId);
      this.#callListeners.notify(entry.id, { method, input, answer });
      return answer;
    };
    // Built on first access and then kept, so repeated reads of `methods` give the same functions.
    let methods: DomainObjectHandle['methods'] | undefined;
    return {
      id: entry.id,
      getState: () => entry.state,
      subscribe: (listener) => addToScope(entry.subscribe({ subscriber, listener })),
      on: (event, listener) =>
        addToScope(entry.subscribe({ subscriber, event, listener: listener as (payload: unknown) => void })),
      get methods() {
        // Without a prototype: `constructor` and its like are no methods.
        methods ??= Object.assign(
          Object.create(null) as DomainObjectHandle['methods'],
          Object.fromEntries(Object.keys(entry.definition.methods).map((name) => [name, methodOf(name)])),
        );
        return methods;
      },
      lookup: (key) => entry.lookup(key),
    };
  }

  async #call(entry: DomainObjectEntry, method: string, input: unknown, pluginId: string): Promise<unknown> {
    const { link, process } = this.#options;
    if (entry.methods) {
      // A handle may outlive the provision it came from; its methods must not run after that, even
      // when the id has been provided again.
      if (!this.#isCurrent(entry)) throw notProvided(entry.id);
      return invokeMethod(entry, method, input, { pluginId, process }, this.#options);
    }
    if (link?.process !== 'renderer') throw new KernelError('UNAVAILABLE', `"${entry.id}" is not reachable.`);
    // Sends the id rather than the entry: the main process looks up whatever is provided there
    // when the call arrives.
    return link.transport.request(channels.call, { domainId: entry.id, method, input, caller: pluginId });
  }

  async #answerCall(payload: unknown, origin: TransportOrigin): Promise<unknown> {
    const call = DomainCall.safeParse(payload);
    if (!call.success) throw new KernelError('VALIDATION', 'Malformed domain call.');
    const { domainId, method, input, caller: pluginId } = call.data;
    const entry = this.#entries.get(domainId);
    if (!entry?.methods) throw notProvided(domainId);
    // Calls from the main process skip the check of names that applies to windows.
    if (origin.process === 'main') {
      return invokeMethod(entry, method, input, { pluginId, process: 'main' }, this.#options);
    }
    // `kernel` may always be named. Any other name needs a yes from `isWindowCaller`; when that
    // option is absent, it is refused.
    if (pluginId !== KERNEL_OWNER && !this.#options.isWindowCaller?.(pluginId)) {
      throw new KernelError('PERMISSION_DENIED', `A window can't call "${domainId}" as "${pluginId}".`);
    }
    // Process and window come from the transport's origin and not from the message, so the payload
    // cannot set them.
    const caller: CallerContext = { pluginId, process: 'renderer', windowId: origin.windowId };
    return invokeMethod(entry, method, input, caller, this.#options);
  }

  #followMainProcess(broadcasts: Extract<KernelLink, { process: 'renderer' }>['broadcasts']): Disposer[] {
    const on = <Message extends { id: string }>(channel: string, listener: (message: Message) => void) =>
      broadcasts.on(channel, (payload) => listener(payload as Message));
    return [
      on<DomainObjectSnapshot>(channels.provided, ({ id, state }) => this.#mirror(id, state)),
      on<{ id: string } & StateMessage>(channels.state, ({ id, ...message }) => {
        const mirror = this.#mirrorOf(id);
        // The message describes a change from the mirror's present state, so messages have to be
        // applied in the order they were sent. Without a mirror the change is dropped.
        mirror?.setState(applyStateMessage(mirror.state, message));
      }),
      on<{ id: string; event: string; payload: unknown }>(channels.event, ({ id, event, payload }) =>
        this.#mirrorOf(id)?.emit(event, payload),
      ),
      on(channels.withdrawn, ({ id }) => {
        const mirror = this.#mirrorOf(id);
        if (mirror) this.#removeEntry(mirror);
      }),
    ];
  }

  #mirrorOf(id: string): DomainObjectEntry | undefined {
    const entry = this.#entries.get(id);
    // An object provided in this process is not a mirror, so messages from the main process leave
    // it alone.
    return entry?.methods ? undefined : entry;
  }

  #mirror(id: string, state: unknown): void {
    const known = this.#options.domainObjects.get(id);
    // Objects that this process has no definition for are skipped, as no entry could be built for
    // them.
    if (!known) return;
    if (this.#entries.has(id)) {
      // Updates the existing mirror instead of replacing it, so handles and subscriptions stay
      // valid and state listeners hear the new state.
      this.#mirrorOf(id)?.setState(state);
      return;
    }
    // The state is taken as received, without parsing; the provider's side did that before sending
    // it.
    this.#entries.set(id, this.#createEntry(known, state));
    this.#changeListeners.notify(id, 'provided');
  }
}

function notProvided(id: string): KernelError {
  return new KernelError('UNAVAILABLE', `Domain object "${id}" is not provided.`);
}

type StateParser = ReturnType<typeof createStateParser>;

function createParser({ id, state }: DomainObjectDefinition): StateParser {
  const parse = createStateParser(state);
  // `before` is absent for the initial state and the current state afterwards. Whatever the parser
  // throws becomes a `VALIDATION` error that names the object and keeps the original as its cause.
  return (next, before) => {
    try {
      return parse(next, before);
    } catch (error) {
      throw new KernelError('VALIDATION', `Invalid state for domain object "${id}".`, { cause: error });
    }
  };
}
