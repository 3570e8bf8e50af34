/*
 * Shows the side effects of an install: the packages that change besides those the person picked.
 * The dry run comes in from outside; this component holds only the filter, and derives the list,
 * the counts and the total anew at each render.
 */
import { useId, useState } from 'react';
import { buildDependencyChanges, type ChangeFilter } from '../preview/dependencyChanges';
import { DependencyChangeFilter, DependencyChangeList } from '../preview/DependencyChangeList';
import { DependencyPreviewError } from '../preview/DependencyPreviewError';
import { ResolvingDependencies } from '../preview/ResolvingDependencies';
import type { DryRun } from '../preview/useDryRun';
import { PanelSectionHeader } from '../search/SelectedPackagesPanel';

const QA_ID = 'environments-conda-add-pkg-preview';

/** What else changes with the chosen packages. */
export function DependencyChangesPreview({ dryRun, chosen }: { dryRun: DryRun; chosen: string[] }) {
  const headingId = useId();
  const [filter, setFilter] = useState<ChangeFilter>('all');
  const { preview, error, retry } = dryRun;
  // The chosen packages are left out, as the panel lists them already. Without a preview the
  // header shows neither filter nor count of its own accord.
  const { changes, counts, total } = buildDependencyChanges(preview, { excluded: new Set(chosen), filter });
  // Counts of 3, 0 and 2 make two kinds, so a filter is worth offering. It also stays while it is
  // set to something other than all, or there would be no way back.
  const hasSeveralKinds = Object.values(counts).filter((count) => count > 0).length > 1;

  // The order matters: a failed run has no preview either, and would otherwise look as if it were
  // still resolving.
  function body() {
    if (error) return <DependencyPreviewError error={error} onRetry={retry} qaId={`${QA_ID}-error`} />;
    if (!preview) return <ResolvingDependencies />;
    if (total === 0) return <p className="text-muted-foreground">No other packages change.</p>;
    return <DependencyChangeList changes={changes} qaId={`${QA_ID}-list`} />;
  }

  return (
    <section aria-labelledby={headingId} data-qa-id={QA_ID} className="grid gap-1">
      <PanelSectionHeader
        id={headingId}
        count={total > 0 ? total : undefined}
        countQaId={`${QA_ID}-count`}
        action={
          preview &&
          (hasSeveralKinds || filter !== 'all') && (
            <DependencyChangeFilter
              value={filter}
              onChange={setFilter}
              counts={counts}
              total={total}
              qaPrefix={QA_ID}
            />
          )
        }
      >
        Dependency changes
      </PanelSectionHeader>
      {body()}
    </section>
  );
}
