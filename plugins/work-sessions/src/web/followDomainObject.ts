import type { DomainObjectDefinition, DomainObjectHandle, PluginSdk } from '@vorn/kernel';

/**
 * Calls `onChange` whenever the object changes, comes or goes. `onProvided` gets the object when it comes, and may
 * answer what is to be undone when it goes.
 */
export function followDomainObject<Definition extends DomainObjectDefinition>(
  sdk: PluginSdk,
  definition: Definition,
  onChange: () => void,
  onProvided?: (handle: DomainObjectHandle<Definition>) => (() => unknown) | undefined,
): void {
  let stop: (() => void) | undefined;
  sdk.domainObjects.track(definition, {
    added(handle) {
      const ends = [handle.subscribe(onChange), onProvided?.(handle)];
      stop = () => ends.forEach((end) => void end?.());
      onChange();
    },
    removed() {
      stop?.();
      stop = undefined;
      onChange();
    },
  });
  sdk.onDispose(() => stop?.());
}
