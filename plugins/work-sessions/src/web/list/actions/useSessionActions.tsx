/*
 * Gives a session's row or menu its pin, archive and delete actions, together with the dialogs
 * that deleting needs. Pinning and archiving call the sessions object at once. Deleting first
 * opens one of two dialogs, and the dialog's answer goes through remove with the flags that fit
 * it. Failures end in a toast, so callers have nothing to catch.
 */
import type { PluginSdk } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { showToast, tellFailure } from '@vorn/plugin-shell/contracts';
import {
  isSoleCopyOwner,
  type WorkSession,
  workSessionLabel,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { type ReactNode, useState } from 'react';
import { DeleteSessionDialog, DeleteSessionWorktreeDialog } from './DeleteSessionDialogs';
import { returnKeyboard } from '../../keyboard/keyboardInFront';

export interface SessionActions {
  togglePinned(): void;
  setArchived(archived: boolean): void;
  askToDelete(): void;
  /** To be placed beside the session's row. */
  dialogs: ReactNode;
}

const UNCHANGED = 'The session was not changed.';

interface Removal {
  /** Absent where another session has come to work in the worktree. */
  copyRemoved?: boolean | undefined;
  removedBranch?: string | undefined;
  copyError?: string | undefined;
}

/**
 * Tells how the worktree fared after its session was deleted. The default text covers only an
 * undefined copyError; an empty one gets past it and ends at the general text below.
 */
function notifyWorktreeRemoval(
  sdk: PluginSdk,
  { copyRemoved, removedBranch, copyError = 'Another session works in it.' }: Removal,
): void {
  if (copyRemoved) {
    const description = removedBranch ? `Branch ${removedBranch} and its worktree were removed.` : undefined;
    showToast(sdk, { level: 'success', title: 'Worktree deleted', description });
  } else {
    const description = copyError || 'The worktree was left in place.';
    showToast(sdk, { level: 'error', title: 'Could not remove worktree', description });
  }
}

/** What can be done to a session wherever it is shown. */
export function useSessionActions(session: WorkSession): SessionActions {
  const { id, pinned } = session;
  const sdk = useSdk();
  const sessions = useDomainObject(workSessionsObject);
  // The kind outlives the closing: only isOpen turns false, so the dialog stays mounted while it
  // closes.
  const [dialog, setDialog] = useState({ kind: undefined as 'session' | 'worktree' | undefined, isOpen: false });

  // The plain dialog sends no flags, and the worktree dialog sends either keepCopy or removeCopy.
  // Only removeCopy leads to a second message about the worktree, since only then was its removal
  // asked for.
  const remove = async (flags: { keepCopy?: boolean; removeCopy?: boolean }) => {
    try {
      const result = await sessions?.methods.remove({ id, ...flags });
      // The row that would get it back is gone.
      returnKeyboard();
      if (result?.deleted && flags.removeCopy) notifyWorktreeRemoval(sdk, result);
    } catch (error) {
      tellFailure(sdk, 'Could not delete session', 'The session was not deleted.')(error);
    }
  };

  const { kind, isOpen } = dialog;
  const asked = {
    isOpen,
    onClose: () => setDialog({ kind, isOpen: false }),
    title: workSessionLabel(session),
    sessionIds: [id],
  };
  return {
    togglePinned() {
      sessions?.methods.setPinned({ id, pinned: !pinned }).catch(tellFailure(sdk, 'Could not pin session', UNCHANGED));
    },
    setArchived(archived) {
      sessions?.methods
        .setArchived({ id, archived })
        .catch(tellFailure(sdk, archived ? 'Could not archive session' : 'Could not restore session', UNCHANGED));
    },
    askToDelete() {
      // Decided at the moment of asking, from the current sessions. If another session joins the
      // worktree while the dialog is open, the dialog stays as it is, and the result of remove
      // tells that the worktree was kept.
      const isAlone = isSoleCopyOwner(sessions?.getState().workSessions ?? [], id);
      setDialog({ kind: isAlone ? 'worktree' : 'session', isOpen: true });
    },
    dialogs: (
      <>
        {kind === 'session' && <DeleteSessionDialog {...asked} onDelete={() => remove({})} />}
        {kind === 'worktree' && (
          <DeleteSessionWorktreeDialog
            {...asked}
            session={session}
            onKeep={() => remove({ keepCopy: true })}
            onDeleteBoth={() => remove({ removeCopy: true })}
          />
        )}
      </>
    ),
  };
}
