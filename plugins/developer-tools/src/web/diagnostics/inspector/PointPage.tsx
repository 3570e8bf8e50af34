/*
 * Draws the inspector's page for one extension point: its properties first, then a row for each
 * contribution, then what requires the point. PointPage describes the point anew from the kernel
 * on each render and hands the fields to EntityFrame as labelled items, while ContributionRow
 * turns one contribution into a row that opens. The page keeps no state of its own: redraws come
 * from useKernelChanges and from the published state of the plugins.
 */
import { kernelPluginsObject } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { Badge } from '@vorn/ui';
import { type ContributionDescription, describePoint } from '../describe/extensionPoints';
import { itemsOf, pluginValue } from '../describe/types';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { formatJson } from '../kit/formatJson';
import { Code, ExpandableRow, StatusBadge } from '../kit/rows';
import { useKernelChanges } from '../kit/useKernelChanges';
import { EntityFrame, Missing, RequiredBySection } from './EntityFrame';

/**
 * Looked up by the point's kind without a fallback, so a kind that has no sentence here would
 * leave the Kind item without text.
 */
const KINDS = {
  additive: 'Additive — every contribution counts, ordered by priority',
  exclusive: 'Exclusive — one winner (a pin, then priority); the rest are its fallbacks',
  decision: 'Decision — the owner asks each contributor to proceed, ask or reject',
};

/**
 * What describePoint answers once the missing case is ruled out, so that implementationText
 * follows its shape without a type to keep in step.
 */
type Point = NonNullable<ReturnType<typeof describePoint>>;

/**
 * Joins where the implementation is bound with whether it must exist: process 'any' and not
 * required gives "Bound in any process; optional".
 */
function implementationText({ implementation }: Point): string {
  if (!implementation) return 'None: contributions are metadata only';
  const place =
    implementation.process === 'any' ? 'Bound in any process' : `Bound in the ${implementation.process} process`;
  return `${place}; ${implementation.required ? 'a contribution without one is left out' : 'optional'}`;
}

/**
 * Null is ruled out first, because its typeof is 'object' too and Object.keys would throw on it.
 * An empty array has no keys and passes as well.
 */
const isEmptyRecord = (value: unknown) =>
  typeof value === 'object' && value !== null && Object.keys(value).length === 0;

function ContributionRow({ contribution }: { contribution: ContributionDescription }) {
  // implementedIn has three outcomes: when absent, no item is made for it; an empty list joins to
  // '' and so reads "Not implemented"; a list of two is shown with a comma between them.
  const { key, pluginId, id, priority, source, conditions, metadata, status, implementedIn } = contribution;
  const isDeclared = source === 'manifest';
  return (
    <ExpandableRow
      name={key}
      qaId={`diagnostics-contribution-row-${key}`}
      template="narrow"
      columns={[id, <Code key="plugin">{pluginId}</Code>, isDeclared ? 'Manifest' : 'Runtime']}
      status={<StatusBadge status={status} />}
      details={() => (
        <DetailList
          qaId={`diagnostics-contribution-details-${key}`}
          items={itemsOf([
            { label: 'Contributor', values: [pluginValue(pluginId)] },
            { label: 'Priority', values: [{ text: String(priority) }] },
            { label: 'When', values: conditions.map((text) => ({ text })) },
            implementedIn && {
              label: 'Implemented in',
              values: [{ text: implementedIn.join(', ') || 'Not implemented' }],
            },
            {
              label: 'Source',
              values: [{ text: isDeclared ? "Declared in the plugin's manifest" : 'Registered at runtime' }],
            },
            { label: 'Metadata', values: isEmptyRecord(metadata) ? [] : [{ block: formatJson(metadata) }] },
          ])}
        />
      )}
    />
  );
}

export function PointPage({ id }: { id: string }) {
  const kernel = useKernelChanges();
  const plugins = useDomainState(kernelPluginsObject, (state) => state.plugins);
  // The published state of a plugin goes first. This window's kernel answers for ids that state
  // lacks, and for all of them while plugins is still undefined.
  const point = describePoint(kernel, id, (pluginId) => plugins?.[pluginId]?.state ?? kernel.pluginState(pluginId));
  // The hooks stand above this return, so their order holds when a point appears or goes between
  // two renders.
  if (!point) return <Missing noun="extension point" id={id} />;
  // The Resources text below is in plain quotes, so ${resources} is printed as it stands; a
  // template literal would put in the value taken out here.
  const { kind, owner, description, decision, resources, metadata, contributions, requiredBy } = point;
  return (
    <EntityFrame
      kind="point"
      id={id}
      subtitle="Extension point"
      status={<Badge variant="outline">{kind}</Badge>}
      description={description}
      items={itemsOf([
        { label: 'Kind', values: [{ text: KINDS[kind] }] },
        { label: 'Owner', values: [pluginValue(owner)] },
        { label: 'Implementation', values: [{ text: implementationText(point) }] },
        resources && {
          label: 'Resources',
          values: [{ text: "${resources} in contributions' metadata is replaced with the contributor's folder" }],
        },
        decision && {
          label: 'Decision',
          values: [
            { text: `Fails ${decision.failMode} after ${decision.timeoutMs} ms; asked with:` },
            { block: decision.input },
          ],
        },
        {
          label: 'Contribution metadata',
          values: [metadata === undefined ? { text: 'None beyond id, priority and when' } : { block: metadata }],
        },
      ])}
    >
      <DiagnosticsSection
        title={`Contributions (${contributions.length})`}
        description="As this window sees them: runtime contributions made only in the main process aren't listed."
        qaId="diagnostics-point-contributions"
      >
        {contributions.length > 0 ? (
          contributions.map((contribution) => <ContributionRow key={contribution.key} contribution={contribution} />)
        ) : (
          <p className="px-4 py-2.5 text-muted-foreground">Nothing contributes to it.</p>
        )}
      </DiagnosticsSection>
      <RequiredBySection requirers={requiredBy} />
    </EntityFrame>
  );
}
