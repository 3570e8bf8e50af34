/*
 * Builds the menu entries for a selection and carries out pinning, archiving and restoring. At
 * each render the targets are sorted into the groups that an entry can act on; an entry for an
 * empty group is not shown, and its label counts its group, not the selection. The chosen group is
 * then worked through one session after the other, and toasts tell the outcome. Deleting is handed
 * to the caller.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { type WorkSession, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { DropdownMenuGroup, DropdownMenuItem, DropdownMenuLabel, DropdownMenuSeparator } from '@vorn/ui';
import { type BulkTarget, reportBulkResult, runInSequence, sessionCountLabel } from './bulkActions';

interface BulkActionsBarProps {
  targets: readonly BulkTarget[];
  /** An action begins: the selection has served. */
  onDone: () => void;
  /**
   * Nothing is deleted here: the caller is expected to ask first, which the ellipsis in the label
   * announces.
   */
  onDelete: () => void;
}

/** The entries of a menu for several sessions at once. */
export function BulkActionsBar({ targets, onDone, onDelete }: BulkActionsBarProps) {
  const sdk = useSdk();
  const methods = useDomainObject(workSessionsObject)?.methods;
  const sessions = targets.map(({ session }) => session);
  const live = sessions.filter(({ archived }) => !archived);
  const archived = sessions.filter((session) => session.archived);
  const archivable = targets.filter(({ canArchive }) => canArchive).map(({ session }) => session);
  // One unpinned session is enough to make the entry pin. Of three live sessions with one pinned
  // it reads "Pin 2 sessions" and leaves the third alone; with all three pinned it reads "Unpin 3
  // sessions". Archived ones take no part.
  const unpinned = live.filter(({ pinned }) => !pinned);
  const pins = unpinned.length > 0;
  const pinSet = pins ? unpinned : live;

  const runAll = async (
    words: Parameters<typeof reportBulkResult>[1],
    chosen: readonly WorkSession[],
    run: (session: WorkSession) => Promise<unknown>,
    description?: string,
  ) => {
    // Clears the selection before the first call. The chosen sessions were fixed when the menu was
    // rendered, so the run does not lose them.
    onDone();
    reportBulkResult(sdk, words, await runInSequence(chosen, run), description);
  };
  const pin = () =>
    runAll(pins ? { done: 'Pinned', verb: 'pin' } : { done: 'Unpinned', verb: 'unpin' }, pinSet, async ({ id }) =>
      methods?.setPinned({ id, pinned: pins }),
    );
  const archive = () => {
    // With 4 live sessions of which 3 can be archived, the toast adds "Skipped 1 session that
    // can't be archived yet." Sessions already in the archive are not counted as skipped.
    const skipped = live.length - archivable.length;
    const description = skipped > 0 ? `Skipped ${sessionCountLabel(skipped)} that can't be archived yet.` : undefined;
    return runAll(
      { done: 'Archived', verb: 'archive' },
      archivable,
      async ({ id }) => methods?.setArchived({ id, archived: true }),
      description,
    );
  };
  const restore = () =>
    runAll({ done: 'Restored', verb: 'restore' }, archived, async ({ id }) =>
      methods?.setArchived({ id, archived: false }),
    );

  return (
    <>
      <DropdownMenuGroup>
        <DropdownMenuLabel>{sessionCountLabel(targets.length)} selected</DropdownMenuLabel>
        {pinSet.length > 0 && (
          <DropdownMenuItem onClick={() => void pin()}>
            {pins ? 'Pin' : 'Unpin'} {sessionCountLabel(pinSet.length)}
          </DropdownMenuItem>
        )}
        {archivable.length > 0 && (
          <DropdownMenuItem onClick={() => void archive()}>
            Archive {sessionCountLabel(archivable.length)}
          </DropdownMenuItem>
        )}
        {archived.length > 0 && (
          <DropdownMenuItem onClick={() => void restore()}>
            Restore {sessionCountLabel(archived.length)}
          </DropdownMenuItem>
        )}
      </DropdownMenuGroup>
      <DropdownMenuSeparator />
      <DropdownMenuItem variant="destructive" onClick={onDelete}>
        Delete {sessionCountLabel(targets.length)}…
      </DropdownMenuItem>
    </>
  );
}
