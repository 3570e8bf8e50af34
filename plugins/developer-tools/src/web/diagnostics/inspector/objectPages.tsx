/*
 * Draws the inspector's pages for a domain object and for an object type, which lead to each
 * other: an object names the type of its items, and a type names the collection that resolves it.
 * Both pages build their description from this window's kernel together with the published state
 * of the domain objects, and show Missing when none comes back.
 */
import { kernelDomainObjectsObject } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { Badge } from '@vorn/ui';
import { describeDomainObject, describeObjectType } from '../describe/domainObjects';
import { domainValue, itemsOf, objectTypeValue, pluginValue } from '../describe/types';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { StatusBadge } from '../kit/rows';
import { useKernelChanges } from '../kit/useKernelChanges';
import { objectTypeStatus } from '../tabs/EntityTabs';
import { EntityFrame, Missing, RequiredBySection } from './EntityFrame';

/**
 * StatusBadge picks its colour by this text: 'provided' has a variant of its own there, and 'not
 * provided' falls back to the secondary one. Changing the first word here alone would lose its
 * colour.
 */
const provision = (isProvided: boolean) => (isProvided ? 'provided' : 'not provided');

export function DomainObjectPage({ id }: { id: string }) {
  const kernel = useKernelChanges();
  // The hook in the argument list still runs on every render, ahead of the early return below.
  // Moving it behind a condition would break the order of hooks.
  const object = describeDomainObject(
    kernel,
    id,
    useDomainState(kernelDomainObjectsObject, (state) => state),
  );
  if (!object) return <Missing noun="domain object" id={id} />;
  // Both decide whether an item is made: an empty permission leaves its item out, while objectType
  // does so only when it is undefined.
  const { home, permission, objectType } = object;
  return (
    <EntityFrame
      kind="domain"
      id={id}
      subtitle="Domain object"
      status={
        <>
          <Badge variant="outline">{home}</Badge>
          <StatusBadge status={provision(object.provided)} />
        </>
      }
      description={object.description}
      items={itemsOf([
        {
          label: 'Home',
          values: [
            {
              text:
                home === 'main'
                  ? 'Main process — mirrored into every window'
                  : 'Renderer — each window provides its own',
            },
          ],
        },
        { label: 'Owner', values: [pluginValue(object.owner)] },
        permission && {
          label: 'Permission',
          values: [{ code: permission, note: 'host permission callers other than the owner need' }],
        },
        object.homeCallersOnly && { label: 'Callers', values: [{ text: `Only from the ${home} process` }] },
        objectType !== undefined && {
          label: 'Object type',
          values: [objectTypeValue(objectType, { note: 'references of this type resolve to its items' })],
        },
        object.hasLookup && { label: 'Lookup', values: [{ text: 'Looks items up by key in its state' }] },
      ])}
    >
      <DiagnosticsSection title="Shape">
        <DetailList
          items={itemsOf([
            { label: 'State', values: [{ block: object.state }] },
            { label: 'Methods', values: object.methods.map((block) => ({ block })) },
            { label: 'Events', values: object.events.map((block) => ({ block })) },
          ])}
        />
      </DiagnosticsSection>
      <RequiredBySection requirers={object.requiredBy} />
    </EntityFrame>
  );
}

/**
 * None of the items is conditional, so they are passed without itemsOf. A type without a
 * collection keeps its "Resolved by" item, with a sentence in place of the link.
 */
export function ObjectTypePage({ id }: { id: string }) {
  const kernel = useKernelChanges();
  const type = describeObjectType(
    kernel,
    id,
    useDomainState(kernelDomainObjectsObject, (state) => state),
  );
  if (!type) return <Missing noun="object type" id={id} />;
  // The Reference block quotes the id through JSON.stringify, so for the id a/b it prints { type:
  // "a/b", id: string }.
  const { collection } = type;
  return (
    <EntityFrame
      kind="object-type"
      id={id}
      subtitle="Object type"
      status={<StatusBadge status={objectTypeStatus(type)} />}
      description={type.description}
      items={[
        { label: 'Owner', values: [pluginValue(type.owner)] },
        {
          label: 'Resolved by',
          values: [
            collection === undefined
              ? { text: "No collection resolves it: references to it can't be resolved." }
              : domainValue(collection, { note: provision(type.provided) }),
          ],
        },
        { label: 'Reference', values: [{ block: `{ type: ${JSON.stringify(id)}, id: string }` }] },
      ]}
    />
  );
}
