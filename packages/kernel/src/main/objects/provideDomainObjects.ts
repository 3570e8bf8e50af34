/*
 * Publishes a snapshot of the discovered definitions and the registry's subscriptions, and renews
 * it when the registry reports a change. Changes are queued until activation is over; then the
 * state is set first and the queued events follow, so listeners find it up to date.
 */
import { kernelDomainObjectsObject } from '../../builtin/plugins';
import type { KernelCore } from '../../core/types';

/**
 * Provides `kernel/domain-objects`: what is defined, what is provided, and who follows what in this process. While the
 * plugins are being activated it rests: each of them changes it dozens of times.
 */
export function provideDomainObjects(
  { discovery, domainObjects: registry, kernelSdk }: Pick<KernelCore, 'discovery' | 'domainObjects' | 'kernelSdk'>,
  activated: () => Promise<void>,
): void {
  const ownId = kernelDomainObjectsObject.id;
  const readState = () => ({
    domainObjects: Object.fromEntries(
      Array.from(discovery.domainObjects, ([id, { owner, definition }]) => [
        id,
        {
          owner,
          home: definition.home,
          description: definition.description,
          objectType: definition.objectType?.id,
          provided: id === ownId || registry.isProvided(id),
        },
      ]),
    ),
    subscriptions: registry.subscriptions(),
  });

  const provider = kernelSdk.domainObjects.provide(kernelDomainObjectsObject, () => ({
    initialState: readState(),
    methods: {},
  }));

  const changes: Parameters<Parameters<typeof registry.onChange>[0]>[] = [];
  let isRefreshPlanned = false;
  const planRefresh = () => {
    // Whatever arrives before the planned refresh has run shares it, so a burst of changes leads
    // to one new state.
    if (isRefreshPlanned) return;
    isRefreshPlanned = true;
    void activated().then(() => {
      isRefreshPlanned = false;
      provider.setState(readState());
      // splice empties the queue before the first event goes out. A change that a listener causes
      // is queued anew and, as the flag is already cleared, plans its own refresh.
      for (const [id, change] of changes.splice(0)) provider.emit(change, { id });
    });
  };
  registry.onChange((id, change) => {
    if (id === ownId) return;
    changes.push([id, change]);
    planRefresh();
  });
  registry.onSubscriptionsChange(planRefresh);
}
