/*
 * Lists what the kernel knows, with a tab each for extension points, domain objects, object types,
 * context keys and flags. Each tab reads its data through a kernel hook, has a describe function
 * turn it into plain items and hands them to FilterableList, which gets a function that draws one
 * EntityRow per item. The rows share one layout and one way to open: they pass a reference of kind
 * and id to the trail from TrailContext. The tabs keep no state of their own.
 */
import { kernelDomainObjectsObject, kernelFlagsObject } from '@vorn/kernel';
import { useDomainState, useKernel } from '@vorn/kernel/react';
import { type ReactNode, use } from 'react';
import { listContextKeys } from '../describe/contextKeys';
import { listDomainObjects, listObjectTypes } from '../describe/domainObjects';
import { listExtensionPoints } from '../describe/extensionPoints';
import { listFlags } from '../describe/flags';
import { type EntityRef, onOrOff } from '../describe/types';
import { FilterableList } from '../kit/FilterableList';
import { Code, OpenRow, StatusBadge } from '../kit/rows';
import { TrailContext } from '../kit/trail';
import { useKernelChanges } from '../kit/useKernelChanges';

interface EntityRowProps {
  /**
   * Kind and id of what the row stands for. The id is also the row's name and first column, and
   * the whole reference is what opening the row passes on.
   */
  entity: EntityRef;
  /** Part of the row's name for automation. */
  stem: string;
  owner: string;
  /**
   * Content of the column after id and owner, which differs by tab: a kind, a home, a collection,
   * a scope or a flag's value.
   */
  third: ReactNode;
  status: ReactNode;
  /**
   * Wide unless given. The object types ask for two-ids, because their third column can hold a
   * second id.
   */
  template?: 'wide' | 'two-ids';
}

/**
 * Needs a TrailContext above it, from which it takes go. The automation name joins stem and id, so
 * a point called a/slot becomes diagnostics-point-row-a/slot.
 */
function EntityRow({ entity, stem, owner, third, status, template = 'wide' }: EntityRowProps) {
  const { go } = use(TrailContext);
  return (
    <OpenRow
      name={entity.id}
      qaId={`diagnostics-${stem}-row-${entity.id}`}
      template={template}
      columns={[<Code key="id">{entity.id}</Code>, <Code key="owner">{owner}</Code>, third]}
      status={status}
      onOpen={() => go([entity])}
    />
  );
}

/**
 * Adds a plain s for every number but one: 0 keys, 1 key, 2 keys. It suits only nouns with a
 * regular plural.
 */
const count = (number: number, noun: string) => `${number} ${noun}${number === 1 ? '' : 's'}`;

/** Built from declarations alone, which never change while the window lives. */
export function ExtensionPointsTab() {
  const kernel = useKernel();
  return (
    <FilterableList
      noun="extension points"
      stem="points"
      items={listExtensionPoints(kernel)}
      row={({ id, owner, kind, contributions }) => (
        <EntityRow
          key={id}
          entity={{ kind: 'point', id }}
          stem="point"
          owner={owner}
          third={kind}
          status={count(contributions, 'contribution')}
        />
      )}
    />
  );
}

/**
 * Selects the whole state, which both the domain objects and the object types need to tell what is
 * provided.
 */
const useDomainObjectsState = () => useDomainState(kernelDomainObjectsObject, (state) => state);

export function DomainObjectsTab() {
  // Unlike the extension points, whether an object is provided can change while the tab is open,
  // hence the hooks that follow changes instead of a plain useKernel.
  const items = listDomainObjects(useKernelChanges(), useDomainObjectsState());
  return (
    <FilterableList
      noun="domain objects"
      stem="domains"
      items={items}
      row={({ id, owner, home, provided }) => (
        <EntityRow
          key={id}
          entity={{ kind: 'domain', id }}
          stem="domain"
          owner={owner}
          third={home}
          status={<StatusBadge status={provided ? 'provided' : 'not provided'} />}
        />
      )}
    />
  );
}

/**
 * A missing collection is decided first, so provided counts only for types that name one: with a
 * collection and provided false the answer is unresolved, without a collection it is no collection
 * either way.
 */
export const objectTypeStatus = ({ collection, provided }: { collection?: string | undefined; provided: boolean }) =>
  collection === undefined ? 'no collection' : provided ? 'resolved' : 'unresolved';

export function ObjectTypesTab() {
  const items = listObjectTypes(useKernelChanges(), useDomainObjectsState());
  return (
    <FilterableList
      noun="object types"
      stem="object-types"
      items={items}
      row={(type) => (
        <EntityRow
          key={type.id}
          entity={{ kind: 'objectType', id: type.id }}
          stem="object-type"
          owner={type.owner}
          template="two-ids"
          third={type.collection === undefined ? 'No collection' : <Code>{type.collection}</Code>}
          status={<StatusBadge status={objectTypeStatus(type)} />}
        />
      )}
    />
  );
}

export function ContextKeysTab() {
  const items = listContextKeys(useKernelChanges());
  // A pattern stands for many keys, so its status is how many are set, such as 2 keys set. A plain
  // key shows its first value as on or off, and off when it has no value yet.
  return (
    <FilterableList
      noun="context keys"
      stem="context-keys"
      items={items}
      row={({ id, owner, scope, pattern, values }) => (
        <EntityRow
          key={id}
          entity={{ kind: 'contextKey', id }}
          stem="context-key"
          owner={owner}
          third={scope}
          status={
            pattern ? `${count(values.length, 'key')} set` : <StatusBadge status={onOrOff(values[0]?.value ?? false)} />
          }
        />
      )}
    />
  );
}

export function FlagsTab() {
  const flags = useDomainState(kernelFlagsObject, (state) => state.flags);
  // Only a missing flags state leads here. An empty set of flags is still an object and goes on to
  // the list.
  if (!flags) {
    return (
      <p data-qa-id="diagnostics-flags-unavailable" className="py-2 text-muted-foreground">
        Flags aren't available in this window.
      </p>
    );
  }
  // Flags carry pluginId where the other items have owner, so listed maps them to the common
  // shape. Values are shown as JSON, which keeps the text "true" apart from the boolean true.
  return (
    <FilterableList
      noun="flags"
      stem="flags"
      items={listFlags(flags)}
      listed={({ id, pluginId, description }) => ({ id, owner: pluginId, description })}
      row={({ id, pluginId, value, origin }) => (
        <EntityRow
          key={id}
          entity={{ kind: 'flag', id }}
          stem="flag"
          owner={pluginId}
          third={
            <span data-qa-id="diagnostics-flag-value">
              <Code>{JSON.stringify(value)}</Code>
            </span>
          }
          status={<StatusBadge status={origin} />}
        />
      )}
    />
  );
}
