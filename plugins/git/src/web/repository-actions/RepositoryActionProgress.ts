import { useSyncExternalStore } from 'react';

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
  readonly #listeners = new Set<() => void>();
  #running: ReadonlyMap<string, Running> = new Map();

  readonly get = () => this.#running;

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** False while something runs there already. */
  start(directory: string, action: RunningAction): boolean {
    if (this.#running.has(directory)) return false;
    this.#change((running) => running.set(directory, { action, label: null }));
    return true;
  }

  setStep(directory: string, step: Pick<Running, 'label' | 'stop'>): void {
    const known = this.#running.get(directory);
    if (known) this.#change((running) => running.set(directory, { action: known.action, ...step }));
  }

  finish(directory: string): void {
    if (this.#running.has(directory)) this.#change((running) => running.delete(directory));
  }

  #change(change: (running: Map<string, Running>) => void): void {
    const next = new Map(this.#running);
    change(next);
    this.#running = next;
    for (const listener of this.#listeners) listener();
  }
}

export const useRunningAction = ({ subscribe, get }: RepositoryActionProgress, directory: string) =>
  useSyncExternalStore(subscribe, get).get(directory);
