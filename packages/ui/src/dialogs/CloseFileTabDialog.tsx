/*
 * Carries out the answer about a tab with unsaved changes and tells when that fails. An answer
 * first sets `work`, which gives its button a pending label; the question then disables its
 * buttons and ignores attempts to close it. A failure clears `work` and shows its reason, so that
 * the person can try again or cancel.
 */
import { useState } from 'react';
import { nameInText } from '../display/nameInText';
import { FieldError } from '../forms/Field';
import { QuestionDialog } from './QuestionDialog';

interface CloseFileTabDialogProps {
  /** The tab's title. */
  title: string;
  /** Answers why the tab cannot be closed, or null when it can. */
  onSave: () => Promise<string | null>;
  /**
   * A rejection is its way to say that it failed; it has no reason to return as `onSave` has.
   */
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
  // Makes the buttons usable again. A null reason leaves no error shown.
  const end = (reason: string | null) => {
    setWork(undefined);
    setFailure(reason ?? undefined);
  };
  // An error with an empty message, or a thrown value that is no Error, gets the fallback.
  const wordsOf = (error: unknown, fallback: string) => (error instanceof Error && error.message) || fallback;
  const save = async () => {
    begin('saving');
    // A returned reason and a rejection both arrive here as text, so they are shown alike.
    end(await onSave().catch((error: unknown) => wordsOf(error, `Could not save ${title}.`)));
  };
  const discard = async () => {
    begin('discarding');
    // After a success `work` stays set, so nothing can be pressed until the owner takes the dialog
    // away.
    await onDiscard().catch((error: unknown) => end(wordsOf(error, `Could not discard changes to ${title}.`)));
  };
  return (
    <QuestionDialog
      title={`Save changes to ${nameInText(title)}?`}
      description="Closing this tab will discard your unsaved changes."
      onClose={onCancel}
      answers={[
        {
          label: 'Discard',
          variant: 'destructive',
          run: discard,
          pendingLabel: work === 'discarding' && 'Discarding…',
        },
        { label: 'Save', run: save, pendingLabel: work === 'saving' && 'Saving…' },
      ]}
      data-qa-id="close-file-tab"
    >
      {failure && <FieldError>{failure}</FieldError>}
    </QuestionDialog>
  );
}
