/*
 * Watches an extension point and each contribution that can be subscribed to. When the point
 * changes, the current list is compared with the last one, and only a difference renews the
 * subscriptions and is reported, without a key. The first pass comes before the point itself is
 * subscribed to and reports nothing. The returned disposer ends both kinds of subscription.
 */
import { type Disposer, type ExtensionPointDefinition, messageOf, type PluginSdk } from '@vorn/kernel';

interface Source {
  subscribe?(listener: () => void): Disposer;
}

/**
 * Tells when the contributions to a point change: without a key when some come or go, else with the key of the one
 * that has news.
 */
export function followSources(
  { extensions, logger }: Pick<PluginSdk, 'extensions' | 'logger'>,
  point: ExtensionPointDefinition,
  onChange: (key?: string) => void,
): Disposer {
  const listed = () =>
    extensions.list(point).flatMap(({ key, implementation }) => {
      return implementation ? [{ key, source: implementation as Source }] : [];
    });
  let known: ReturnType<typeof listed> = [];
  let unsubscribers: Disposer[] = [];
  const unsubscribeAll = () => {
    // Emptying the list first means that no unsubscriber is called twice.
    for (const unsubscribe of unsubscribers.splice(0)) void unsubscribe();
  };

  function follow(): boolean {
    const current = listed();
    // Order counts: the same contributions in another order are a change.
    const isSame =
      current.length === known.length &&
      current.every(({ key, source }, index) => key === known[index]?.key && source === known[index].source);
    if (isSame) return false;
    known = current;
    unsubscribeAll();
    unsubscribers = current.flatMap(({ key, source }) => {
      try {
        // Sources without a subscribe method yield an empty array, which flatMap drops.
        return source.subscribe?.(() => onChange(key)) ?? [];
      } catch (error) {
        logger.warn(`"${key}" cannot tell of its changes: ${messageOf(error)}`);
        return [];
      }
    });
    return true;
  }

  follow();
  const stop = extensions.subscribe(point, () => {
    if (follow()) onChange();
  });
  return () => {
    void stop();
    unsubscribeAll();
  };
}
