/*
 * Shows the dialog that creates a conda environment from a location, a name, a Python version and
 * picked packages. The configured folders and channels load first; the Python versions and the
 * package search wait for them. Name and location are joined into a prefix, whose availability
 * check decides whether submitting is possible. Submitting starts a mutation that the dialog job
 * follows. Errors in the name or location appear under the fields, other failures at the side with
 * the selected packages. The prefix ties the steps together: it marks what was checked, awaited
 * and created.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Button, type DialogFrame, Field, FieldError, FieldLabel, Input, SearchBox, Spinner } from '@vorn/ui';
import { CircleCheck } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import type { PackagesPreset } from '../add/AddPackagesDialog';
import { ChannelChooser } from '../channels/ChannelChooser';
import { useChannelSelection } from '../channels/useChannelSelection';
import {
  condaQueryOptions,
  invalidateCondaQueries,
  useCondaMethods,
  useCondaMutation,
  useCondaQuery,
  useEnvironmentsTelemetry,
} from '../data/conda';
import { type CondaEnvironment, ENVIRONMENTS_TELEMETRY_EVENTS } from '../../contracts';
import { validateEnvironmentName } from '../data/environmentNames';
import { createToastTexts } from '../errors/jobToastTexts';
import { readCondaError } from '../errors/readCondaError';
import { PackagesDialog } from '../PackagesDialog';
import { DependencyPreviewError } from '../preview/DependencyPreviewError';
import { PackageSearchTable } from '../search/PackageSearchTable';
import { toMatchSpec, usePackageSelection } from '../search/packageSelection';
import { SelectedPackagesPanel } from '../search/SelectedPackagesPanel';
import { useRepodataSearch } from '../search/useRepodataSearch';
import { useDialogJob } from '../useDialogJob';
import { LocationField } from './LocationField';
import { joinEnvironmentPrefix, prefixAvailabilityMessage } from './prefixAvailability';
import { DEFAULT_PYTHON_VERSIONS, PythonVersionPicker } from './PythonVersionPicker';
import { usePrefixAvailability } from './usePrefixAvailability';

const QA_PREFIX = 'environments-create';

interface CreateEnvironmentDialogProps {
  preset?: PackagesPreset | undefined;
  initialName?: string;
  frame: DialogFrame;
  /** Called when the environment is there while the dialog is still open. */
  onCreated?: (environment: CondaEnvironment) => void;
}

/** The Pythons that the channels hold, the newest first. */
function usePythonVersions(isReady: boolean, channels: string[] | undefined): readonly string[] {
  const found = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'findRepodata', {
      names: ['python'],
      limit: 1,
      ...(channels && { channels }),
    }),
    enabled: isReady,
  });
  // While other channels are asked, and when they do not answer, those stay that are known.
  const [known, setKnown] = useState(found.data);
  // Setting state while rendering makes React render again at once with the new data. The
  // comparison ends that loop, since the next pass finds both equal.
  if (found.data && found.data !== known) setKnown(found.data);
  if (!known) return DEFAULT_PYTHON_VERSIONS;
  const python = known.packages.find(({ name }) => name === 'python');
  // An answer without python gives an empty list, not the defaults, so the picker then offers just
  // Latest.
  return python?.versions.map(({ version }) => version) ?? [];
}

export function CreateEnvironmentDialog({ preset, initialName = '', frame, onCreated }: CreateEnvironmentDialogProps) {
  const ids = useId();
  const queries = useQueryClient();
  const track = useEnvironmentsTelemetry();
  const options = useCondaQuery('prefixOptions');
  const folders = options.data?.envsDirs ?? [];
  const channels = useChannelSelection(options.data?.channels, preset?.channels);
  const pythons = usePythonVersions(!options.isPending, channels.channelsArg);

  const [nameText, setName] = useState(initialName);
  // Undefined until the person edits the field, so the default folder can appear when the options
  // arrive. An emptied field is '' and stays empty, because ?? replaces only null and undefined.
  const [typedLocation, setLocation] = useState<string>();
  const [python, setPython] = useState<string | null>(null);
  const [query, setQuery] = useState(preset?.packages[0]?.name ?? '');
  // Kept as a prefix, not a flag: once name or location changes it no longer matches, and the
  // success message goes away by itself.
  const [createdPrefix, setCreatedPrefix] = useState<string>();
  /** Enter was pressed while this location was still being checked. */
  const awaitedPrefix = useRef<string>(undefined);
  const selection = usePackageSelection(preset?.packages);
  const search = useRepodataSearch({ isReady: !options.isPending, query, channels: channels.channelsArg });

  const defaultLocation = folders[0] ?? '';
  const locationText = typedLocation ?? defaultLocation;
  const [name, location] = [nameText.trim(), locationText.trim()];
  // An empty name is no error to show, yet it leaves the prefix undefined and so blocks creation.
  const nameError = name === '' ? undefined : validateEnvironmentName(name);
  const prefix =
    name !== '' && nameError === undefined && location !== '' ? joinEnvironmentPrefix(location, name) : undefined;
  const availability = usePrefixAvailability(prefix);
  const isCreated = prefix !== undefined && prefix === createdPrefix;
  // After creation the environment occupies its own prefix, so a new check would find it taken.
  // That must not appear as an error next to the success message.
  const locationError =
    prefix === undefined || isCreated ? undefined : prefixAvailabilityMessage(availability, { prefix, location, name });

  const create = useCondaMutation('createEnvironment', ['listEnvironments', 'checkPrefix']);
  const job = useDialogJob(frame);
  const canCreate = prefix !== undefined && availability.status === 'available' && !create.isPending;

  // Python travels as one more package spec: choosing 3.12 adds python=3.12, and null adds
  // nothing.
  const packages = [...selection.selected.map(toMatchSpec), ...(python === null ? [] : [`python=${python}`])];

  function submit(): void {
    // The effect below and the retry of a failed attempt call this too, past the disabled submit
    // button, so the condition is checked again.
    if (!canCreate) return;
    setCreatedPrefix(undefined);
    // Describes the form as submitted, with a count and two flags but neither the name nor the
    // path.
    const facts = {
      packageCount: selection.selected.length,
      pythonPinned: python !== null,
      customLocation: location !== defaultLocation,
    };
    const change = create.mutateAsync({
      name,
      prefix,
      ...(packages.length > 0 && { packages }),
      ...(channels.channelsArg && { channels: channels.channelsArg }),
    });
    // This chain handles the rejection itself, so it leaves no unhandled one behind, while job.run
    // receives the original promise and still sees the failure.
    change.then(
      () => track(ENVIRONMENTS_TELEMETRY_EVENTS.environmentCreated, facts),
      (error: unknown) => {
        // Somebody was quicker: the check of the location then says who.
        if (readCondaError(error, '').code === 'ENV_EXISTS') {
          void invalidateCondaQueries(queries, ['checkPrefix', 'listEnvironments']);
        }
      },
    );
    void job.run(change, createToastTexts(name), ({ environment }) => {
      // This is the prefix as it was at submission. If the fields were changed meanwhile, it
      // differs from the current one and the form claims no success for them.
      setCreatedPrefix(prefix);
      onCreated?.(environment);
    });
  }

  // Has no dependency list and so runs after each render. A press of Enter is acted on only if the
  // prefix is still the awaited one when the check ends; after further typing the two differ and
  // the press is dropped. The ref is cleared before submitting, so one press submits at most once.
  // With no prefix both sides can be undefined and equal, but canCreate then stops submit.
  useEffect(() => {
    if (availability.status === 'checking') return;
    const isAwaited = awaitedPrefix.current === prefix;
    awaitedPrefix.current = undefined;
    if (isAwaited) submit();
  });

  /** Why the last attempt failed, until something else is chosen. What is wrong with the location stands there. */
  function failure() {
    // The lists are joined because packages is a new array in each render and can't be compared by
    // identity. The variables are those of the last attempt, where a call sent without packages
    // counts as an empty list.
    const isSame = packages.join('\n') === (create.variables?.packages ?? []).join('\n');
    if (!create.error || !isSame) return undefined;
    const error = readCondaError(create.error, 'Could not create the environment.');
    if (error.code === 'ENV_EXISTS') return undefined;
    return <DependencyPreviewError error={error} onRetry={submit} qaId={`${QA_PREFIX}-error`} />;
  }

  function message() {
    if (nameError !== undefined) {
      return <FieldError data-qa-id={`${QA_PREFIX}-name-error`}>{nameError}</FieldError>;
    }
    if (locationError !== undefined) {
      return <FieldError data-qa-id={`${QA_PREFIX}-prefix-error`}>{locationError}</FieldError>;
    }
    // A check that runs during or after the creation is not announced, as the button or the
    // success message already tells the state.
    if (availability.status !== 'checking' || isCreated || create.isPending) return null;
    return (
      <p
        role="status"
        data-qa-id={`${QA_PREFIX}-prefix-status`}
        className="flex items-center gap-2 text-muted-foreground"
      >
        <Spinner />
        Checking availability…
      </p>
    );
  }

  return (
    <PackagesDialog
      frame={job.frame}
      title="Create environment"
      description="Choose where the environment lives, its Python version, and any packages to start with."
      onSubmit={submit}
      data-qa-id={`${QA_PREFIX}-dialog`}
      side={
        selection.selected.length > 0 ? (
          <SelectedPackagesPanel selection={selection} qaPrefix={QA_PREFIX}>
            {failure()}
          </SelectedPackagesPanel>
        ) : (
          failure()
        )
      }
      footer={
        <>
          {isCreated && (
            <p role="status" data-qa-id={`${QA_PREFIX}-success`} className="mr-auto flex items-center gap-2">
              <CircleCheck className="text-success" />
              {name} was created.
            </p>
          )}
          {create.isPending && (
            <Button variant="ghost" onClick={job.close} data-qa-id={`${QA_PREFIX}-background`}>
              Run in background
            </Button>
          )}
          <Button variant="outline" disabled={create.isPending} onClick={job.close}>
            {isCreated ? 'Close' : 'Cancel'}
          </Button>
          <Button type="submit" disabled={!canCreate} data-qa-id={`${QA_PREFIX}-submit`}>
            {create.isPending && <Spinner data-icon="inline-start" />}
            {create.isPending ? 'Creating…' : 'Create environment'}
          </Button>
        </>
      }
    >
      <div className="grid gap-2">
        <div className="grid gap-3 sm:grid-cols-[minmax(0,2fr)_minmax(11.5rem,1fr)_minmax(0,1fr)]">
          <Field>
            <FieldLabel htmlFor={`${ids}-location`}>Location</FieldLabel>
            <LocationField id={`${ids}-location`} value={locationText} onChange={setLocation} folders={folders} />
          </Field>
          <Field>
            <FieldLabel htmlFor={`${ids}-name`}>Name</FieldLabel>
            <Input
              id={`${ids}-name`}
              autoFocus
              value={nameText}
              placeholder="Enter environment name"
              aria-invalid={nameError !== undefined || locationError !== undefined}
              onChange={({ target }) => setName(target.value)}
              onKeyDown={({ key }) => {
                // The submit button is disabled while the check runs, so the press is remembered
                // here for the effect above. Pressing Enter again after a change replaces the
                // remembered prefix.
                if (key === 'Enter' && availability.status === 'checking') awaitedPrefix.current = prefix;
              }}
              data-qa-id={`${QA_PREFIX}-name`}
            />
          </Field>
          <Field>
            <FieldLabel htmlFor={`${ids}-python`}>Python version</FieldLabel>
            <PythonVersionPicker id={`${ids}-python`} value={python} versions={pythons} onChange={setPython} />
          </Field>
        </div>
        <div className="min-h-5">{message()}</div>
      </div>
      <div className="flex gap-2">
        <SearchBox
          size="default"
          label="Search packages"
          value={query}
          onChange={setQuery}
          data-qa-id={`${QA_PREFIX}-package-search`}
        />
        <ChannelChooser channels={channels} data-qa-id={`${QA_PREFIX}-channels-button`} />
      </div>
      <PackageSearchTable search={search} query={query} selection={selection} qaPrefix={`${QA_PREFIX}-package`} />
    </PackagesDialog>
  );
}
