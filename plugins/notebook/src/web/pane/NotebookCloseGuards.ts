import type { Pane } from '@vorn/plugin-work-sessions/contracts';

/** Answers whether the pane may close. */
type Guard = () => Promise<boolean>;

const keyOf = (workSessionId: string, paneId: string) => `${workSessionId}\0${paneId}`;

/** The panes of this window that ask before they close. */
export class NotebookCloseGuards {
  readonly #guards = new Map<string, Guard>();

  register(workSessionId: string, paneId: string, guard: Guard): () => void {
    const key = keyOf(workSessionId, paneId);
    this.#guards.set(key, guard);
    return () => {
      if (this.#guards.get(key) === guard) this.#guards.delete(key);
    };
  }

  canClose({ workSessionId, pane }: { workSessionId: string; pane: Pane }): Promise<boolean> {
    return this.#guards.get(keyOf(workSessionId, pane.id))?.() ?? Promise.resolve(true);
  }
}
