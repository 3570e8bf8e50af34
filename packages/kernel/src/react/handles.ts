/*
 * Keeps one handle for each registry, object id and SDK, so that hooks comparing by identity see
 * the same handle at each draw. The weak maps let go of registries and SDKs that nothing else
 * holds.
 */
import type { DomainObjectDefinition } from '../definitions/domainObjects';
import type { DomainObjectRegistry } from '../domain-objects/DomainObjectRegistry';
import type { DomainObjectHandle } from '../domain-objects/types';
import type { PluginSdk } from '../sdk/types';

type Handles = WeakMap<PluginSdk, DomainObjectHandle | null>;

const handlesOfRegistries = new WeakMap<DomainObjectRegistry, Map<string, Handles>>();

function handlesOf(registry: DomainObjectRegistry): Map<string, Handles> {
  const known = handlesOfRegistries.get(registry);
  if (known) return known;
  const handles = new Map<string, Handles>();
  handlesOfRegistries.set(registry, handles);
  // Subscribed once, when the registry's map is made. A change to an id drops the handles of all
  // SDKs for it, so the next read asks the SDK again.
  registry.onChange((id) => void handles.delete(id));
  return handles;
}

/** The handle that an SDK has of an object: one and the same until the object is withdrawn or provided anew. */
export function handleOf<Definition extends DomainObjectDefinition>(
  registry: DomainObjectRegistry,
  sdk: PluginSdk,
  definition: Definition,
): DomainObjectHandle<Definition> | undefined {
  const ofRegistry = handlesOf(registry);
  const ofObject: Handles = ofRegistry.get(definition.id) ?? new WeakMap();
  ofRegistry.set(definition.id, ofObject);
  // Asks `has`, since a null answer is kept too and must not lead to another lookup.
  if (!ofObject.has(sdk)) ofObject.set(sdk, sdk.domainObjects.get(definition) as DomainObjectHandle | null);
  return (ofObject.get(sdk) ?? undefined) as DomainObjectHandle<Definition> | undefined;
}
