import { Listeners, type PluginSdk } from '@vorn/kernel';
import { bringPaneHere, type Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { notebookPanePath, notebooksObject, paneNotebookId } from '../../contracts';

/** Answers whether the pane may close. */
type Guard = () => Promise<boolean>;

const keyOf = (workSessionId: string, paneId: string) => `${workSessionId}\0${paneId}`;

/** The panes of this window that ask before they close. */
export class NotebookCloseGuards {
  readonly #sdk: Pick<PluginSdk, 'domainObjects'>;
  readonly #guards = new Map<string, Guard>();
  readonly #changes = new Listeners();

  constructor(sdk: Pick<PluginSdk, 'domainObjects'>) {
    this.#sdk = sdk;
  }

  register(workSessionId: string, paneId: string, guard: Guard): () => void {
    const key = keyOf(workSessionId, paneId);
    this.#guards.set(key, guard);
    this.#changes.notify();
    return () => {
      if (this.#guards.get(key) === guard) this.#guards.delete(key);
    };
  }

  /** After a restart a tab can hold changes that no page has told of yet. It comes to the front, and asks there. */
  async canClose({ workSessionId, pane }: { workSessionId: string; pane: Pane }): Promise<boolean> {
    if (this.#isInAnotherTab(workSessionId, pane)) return true;
    const guard = () => this.#guards.get(keyOf(workSessionId, pane.id));
    if (!(await this.#hasUnsavedChanges(pane))) return true;
    const place = { workSessionId, paneId: pane.id };
    if (!guard() && !(await bringPaneHere(this.#sdk, place, this.#changes, () => guard() !== undefined))) return false;
    return guard()?.() ?? true;
  }

  /** Also of another session. Nothing is lost then, and whoever discards changes would take them from that tab, too. */
  #isInAnotherTab(workSessionId: string, pane: Pane): boolean {
    const notebookId = paneNotebookId(pane);
    const sessions = Object.entries(this.#sdk.domainObjects.get(panesObject)?.getState().byWorkSession ?? {});
    const others = sessions.flatMap(([sessionId, { panes }]) =>
      panes.filter(({ id }) => sessionId !== workSessionId || id !== pane.id),
    );
    return notebookId !== undefined && others.some((other) => paneNotebookId(other) === notebookId);
  }

  async #hasUnsavedChanges(pane: Pane): Promise<boolean> {
    const notebookId = paneNotebookId(pane);
    const notebookPath = notebookPanePath(pane);
    const notebooks = this.#sdk.domainObjects.get(notebooksObject);
    if (!notebookId || !notebooks) return false;
    if (notebooks.getState().dirty[notebookId]) return true;
    const place = { notebookId, ...(notebookPath && { notebookPath }) };
    // Without a runtime nobody knows, and the tab must not stay for ever.
    return notebooks.methods.hasUnsavedChanges(place).catch(() => false);
  }
}
