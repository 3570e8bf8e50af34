/*
 * Publishes the discovered extension points with owner, kind and description as a state that is
 * built once, and passes on each report of changed contributions as an event that carries only the
 * point's id.
 */
import { kernelExtensionsObject } from '../../builtin/plugins';
import type { KernelCore } from '../../core/types';

export function provideExtensions({
  discovery,
  extensions,
  kernelSdk,
}: Pick<KernelCore, 'discovery' | 'extensions' | 'kernelSdk'>): void {
  const extensionPoints = Object.fromEntries(
    Array.from(discovery.extensionPoints, ([id, { owner, definition }]) => [
      id,
      { owner, kind: definition.kind, description: definition.description },
    ]),
  );
  const provider = kernelSdk.domainObjects.provide(kernelExtensionsObject, () => ({
    initialState: { extensionPoints },
    methods: {},
  }));
  extensions.subscribe((extensionPointId) => provider.emit('contributions-changed', { extensionPointId }));
}
