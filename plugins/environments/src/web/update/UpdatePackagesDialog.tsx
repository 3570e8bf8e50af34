/*
 * Lets a person pick which packages of a conda environment to update, to which versions, and
 * whether to clone the environment first. The checked names and picked versions become specs, and
 * the same specs go to the dry run at the side and to the update started on confirm. Confirming is
 * held back while nothing is checked, while the dry run runs or has failed, or while a wanted
 * backup lacks a usable name. The update itself goes on in useUpdateRun after the dialog has
 * closed.
 */
import {
  Button,
  Checkbox,
  type DialogFrame,
  Field,
  FieldError,
  FieldLabel,
  Input,
  SearchBox,
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectTrigger,
  SelectValue,
  TableCell,
  TableHead,
  TableRow,
  VirtualTable,
} from '@vorn/ui';
import { ArrowRight } from 'lucide-react';
import { useId, useState } from 'react';
import type { CondaEnvironment } from '../../contracts';
import { useCondaQuery } from '../data/conda';
import { environmentLabel, environmentTarget, validateEnvironmentName } from '../data/environmentNames';
import { packageCountText } from '../errors/jobToastTexts';
import type { UpdateCandidate } from '../packages/updates';
import { PackagesDialog } from '../PackagesDialog';
import { buildDependencyChanges, type ChangeFilter } from '../preview/dependencyChanges';
import { DependencyChangeFilter, DependencyChangeList } from '../preview/DependencyChangeList';
import { DependencyPreviewError } from '../preview/DependencyPreviewError';
import { ResolvingDependencies } from '../preview/ResolvingDependencies';
import { type DryRun, useDryRun } from '../preview/useDryRun';
import { PanelSectionHeader } from '../search/SelectedPackagesPanel';
import { useUpdateRun } from './useUpdateRun';

const QA_PREFIX = 'environments-conda-update-confirm';
const CHOOSING_MS = 2000;
/**
 * Must match the cells in the head and in each row: checkbox, package, current version, arrow and
 * new version make 5.
 */
const COLUMNS = 5;

interface UpdatePackagesDialogProps {
  environment: CondaEnvironment;
  candidates: readonly UpdateCandidate[];
  frame: DialogFrame;
  /**
   * Called once the dialog was closed on confirm, just before the update starts; Cancel does not
   * call it.
   */
  onConfirmed?: (() => void) | undefined;
  /** Told how many packages more or fewer are being updated. */
  onUpdatingChange: (change: number) => void;
}

/**
 * A missing latestVersion marks a package as up to date: its row is listed, but gets no checkbox
 * and no place in the specs.
 */
const isUpdatable = ({ latestVersion }: UpdateCandidate) => latestVersion !== undefined;

/** Shows what an update brings, and starts it. */
export function UpdatePackagesDialog(props: UpdatePackagesDialogProps) {
  const { environment, candidates, frame, onConfirmed, onUpdatingChange } = props;
  const label = environmentLabel(environment);
  const updatable = candidates.filter(isUpdatable);
  // Built on the first render, with every updatable package checked. A name whose package is no
  // longer updatable may linger here, but chosen filters updatable by these names, so it stays out
  // of the specs.
  const [checked, setChecked] = useState<ReadonlySet<string>>(() => new Set(updatable.map(({ pkg }) => pkg.name)));
  // Holds just the versions picked by hand. Clearing a checkbox leaves the entry, so checking the
  // package again brings back the picked version.
  const [versions, setVersions] = useState<ReadonlyMap<string, string>>(new Map());
  const [search, setSearch] = useState('');
  const backup = useBackup(environment);
  // A version picked by hand wins over the latest one. The default serves rows that are up to
  // date, and does not reach specs because chosen comes from updatable.
  const versionOf = ({ pkg, latestVersion = '' }: UpdateCandidate) => versions.get(pkg.name) ?? latestVersion;
  const chosen = updatable.filter(({ pkg }) => checked.has(pkg.name));
  // With numpy at latest 2.1.0 and 1.26.4 picked by hand, the spec reads numpy=1.26.4; without a
  // pick it reads numpy=2.1.0.
  const specs = chosen.map((candidate) => `${candidate.pkg.name}=${versionOf(candidate)}`);
  const dryRun = useDryRun('previewUpdate', {
    environment,
    packages: specs,
    delayMs: CHOOSING_MS,
    delayAfterFailureMs: 0,
    errorFallback: 'Could not preview the update.',
  });
  const start = useUpdateRun(environment, onUpdatingChange);
  const count = packageCountText(chosen.length);
  // A dry run that only waits for the person to have chosen does not keep them.
  const canUpdate = chosen.length > 0 && !dryRun.isRunning && !dryRun.error && backup.isReady;

  function confirm(): void {
    if (!canUpdate) return;
    // The dialog closes first and start is not awaited, as it shows progress and failures in a
    // toast. specs and backup.name belong to this render, so closing does not take them away.
    frame.onClose();
    onConfirmed?.();
    void start({ specs, backupName: backup.name });
  }
  const toggle = (name: string) =>
    setChecked((before) => {
      const after = new Set(before);
      // Set.delete answers true when the name was there, so one call both tests and removes; add
      // runs just for a name that was absent.
      if (!after.delete(name)) after.add(name);
      return after;
    });
  // Without the length check an empty list would count as fully checked, since 0 equals 0. With 3
  // updatable and 2 chosen this is false, and the head checkbox shows as indeterminate.
  const allChecked = updatable.length > 0 && chosen.length === updatable.length;
  // Narrows the visible rows alone. Chosen packages hidden by the search stay in the specs, and
  // the head checkbox checks or clears them too.
  const text = search.trim().toLowerCase();
  // Takes in all candidates, also unchecked and up-to-date ones, whatever the search says.
  // UpdateChanges passes the set on as excluded.
  const names = new Set(candidates.map(({ pkg }) => pkg.name));

  return (
    <PackagesDialog
      frame={frame}
      title={`Update ${count} in ${label}`}
      description="Review the versions to install and the dependency changes they bring. Clear any package you want to skip."
      data-qa-id={`${QA_PREFIX}-dialog`}
      side={<UpdateChanges dryRun={dryRun} names={names} hasChosen={chosen.length > 0} />}
      footer={
        <>
          <Button variant="outline" onClick={frame.onClose}>
            Cancel
          </Button>
          <Button disabled={!canUpdate} onClick={confirm} data-qa-id={`${QA_PREFIX}-btn`}>
            {backup.isWanted ? `Back up and update ${count}` : `Update ${count}`}
          </Button>
        </>
      }
    >
      <div className="flex">
        <SearchBox
          size="default"
          label="Search packages"
          value={search}
          onChange={setSearch}
          data-qa-id={`${QA_PREFIX}-search`}
        />
      </div>
      <section aria-label="Packages to update" className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <VirtualTable
          rows={candidates.filter(({ pkg }) => pkg.name.toLowerCase().includes(text))}
          getKey={({ pkg }) => pkg.name}
          columns={COLUMNS}
          estimatedRowHeight={40}
          headClassName="bg-popover dark:bg-card"
          head={
            <>
              <TableHead className="h-9 w-8">
                {updatable.length > 0 && (
                  <Checkbox
                    aria-label={allChecked ? 'Unselect all packages' : 'Select all packages'}
                    checked={allChecked}
                    indeterminate={!allChecked && chosen.length > 0}
                    onCheckedChange={() => setChecked(new Set(allChecked ? [] : updatable.map(({ pkg }) => pkg.name)))}
                    data-qa-id={`${QA_PREFIX}-select-all`}
                  />
                )}
              </TableHead>
              <TableHead className="h-9 text-muted-foreground">Package</TableHead>
              <TableHead className="h-9 w-28 text-muted-foreground">Current</TableHead>
              <TableHead className="h-9 w-8">
                <span className="sr-only">To</span>
              </TableHead>
              <TableHead className="h-9 w-40 text-muted-foreground">New</TableHead>
            </>
          }
          renderRow={(candidate, place) => {
            const { pkg } = candidate;
            const canBeChosen = isUpdatable(candidate);
            const isChosen = canBeChosen && checked.has(pkg.name);
            return (
              <TableRow {...place} data-state={isChosen ? 'selected' : undefined} className="h-10">
                <TableCell className="py-1">
                  {canBeChosen && (
                    <Checkbox
                      aria-label={`Include ${pkg.name} in update`}
                      checked={isChosen}
                      onCheckedChange={() => toggle(pkg.name)}
                    />
                  )}
                </TableCell>
                <TableCell className="truncate py-1 font-medium">{pkg.name}</TableCell>
                <TableCell className="truncate py-1 text-muted-foreground tabular-nums">{pkg.version}</TableCell>
                <TableCell className="py-1 text-muted-foreground">
                  {canBeChosen && <ArrowRight aria-hidden className="size-3" />}
                </TableCell>
                <TableCell className="py-1 tabular-nums">
                  <NewVersion
                    candidate={candidate}
                    version={versionOf(candidate)}
                    onChange={(version) => setVersions((before) => new Map(before).set(pkg.name, version))}
                  />
                </TableCell>
              </TableRow>
            );
          }}
        />
      </section>
      {backup.view}
    </PackagesDialog>
  );
}

interface NewVersionProps {
  candidate: UpdateCandidate;
  version: string;
  onChange: (version: string) => void;
}

/**
 * Draws a note for an up-to-date package, plain text when there is no choice, or a select. A pick
 * goes through onChange into the dialog's versions map and comes back as version.
 */
function NewVersion({ candidate, version, onChange }: NewVersionProps) {
  const { pkg, latestVersion, availableVersions } = candidate;
  if (latestVersion === undefined) return <span className="text-muted-foreground">up to date</span>;
  if (availableVersions.length <= 1) return latestVersion;
  // Serves both the trigger, through items, and the list: 2.1.0 and 2.0.0 with latest 2.1.0 become
  // "2.1.0 (latest)" and "2.0.0". The value stays the bare version, so the suffix does not get
  // into a spec.
  const labels = Object.fromEntries(
    availableVersions.map((available) => [
      available,
      available === latestVersion ? `${available} (latest)` : available,
    ]),
  );
  return (
    <Select items={labels} value={version} onValueChange={(next: string | null) => next !== null && onChange(next)}>
      <SelectTrigger size="sm" aria-label={`Version for ${pkg.name}`} className="w-full">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        <SelectGroup>
          {availableVersions.map((available) => (
            <SelectItem key={available} value={available}>
              {labels[available]}
            </SelectItem>
          ))}
        </SelectGroup>
      </SelectContent>
    </Select>
  );
}

/** The choice to copy the environment first. */
function useBackup(environment: CondaEnvironment) {
  const id = useId();
  // Environment ml gives ml-backup, first as the text and later as the placeholder of an emptied
  // field.
  const suggestion = `${environmentTarget(environment).name}-backup`;
  const [isWanted, setWanted] = useState(false);
  const [text, setText] = useState(suggestion);
  const environments = useCondaQuery('listEnvironments').data ?? [];
  const name = text.trim();
  const isTaken = environments.some((other) => other.name === name);
  // An empty name gives no message, yet isReady still refuses it. Otherwise the message of
  // validateEnvironmentName comes before the one about a taken name.
  const problem =
    name === ''
      ? undefined
      : (validateEnvironmentName(name) ??
        (isTaken ? `An environment named "${name}" already exists. Choose a different name.` : undefined));
  // An unwanted backup is ready even with a bad name left in the hidden field, and its name is
  // undefined, which useUpdateRun reads as no backup. The typed text survives unchecking.
  return {
    isWanted,
    name: isWanted ? name : undefined,
    isReady: !isWanted || (name !== '' && problem === undefined),
    view: (
      <div className="grid gap-3">
        <div className="flex gap-2">
          <Checkbox
            id={id}
            checked={isWanted}
            onCheckedChange={setWanted}
            className="mt-0.5"
            data-qa-id={`${QA_PREFIX}-backup-check`}
          />
          <label htmlFor={id}>
            Back up before updating
            <span className="block leading-snug text-muted-foreground">
              Clone this environment first so you can go back to it if needed.
            </span>
          </label>
        </div>
        {isWanted && (
          <Field className="pl-6">
            <FieldLabel htmlFor={`${id}-name`}>Backup name</FieldLabel>
            <Input
              id={`${id}-name`}
              value={text}
              placeholder={suggestion}
              aria-invalid={problem !== undefined}
              onChange={({ target }) => setText(target.value)}
              data-qa-id={`${QA_PREFIX}-backup-name`}
            />
            {problem && <FieldError>{problem}</FieldError>}
          </Field>
        )}
      </div>
    ),
  };
}

interface UpdateChangesProps {
  dryRun: DryRun;
  /** Of all packages in the dialog. */
  names: ReadonlySet<string>;
  hasChosen: boolean;
}

/**
 * Works with two previews: list, counts and total are built from lastPreview, while preview
 * decides whether the list is shown. So the search and filter bar can stay in place, with
 * isResolving set, while the body shows the resolving state.
 */
function UpdateChanges({ dryRun, names, hasChosen }: UpdateChangesProps) {
  const headingId = useId();
  const [filter, setFilter] = useState<ChangeFilter>('all');
  const [search, setSearch] = useState('');
  const { preview, lastPreview, error, retry } = dryRun;
  const { changes, counts, total } = buildDependencyChanges(lastPreview, { excluded: names, filter, search });

  function body() {
    if (!hasChosen) {
      return (
        <p data-qa-id={`${QA_PREFIX}-nothing-selected`} className="text-muted-foreground">
          Nothing to update. Select a package to preview its dependency changes.
        </p>
      );
    }
    // Asked before preview: a failed dry run without a preview would otherwise show as still
    // resolving, with no way to retry.
    if (error) return <DependencyPreviewError error={error} onRetry={retry} qaId={`${QA_PREFIX}-error`} />;
    if (!preview) return <ResolvingDependencies />;
    if (preview.nothingToDo) {
      return (
        <p data-qa-id={`${QA_PREFIX}-nothing-to-do`} className="text-muted-foreground">
          Already at the best compatible versions. No dependency changes needed.
        </p>
      );
    }
    return total === 0 ? (
      <p data-qa-id={`${QA_PREFIX}-preview`} className="text-muted-foreground">
        No other packages change.
      </p>
    ) : (
      <DependencyChangeList changes={changes} qaId={`${QA_PREFIX}-preview`} />
    );
  }

  // The count is left out while there is no preview or nothing to do, so a number from lastPreview
  // is not presented as current.
  return (
    <section aria-labelledby={headingId} className="grid gap-2">
      <PanelSectionHeader id={headingId} count={preview && !preview.nothingToDo ? total : undefined}>
        Dependency changes
      </PanelSectionHeader>
      {total > 0 && (
        <div className="flex items-center gap-2">
          <SearchBox label="Search dependencies" value={search} onChange={setSearch} />
          <DependencyChangeFilter
            value={filter}
            onChange={setFilter}
            counts={counts}
            total={total}
            isResolving={!preview}
            qaPrefix={QA_PREFIX}
          />
        </div>
      )}
      {body()}
    </section>
  );
}
