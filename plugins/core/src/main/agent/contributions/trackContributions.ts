/*
 * Compares the contributions listed for a point with those it already knows and hands each
 * difference to the apply callback through one queue. Differences come in two ways: the point's
 * list changes, which leads to a new comparison, or an implementation reports a new value, which
 * queues that contribution again.
 */
import {
  type ContributionOf,
  createQueue,
  type ExtensionPointDefinition,
  type Logger,
  messageOf,
  type PluginSdk,
} from '@vorn/kernel';

export interface ContributionTracker {
  /** Brings what is applied up to date. The first call starts the tracking. */
  reconcile(): Promise<void>;
  dispose(): void;
}

interface Tracked<Point extends ExtensionPointDefinition> {
  contribution: ContributionOf<Point>;
  unsubscribe: () => void;
}

type Source = { subscribe?(onChange: () => void): () => void } | undefined;

/** Applies the contributions to a point one after another: each that comes, changes or goes away. */
export function trackContributions<Point extends ExtensionPointDefinition>(
  { extensions, logger }: Pick<PluginSdk, 'extensions'> & { logger: Pick<Logger, 'warn'> },
  point: Point,
  apply: (contribution: ContributionOf<Point>, isRemoved: boolean) => Promise<void>,
): ContributionTracker {
  const tracked = new Map<string, Tracked<Point>>();
  const inTurn = createQueue();
  let isStarted = false;

  // Each job catches its own failure, so a contribution that cannot be applied is logged and
  // reconcile still resolves.
  const queue = (contribution: ContributionOf<Point>, isRemoved: boolean) =>
    void inTurn(() => apply(contribution, isRemoved)).catch((error: unknown) => logger.warn(messageOf(error)));

  /** A plugin that fails here must not keep the others from the agent. */
  function subscribeTo(implementation: unknown, listener: () => void): () => void {
    try {
      // A contribution without an implementation, or one that cannot tell of changes, gets an
      // empty function, so callers can unsubscribe without asking.
      return (implementation as Source)?.subscribe?.(listener) ?? (() => {});
    } catch (error) {
      logger.warn(messageOf(error));
      return () => {};
    }
  }

  function reconcile(): Promise<void> {
    isStarted = true;
    const listed = new Map(extensions.list(point).map((contribution) => [contribution.key, contribution]));
    for (const [key, { contribution, unsubscribe }] of tracked) {
      const current = listed.get(key);
      // A replaced implementation under the same key goes on to be forgotten here and counts as
      // new in the loop below. It is applied again with no removal in between.
      if (current && current.implementation === contribution.implementation) continue;
      unsubscribe();
      tracked.delete(key);
      if (!current) queue(contribution, true);
    }
    for (const [key, contribution] of listed) {
      if (tracked.has(key)) continue;
      const unsubscribe = subscribeTo(contribution.implementation, () => queue(contribution, false));
      tracked.set(key, { contribution, unsubscribe });
      queue(contribution, false);
    }
    // An empty job at the end of the queue: the promise settles once what was queued before it has
    // been applied.
    return inTurn(async () => {});
  }

  const stopListening = extensions.subscribe(point, () => {
    // Changes before the first call can be ignored, since that call lists everything anyway.
    if (isStarted) void reconcile();
  });
  return {
    reconcile,
    dispose() {
      void stopListening();
      // No removal is queued, so what has been applied stays in place when the program ends.
      for (const { unsubscribe } of tracked.values()) unsubscribe();
      tracked.clear();
    },
  };
}
