/*
 * Runs an update outside the dialog: an optional clone first, then the package update, both shown
 * in one toast by its id. A failed clone ends the run and offers to update without it, which calls
 * start again with the same toast.
 */
import type { CondaEnvironment } from '../../contracts';
import { useCondaMutation } from '../data/conda';
import { environmentLabel, environmentTarget } from '../data/environmentNames';
import { backupToastTexts, updateToastTexts } from '../errors/jobToastTexts';
import { useJobToasts } from '../errors/useJobToasts';

interface UpdateRun {
  /** Each with the version to install. */
  specs: string[];
  /** The name of a copy that is made first. */
  backupName?: string | undefined;
}

/** Updates packages while the person goes on with something else. One toast goes along. */
export function useUpdateRun(environment: CondaEnvironment, onUpdatingChange: (change: number) => void) {
  const clone = useCondaMutation('cloneEnvironment', ['listEnvironments']);
  const update = useCondaMutation('updatePackages', ['listPackages', 'findRepodata']);
  const toasts = useJobToasts();
  const label = environmentLabel(environment);
  const target = environmentTarget(environment);

  /** Answers whether the update may go on. */
  async function backUp({ specs, backupName = '' }: UpdateRun, toastId: string): Promise<boolean> {
    const texts = backupToastTexts(label, backupName);
    toasts.showLoading(texts, toastId);
    try {
      await clone.mutateAsync({ sourceName: target.name, sourcePrefix: target.prefix, name: backupName });
      return true;
    } catch (error) {
      // Lets a second press do nothing, as each start runs the update and counts its packages once
      // more.
      let isPressed = false;
      const updateAnyway = () => {
        if (isPressed) return;
        isPressed = true;
        // Leaves out backupName, so the new run skips the clone.
        void start({ specs }, toastId);
      };
      toasts.showError(texts, error, toastId, { label: 'Update anyway', onClick: updateAnyway });
      return false;
    }
  }

  async function start(run: UpdateRun, toastId = toasts.newId()): Promise<void> {
    const { specs, backupName } = run;
    const texts = updateToastTexts(label, specs.length);
    // Paired with the subtraction in finally: three specs give 3 now and -3 after success, failure
    // or a failed backup, so the total returns to where it was.
    onUpdatingChange(specs.length);
    try {
      // backUp handles its own failure and answers false, so the catch below does not replace its
      // toast.
      if (backupName !== undefined && !(await backUp(run, toastId))) return;
      const done = backupName === undefined ? '' : 'Backup complete. ';
      toasts.showLoading({ ...texts, loadingDescription: done + texts.loadingDescription }, toastId);
      await update.mutateAsync({ ...target, packages: specs });
      toasts.showSuccess(texts, toastId);
    } catch (error) {
      toasts.showError(texts, error, toastId);
    } finally {
      onUpdatingChange(-specs.length);
    }
  }
  return start;
}
