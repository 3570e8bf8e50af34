/*
 * Lets the user see, switch or create the branch of the folder a new session will use. A pick from
 * the list first goes through `choose`, which either hands over to another isolation, asks because
 * sessions use the folder, or switches at once. Switching and creating share one mutation, which
 * tells the parent about the running checkout and then refreshes the git queries. They differ in
 * how failure is shown: a switch reports it through `runAction`, a creation inside its dialog.
 */
import { keepPreviousData, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import {
  isSameCopy,
  lastPathSegment,
  type NewWorkSessionOptionProps,
  type WorkSession,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { type BranchRecord, repositoryObject } from '../../contracts';
import {
  branchesQuery,
  gitQueryKey,
  invalidateGitQueries,
  repositoryTypeQuery,
  worktreesQuery,
} from '../queries/gitQueries';
import { CreateBranchDialog, SwitchBranchConfirmDialog } from './BranchDialogs';
import { branchSelectorNote } from './branchNotes';
import { BranchPicker } from './BranchPicker';
import { resolveBranchSelection } from './resolveBranchSelection';

interface Checkout {
  branch: string;
  kind?: 'remote';
  create?: true;
  startPoint?: string;
}

/** Also of sessions that are archived: they can be opened again. Whatever their branch was, it is the folder's now. */
const countSessionsIn = (sessions: readonly WorkSession[], directory: string) =>
  sessions.filter((session) => isSameCopy(session.directory ?? '', directory)).length;

/**
 * Cuts the remote's name off at the first slash: "origin/fix/a" shows as "fix/a". A remote name
 * without a slash stays whole, as indexOf gives -1 and the slice starts at 0. Local names keep
 * their slashes.
 */
const shownName = ({ kind, name }: BranchRecord) => (kind === 'remote' ? name.slice(name.indexOf('/') + 1) : name);

/** The branch of the folder in which a new session is to work. */
export function NewSessionBranchOption({
  repositoryDirectory,
  directory,
  onIsolationChange,
  onChanging,
  onChanged,
  disabled,
}: NewWorkSessionOptionProps) {
  const sdk = useSdk();
  const queries = useQueryClient();
  const repository = useDomainObject(repositoryObject);
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions) ?? [];
  // When the folder changes, the previous answer stands in until the new one arrives, so the
  // control does not fall back to its loading state in between.
  const type = useQuery({ ...repositoryTypeQuery(repository, directory), placeholderData: keepPreviousData });
  const isRegular = type.data?.kind === 'regular';
  // The previous folder's list may stand in here too. The picker's trigger is disabled for that
  // time, so nobody can pick from a list that belongs to another folder.
  const branches = useQuery({
    ...branchesQuery(repository, directory),
    enabled: repository !== undefined && isRegular,
    placeholderData: keepPreviousData,
  });
  // Asked for the repository's folder, not for the worktree that is currently chosen.
  const worktrees = useQuery(worktreesQuery(repository, repositoryDirectory));

  /** What is being checked out. */
  const [pending, setPending] = useState<{ directory: string; branch: string } | null>(null);
  // The text the create dialog starts with; null keeps the dialog closed. An empty string still
  // opens it, hence the comparison with null below.
  const [creating, setCreating] = useState<string | null>(null);
  const [createError, setCreateError] = useState<string | null>(null);
  // The branch that waits for a yes in the confirm dialog.
  const [asking, setAsking] = useState<BranchRecord | null>(null);

  // Pending lasts until the invalidation has settled too, and blocks the picker's list and the
  // create button for that time.
  const { isPending: isCheckingOut, mutateAsync } = useMutation({
    async mutationFn(request: Checkout) {
      if (!repository) throw new Error("Git isn't available.");
      const checkout = repository.methods.checkout({ directory, ...request });
      // Why a branch could not be created stands in its dialog: who closes that has chosen the one that is there.
      onChanging(request.create ? checkout.catch(() => {}) : checkout);
      // The original promise is awaited here, so a failure still reaches `switchTo` or `create`
      // even where the parent got a copy that swallows it. The queries are then left as they are.
      await checkout;
      await invalidateGitQueries(queries, ['branches', 'statusSummary', 'worktrees']);
    },
  });
  const switchTo = async (branch: BranchRecord) => {
    // The folder is stored along with the name, so that the label of another folder does not show
    // this target if the user moves on during the checkout.
    setPending({ directory, branch: shownName(branch) });
    const isSwitched = await runAction(sdk, 'Could not switch branches', () =>
      mutateAsync({ branch: branch.name, ...(branch.kind === 'remote' && { kind: 'remote' }) }),
    );
    setPending(null);
    if (!isSwitched) {
      // The worktree list may be why it failed: git refuses a branch that another worktree has
      // checked out. A fresh list lets the next choice find that worktree.
      void queries.invalidateQueries({ queryKey: gitQueryKey('worktrees', repositoryDirectory) });
      return;
    }
    onChanged();
  };
  const create = async (branch: string, startPoint?: string) => {
    setCreateError(null);
    try {
      await mutateAsync({ branch, create: true, ...(startPoint !== undefined && { startPoint }) });
    } catch (error) {
      // `creating` stays set, so the dialog remains open with the typed name and shows the reason.
      setCreateError(messageOf(error, 'Unknown git error.'));
      return;
    }
    setCreating(null);
    onChanged();
  };

  const list = branches.data ?? undefined;
  const isOwnFolder = directory === repositoryDirectory;
  // In the repository's own folder the count is zero, so a switch there never asks.
  const count = isOwnFolder ? 0 : countSessionsIn(sessions, directory);
  const choose = async (branch: BranchRecord) => {
    // Uses the cached worktrees if there are any, otherwise fetches them now. Null means they
    // could not be had.
    const known = worktrees.data ?? (await worktrees.refetch()).data ?? null;
    const elsewhere = resolveBranchSelection({
      branch: branch.name,
      worktrees: known,
      repositoryDirectory,
      directory,
    });
    // The choice is answered by changing the isolation, so nothing is checked out in this folder.
    if (elsewhere) onIsolationChange(elsewhere);
    else if (count > 0) setAsking(branch);
    else void switchTo(branch);
  };

  const isChecking = repository !== undefined && type.isPending;
  // A disabled query without data counts as pending as well. Without the check for a regular
  // repository, a plain folder would seem to load forever.
  const branchesPending = isRegular && branches.isPending;
  const note = branchSelectorNote({
    directory,
    isChecking,
    typeFailed: !repository || type.isError,
    isRegular,
    branchesPending,
    branchesFailed: branches.isError,
    data: branches.data,
  });
  // Wins over the list in the label, so the chosen name shows at once and not only after the
  // checkout.
  const target = pending?.directory === directory ? pending.branch : null;
  const isLoading = target === null && !list && (isChecking || branchesPending);
  const label = target ?? (list ? (list.currentBranch ?? 'Detached HEAD') : isLoading ? 'Loading…' : 'Select branch');
  const worktreeName = worktrees.data?.find(({ path }) => path === directory)?.name ?? lastPathSegment(directory);

  return (
    <>
      <BranchPicker
        label={label}
        isLoading={isLoading}
        isTriggerDisabled={disabled || branches.isPlaceholderData}
        disabled={isCheckingOut}
        note={note}
        list={list}
        onSelect={(branch) => void choose(branch)}
        onCreate={(name) => {
          // Cancelling leaves the last error in place, so it is cleared here before the dialog
          // opens again.
          setCreateError(null);
          setCreating(name);
        }}
        className="ml-0.5 max-w-56 min-w-0 shrink rounded-full px-1.5 font-medium text-foreground [&_svg]:text-muted-foreground"
      />
      {creating !== null && (
        <CreateBranchDialog
          initialName={creating}
          isCreating={isCheckingOut}
          error={createError}
          defaultBranch={list?.defaultBranch}
          currentBranch={list?.currentBranch}
          onClearError={() => setCreateError(null)}
          onCancel={() => setCreating(null)}
          onCreate={(name, startPoint) => void create(name, startPoint)}
        />
      )}
      {asking && (
        <SwitchBranchConfirmDialog
          worktree={worktreeName}
          branch={asking.name}
          count={count}
          onCancel={() => setAsking(null)}
          onConfirm={() => {
            // Closes the dialog first; `asking` in this closure still holds the branch for the
            // call after it.
            setAsking(null);
            void switchTo(asking);
          }}
        />
      )}
    </>
  );
}
