import type { DialogFrame } from '@vorn/ui';
import { useRef } from 'react';
import type { JobToastTexts } from './errors/jobToastTexts';
import { useJobToasts } from './errors/useJobToasts';

interface Job {
  change: Promise<unknown>;
  texts: JobToastTexts;
  isInBackground: boolean;
}

/** A change that a dialog waits for, until it ends or the person goes on with something else. One toast tells its end. */
export function useDialogJob(frame: DialogFrame) {
  const toasts = useJobToasts();
  const running = useRef<Job>(undefined);

  async function run<Result>(
    change: Promise<Result>,
    texts: JobToastTexts,
    onSuccess: (result: Result) => void,
  ): Promise<void> {
    const job: Job = { change, texts, isInBackground: false };
    running.current = job;
    try {
      const result = await change;
      if (job.isInBackground) return;
      toasts.showSuccess(texts);
      onSuccess(result);
    } catch (error) {
      if (!job.isInBackground) toasts.showError(texts, error);
    } finally {
      if (running.current === job) running.current = undefined;
    }
  }

  /** Whoever closes the dialog does not call off the change. */
  function close(): void {
    const job = running.current;
    if (job) {
      job.isInBackground = true;
      toasts.follow(job.change, job.texts);
    }
    frame.onClose();
  }

  return { run, close, frame: { ...frame, onClose: close } };
}
