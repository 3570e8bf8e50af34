/*
 * Asks before an environment is deleted, then starts the deletion and closes without waiting for
 * it. The same promise goes two ways: to the toasts, which follow it once the dialog is gone, and
 * to a handler that records telemetry on success only.
 */
import { type DialogFrame, QuestionDialog } from '@vorn/ui';
import { type CondaEnvironment, ENVIRONMENTS_TELEMETRY_EVENTS } from '../../contracts';
import { useCondaMutation, useEnvironmentsTelemetry } from '../data/conda';
import { environmentLabel, environmentPlace } from '../data/environmentNames';
import { deleteToastTexts } from '../errors/jobToastTexts';
import { useJobToasts } from '../errors/useJobToasts';

interface EnvironmentDialogProps {
  environment: CondaEnvironment;
  frame: DialogFrame;
}

/** Asks, and leaves the rest to a toast. */
export function DeleteEnvironmentDialog({ environment, frame }: EnvironmentDialogProps) {
  const label = environmentLabel(environment);
  const remove = useCondaMutation('deleteEnvironment', ['listEnvironments']);
  const toasts = useJobToasts();
  const track = useEnvironmentsTelemetry();

  function confirm(): void {
    // `mutateAsync` rather than `mutate`, because both the toasts and the telemetry need the
    // promise.
    const removal = remove.mutateAsync(environmentPlace(environment));
    toasts.follow(removal, deleteToastTexts(label));
    // The toast tells of a failure.
    removal.then(
      () => track(ENVIRONMENTS_TELEMETRY_EVENTS.environmentRemoved),
      () => {},
    );
    // Runs while the deletion is still pending, so a later failure can no longer show in this
    // dialog.
    frame.onClose();
  }

  return (
    <QuestionDialog
      {...frame}
      title={`Delete ${label}?`}
      description="This permanently removes the environment and all its installed packages. This action cannot be undone."
      answers={[{ label: 'Delete', variant: 'destructive', run: confirm, 'data-qa-id': 'environments-delete-submit' }]}
      data-qa-id="environments-delete-dialog"
    />
  );
}
