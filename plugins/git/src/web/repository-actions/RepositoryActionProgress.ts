import { createValue } from '@vorn/kernel';
import { useValue } from '@vorn/kernel/react';

export type RunningAction = 'commit' | 'push' | 'pull' | 'pr';

interface Running {
  action: RunningAction;
  /** The present step, in words. */
  label: string | null;
  /** Absent while the step has to come to its end. */
  stop?: () => void;
}

/** What runs in which folder, for all views of the window. */
export class RepositoryActionProgress {
  readonly #running = createValue<ReadonlyMap<string, Running>>(new Map());
  readonly get = this.#running.get;
  readonly subscribe = this.#running.subscribe;

  /** False while something runs there already. */
  start(directory: string, action: RunningAction): boolean {
    if (this.get().has(directory)) return false;
    this.#change((running) => running.set(directory, { action, label: null }));
    return true;
  }

  setStep(directory: string, step: Pick<Running, 'label' | 'stop'>): void {
    const known = this.get().get(directory);
    if (known) this.#change((running) => running.set(directory, { action: known.action, ...step }));
  }

  finish(directory: string): void {
    if (this.get().has(directory)) this.#change((running) => running.delete(directory));
  }

  #change(change: (running: Map<string, Running>) => void): void {
    const next = new Map(this.get());
    change(next);
    this.#running.set(next);
  }
}

export const useRunningAction = (progress: RepositoryActionProgress, directory: string) =>
  useValue(progress, (running) => running.get(directory));
