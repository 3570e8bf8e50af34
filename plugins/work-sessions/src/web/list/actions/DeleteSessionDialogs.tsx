/*
 * Asks before a session is deleted, in one dialog with a heading, an explanation, a warning about
 * unsaved work and a button for each choice. The two exported variants only supply texts and
 * choices to it, one for a plain session and one for a session with a worktree. The deleting
 * itself is done by the callbacks of the owner, who also decides through isOpen whether the dialog
 * shows.
 */
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  Spinner,
} from '@vorn/ui';
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { type ReactNode, useState } from 'react';
import { UnsavedWarning } from '../../panes/UnsavedWarning';
import { SessionBranch } from '../row/SessionItemDetails';

interface DialogProps {
  isOpen: boolean;
  onClose: () => void;
  title: string;
  sessionIds: readonly string[];
}

interface Choice {
  /**
   * Serves as the button text, the React key and the mark of the running choice, so two choices of
   * one dialog need different labels.
   */
  label: string;
  isDestructive?: boolean;
  run: () => Promise<void>;
}

/**
 * The title is left out because the variants pass it as a child, where more can stand beside it.
 */
interface DeleteDialogProps extends Omit<DialogProps, 'title'> {
  heading: string;
  explanation: ReactNode;
  choices: readonly Choice[];
  /** What is deleted. */
  children?: ReactNode;
}

/**
 * Requests to close reach onClose, while requests to open are ignored because isOpen belongs to
 * the owner. Running a choice does not itself call onClose here.
 */
export function DeleteDialog({
  isOpen,
  onClose,
  sessionIds,
  heading,
  explanation,
  choices,
  children,
}: DeleteDialogProps) {
  // Holds the label of the choice in progress. Any value disables all choices, so deleting cannot
  // start twice, but just the matching button shows the spinner; Cancel stays usable.
  const [running, setRunning] = useState<Choice['label']>();
  const start = async ({ label, run }: Choice) => {
    setRunning(label);
    await run();
    setRunning(undefined);
  };
  return (
    <AlertDialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{heading}</AlertDialogTitle>
        </AlertDialogHeader>
        {children && (
          <div className="on-tint grid gap-1 rounded-md bg-state-selected px-3 py-2 text-sm">{children}</div>
        )}
        <AlertDialogDescription>
          {explanation}
          <UnsavedWarning sessionIds={sessionIds} />
        </AlertDialogDescription>
        <AlertDialogFooter>
          <AlertDialogCancel>Cancel</AlertDialogCancel>
          {choices.map((choice) => (
            <AlertDialogAction
              key={choice.label}
              variant={choice.isDestructive ? 'destructive' : 'outline'}
              disabled={running !== undefined}
              onClick={() => void start(choice)}
            >
              {running === choice.label && <Spinner />}
              {choice.label}
            </AlertDialogAction>
          ))}
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

/**
 * The title goes into the tinted box, and the remaining props, with the session ids for the
 * unsaved warning, pass straight through.
 */
export const DeleteSessionDialog = ({ title, onDelete, ...props }: DialogProps & { onDelete: () => Promise<void> }) => (
  <DeleteDialog
    {...props}
    heading="Delete this session?"
    explanation="This permanently deletes the session and its history. This cannot be undone."
    choices={[{ label: 'Delete session', isDestructive: true, run: onDelete }]}
  >
    <span className="truncate">{title}</span>
  </DeleteDialog>
);

interface DeleteSessionWorktreeDialogProps extends DialogProps {
  /**
   * Needed to show the branch beside the title, so it is clear which worktree is meant.
   */
  session: WorkSession;
  /**
   * Both callbacks stand for deleting the session; they differ in what happens to the worktree.
   */
  onKeep: () => Promise<void>;
  onDeleteBoth: () => Promise<void>;
}

/** For the last session that works in a worktree: what is not committed there is nowhere else. */
export const DeleteSessionWorktreeDialog = ({
  title,
  session,
  onKeep,
  onDeleteBoth,
  ...props
}: DeleteSessionWorktreeDialogProps) => (
  <DeleteDialog
    {...props}
    heading="Delete session and worktree?"
    explanation="Deleting the worktree loses its uncommitted changes and unpushed commits. Keep it to delete only the session."
    choices={[
      { label: 'Keep worktree', run: onKeep },
      { label: 'Delete both', isDestructive: true, run: onDeleteBoth },
    ]}
  >
    <span className="truncate">{title}</span>
    <span className="flex min-w-0 items-center gap-2 text-muted-foreground">
      <SessionBranch session={session} />
      <span className="ml-auto text-xs">Worktree</span>
    </span>
  </DeleteDialog>
);
