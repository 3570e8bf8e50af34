/*
 * Follows the panes object while it is provided: keeps its handle for others, reports notebook
 * panes that are opened, and reports those whose session disappears. Lookups and updates go
 * through the handle, so without one there are no panes and an update does nothing.
 */
import type { PluginSdk } from '@vorn/kernel';
import { type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND } from '../../contracts';
import type { PanesHandle } from './NotebookPaneResolver';

/** The panes, as far as they show notebooks. */
export class NotebookPanes {
  #handle: PanesHandle | undefined;

  /** `onGone` is told of the panes of a session that was deleted. */
  constructor(sdk: PluginSdk, onOpened: (workSessionId: string, paneId: string) => void, onGone: (pane: Pane) => void) {
    sdk.domainObjects.track(panesObject, {
      added: (handle) => {
        this.#handle = handle;
        let before = handle.getState().byWorkSession;
        handle.subscribe(({ byWorkSession }) => {
          // The new state no longer has the panes of a deleted session, so they are taken from the
          // one before. A pane closed in a session that stays is not reported.
          const gone = Object.entries(before).filter(([id]) => !byWorkSession[id]);
          before = byWorkSession;
          for (const [, { panes }] of gone) panes.filter(({ kind }) => kind === NOTEBOOK_PANE_KIND).forEach(onGone);
        });
        handle.on('opened', ({ workSessionId, pane }) => {
          if (pane.kind === NOTEBOOK_PANE_KIND) onOpened(workSessionId, pane.id);
        });
      },
      removed: () => (this.#handle = undefined),
    });
  }

  /** Undefined while nobody provides panes. */
  readonly handle = (): PanesHandle | undefined => this.#handle;

  get hasAny(): boolean {
    return Object.values(this.#handle?.getState().byWorkSession ?? {}).some((session) =>
      session.panes.some(({ kind }) => kind === NOTEBOOK_PANE_KIND),
    );
  }

  /**
   * Resolves even if no panes are provided or the update is rejected, so callers learn nothing of
   * such a failure.
   */
  readonly update = async (
    { workSessionId, pane }: { workSessionId: string; pane: Pane },
    changes: Pick<Partial<Pane>, 'title' | 'metadata' | 'iconKey' | 'object'>,
  ): Promise<unknown> =>
    // The pane may be gone by now.
    this.#handle?.methods.update({ workSessionId, paneId: pane.id, ...changes }).catch(() => {});
}
