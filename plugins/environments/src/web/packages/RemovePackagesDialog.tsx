/*
 * Asks for confirmation and then uninstalls one package or a selection from an environment. The
 * shape of the subject, a single package or a list, decides the title, the button, the body and
 * the fallback error text, while the removal itself works on a list in both cases. Success closes
 * the dialog and then tells the caller; failure leaves it open with the error below the question.
 */
import { type DialogFrame, FieldError, QuestionDialog } from '@vorn/ui';
import type { CondaEnvironment, CondaPackage } from '../../contracts';
import { useCondaMutation } from '../data/conda';
import { environmentLabel, environmentTarget } from '../data/environmentNames';
import { packageCountText } from '../errors/jobToastTexts';
import { readCondaError } from '../errors/readCondaError';

interface RemovePackagesDialogProps {
  environment: CondaEnvironment;
  /** One package alone, or those that are selected. */
  subject: CondaPackage | readonly CondaPackage[];
  frame: DialogFrame;
  /**
   * Called after a successful removal alone, never on cancel or failure.
   */
  onRemoved?: () => void;
}

/**
 * A guard of its own, because Array.isArray does not narrow a readonly array out of the union:
 * without it, subject.name would not type-check in the single case.
 */
const isList = (subject: RemovePackagesDialogProps['subject']): subject is readonly CondaPackage[] =>
  Array.isArray(subject);

/** Asks, and stays until the packages are gone. */
export function RemovePackagesDialog({ environment, subject, frame, onRemoved }: RemovePackagesDialogProps) {
  const removal = useCondaMutation('removePackages', ['listPackages', 'findRepodata']);
  const label = environmentLabel(environment);
  // A single package becomes a list of one, so the request below needs no second form.
  const packages = isList(subject) ? subject : [subject];
  const count = packageCountText(packages.length);
  // The form of the subject counts, not its length: a list holding one package still gets the list
  // wording and the list body.
  const texts = isList(subject)
    ? { title: `Remove ${count}?`, button: `Remove ${count}`, fallback: 'Could not remove the selected packages.' }
    : { title: `Remove ${subject.name}?`, button: 'Remove', fallback: 'Could not remove the package.' };
  // Gives the dialog, its button and its error a common prefix, such as
  // environments-conda-bulk-remove for a list.
  const qaId = `environments-conda-${isList(subject) ? 'bulk-remove' : 'remove-pkg'}`;

  async function remove(): Promise<void> {
    try {
      // Waiting here matters: the dialog must not close before the outcome is known. A rejection
      // goes to the catch, and its reason is read from removal.error when the dialog is drawn.
      await removal.mutateAsync({
        ...environmentTarget(environment),
        packages: packages.map(({ name }) => name),
      });
    } catch {
      // The dialog stays open and shows why.
      return;
    }
    // Reached after success alone. The dialog is asked to close before the caller reacts, for
    // example by dropping a selection.
    frame.onClose();
    onRemoved?.();
  }

  return (
    <QuestionDialog
      {...frame}
      title={texts.title}
      description={
        <>
          {isList(subject) ? (
            'The following will be uninstalled from '
          ) : (
            <>
              This will uninstall <strong className="font-medium text-foreground">{subject.name}</strong> (
              {subject.version}) from the{' '}
            </>
          )}
          <strong className="font-medium text-foreground">{label}</strong>
          {!isList(subject) && ' environment'}. Dependent packages may also be removed.
        </>
      }
      answers={[
        {
          label: texts.button,
          variant: 'destructive',
          run: remove,
          pendingLabel: removal.isPending && 'Removing…',
          'data-qa-id': `${qaId}-confirm-btn`,
        },
      ]}
      data-qa-id={`${qaId}-dialog`}
    >
      {isList(subject) && (
        <ul className="max-h-48 divide-y divide-border-subtle overflow-y-auto">
          {packages.map(({ name, version }) => (
            <li key={name} className="flex justify-between gap-4 py-1.5">
              <span className="truncate">{name}</span>
              <span className="text-muted-foreground tabular-nums">{version}</span>
            </li>
          ))}
        </ul>
      )}
      {removal.error && (
        <FieldError data-qa-id={`${qaId}-error`}>{readCondaError(removal.error, texts.fallback).message}</FieldError>
      )}
    </QuestionDialog>
  );
}
