import { useState } from 'react';
import { Spinner } from '../display/Spinner';
import { FieldError } from '../forms/Field';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog';

interface CloseFileTabDialogProps {
  /** The tab's title. */
  title: string;
  /** Answers why the tab cannot be closed, or null when it can. */
  onSave: () => Promise<string | null>;
  onDiscard: () => Promise<void>;
  onCancel: () => void;
}

/** Asks what becomes of unsaved changes. The owner takes it away when the tab is closed or stays. */
export function CloseFileTabDialog({ title, onSave, onDiscard, onCancel }: CloseFileTabDialogProps) {
  const [work, setWork] = useState<'saving' | 'discarding'>();
  const [failure, setFailure] = useState<string>();
  const begin = (next: 'saving' | 'discarding') => {
    setWork(next);
    setFailure(undefined);
  };
  const end = (reason: string | null) => {
    setWork(undefined);
    setFailure(reason ?? undefined);
  };
  const wordsOf = (error: unknown, fallback: string) => (error instanceof Error && error.message) || fallback;
  const save = async () => {
    begin('saving');
    end(await onSave().catch((error: unknown) => wordsOf(error, `Could not save ${title}.`)));
  };
  const discard = async () => {
    begin('discarding');
    await onDiscard().catch((error: unknown) => end(wordsOf(error, `Could not discard changes to ${title}.`)));
  };
  const isBusy = work !== undefined;
  return (
    <AlertDialog open onOpenChange={(isOpen) => !isOpen && !isBusy && onCancel()}>
      <AlertDialogContent data-qa-id="close-file-tab">
        <AlertDialogHeader>
          <AlertDialogTitle>Save changes to {title}?</AlertDialogTitle>
          <AlertDialogDescription>Closing this tab will discard your unsaved changes.</AlertDialogDescription>
          {failure && <FieldError>{failure}</FieldError>}
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isBusy}>Cancel</AlertDialogCancel>
          <AlertDialogAction variant="destructive" disabled={isBusy} onClick={() => void discard()}>
            {work === 'discarding' && <Spinner />}
            {work === 'discarding' ? 'Discarding…' : 'Discard'}
          </AlertDialogAction>
          <AlertDialogAction disabled={isBusy} onClick={() => void save()}>
            {work === 'saving' && <Spinner />}
            {work === 'saving' ? 'Saving…' : 'Save'}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
