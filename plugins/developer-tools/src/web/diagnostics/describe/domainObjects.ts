/*
 * Describes domain objects and object types from the window's discovery data, adding who owns
 * them, who requires them and whether something provides them. The last answer needs two sources,
 * because the window's kernel is joined by a state that the main process reports and that may be
 * undefined. Object types have no provider of their own and take the answer of the domain object
 * that is their collection.
 */
import type { kernelDomainObjectsObject, StateOf } from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { describeSchemaType, eventSignature, methodSignature } from '../schema-type/describeSchemaType';
import { byId } from './lists';
import { requirersOf } from './requirers';

/** What the main process says of its domain objects. */
export type DomainObjectsState = StateOf<typeof kernelDomainObjectsObject> | undefined;

function isProvided({ discovery, domainObjects }: RendererKernel, id: string, state: DomainObjectsState): boolean {
  const isMain = discovery.domainObjects.get(id)?.definition.home === 'main';
  // `??` falls back to this window just when the main process gives no answer, so a reported
  // `false` stands. Objects with another home go straight to the window's own answer.
  return (isMain ? state?.domainObjects[id]?.provided : undefined) ?? domainObjects.isProvided(id);
}

export const listDomainObjects = (kernel: RendererKernel, state: DomainObjectsState) =>
  byId(
    Array.from(kernel.discovery.domainObjects, ([id, { owner, definition }]) => ({
      id,
      owner,
      home: definition.home,
      description: definition.description,
      provided: isProvided(kernel, id, state),
    })),
  );

export function describeDomainObject(kernel: RendererKernel, id: string, state: DomainObjectsState) {
  const object = kernel.discovery.domainObjects.get(id);
  if (!object) return undefined;
  const {
    home,
    description,
    permission,
    homeCallersOnly = false,
    lookup,
    objectType,
    methods,
    events,
  } = object.definition;
  return {
    id,
    owner: object.owner,
    home,
    description,
    permission,
    homeCallersOnly,
    hasLookup: lookup !== undefined,
    objectType: objectType?.id,
    provided: isProvided(kernel, id, state),
    state: describeSchemaType(object.definition.state),
    methods: Object.entries(methods).map(([name, method]) => methodSignature(name, method)),
    events: Object.entries(events).map(([name, payload]) => eventSignature(name, payload)),
    requiredBy: requirersOf(kernel, id),
  };
}

export function describeObjectType(kernel: RendererKernel, id: string, state: DomainObjectsState) {
  const type = kernel.discovery.objectTypes.get(id);
  if (!type) return undefined;
  const { owner, definition, collection } = type;
  // A type without a collection, or with one that discovery does not know, counts as not provided.
  // The check also narrows `collection` to a string for the call below.
  const isKnown = collection !== undefined && kernel.discovery.domainObjects.has(collection);
  return {
    id,
    owner,
    description: definition.description,
    /** The domain object that resolves references of the type. */
    collection,
    provided: isKnown && isProvided(kernel, collection, state),
  };
}

/**
 * The ids are the keys of the map that `describeObjectType` reads, so its undefined result cannot
 * occur here and the `!` holds.
 */
export const listObjectTypes = (kernel: RendererKernel, state: DomainObjectsState) =>
  byId([...kernel.discovery.objectTypes.keys()].map((id) => describeObjectType(kernel, id, state)!));
