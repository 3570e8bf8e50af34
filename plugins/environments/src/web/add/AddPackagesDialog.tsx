/*
 * Lets a person search channels, pick packages and install them into one environment. The chosen
 * channels feed both the search and the dry run; the selection feeds the dry run, whose preview
 * appears in the side panel once something is picked. Installing is possible only when that
 * preview is there, and what is sent is the dry run's own request, so the install matches what was
 * shown. The job wrapper supplies the frame and the close action that the dialog uses, so that an
 * install can go on in the background.
 */
import { Button, type DialogFrame, FieldError, SearchBox, Spinner } from '@vorn/ui';
import { useMemo, useState } from 'react';
import type { CondaEnvironment } from '../../contracts';
import { ChannelChooser } from '../channels/ChannelChooser';
import { useChannelSelection } from '../channels/useChannelSelection';
import { useCondaMutation, useCondaQuery } from '../data/conda';
import { environmentLabel, environmentPlace } from '../data/environmentNames';
import { installToastTexts, packageCountText } from '../errors/jobToastTexts';
import { readCondaError } from '../errors/readCondaError';
import { PackagesDialog } from '../PackagesDialog';
import { useDryRun } from '../preview/useDryRun';
import { PackageSearchTable } from '../search/PackageSearchTable';
import { type SelectedPackage, toMatchSpec, usePackageSelection } from '../search/packageSelection';
import { SelectedPackagesPanel } from '../search/SelectedPackagesPanel';
import { useRepodataSearch } from '../search/useRepodataSearch';
import { useDialogJob } from '../useDialogJob';
import { DependencyChangesPreview } from './DependencyChangesPreview';

const QA_PREFIX = 'environments-conda-add-pkg';
const CHOOSING_MS = 1500;

/** What an install link brings along. */
export interface PackagesPreset {
  /**
   * The first package's name also becomes the initial search text.
   */
  packages: SelectedPackage[];
  channels?: string[];
}

interface AddPackagesDialogProps {
  environment: CondaEnvironment;
  preset?: PackagesPreset | undefined;
  frame: DialogFrame;
  /** Called when the install has ended while the dialog was open. */
  onInstalled?: () => void;
}

export function AddPackagesDialog({ environment, preset, frame, onInstalled }: AddPackagesDialogProps) {
  const label = environmentLabel(environment);
  const options = useCondaQuery('prefixOptions');
  const listing = useCondaQuery('listPackages', environmentPlace(environment));
  // Maps a package's name to its installed version, for the search table. It is empty until the
  // listing arrives, and is rebuilt only when the listing changes, so the table gets the same map
  // between renders.
  const installed = useMemo(
    () => new Map(listing.data?.packages.map((pkg) => [pkg.name, pkg.version])),
    [listing.data],
  );
  const channels = useChannelSelection(options.data?.channels, preset?.channels);
  // The preset counts only at the first render: with numpy and pandas in it the search starts at
  // numpy, and a preset that changes later does not overwrite what was typed.
  const [query, setQuery] = useState(preset?.packages[0]?.name ?? '');
  // Waits for the options, because until then the channel list lacks the ones the person has
  // configured, and a search would run over too few.
  const search = useRepodataSearch({ isReady: !options.isPending, query, channels: channels.channelsArg });
  const selection = usePackageSelection(preset?.packages);
  const { selected } = selection;
  // The delay keeps a solve from starting at every tick while the person is still choosing.
  const dryRun = useDryRun('previewInstall', {
    environment,
    packages: selected.map(toMatchSpec),
    channels: channels.channelsArg,
    delayMs: CHOOSING_MS,
    errorFallback: 'Could not preview the install.',
  });
  const install = useCondaMutation('installPackages', ['listPackages', 'findRepodata']);
  const job = useDialogJob(frame);
  // Also checked in submit, so the rule does not rest on the button being disabled. While an
  // install runs this is false, which keeps a second one from starting.
  const canInstall = selected.length > 0 && dryRun.preview !== undefined && !install.isPending;

  function submit(): void {
    if (!canInstall) return;
    // The toast texts are built now, with the present number of packages. The callback closes the
    // dialog first and then tells the caller.
    void job.run(install.mutateAsync(dryRun.request), installToastTexts(label, selected.length), () => {
      frame.onClose();
      onInstalled?.();
    });
  }

  return (
    <PackagesDialog
      frame={job.frame}
      title={`Add packages to ${label}`}
      description="Search the selected channels and pick the packages to install."
      data-qa-id={`${QA_PREFIX}-dialog`}
      side={
        selected.length > 0 && (
          <SelectedPackagesPanel selection={selection} qaPrefix={QA_PREFIX}>
            <DependencyChangesPreview dryRun={dryRun} chosen={selected.map(({ name: chosen }) => chosen)} />
          </SelectedPackagesPanel>
        )
      }
      footer={
        <>
          {install.error && !install.isPending && (
            <FieldError data-qa-id={`${QA_PREFIX}-error`} className="mr-auto">
              {readCondaError(install.error, 'Could not install the selected packages.').message}
            </FieldError>
          )}
          {install.isPending && (
            <Button variant="ghost" onClick={job.close} data-qa-id={`${QA_PREFIX}-background`}>
              Run in background
            </Button>
          )}
          <Button variant="outline" onClick={job.close}>
            Cancel
          </Button>
          <Button disabled={!canInstall} onClick={submit} data-qa-id={`${QA_PREFIX}-install-btn`}>
            {install.isPending && <Spinner data-icon="inline-start" />}
            {install.isPending ? 'Installing…' : `Install ${packageCountText(selected.length)}`}
          </Button>
        </>
      }
    >
      <div className="flex gap-2">
        <SearchBox
          autoFocus
          size="default"
          label="Search packages"
          value={query}
          onChange={setQuery}
          data-qa-id={`${QA_PREFIX}-search`}
        />
        <ChannelChooser channels={channels} data-qa-id={`${QA_PREFIX}-channels-btn`} />
      </div>
      <PackageSearchTable
        search={search}
        query={query}
        selection={selection}
        installed={installed}
        disabled={install.isPending}
        qaPrefix={QA_PREFIX}
      />
    </PackagesDialog>
  );
}
