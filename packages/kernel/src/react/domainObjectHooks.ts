import { useCallback, useMemo } from 'react';
import type { DomainObjectDefinition } from '../definitions/domainObjects';
import type { DomainObjectHandle, StateOf } from '../domain-objects/types';
import { handleOf } from './handles';
import { useKernel, useSdk } from './KernelProvider';
import { useSyncedValue, type Equality } from './useSyncedValue';

/** The object while it is provided in this window. */
export function useDomainObject<Definition extends DomainObjectDefinition>(
  definition: Definition,
): DomainObjectHandle<Definition> | undefined {
  const { domainObjects } = useKernel();
  const sdk = useSdk();
  const { id } = definition;
  const subscribe = useCallback(
    (listener: () => void) =>
      domainObjects.onChange((changedId) => {
        if (changedId === id) listener();
      }),
    [domainObjects, id],
  );
  return useSyncedValue(subscribe, () => handleOf(domainObjects, sdk, definition));
}

const noSubscription = () => () => {};

/** What the selector makes of the object's state, or undefined while the object is not provided. */
export function useDomainState<Definition extends DomainObjectDefinition, Value>(
  definition: Definition,
  selector: (state: StateOf<Definition>) => Value,
  isEqual: Equality<Value> = Object.is,
): Value | undefined {
  const handle = useDomainObject(definition);
  const subscribe = useMemo(
    () => (handle ? (listener: () => void) => handle.subscribe(listener) : noSubscription),
    [handle],
  );
  const read = useMemo(() => {
    // Selected once for each state: a selector that makes a new list each time would otherwise never come to rest.
    let selected: { state: StateOf<Definition>; value: Value } | undefined;
    return () => {
      if (!handle) return undefined;
      const state = handle.getState();
      if (!selected || selected.state !== state) selected = { state, value: selector(state) };
      return selected.value;
    };
  }, [handle, selector]);
  return useSyncedValue(subscribe, read, (a, b) => (a === undefined || b === undefined ? a === b : isEqual(a, b)));
}
