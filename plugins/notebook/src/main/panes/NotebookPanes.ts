import type { PluginSdk } from '@vorn/kernel';
import { type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND } from '../../contracts';
import type { PanesHandle } from './NotebookPaneResolver';

/** The panes, as far as they show notebooks. */
export class NotebookPanes {
  #handle: PanesHandle | undefined;

  constructor(sdk: PluginSdk, onOpened: (workSessionId: string, paneId: string) => void) {
    sdk.domainObjects.track(panesObject, {
      added: (handle) => {
        this.#handle = handle;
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

  readonly update = async (
    { workSessionId, pane }: { workSessionId: string; pane: Pane },
    changes: Pick<Partial<Pane>, 'title' | 'metadata' | 'iconKey' | 'object'>,
  ): Promise<unknown> =>
    // The pane may be gone by now.
    this.#handle?.methods.update({ workSessionId, paneId: pane.id, ...changes }).catch(() => {});
}
