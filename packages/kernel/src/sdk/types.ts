import type { z } from 'zod';
import type { DomainObjectDefinition, KernelProcess, ObjectRef } from '../definitions/domainObjects';
import type {
  Contribution,
  DecisionDefinition,
  DecisionOutcome,
  ExtensionPointDefinition,
  RawContribution,
} from '../definitions/extensionPoints';
import type { WhenClause } from '../definitions/when';
import type { Disposer } from '../disposables';
import type {
  DomainObjectCall,
  DomainObjectHandle,
  DomainObjectProvider,
  MethodImplementations,
  TrackCallbacks,
} from '../domain-objects/types';
import type { Logger } from '../logger';
import type { DeclaredContribution } from '../manifest/declarePlugin';
import type { PluginManifest } from '../manifest/schema';
import type { PortHandler } from '../transport/PortHandlerRegistry';
import type { PagePort } from '../transport/types';
import type { HostServices } from './hostServices';

export type MetadataOf<Point extends ExtensionPointDefinition> = z.output<Point['metadata']>;
export type ImplementationOf<Point extends ExtensionPointDefinition> =
  Point extends ExtensionPointDefinition<z.ZodType, infer Implementation> ? Implementation : unknown;
export type ContributionOf<Point extends ExtensionPointDefinition> = Contribution<
  MetadataOf<Point>,
  ImplementationOf<Point>
>;
export type RawContributionOf<Point extends ExtensionPointDefinition> = RawContribution<z.input<Point['metadata']>>;

export interface ExclusiveContribution<Point extends ExtensionPointDefinition = ExtensionPointDefinition> {
  winner?: ContributionOf<Point>;
  /** The winner and what takes its place when it fails, in order. */
  chain: ContributionOf<Point>[];
}

export interface AddedContribution<Point extends ExtensionPointDefinition = ExtensionPointDefinition> {
  key: string;
  /** A field given as undefined is removed. */
  update(patch: Partial<RawContributionOf<Point>>): void;
  remove: Disposer;
}

export interface SdkExtensions {
  /** Implements a contribution that the plugin declares. */
  implement<Point extends ExtensionPointDefinition>(
    contribution: DeclaredContribution<Point>,
    implementation: ImplementationOf<Point>,
  ): Disposer;
  /** The same by its id, for plugins that bring their manifest as data. */
  implement<Point extends ExtensionPointDefinition>(
    point: Point,
    id: string,
    implementation: ImplementationOf<Point>,
  ): Disposer;
  /** The same, for code that wants a context and a lifetime of its own. */
  implementWith<Point extends ExtensionPointDefinition>(
    contribution: DeclaredContribution<Point>,
    factory: (context: ContributionContext) => ImplementationOf<Point>,
  ): Disposer;
  /** Adds a contribution that no manifest declares. */
  add<Point extends ExtensionPointDefinition>(
    point: Point,
    contribution: RawContributionOf<Point>,
    implementation?: ImplementationOf<Point>,
  ): AddedContribution<Point>;
  /** The contributions that apply now, in order. */
  list<Point extends ExtensionPointDefinition>(point: Point): ContributionOf<Point>[];
  list(pointId: string): Contribution[];
  exclusive<Point extends ExtensionPointDefinition>(point: Point): ExclusiveContribution<Point>;
  exclusive(pointId: string): ExclusiveContribution;
  /** Tells of every change to the point's contributions. */
  subscribe(point: ExtensionPointDefinition, listener: () => void): Disposer;
  /** Asks the contributions of a decision. Only its owner may. */
  decide<Metadata extends z.ZodType, Input extends z.ZodType>(
    point: DecisionDefinition<Metadata, Input>,
    input: z.input<Input>,
  ): Promise<DecisionOutcome>;
}

export interface SdkDomainObjects {
  /** Null while the object is not provided. Prefer `track`: a handle dies with the provision it was taken from. */
  get<Definition extends DomainObjectDefinition>(definition: Definition): DomainObjectHandle<Definition> | null;
  /** Calls `added` now or as soon as the object is there, and again with a new handle each time it comes back. */
  track<Definition extends DomainObjectDefinition>(
    definition: Definition,
    callbacks: TrackCallbacks<Definition>,
  ): Disposer;
  /** What a reference points at, or null. */
  resolve(ref: ObjectRef): unknown;
}

export interface DomainObjectProvision<Definition extends DomainObjectDefinition = DomainObjectDefinition> {
  initialState: z.input<Definition['state']>;
  methods: MethodImplementations<Definition>;
  /** Called once, when the object is provided. */
  start?(): void;
}

/** Conditional, because only then the compiler knows the state's literals while it reads the factory's answer. */
type DomainObjectFactory<Definition extends DomainObjectDefinition> = Definition extends DomainObjectDefinition
  ? (context: DomainObjectContext<Definition>) => DomainObjectProvision<Definition>
  : never;

export interface SdkProvidedDomainObjects extends SdkDomainObjects {
  /** The factory answers at once, not with a promise; the state can be used from `start` and the methods on. */
  provide<Definition extends DomainObjectDefinition>(
    definition: Definition,
    factory: DomainObjectFactory<Definition>,
  ): DomainObjectProvider<Definition>;
  /** Hears what any plugin of this process asks of an object that this one declares, as soon as it is asked. */
  onCall<Definition extends DomainObjectDefinition>(
    definition: Definition,
    listener: (call: DomainObjectCall<Definition>) => void,
  ): Disposer;
}

export interface SdkContext {
  /** Sets one of the plugin's own keys, by its local name. */
  set(name: string, value: boolean): void;
  get(key: string): boolean;
  evaluate(clause: WhenClause | undefined): boolean;
  /** Tells of every change of any key. */
  subscribe(listener: () => void): Disposer;
}

export interface SdkPorts {
  /** In the main process: answers the ports that the plugin's window part opens under this name. */
  handle(name: string, handler: PortHandler): Disposer;
  /** In a window: opens a port to the plugin's main part. */
  open(name: string, payload?: unknown): PagePort;
}

interface SdkBase {
  readonly pluginId: string;
  readonly process: KernelProcess;
  readonly windowId?: string;
  readonly logger: Logger;
  /** Empty in a window: reach it through `hostServicesOf`. */
  readonly host: Partial<HostServices>;
  readonly extensions: SdkExtensions;
  readonly domainObjects: SdkDomainObjects;
  readonly context: SdkContext;
  readonly ports: SdkPorts;
  /** Runs the disposer when this part of the plugin ends. */
  onDispose(disposer: Disposer): Disposer;
}

/** All that a plugin's code receives of the kernel. What is registered through it ends with the plugin's activation. */
export interface PluginSdk extends SdkBase {
  readonly manifest?: PluginManifest;
  readonly domainObjects: SdkProvidedDomainObjects;
}

/** The SDK of one contribution. */
export interface ContributionContext extends SdkBase {
  readonly contributionKey: string;
  readonly pointId: string;
}

/** The SDK of one provided domain object, with its state. */
export interface DomainObjectContext<Definition extends DomainObjectDefinition = DomainObjectDefinition>
  extends SdkBase, DomainObjectProvider<Definition> {
  readonly domainId: string;
}

/** What a plugin exports for one process. `start` and `stop` are of the main process only. */
export interface PluginEntry {
  register(sdk: PluginSdk): void | Promise<void>;
  start?(sdk: PluginSdk): void | Promise<void>;
  stop?(): void | Promise<void>;
}

export function definePlugin(entry: PluginEntry): PluginEntry {
  return entry;
}
