/*
 * Shows the two dialogs that can interrupt a repository action: one with the output of a failed
 * Git operation, one that asks before something is pushed to the default branch. Neither keeps
 * state of its own. The parent shows a dialog by rendering it and has to stop rendering it when
 * the callback for closing or cancelling is called.
 */
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  nameInText,
  QuestionDialog,
} from '@vorn/ui';
import type { OperationError } from './runRepositoryAction';

interface OperationErrorDialogProps {
  error: OperationError;
  directory: string;
  onClose: () => void;
  onAppendToChat?: (text: string) => void;
}

/** Git's own words, which may be long. */
export function OperationErrorDialog({
  error: { operation, details },
  directory,
  onClose,
  onAppendToChat,
}: OperationErrorDialogProps) {
  // Puts the error, the operation and the folder into one text for the chat, then closes the
  // dialog without waiting for the text to arrive.
  const fixInChat = () => {
    onAppendToChat?.(
      `Git error output:\n${details.trimEnd()}\n\nHelp me diagnose and fix the Git ${operation} failure above in ${directory}.`,
    );
    onClose();
  };
  return (
    // It comes by itself: a click beside it was meant for what is there.
    <Dialog open disablePointerDismissal onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Unable to {operation}</DialogTitle>
          <DialogDescription>
            Git could not complete the {operation}. Review the details below before trying again.
          </DialogDescription>
        </DialogHeader>
        <pre className="max-h-[min(20rem,50vh)] overflow-y-auto rounded-md bg-state-hover px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
          {details}
        </pre>
        <DialogFooter>
          <Button variant="outline" onClick={onClose} data-qa-id="git-operation-error-close">
            Close
          </Button>
          {onAppendToChat && (
            <Button
              onClick={fixInChat}
              title="Add the error to your current chat draft without sending it"
              data-qa-id="git-operation-error-fix-in-chat"
            >
              Fix in chat
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** What the person is asked to agree to. */
export interface Confirmation {
  /**
   * Is the text of the agreeing button, and also what a later look at the repository is compared
   * with.
   */
  label: string;
  branch: string;
  /**
   * "push" comes from the menu and leads to a plain push. "quick" comes from the main button,
   * whose action may have become another one by the time of the answer.
   */
  action: 'push' | 'quick';
}

interface ConfirmDefaultBranchDialogProps {
  confirmation: Confirmation;
  folderName: string | undefined;
  onCancel: () => void;
  onConfirm: () => void;
}

export function ConfirmDefaultBranchDialog({
  confirmation: { label, branch },
  folderName,
  onCancel,
  onConfirm,
}: ConfirmDefaultBranchDialogProps) {
  // The wording hangs on this exact label, so it has to match the one that deriveRepositoryActions
  // gives to "commit-push". Any other label is worded as a push.
  const isCommit = label === 'Commit & push';
  // For branch main and folder api this reads "main" of "api"; without a folder name just "main".
  const place = `"${branch}"${folderName === undefined ? '' : ` of "${nameInText(folderName)}"`}`;
  return (
    <QuestionDialog
      title={`${isCommit ? 'Commit & push' : 'Push'} to default branch?`}
      description={`This action will ${isCommit ? 'commit and push changes' : 'push local commits'} on ${place}. You can continue on this branch or create a feature branch and run the same action there.`}
      onClose={onCancel}
      answers={[{ label, run: onConfirm }]}
    />
  );
}
