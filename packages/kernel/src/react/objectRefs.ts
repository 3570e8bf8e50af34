/*
 * Carries object references through a drag as JSON, with one marker format beside it for each
 * type. Targets match the markers while the drag goes on, and the JSON is parsed at the drop.
 */
import type { ObjectRef } from '../definitions/domainObjects';

const REFS_TYPE = 'application/x-vorn-object-refs+json';

/** Says during a drag, when its data cannot be read yet, what is being dragged. */
const markerOf = (objectType: string) => `application/x-vorn-ref-type;${objectType.toLowerCase()}`;

export function writeObjectRefs(transfer: DataTransfer, refs: readonly ObjectRef[]): void {
  transfer.setData(REFS_TYPE, JSON.stringify(refs.map(({ type, id }) => ({ type, id }))));
  // Only the format's name is looked at later; the set writes one marker for two references of the
  // same type.
  for (const marker of new Set(refs.map(({ type }) => markerOf(type)))) transfer.setData(marker, '');
  transfer.effectAllowed = 'copyMove';
}

export function hasAcceptedObjectRefs(transfer: DataTransfer, acceptedTypes: readonly string[]): boolean {
  const types = transfer.types.map((type) => type.toLowerCase());
  return acceptedTypes.some((type) => types.includes(markerOf(type)));
}

/** Readable at the drop only. */
export function readObjectRefs(transfer: DataTransfer, acceptedTypes: readonly string[]): ObjectRef[] {
  const isAccepted = (value: unknown): value is ObjectRef => {
    // Without the fallback, a null in the list would throw here and the `catch` below would lose
    // the other references too.
    const { type, id } = (value ?? {}) as Partial<ObjectRef>;
    return typeof type === 'string' && typeof id === 'string' && acceptedTypes.includes(type);
  };
  try {
    const refs: unknown = JSON.parse(transfer.getData(REFS_TYPE));
    return Array.isArray(refs) ? refs.filter(isAccepted) : [];
  } catch {
    return [];
  }
}
