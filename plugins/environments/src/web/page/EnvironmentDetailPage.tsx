/*
 * Shows the packages of one environment and starts changes to them. The listing feeds the update
 * lookup, both feed the filter, and the filter's visible rows feed the selection, so the hooks
 * build on one another in that order. Rows, the selection bar and the header open dialogs by
 * giving them a subject, and a dialog is rendered only while it has one. The update dialog reports
 * back how many updates run, which turns the update actions off in the meantime.
 */
import { Badge, Button, EmptyState, Spinner, useDialog } from '@vorn/ui';
import { useQuery } from '@tanstack/react-query';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import type { CondaEnvironment, CondaPackage } from '../../contracts';
import { AddPackagesDialog } from '../add/AddPackagesDialog';
import { AS_IT_IS_NOW, condaQueryOptions, useCondaMethods } from '../data/conda';
import { environmentLabel, environmentPlace } from '../data/environmentNames';
import { packageCountText } from '../errors/jobToastTexts';
import { readCondaError } from '../errors/readCondaError';
import { CloneEnvironmentDialog } from './CloneEnvironmentDialog';
import { DeleteEnvironmentDialog } from './DeleteEnvironmentDialog';
import { EnvironmentMenu } from './EnvironmentMenu';
import { RetryButton } from './LoadStates';
import { UpdatePackagesDialog } from '../update/UpdatePackagesDialog';
import { DetailHeader } from './DetailHeader';
import { InstalledPackagesTable, PackagesTableSkeleton } from '../packages/PackagesTable';
import { NoPackagesMatch, PackageFilterBar, usePackageFilter } from '../packages/packageFilter';
import { RemovePackagesDialog } from '../packages/RemovePackagesDialog';
import { SelectionBar } from '../packages/SelectionBar';
import { useInstalledSelection } from '../packages/useInstalledSelection';
import { toUpdateCandidate, type UpdateCandidate } from '../packages/updates';
import { usePackageUpdates } from '../packages/usePackageUpdates';

/**
 * One shared array, so `installed` keeps its identity while there is no data. A new `[]` on each
 * render would make the memo in `usePackageUpdates` run again every time.
 */
const noPackages: readonly CondaPackage[] = [];

/** One environment and the packages in it. */
export function EnvironmentDetailPage({ environment, onBack }: { environment: CondaEnvironment; onBack: () => void }) {
  const { name, prefix } = environment;
  const label = environmentLabel(environment);
  // `AS_IT_IS_NOW` is spread last, so its options win over those of `condaQueryOptions` where both
  // set the same one.
  const listing = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'listPackages', environmentPlace(environment)),
    ...AS_IT_IS_NOW,
  });
  const installed = listing.data?.packages ?? noPackages;
  // `newer` maps package names to versions and serves the filter and the rows. `candidates` covers
  // all installed packages found in that map, whatever the filter hides, and serves the header's
  // update button.
  const { newer, candidates, isChecking } = usePackageUpdates(installed);
  // A count rather than a flag, so that overlapping updates add up: when one of two ends, 2
  // becomes 1 and `isUpdating` stays true.
  const [updatingCount, setUpdatingCount] = useState(0);
  const isUpdating = updatingCount > 0;

  const filter = usePackageFilter(installed, newer);
  const { visible } = filter;
  const selection = useInstalledSelection(visible);
  // The subject is an array when the selection bar asks, or else a single package. `onRemoved`
  // tells them apart with `Array.isArray` and clears the selection only after the removal of an
  // array.
  const removing = useDialog<CondaPackage | readonly CondaPackage[]>();
  // `isSelection` decides whether confirming clears the selection. It is false for the update of a
  // single row, which leaves the other ticked rows as they are, and true for the selection bar and
  // the header button.
  const updating = useDialog<{ candidates: UpdateCandidate[]; isSelection: boolean }>();
  // This dialog and the next two need no data beyond the environment at hand, so `true` merely
  // marks them as open.
  const adding = useDialog<true>();
  const cloning = useDialog<true>();
  const deleting = useDialog<true>();
  // Undefined while the listing loads and where python is not installed, and the header then has
  // no version badge.
  const python = installed.find((pkg) => pkg.name === 'python');
  const selected = selection.selectedPackages;

  // The order of the checks matters. `installed` is also empty while the listing loads and after a
  // first load that failed, so a length check at the top would report an environment without
  // packages in both cases.
  function content() {
    if (listing.isPending) return <PackagesTableSkeleton />;
    // A failed refetch ends up here too, even if an earlier listing is still cached, so the error
    // then replaces the table.
    if (listing.isError) {
      return (
        <EmptyState
          data-qa-id="environments-conda-detail-error"
          title="Could not load packages"
          description={readCondaError(listing.error, 'Something went wrong while loading the packages.').message}
        >
          <RetryButton onRetry={() => void listing.refetch()} />
        </EmptyState>
      );
    }
    if (installed.length === 0) {
      return (
        <EmptyState
          data-qa-id="environments-conda-detail-empty"
          title="No packages installed"
          description="Add packages to start using this environment."
        />
      );
    }
    // Packages are installed at this point, so only the filter can have left none to show.
    if (visible.length === 0) return <NoPackagesMatch filter={filter} />;
    return (
      <InstalledPackagesTable
        packages={visible}
        newer={newer}
        selection={selection}
        canUpdate={!isUpdating}
        onUpdate={(pkg) => updating.show({ candidates: [toUpdateCandidate(pkg, newer)], isSelection: false })}
        onRemove={removing.show}
      />
    );
  }

  return (
    <div data-qa-id="environments-conda-detail" className="grid gap-2">
      <DetailHeader
        label={label}
        prefix={prefix}
        onBack={onBack}
        actions={
          <>
            <UpdateButton
              isChecking={isChecking}
              isUpdating={isUpdating}
              count={candidates.length}
              onClick={() => updating.show({ candidates, isSelection: true })}
            />
            <Button size="sm" onClick={() => adding.show(true)} data-qa-id="environments-conda-detail-add-pkg">
              <Plus data-icon="inline-start" />
              Add packages
            </Button>
            {name !== '' && (
              <EnvironmentMenu
                button={
                  <Button
                    variant="outline"
                    size="icon-sm"
                    aria-label={`More actions for ${label}`}
                    data-qa-id="environments-conda-detail-actions"
                  />
                }
                onClone={() => cloning.show(true)}
                onDelete={() => deleting.show(true)}
              />
            )}
          </>
        }
      >
        {python && (
          <Badge variant="secondary" data-qa-id="environments-conda-detail-python">
            Python {python.version}
          </Badge>
        )}
      </DetailHeader>

      {selected.length > 0 ? (
        <SelectionBar
          count={selected.length}
          canUpdate={!isUpdating}
          onUpdate={() =>
            updating.show({ candidates: selected.map((pkg) => toUpdateCandidate(pkg, newer)), isSelection: true })
          }
          onRemove={() => removing.show(selected)}
          onClear={selection.clear}
        />
      ) : (
        <PackageFilterBar filter={filter} hasUpdates={newer.size > 0} />
      )}
      {content()}

      {removing.subject && (
        <RemovePackagesDialog
          environment={environment}
          subject={removing.subject}
          frame={removing.frame}
          onRemoved={() => Array.isArray(removing.subject) && selection.clear()}
        />
      )}
      {updating.subject && (
        <UpdatePackagesDialog
          environment={environment}
          candidates={updating.subject.candidates}
          frame={updating.frame}
          onConfirmed={updating.subject.isSelection ? selection.clear : undefined}
          onUpdatingChange={(change) => setUpdatingCount((before) => Math.max(0, before + change))}
        />
      )}
      {adding.subject && <AddPackagesDialog environment={environment} frame={adding.frame} />}
      {cloning.subject && <CloneEnvironmentDialog environment={environment} frame={cloning.frame} />}
      {deleting.subject && <DeleteEnvironmentDialog environment={environment} frame={deleting.frame} />}
    </div>
  );
}

interface UpdateButtonProps {
  isChecking: boolean;
  isUpdating: boolean;
  /** Of packages that have a newer version. */
  count: number;
  /**
   * Does not fire while checking or updating, as the button is disabled then.
   */
  onClick: () => void;
}

/**
 * Renders nothing when idle without updates. While busy the button stays, disabled and with a
 * spinner, whatever the count is. If a check and an update run together, the text is that of the
 * check.
 */
function UpdateButton({ isChecking, isUpdating, count, onClick }: UpdateButtonProps) {
  const isBusy = isChecking || isUpdating;
  if (!isBusy && count === 0) return null;
  const busyText = isChecking ? 'Checking for updates…' : 'Updating…';
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={isBusy}
      onClick={onClick}
      data-qa-id="environments-conda-detail-update-all"
    >
      {isBusy && <Spinner data-icon="inline-start" />}
      {isBusy ? busyText : `Update ${packageCountText(count)}`}
    </Button>
  );
}
