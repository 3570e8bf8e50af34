import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  FieldError,
  Spinner,
} from '@vorn/ui';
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
  const size = model.sizeBytes ? ` (${formatGigabytes(model.sizeBytes)})` : '';
  return (
    <AlertDialog
      open={isOpen}
      onOpenChange={(open) => !isDeleting && setOpen(open)}
      onOpenChangeComplete={(open) => !open && onClosed()}
    >
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>Delete downloaded model?</AlertDialogTitle>
          <AlertDialogDescription>
            This permanently deletes {localModelDisplayName(model)}
            {size} from this computer. You can download it again later.
          </AlertDialogDescription>
        </AlertDialogHeader>
        <FieldError>{error}</FieldError>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isDeleting}>Cancel</AlertDialogCancel>
          <AlertDialogAction
            variant="destructive"
            disabled={isDeleting}
            onClick={() => void onDelete().then((isGone) => isGone && setOpen(false))}
          >
            {isDeleting && <Spinner data-icon="inline-start" />}
            {isDeleting ? 'Deleting…' : 'Delete file'}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
