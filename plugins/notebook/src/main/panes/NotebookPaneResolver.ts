/*
 * Turns a notebook pane into one with a notebook id, and looks panes up by id or path. A pane
 * without a path gets a new id; one with a path has its file opened, and its metadata goes from
 * `opening` to `ready` or `error` on the way, so that whoever watches the panes sees the progress.
 * The pane records hold the lasting state; kept here are only the resolutions that still run.
 * While no panes are provided, lookups find nothing, but resolving fails.
 */
import { type DomainObjectHandle, KernelError, isKernelError, messageOf } from '@vorn/kernel';
import type { Pane, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND, NOTEBOOK_PANE_METADATA_KEYS, notebookPanePath, paneNotebookId } from '../../contracts';

export type PanesHandle = DomainObjectHandle<typeof panesObject>;

export interface OpenedFile {
  notebookId: string;
  path: string;
  title: string;
}

export interface PaneResolverOptions {
  panes(): PanesHandle | undefined;
  openFile(path: string): Promise<OpenedFile>;
  createId(): string;
}

export interface ListedNotebook {
  notebook_id: string;
  title: string;
  active: boolean;
}

const { notebookOpenState, notebookOpenError } = NOTEBOOK_PANE_METADATA_KEYS;

/** The metadata of a pane without how its last opening went. */
function lastingMetadata({ metadata }: Pane): Record<string, string> {
  // Updates start from this, so the error of an earlier attempt doesn't stay beside a new state.
  const { [notebookOpenState]: _state, [notebookOpenError]: _error, ...lasting } = metadata;
  return lasting;
}

/**
 * Both separators count on every platform: `C:\w\a.ipynb` and `/w/a.ipynb` give `a.ipynb`.
 */
const fileNameOf = (path: string) => path.split(/[/\\]/).at(-1) ?? path;

/** Gives notebook panes their notebooks, and finds the panes of a notebook. */
export class NotebookPaneResolver {
  readonly #options: PaneResolverOptions;
  readonly #running = new Map<string, Promise<Pane>>();

  constructor(options: PaneResolverOptions) {
    this.#options = options;
  }

  /** Callers who ask for the same pane at the same time get one answer. */
  resolve(workSessionId: string, paneId: string): Promise<Pane> {
    const key = `${workSessionId}\0${paneId}`;
    const running = this.#running.get(key);
    if (running) return running;
    // Success and failure both remove the entry, so a failed pane can be tried again. `finally`
    // calls back after the current code, thus after the `set` below.
    const resolution = this.#resolve(workSessionId, paneId).finally(() => this.#running.delete(key));
    this.#running.set(key, resolution);
    return resolution;
  }

  #panesOf(workSessionId: string): Pane[] {
    const session = this.#options.panes()?.getState().byWorkSession[workSessionId];
    return session?.panes.filter(({ kind }) => kind === NOTEBOOK_PANE_KIND) ?? [];
  }

  async #resolve(workSessionId: string, paneId: string): Promise<Pane> {
    const panes = this.#options.panes();
    if (!panes) throw new KernelError('UNAVAILABLE', 'Panes are unavailable.');
    const find = () => this.#panesOf(workSessionId).find(({ id }) => id === paneId);
    const pane = find();
    if (!pane) throw new KernelError('NOT_FOUND', 'Notebook pane not found.');
    // An id that was given stays; after a failure there is none yet, so the next call opens the
    // file again.
    if (paneNotebookId(pane)) return pane;

    /** What else changed in the pane's record meanwhile stays. */
    const update = (metadata: Record<string, string>, title?: string) =>
      panes.methods.update({
        workSessionId,
        paneId,
        // The tab shows the file's icon.
        ...(title !== undefined && { title, iconKey: title }),
        metadata: { ...lastingMetadata(find() ?? pane), ...metadata },
      });
    const path = notebookPanePath(pane);
    if (!path) return update({ notebookId: this.#options.createId() });

    await update({ notebookPath: path, notebookOpenState: 'opening' }, fileNameOf(path));
    try {
      const file = await this.#options.openFile(path);
      // Without `await`, a failure of this update would leave the `try` unrecorded. The opened
      // path replaces the requested one.
      return await update(
        { notebookPath: file.path, notebookId: file.notebookId, notebookOpenState: 'ready' },
        file.title,
      );
    } catch (error) {
      const message = messageOf(error, 'The notebook file could not be opened.');
      // Whoever opens it hears of it all the same.
      await update({ notebookOpenState: 'error', notebookOpenError: message }).catch(() => {});
      // A kernel error keeps its code for the caller; anything else becomes `BUSINESS` with the
      // error as its cause.
      throw isKernelError(error) ? error : new KernelError('BUSINESS', message, { cause: error });
    }
  }

  list(workSessionId: string): ListedNotebook[] {
    const activePaneId = this.#options.panes()?.getState().byWorkSession[workSessionId]?.activePaneId;
    return this.#panesOf(workSessionId).flatMap((pane) => {
      const notebookId = paneNotebookId(pane);
      return notebookId ? [{ notebook_id: notebookId, title: pane.title, active: pane.id === activePaneId }] : [];
    });
  }

  findFile(workSessionId: string, path: string): Pane | undefined {
    // Compares the text of the paths as it stands; another spelling of the same file is not found.
    return this.#panesOf(workSessionId).find((pane) => notebookPanePath(pane) === path);
  }

  /** The panes that show the notebook, in all sessions. */
  locate(notebookId: string): { workSessionId: string; pane: Pane }[] {
    return Object.keys(this.#options.panes()?.getState().byWorkSession ?? {}).flatMap((workSessionId) =>
      this.#panesOf(workSessionId)
        .filter((pane) => paneNotebookId(pane) === notebookId)
        .map((pane) => ({ workSessionId, pane })),
    );
  }
}
