import type { ObjectRef } from '@vorn/kernel';
import { fileType } from '@vorn/plugin-work-sessions/contracts';

export const NOTEBOOK_PANE_KIND = 'vorn.notebook/notebook';

/** The keys of a Notebook pane's metadata. */
export const NOTEBOOK_PANE_METADATA_KEYS = {
  notebookId: 'notebookId',
  /** Absolute; absent for a notebook that is no file yet. */
  notebookPath: 'notebookPath',
  notebookOpenState: 'notebookOpenState',
  notebookOpenError: 'notebookOpenError',
} as const;

export type NotebookOpenState = 'opening' | 'ready' | 'error';

type Metadata = Readonly<Record<string, string>>;

interface NotebookPane {
  id: string;
  object?: ObjectRef | null;
  metadata: Metadata;
}

const PANE_ID_PREFIX = 'notebook.notebook:';
const UUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;

const uuidIn = (text: string) => (UUID.test(text) ? text : undefined);

/** The notebook whose id a pane's own id carries. */
export function notebookIdFromPaneId(paneId: string): string | undefined {
  return uuidIn(paneId.startsWith(PANE_ID_PREFIX) ? paneId.slice(PANE_ID_PREFIX.length) : paneId);
}

export function notebookOpenState({ notebookOpenState: state }: Metadata): NotebookOpenState | undefined {
  return state === 'opening' || state === 'ready' || state === 'error' ? state : undefined;
}

/** The absolute path of the notebook's file. */
export function notebookPanePath({ object, metadata }: Omit<NotebookPane, 'id'>): string | undefined {
  if (metadata.notebookPath) return metadata.notebookPath;
  return object?.type === fileType.id ? object.id || undefined : undefined;
}

/** The notebook that a pane shows. One opened for a file has none until the runtime has named it. */
export function paneNotebookId(pane: NotebookPane): string | undefined {
  const { notebookId } = pane.metadata;
  if (notebookId) return uuidIn(notebookId);
  if (notebookOpenState(pane.metadata) || notebookPanePath(pane)) return undefined;
  return notebookIdFromPaneId(pane.id);
}
