/*
 * Keeps the contributions to each extension point, sorts them, and answers which of them apply now
 * and which one wins. Entries come from manifests or at runtime, and an implementation may arrive
 * with the entry, later, or only as word from another process. A sorted listing is cached for each
 * point, so whatever alters a listing must go through `#announce`, which drops the cache and tells
 * the listeners. Conditions are evaluated on each `list`, on top of that cache; `exclusive` and
 * `decide` build on `list`.
 */
import type { z } from 'zod';
import type { ContextKeyService } from '../context-keys/ContextKeyService';
import type { KernelProcess } from '../definitions/domainObjects';
import type {
  Contribution,
  ContributionEntry,
  DecisionDefinition,
  DecisionOutcome,
  ExtensionPointDefinition,
} from '../definitions/extensionPoints';
import { whenKeys } from '../definitions/when';
import type { Disposer } from '../disposables';
import { KernelError } from '../errors';
import { ownerOf, qualifyId } from '../ids';
import { Listeners } from '../listeners';
import { validateContributionEntry } from '../manifest/contributions';
import type { ManifestContribution, Owned } from '../manifest/types';
import type { ContributionOf, ExclusiveContribution } from '../sdk/types';
import { runDecision } from './decisions';
import { RemoteImplementations, type ImplementationMap } from './RemoteImplementations';

/**
 * `key` is the plugin's id joined with the entry's id and is unique within a point. Only `entry`
 * and `implementation` change after storing; an `implementation` of undefined means that this
 * process has none.
 */
interface StoredContribution {
  key: string;
  pointId: string;
  pluginId: string;
  id: string;
  source: 'manifest' | 'runtime';
  /** The place among all contributions, by when they were added. */
  order: number;
  entry: ContributionEntry;
  implementation?: unknown;
}

interface ExtensionRegistryOptions {
  process: KernelProcess;
  extensionPoints: ReadonlyMap<string, Owned<ExtensionPointDefinition>>;
  contextKeys: ContextKeyService;
  /** The rank of a plugin among contributions of equal priority. */
  pluginOrder: (pluginId: string) => number;
  /** Whether an owner exists at all: contributions to points of absent plugins are quietly dropped. */
  isInstalled?: (owner: string) => boolean;
  /**
   * Hears of a handler that threw, ran out of time or gave an answer of the wrong form.
   */
  onDecisionError?: (contributionKey: string, error: unknown) => void;
  onListenerError: (error: unknown) => void;
}

type PointRef = { id: string } | string;
const idOf = (point: PointRef) => (typeof point === 'string' ? point : point.id);

/** What plugins contribute to the extension points, and where it is implemented. */
export class ExtensionRegistry {
  readonly #options: ExtensionRegistryOptions;
  /**
   * By point id, then by contribution key.
   */
  readonly #contributions = new Map<string, Map<string, StoredContribution>>();
  /**
   * Sorted listings, filled by `#all`. They do not depend on context keys, since `list` evaluates
   * the conditions afresh.
   */
  readonly #listings = new Map<string, readonly Contribution[]>();
  /**
   * The key to put first, by point. It may name a contribution that is not there; `exclusive` then
   * finds no match and keeps the usual order.
   */
  readonly #pins = new Map<string, string>();
  /**
   * Keys that `exclusive` leaves out, by point. Removing a contribution does not clear its key, so
   * one added again under the same key is still passed over.
   */
  readonly #failed = new Map<string, Set<string>>();
  readonly #remote: RemoteImplementations;
  readonly #pointListeners: Listeners<[pointId: string]>;
  readonly #implementationListeners: Listeners;
  #nextOrder = 0;

  constructor(options: ExtensionRegistryOptions) {
    this.#options = options;
    this.#pointListeners = new Listeners(options.onListenerError);
    this.#implementationListeners = new Listeners(options.onListenerError);
    // Cached listings carry `implementedRemotely`, so news from another process has to drop them
    // too.
    this.#remote = new RemoteImplementations((pointId) => this.#announce(pointId));
    options.contextKeys.subscribe((changed) => this.#announceWhenChanges(changed));
  }

  hasPoint(pointId: string): boolean {
    return this.#options.extensionPoints.has(pointId);
  }

  point(pointId: string): Owned<ExtensionPointDefinition> {
    const point = this.#options.extensionPoints.get(pointId);
    if (!point) throw new KernelError('NOT_FOUND', `Unknown extension point "${pointId}".`);
    return point;
  }

  /**
   * Stores the entry as it comes, without checking it or its point. A second entry with the same
   * key replaces the first. The implementation follows through `implement`.
   */
  addManifestContribution({ pointId, pluginId, entry }: ManifestContribution): void {
    this.#store({ pointId, pluginId, source: 'manifest', entry });
  }

  /**
   * Every check comes before `#store`, so a call that throws leaves nothing behind. The conflict
   * also covers manifest entries: a plugin that declared an id there has to call `implement` for
   * it, not `add`.
   */
  add(
    pluginId: string,
    point: PointRef,
    raw: Readonly<Record<string, unknown>>,
    implementation?: unknown,
  ): StoredContribution {
    const pointId = idOf(point);
    if (this.#isAbsent(pointId)) return standBy(pluginId, pointId, raw);
    const { definition } = this.point(pointId);
    const entry = checked(raw, definition);
    const key = qualifyId(pluginId, entry.id);
    if (this.#find(pointId, key)) throw new KernelError('CONFLICT', `"${key}" already contributes to "${pointId}".`);
    if (implementation !== undefined) this.#requireProcess(definition);
    const stored = this.#store({ pointId, pluginId, source: 'runtime', entry, implementation });
    // Comes after storing, so that a listener which reads `localImplementations` finds the new
    // key.
    if (implementation !== undefined) this.#implementationListeners.notify();
    return stored;
  }

  update(pointId: string, key: string, patch: Readonly<Record<string, unknown>>): void {
    if (this.#isAbsent(pointId)) return;
    const contribution = this.#find(pointId, key);
    if (!contribution) throw new KernelError('NOT_FOUND', `No contribution "${key}" to "${pointId}".`);
    const { id, priority, when, metadata } = contribution.entry;
    // Metadata is laid flat beside the other fields, the form in which `add` receives an entry.
    // Later fields win: with a stored priority of 5, a patch of `{ priority: 10, id: 'b' }` gives
    // 10 but keeps the old id, on which the key depends.
    const fields = { ...(metadata as Record<string, unknown>), priority, when, ...patch, id };
    // A patch can take a field away by setting it to undefined; the check then sees an entry
    // without it.
    const given = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
    // A failed check throws before the assignment, so the old entry stays.
    contribution.entry = checked(given, this.point(pointId).definition);
    this.#announce(pointId);
  }

  /**
   * An unknown key is ignored and nobody is told.
   */
  remove(pointId: string, key: string): void {
    if (!this.#contributions.get(pointId)?.delete(key)) return;
    this.#announce(pointId);
    this.#implementationListeners.notify();
  }

  /**
   * Attaches an implementation to a contribution that is already stored, at most one at a time.
   * For a point of an absent plugin it does nothing and answers a disposer without effect.
   */
  implement(pluginId: string, point: PointRef, id: string, implementation: unknown): Disposer {
    const pointId = idOf(point);
    if (this.#isAbsent(pointId)) return () => {};
    this.#requireProcess(this.point(pointId).definition);
    const key = qualifyId(pluginId, id);
    const contribution = this.#find(pointId, key);
    if (!contribution) {
      throw new KernelError(
        'NOT_FOUND',
        `There is no contribution "${id}" from "${pluginId}" to "${pointId}" to implement.`,
      );
    }
    if (contribution.implementation !== undefined) {
      throw new KernelError('CONFLICT', `"${key}" is already implemented.`);
    }
    this.#setImplementation(contribution, implementation);
    return () => {
      // A disposer called late must not take away a different implementation that was set since.
      if (contribution.implementation === implementation) this.#setImplementation(contribution, undefined);
    };
  }

  removePlugin(pluginId: string): void {
    for (const [pointId, contributions] of this.#contributions) {
      // The keys are collected first, so each point is announced once, after all of the plugin's
      // entries are gone from it.
      const keys = Array.from(contributions.values(), (contribution) =>
        contribution.pluginId === pluginId ? contribution.key : undefined,
      ).filter((key) => key !== undefined);
      for (const key of keys) contributions.delete(key);
      if (keys.length > 0) this.#announce(pointId);
    }
    this.#implementationListeners.notify();
  }

  /** The contributions that apply now, in order. */
  list<Point extends ExtensionPointDefinition>(point: Point): ContributionOf<Point>[];
  list(point: PointRef): Contribution[];
  /**
   * Throws for an unknown point unless its owner is known to be absent. Where the point requires
   * an implementation, one in another process counts as well.
   */
  list(point: PointRef): Contribution[] {
    const pointId = idOf(point);
    if (this.#isAbsent(pointId)) return [];
    const needsImplementation = this.point(pointId).definition.implementation?.required === true;
    return this.#all(pointId).filter(
      (listed) =>
        this.#options.contextKeys.evaluate(listed.when) &&
        (!needsImplementation || 'implementation' in listed || listed.implementedRemotely),
    );
  }

  /** Every contribution, whether it applies and is implemented or not. */
  all<Point extends ExtensionPointDefinition>(point: Point): ContributionOf<Point>[];
  all(point: PointRef): Contribution[];
  all(point: PointRef): Contribution[] {
    const pointId = idOf(point);
    if (this.#isAbsent(pointId)) return [];
    // Called only for its error on an unknown point.
    this.point(pointId);
    // A copy, so that a caller who sorts or empties it does not alter the cached listing.
    return [...this.#all(pointId)];
  }

  /**
   * The chain is what `list` gives without the failed contributions, and its first is the winner.
   * If a, b and c are usable and c is pinned, the chain is c, a, b. A pinned contribution that has
   * failed or does not apply now gains nothing. With an empty chain there is no `winner` property.
   */
  exclusive<Point extends ExtensionPointDefinition>(point: Point): ExclusiveContribution<Point>;
  exclusive(point: PointRef): ExclusiveContribution;
  exclusive(point: PointRef): ExclusiveContribution {
    const pointId = idOf(point);
    const failed = this.#failed.get(pointId);
    const usable = this.list(point).filter(({ key }) => !failed?.has(key));
    const pinned = usable.find(({ key }) => key === this.#pins.get(pointId));
    const chain = pinned ? [pinned, ...usable.filter((contribution) => contribution !== pinned)] : usable;
    return chain[0] ? { winner: chain[0], chain } : { chain };
  }

  /** Puts a contribution to an exclusive point first, or with null nobody. */
  pin(pointId: string, key: string | null): void {
    if (key === null) this.#pins.delete(pointId);
    else this.#pins.set(pointId, key);
    this.#announce(pointId);
  }

  /** Passes over a contribution from now on; the next of the point's chain takes its place. */
  reportFailure(pointId: string, key: string, _error: unknown): void {
    const failed = this.#failed.get(pointId) ?? new Set();
    this.#failed.set(pointId, failed.add(key));
    this.#announce(pointId);
  }

  /**
   * Only the id of the given point is used; the registered definition supplies the schema and the
   * rules. Handlers get the parsed input, not the caller's own, and only contributions that apply
   * now are asked.
   */
  async decide<Metadata extends z.ZodType, Input extends z.ZodType>(
    point: DecisionDefinition<Metadata, Input>,
    input: z.input<Input>,
  ): Promise<DecisionOutcome> {
    const { definition } = this.point(point.id);
    if (definition.kind !== 'decision' || !definition.decision) {
      throw new KernelError('VALIDATION', `"${point.id}" is not a decision point.`);
    }
    const parsed = definition.decision.input.safeParse(input);
    if (!parsed.success) throw new KernelError('VALIDATION', `Invalid input for decision "${point.id}".`);
    return runDecision(definition.decision, this.list(point.id), parsed.data, this.#options.onDecisionError);
  }

  /** Tells the id of every point whose contributions, or what is known of them, changed. */
  subscribe(listener: (pointId: string) => void): Disposer {
    return this.#pointListeners.add(listener);
  }

  /** The keys of the contributions that are implemented in this process, by point. */
  localImplementations(): ImplementationMap {
    const implemented = Array.from(this.#contributions, ([pointId, contributions]) => {
      const keys = Array.from(contributions.values()).filter(({ implementation }) => implementation !== undefined);
      return [pointId, keys.map(({ key }) => key)] as const;
    });
    // Points without implementations are left out. `RemoteImplementations.set` reads a missing
    // point as one without keys, so their loss is still noticed.
    return Object.fromEntries(implemented.filter(([, keys]) => keys.length > 0));
  }

  /**
   * The listener may be called when the map is the same as before, as when a contribution without
   * an implementation is removed.
   */
  onLocalImplementationsChange(listener: () => void): Disposer {
    return this.#implementationListeners.add(listener);
  }

  setRemoteImplementations(origin: string, implementations: ImplementationMap): void {
    this.#remote.set(origin, implementations);
  }

  clearRemoteImplementations(origin: string): void {
    this.#remote.clear(origin);
  }

  /** The other processes that implement a contribution: `main`, or `window:<windowId>`. */
  implementationOrigins(pointId: string, key: string): string[] {
    return this.#remote.originsOf(pointId, key);
  }

  /**
   * True only for an unknown point whose owner is reported as not installed. An unknown point of
   * an installed owner is not absent, so `point` throws for it; without `isInstalled` that holds
   * for every unknown point.
   */
  #isAbsent(pointId: string): boolean {
    return !this.hasPoint(pointId) && this.#options.isInstalled?.(ownerOf(pointId)) === false;
  }

  #find(pointId: string, key: string): StoredContribution | undefined {
    return this.#contributions.get(pointId)?.get(key);
  }

  /**
   * Gives the entry its key and its place in the order, and replaces whatever had the same key.
   * Checks are left to the callers.
   */
  #store(contribution: Omit<StoredContribution, 'key' | 'id' | 'order'>): StoredContribution {
    const { pluginId, pointId, entry } = contribution;
    const stored = { ...contribution, id: entry.id, key: qualifyId(pluginId, entry.id), order: this.#nextOrder++ };
    const ofPoint = this.#contributions.get(pointId) ?? new Map<string, StoredContribution>();
    this.#contributions.set(pointId, ofPoint.set(stored.key, stored));
    this.#announce(pointId);
    return stored;
  }

  #setImplementation(contribution: StoredContribution, implementation: unknown): void {
    contribution.implementation = implementation;
    this.#announce(contribution.pointId);
    this.#implementationListeners.notify();
  }

  /**
   * A point that names no process accepts implementations in any.
   */
  #requireProcess({ id, implementation }: ExtensionPointDefinition): void {
    const process = implementation?.process ?? 'any';
    if (process === 'any' || process === this.#options.process) return;
    throw new KernelError('VALIDATION', `Implementations for "${id}" belong in the ${process} process.`);
  }

  /** Views ask for this again and again, and seldom has anything changed. */
  #all(pointId: string): readonly Contribution[] {
    const known = this.#listings.get(pointId);
    if (known) return known;
    const rank = this.#options.pluginOrder;
    // Higher priority comes first, then the lower plugin rank, then the earlier addition; each
    // `||` goes on only when the difference before it is 0. Priorities 0, 0 and 10 with ranks 1, 0
    // and 2 give the third, the second, the first.
    const listing = Array.from(this.#contributions.get(pointId)?.values() ?? [])
      .sort((a, b) => b.entry.priority - a.entry.priority || rank(a.pluginId) - rank(b.pluginId) || a.order - b.order)
      .map((contribution) => this.#listed(contribution));
    this.#listings.set(pointId, listing);
    return listing;
  }

  #announce(pointId: string): void {
    // The cache goes first, since a listener may ask for the listing at once.
    this.#listings.delete(pointId);
    this.#pointListeners.notify(pointId);
  }

  #listed({ key, pointId, pluginId, source, entry, implementation }: StoredContribution): Contribution {
    return {
      key,
      pointId,
      pluginId,
      ...entry,
      ...(implementation !== undefined && { implementation }),
      implementedRemotely: this.#remote.isImplemented(pointId, key),
      source,
    };
  }

  /**
   * Announces each point with a condition that reads a changed key, even if the condition's result
   * stays the same.
   */
  #announceWhenChanges(changed: ReadonlySet<string>): void {
    for (const [pointId, contributions] of this.#contributions) {
      const touched = Array.from(contributions.values()).some(({ entry }) =>
        whenKeys(entry.when).some((key) => changed.has(key)),
      );
      if (touched) this.#announce(pointId);
    }
  }
}

function checked(raw: Readonly<Record<string, unknown>>, point: ExtensionPointDefinition): ContributionEntry {
  const check = validateContributionEntry(raw, point);
  if (!check.ok) throw new KernelError('VALIDATION', check.message);
  return check.entry;
}

/** What contributing to a point of an absent plugin answers; it is kept nowhere. */
function standBy(pluginId: string, pointId: string, raw: Readonly<Record<string, unknown>>): StoredContribution {
  // There is no definition to check `raw` against, so its id may be of any type.
  const id = typeof raw.id === 'string' ? raw.id : '';
  const entry = { id, priority: 0, metadata: {} };
  // Stored contributions count from 0, so -1 is the place of none of them.
  return { key: qualifyId(pluginId, id), pointId, pluginId, id, source: 'runtime', order: -1, entry };
}
