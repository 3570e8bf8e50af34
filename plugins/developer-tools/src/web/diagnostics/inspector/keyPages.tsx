/*
 * Draws the inspector's pages for a context key and for a flag, both ending in a section on who
 * depends on it. Each page asks for a description by id, shows Missing when there is none, and
 * otherwise passes labelled items to EntityFrame. The readers come from findKeyReaders for a
 * context key and from the description's gates for a flag; KeyUsesSection draws either list
 * through readerValue.
 */
import { kernelFlagsObject } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { Badge } from '@vorn/ui';
import { describeContextKey, findKeyReaders, type KeyReader } from '../describe/contextKeys';
import { describeFlag } from '../describe/flags';
import { type DescriptionValue, itemsOf, onOrOff, pluginValue } from '../describe/types';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { StatusBadge } from '../kit/rows';
import { useKernelChanges } from '../kit/useKernelChanges';
import { EntityFrame, Missing } from './EntityFrame';

/**
 * A reader without a contribution is a plugin that itself runs only under the condition, so the
 * value is the plugin's. With one, the contribution's key is shown, but the link leads to the
 * extension point it contributes to.
 */
function readerValue({ pluginId, key, expected, contribution }: KeyReader): DescriptionValue {
  const needs = `needs ${key} ${onOrOff(expected)}`;
  if (!contribution) return pluginValue(pluginId, { note: `runs only while it holds; ${needs}` });
  // Renamed to code, because key already holds the context key that is read, which needs has to
  // name.
  const { key: code, pointId } = contribution;
  return { code, link: { kind: 'point', id: pointId }, note: `contributes to ${pointId}; ${needs}` };
}

interface KeyUsesSectionProps {
  title: string;
  readers: readonly KeyReader[];
  /**
   * Shown as the only value when readers is empty, so the Conditions item is not left blank.
   */
  emptyText: string;
}

const KeyUsesSection = ({ title, readers, emptyText }: KeyUsesSectionProps) => (
  <DiagnosticsSection title={title} qaId="diagnostics-key-uses">
    <DetailList
      items={[{ label: 'Conditions', values: readers.length > 0 ? readers.map(readerValue) : [{ text: emptyText }] }]}
    />
  </DiagnosticsSection>
);

/**
 * The id can be a pattern, such as the kernel/flag:* that FlagPage links to. A pattern has no
 * single value, so it gets no status badge, and its item lists each key set in this window with
 * its own value.
 */
export function ContextKeyPage({ id }: { id: string }) {
  const kernel = useKernelChanges();
  const key = describeContextKey(kernel, id);
  if (!key) return <Missing noun="context key" id={id} />;
  const { scope, pattern, values } = key;
  // Takes the first value alone, and a key without any counts as false. The result is shown only
  // when the key is not a pattern.
  const value = onOrOff(values[0]?.value ?? false);
  return (
    <EntityFrame
      kind="context-key"
      id={id}
      subtitle={pattern ? 'Context keys' : 'Context key'}
      status={
        <>
          <Badge variant="outline">{scope}</Badge>
          {!pattern && <StatusBadge status={value} />}
        </>
      }
      description={key.description}
      itemsQaId="diagnostics-context-key-details"
      items={[
        { label: 'Owner', values: [pluginValue(key.owner)] },
        {
          label: 'Scope',
          values: [
            {
              text:
                scope === 'global'
                  ? 'Global — set in main and mirrored into every window'
                  : 'Window — each window sets its own',
            },
          ],
        },
        pattern
          ? {
              label: 'Set in this window',
              values:
                values.length > 0
                  ? values.map((set) => ({ code: set.key, note: onOrOff(set.value) }))
                  : [{ text: 'None set' }],
            }
          : { label: 'In this window', values: [{ text: value }] },
      ]}
    >
      <KeyUsesSection
        title="Read by"
        readers={findKeyReaders(kernel, id)}
        emptyText="No plugin or manifest contribution reads it."
      />
    </EntityFrame>
  );
}

/**
 * Typed by plain string, so an origin without an entry gives undefined, and FlagPage then shows
 * the origin itself.
 */
const ORIGINS: Readonly<Record<string, string>> = {
  default: "The declared default: no override, and the flag source didn't set it",
  source: 'The flag source (kernel/flag-source) evaluated it for the identity',
  override: "The host's build-time overrides set it, ahead of the flag source",
};

export function FlagPage({ id }: { id: string }) {
  const kernel = useKernelChanges();
  // The whole state is taken, since flags goes into the description and ready decides on the last
  // item. While state is undefined, the comparison with false fails, so "Still evaluating" is not
  // shown.
  const state = useDomainState(kernelFlagsObject, (flags) => flags);
  const flag = describeFlag(kernel, id, state?.flags);
  if (!flag) return <Missing noun="flag" id={id} />;
  // JSON text keeps types apart: the string "true" is shown in quotes, the boolean true without.
  const value = JSON.stringify(flag.value);
  return (
    <EntityFrame
      kind="flag"
      id={id}
      subtitle="Flag"
      status={
        <>
          <Badge variant="outline">{value}</Badge>
          <StatusBadge status={flag.origin} />
        </>
      }
      description={flag.description}
      itemsQaId="diagnostics-flag-details"
      items={itemsOf([
        { label: 'Value', values: [{ code: value }] },
        { label: 'Default', values: [{ code: JSON.stringify(flag.default) }] },
        { label: 'Origin', values: [{ text: ORIGINS[flag.origin] ?? flag.origin }] },
        { label: 'Declared by', values: [pluginValue(flag.pluginId)] },
        {
          label: 'Context key',
          values: [
            {
              code: flag.contextKey,
              link: { kind: 'contextKey', id: 'kernel/flag:*' },
              note: onOrOff(kernel.contextKeys.get(flag.contextKey)),
            },
          ],
        },
        state?.ready === false && { label: 'Flag source', values: [{ text: 'Still evaluating' }] },
      ])}
    >
      <KeyUsesSection title="Gates" readers={flag.gates} emptyText="Nothing runs only while it is on or off." />
    </EntityFrame>
  );
}
