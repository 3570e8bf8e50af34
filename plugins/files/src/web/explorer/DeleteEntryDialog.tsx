/*
 * Asks before a file or folder goes to the trash, with words built from the pending deletion. The
 * dialog deletes nothing itself: its one answer runs onConfirm, and the owner does the rest.
 */
import { nameInText, QuestionDialog } from '@vorn/ui';

export interface PendingDeletion {
  name: string;
  isFolder: boolean;
  unsavedCount: number;
}

/**
 * The leading blank parts the warning from the sentence before it. A folder with two unsaved files
 * “contains 2 files with unsaved changes”; for a single file the number is not told.
 */
function unsavedEntriesWarning({ name, isFolder, unsavedCount }: PendingDeletion): string {
  if (unsavedCount === 0) return '';
  const files = unsavedCount === 1 ? '1 file' : `${unsavedCount} files`;
  return ` “${nameInText(name)}” ${isFolder ? `contains ${files} with` : 'has'} unsaved changes. They will be lost.`;
}

const trashActionLabel = () => (/win/i.test(navigator.platform) ? 'Move to Recycle Bin' : 'Move to Trash');

interface DeleteEntryDialogProps {
  isOpen: boolean;
  /** Stays until the dialog has closed, so that its words do. */
  deletion: PendingDeletion;
  /**
   * Asks the owner to set isOpen to false; the deletion may be dropped only at onClosed.
   */
  onCancel: () => void;
  onClosed: () => void;
  onConfirm: () => void;
}

export const DeleteEntryDialog = ({ isOpen, deletion, onCancel, onClosed, onConfirm }: DeleteEntryDialogProps) => (
  <QuestionDialog
    open={isOpen}
    title={`Delete ${deletion.isFolder ? 'folder' : 'file'} “${nameInText(deletion.name)}”?`}
    description={`${deletion.isFolder ? 'The folder and everything in it' : 'The file'} will be moved to the trash. You can restore it from there.${unsavedEntriesWarning(deletion)}`}
    onClose={onCancel}
    onClosed={onClosed}
    answers={[{ label: trashActionLabel(), variant: 'destructive', run: onConfirm }]}
    data-qa-id="delete-entry"
  />
);
