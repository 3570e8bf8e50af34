/*
 * Asks before a group of sessions is deleted, then deletes them one by one and reports the outcome
 * in toasts. Non-null targets open the dialog, and a copy of them feeds its text, its buttons and
 * the deletion itself. If worktrees would lose their last session, the text names them and a
 * second choice keeps them; otherwise there is one plain choice.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { showToast } from '@vorn/plugin-shell/contracts';
import { type WorkSession, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { Fragment, useState } from 'react';
import { DeleteDialog } from '../actions/DeleteSessionDialogs';
import { SessionBranch } from '../row/SessionItemDetails';
import { lastCopySessions, reportBulkResult, runInSequence, sessionCountLabel } from './bulkActions';

interface BulkDeleteDialogProps {
  /** Null while nothing is to be deleted. */
  targets: readonly WorkSession[] | null;
  onClose: () => void;
}

/** Asks before several sessions go, and names the worktrees that would lose their last one. */
export function BulkDeleteDialog({ targets, onClose }: BulkDeleteDialogProps) {
  const sdk = useSdk();
  const sessions = useDomainObject(workSessionsObject);
  // What is shown stays while the dialog closes.
  const [shown, setShown] = useState<readonly WorkSession[]>([]);
  // Setting state during render makes React start over at once with the new value. The comparison
  // by identity ends that, so the caller must pass the same array until the targets change; a new
  // array at each render would never settle.
  if (targets && targets !== shown) setShown(targets);
  // Read from the store at render, without a subscription of its own.
  const copySessions = lastCopySessions(sessions?.getState().workSessions ?? [], shown);
  const count = sessionCountLabel(shown.length);
  const isOne = copySessions.length === 1;

  // A session that cannot be deleted does not stop the others. The same flags go with each call,
  // also for sessions that have no worktree.
  const remove = async (flags: { removeCopy: boolean; keepCopy?: boolean }) => {
    onClose();
    const outcome = await runInSequence(shown, async ({ id }) => sessions?.methods.remove({ id, ...flags }));
    reportBulkResult(sdk, { done: 'Deleted', verb: 'delete' }, outcome);
    // A result with a `copyError` still counts as a deleted session. If several worktrees stayed,
    // one warning appears, with the first message.
    const copyError = outcome.results.find((result) => result?.copyError !== undefined)?.copyError;
    if (copyError !== undefined) {
      showToast(sdk, { level: 'warning', title: 'Some worktrees were left in place', description: copyError });
    }
  };
  // The dialog is closed before the first session goes.
  const begin = (flags: Parameters<typeof remove>[0]) => async () => void remove(flags);
  const keep = {
    label: isOne ? 'Keep worktree' : 'Keep worktrees',
    run: begin({ removeCopy: false, keepCopy: true }),
  };
  // Without such worktrees, three sessions get the single choice "Delete 3 sessions", and
  // `removeCopy` is false.
  const hasWorktrees = copySessions.length > 0;
  return (
    <DeleteDialog
      isOpen={targets !== null}
      onClose={onClose}
      sessionIds={shown.map(({ id }) => id)}
      heading={`Delete ${count}?`}
      explanation={
        hasWorktrees ? (
          <>
            They are the last sessions using{' '}
            {copySessions.map((session, index) => (
              <Fragment key={session.id}>
                {index > 0 && ', '}
                <span className="inline-flex max-w-full align-text-bottom font-mono">
                  <SessionBranch session={session} />
                </span>
              </Fragment>
            ))}
            . Deleting the {isOne ? 'worktree loses its' : 'worktrees loses their'} uncommitted changes and unpushed
            commits.
          </>
        ) : (
          'This permanently deletes the sessions and their history. This cannot be undone.'
        )
      }
      choices={[
        ...(hasWorktrees ? [keep] : []),
        {
          label: hasWorktrees ? 'Delete all' : `Delete ${count}`,
          isDestructive: true,
          run: begin({ removeCopy: hasWorktrees }),
        },
      ]}
    />
  );
}
