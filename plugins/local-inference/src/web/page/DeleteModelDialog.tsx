/*
 * Asks whether one model file may be deleted and stays open until that has succeeded. The open
 * state is kept here, while the pending flag and the error come from the caller.
 */
import { FieldError, QuestionDialog } from '@vorn/ui';
import { useState } from 'react';
import type { LocalModel } from '../../contracts';
import { localModelDisplayName } from '../client/modelRecords';
import { formatGigabytes } from '../formats';

interface DeleteModelDialogProps {
  model: LocalModel;
  isDeleting: boolean;
  error: string | undefined;
  /** Answers whether the file is gone. */
  onDelete: () => Promise<boolean>;
  onClosed: () => void;
}

/** Asks before a file goes that takes long to download again. */
export function DeleteModelDialog({ model, isDeleting, error, onDelete, onClosed }: DeleteModelDialogProps) {
  const [isOpen, setOpen] = useState(true);
  // A size that is missing or zero leaves the parentheses out of the sentence.
  const size = model.sizeBytes ? ` (${formatGigabytes(model.sizeBytes)})` : '';
  return (
    <QuestionDialog
      open={isOpen}
      title="Delete downloaded model?"
      description={`This permanently deletes ${localModelDisplayName(model)}${size} from this computer. You can download it again later.`}
      onClose={() => setOpen(false)}
      onClosed={onClosed}
      answers={[
        {
          label: 'Delete file',
          variant: 'destructive',
          // False leaves the question open, so the error below can still be read. The promise goes
          // back to the dialog as the result of the answer.
          run: () => onDelete().then((isGone) => isGone && setOpen(false)),
          pendingLabel: isDeleting && 'Deleting…',
        },
      ]}
    >
      {error && <FieldError>{error}</FieldError>}
    </QuestionDialog>
  );
}
