import type { z } from 'zod';
import type { Disposer } from '../disposables';
import type { DomainObjectDefinition, KernelProcess } from '../definitions/domainObjects';
import type { SubscriberRef } from '../builtin/plugins';

export type StateOf<Definition extends DomainObjectDefinition> = z.output<Definition['state']>;
export type EntryOf<Definition extends DomainObjectDefinition> =
  Definition extends DomainObjectDefinition<z.ZodType, infer _Methods, infer _Events, infer Entry> ? Entry : unknown;

type MethodName<Definition extends DomainObjectDefinition> = keyof Definition['methods'] & string;
type EventName<Definition extends DomainObjectDefinition> = keyof Definition['events'] & string;
/** An argument that may be left out when the schema accepts an absent value. */
type Argument<Value> = undefined extends Value ? [value?: Value] : [value: Value];

export type EventPayload<
  Definition extends DomainObjectDefinition,
  Name extends EventName<Definition>,
> = Definition['events'][Name] extends z.ZodType ? z.output<Definition['events'][Name]> : never;

/** Who calls a method. */
export interface CallerContext {
  /** A plugin's id or `kernel`. */
  pluginId: string;
  process: KernelProcess;
  /** Present when the call came from a window. */
  windowId?: string;
}

export type Subscriber = SubscriberRef;

export type DomainObjectMethods<Definition extends DomainObjectDefinition> = {
  readonly [Name in MethodName<Definition>]: (
    ...input: Argument<z.input<Definition['methods'][Name]['input']>>
  ) => Promise<z.output<Definition['methods'][Name]['output']>>;
};

/** What is asked of a domain object, with the answer to come. The input is as the caller gave it. */
export type DomainObjectCall<Definition extends DomainObjectDefinition = DomainObjectDefinition> = {
  [Name in MethodName<Definition>]: {
    method: Name;
    input: z.input<Definition['methods'][Name]['input']>;
    answer: ReturnType<DomainObjectMethods<Definition>[Name]>;
  };
}[MethodName<Definition>];

/**
 * A subscriber's access to a domain object. It dies when the object is withdrawn and does not come back when the object
 * is provided again: `track` the object, and keep no handle that `get` answered.
 */
export interface DomainObjectHandle<Definition extends DomainObjectDefinition = DomainObjectDefinition> {
  readonly id: string;
  getState(): StateOf<Definition>;
  /** The listener hears of every change, not of the state there is now. */
  subscribe(listener: (state: StateOf<Definition>) => void): Disposer;
  on<Name extends EventName<Definition>>(
    event: Name,
    listener: (payload: EventPayload<Definition, Name>) => void,
  ): Disposer;
  readonly methods: DomainObjectMethods<Definition>;
  /** One entry of the state. */
  lookup(key: string): EntryOf<Definition> | null;
}

/** What the code that provides a domain object does with it. Nobody can change a state in place: it is frozen. */
export interface DomainObjectProvider<Definition extends DomainObjectDefinition = DomainObjectDefinition> {
  readonly state: StateOf<Definition>;
  setState(state: z.input<Definition['state']>): void;
  update(change: (state: StateOf<Definition>) => z.input<Definition['state']>): void;
  emit<Name extends EventName<Definition>>(
    event: Name,
    ...payload: Argument<z.input<Definition['events'][Name]>>
  ): void;
}

type Result<Output> = undefined extends Output ? Output | void : Output;

export type MethodImplementations<Definition extends DomainObjectDefinition> = {
  [Name in MethodName<Definition>]: (
    input: z.output<Definition['methods'][Name]['input']>,
    caller: CallerContext,
  ) =>
    | Result<z.input<Definition['methods'][Name]['output']>>
    | Promise<Result<z.input<Definition['methods'][Name]['output']>>>;
};

export interface TrackCallbacks<Definition extends DomainObjectDefinition = DomainObjectDefinition> {
  added(handle: DomainObjectHandle<Definition>): void;
  removed?(): void;
}
