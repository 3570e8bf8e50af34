/*
 * Connects the domain map to the running domain objects. The hook picks the provided ones from the
 * model and subscribes in an effect, whose cleanup ends all subscriptions.
 */
import type { PluginSdk } from '@vorn/kernel';
import { useKernel, useSdk } from '@vorn/kernel/react';
import type { RendererKernel } from '@vorn/kernel/window';
import { useEffect, useEffectEvent } from 'react';
import type { DomainActivity, DomainMapModel } from '../model/types';

type ActivityHandler = (activity: DomainActivity) => void;

/** Tells of every state change and every event of the domain objects. Answers what ends that. */
export function subscribeDomainActivity(
  { discovery }: Pick<RendererKernel, 'discovery'>,
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  domainIds: readonly string[],
  onActivity: ActivityHandler,
): () => void {
  const ends = domainIds.flatMap((domainId) => {
    const definition = discovery.domainObjects.get(domainId)?.definition;
    const object = definition && domainObjects.get(definition);
    // Ids that are unknown or have no object are skipped.
    if (!object) return [];
    return [
      object.subscribe(() => onActivity({ kind: 'state', domainId })),
      ...Object.keys(definition.events).map((event) =>
        object.on(event, (payload: unknown) => onActivity({ kind: 'event', domainId, event, payload })),
      ),
    ];
  });
  return () => ends.forEach((end) => void end());
}

/** Follows the objects that the map shows and that are provided. */
export function useDomainActivity({ domains }: DomainMapModel, onActivity: ActivityHandler): void {
  const kernel = useKernel();
  const sdk = useSdk();
  // Lets the effect call the latest handler without subscribing again when it changes.
  const handle = useEffectEvent(onActivity);
  // A string compares by content, so a new model with the same ids keeps the subscriptions. No ids
  // give an empty string, which split would turn into one empty id.
  const ids = domains
    .filter(({ provided }) => provided)
    .map(({ id }) => id)
    .join('\n');
  useEffect(
    () => subscribeDomainActivity(kernel, sdk, ids === '' ? [] : ids.split('\n'), (activity) => handle(activity)),
    [kernel, sdk, ids],
  );
}
