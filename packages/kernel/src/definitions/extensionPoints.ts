import { z } from 'zod';
import type { KernelProcess } from './domainObjects';
import { emptyRecord, type EmptyRecordSchema } from './schemas';
import type { WhenClause } from './when';

export const extensionPointKinds = ['additive', 'exclusive', 'decision'] as const;
export type ExtensionPointKind = (typeof extensionPointKinds)[number];

declare const implementationType: unique symbol;

/** Says that contributions carry code, and where it runs. */
export interface ImplementationSpec<Implementation = unknown> {
  process: KernelProcess | 'any';
  /** The point lists only contributions that are implemented in some process. */
  required: boolean;
  /** Known to the compiler only: what an implementation is. */
  readonly [implementationType]?: Implementation;
}

/** What the owner of a decision hears of the contributions, before it acts. */
export interface DecisionSpec<Input extends z.ZodType = z.ZodType> {
  input: Input;
  /** What a handler that fails or takes too long counts as: proceed, or a rejection. */
  failMode: 'open' | 'closed';
  /** The budget of each handler. */
  timeoutMs: number;
}

export interface ExtensionPointDefinition<Metadata extends z.ZodType = z.ZodType, Implementation = unknown> {
  id: string;
  kind: ExtensionPointKind;
  description?: string;
  /** The fields that a contribution carries beside `id`, `priority` and `when`. */
  metadata: Metadata;
  implementation?: ImplementationSpec<Implementation>;
  /** Puts the plugin's packaged resources folder in place of `${resources}` in contributions of a manifest. */
  resources?: boolean;
  decision?: DecisionSpec;
}

export interface DecisionDefinition<
  Metadata extends z.ZodType = z.ZodType,
  Input extends z.ZodType = z.ZodType,
> extends ExtensionPointDefinition<Metadata, DecisionHandler<z.output<Input>>> {
  kind: 'decision';
  implementation: ImplementationSpec<DecisionHandler<z.output<Input>>>;
  decision: DecisionSpec<Input>;
}

/** Go ahead, ask the user for the given reason, or reject for it. */
export const DecisionAnswer = z.union([
  z.literal('proceed'),
  z.object({ ask: z.string() }),
  z.object({ reject: z.string() }),
]);
export type DecisionAnswer = z.infer<typeof DecisionAnswer>;

export type DecisionHandler<Input = unknown> = (input: Input) => DecisionAnswer | Promise<DecisionAnswer>;

export type DecisionOutcome =
  | { outcome: 'proceed' }
  | { outcome: 'ask'; reasons: string[] }
  | { outcome: 'reject'; reason: string };

export function defineExtensionPoint<Metadata extends z.ZodType = EmptyRecordSchema, Implementation = unknown>(
  definition: Omit<ExtensionPointDefinition<Metadata, Implementation>, 'metadata'> & { metadata?: Metadata },
): ExtensionPointDefinition<Metadata, Implementation> {
  return { ...definition, metadata: definition.metadata ?? (emptyRecord as z.ZodType as Metadata) };
}

/** `implementedIn<PaneView>('renderer')` also tells the compiler what an implementation is. */
export function implementedIn<Implementation = unknown>(
  process: KernelProcess | 'any',
  options: { required?: boolean } = {},
): ImplementationSpec<Implementation> {
  return { process, required: options.required ?? true };
}

export function defineDecision<Input extends z.ZodType, Metadata extends z.ZodType = EmptyRecordSchema>({
  id,
  process,
  description,
  metadata,
  ...decision
}: {
  id: string;
  process: KernelProcess | 'any';
  description?: string;
  metadata?: Metadata;
} & DecisionSpec<Input>): DecisionDefinition<Metadata, Input> {
  return {
    id,
    kind: 'decision',
    ...(description === undefined ? {} : { description }),
    metadata: metadata ?? (emptyRecord as z.ZodType as Metadata),
    implementation: implementedIn(process),
    decision,
  };
}

/** A contribution as a manifest or a plugin's code writes it: the kernel's fields beside the point's own. */
export type RawContribution<Metadata = Record<string, unknown>> = {
  id: string;
  priority?: number;
  when?: WhenClause;
} & (string extends keyof Metadata ? Record<string, unknown> : Metadata);

/** A validated contribution: the kernel's fields, and apart from them what the point's schema made of the others. */
export interface ContributionEntry<Metadata = unknown> {
  id: string;
  priority: number;
  when?: WhenClause;
  metadata: Metadata;
}

export interface Contribution<Metadata = unknown, Implementation = unknown> extends ContributionEntry<Metadata> {
  /** `<pluginId>/<id>` */
  key: string;
  pointId: string;
  pluginId: string;
  /** Present when it is implemented in this process. */
  implementation?: Implementation;
  implementedRemotely: boolean;
  source: 'manifest' | 'runtime';
}
