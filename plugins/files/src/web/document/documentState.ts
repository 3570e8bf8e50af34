import { type FileReadResult, joinWorkspacePath, type UnsavedText } from '../../contracts';

/** One open file, with what is typed into it. */
export interface FileDocument {
  selectedPath: string | null;
  /** Its path when it was opened. A file that moves since then stays in its editor. */
  openedPath: string | null;
  /** The folder of the file that was last loaded. */
  workspaceDirectory: string | null;
  file: FileReadResult | null;
  loading: boolean;
  /** Why the file could not be opened. */
  error: string | null;
  /** Why it could not be saved. The text stays as it is. */
  saveError: string | null;
  /** The place to show, counted from 1. */
  revealLine?: number;
  revealColumn?: number;
  draft: string;
  /** The text as it was last loaded or saved. */
  originalContents: string;
  /** Names `originalContents` on disk. */
  revision: string | null;
  /** Names the text on disk that the draft goes on from: a former one, once somebody has undone what came from there. */
  draftRevision: string | null;
  /** Names the text that the editor got last. Neither a key nor a save changes it, or the caret would jump. */
  editorRevision: string | null;
  /** Another one makes the editor take the text afresh. */
  reloadVersion: number;
  /** Shown as a page, a diagram or a table, not as source. */
  rendered: boolean;
  /** Where the caret was when the text was kept, counted from 0. */
  caret?: UnsavedText['place'];
  /** Somebody else has changed the file since it was loaded. */
  conflict: boolean;
  /** Its file was deleted or moved away. A text is nowhere else any more, so it counts as unsaved. */
  gone: boolean;
  saving: boolean;
}

export const emptyDocument: FileDocument = {
  selectedPath: null,
  openedPath: null,
  workspaceDirectory: null,
  file: null,
  loading: false,
  error: null,
  saveError: null,
  draft: '',
  originalContents: '',
  revision: null,
  draftRevision: null,
  editorRevision: null,
  reloadVersion: 0,
  rendered: false,
  conflict: false,
  gone: false,
  saving: false,
};

interface Place {
  line?: number;
  column?: number;
}
interface Loaded {
  file: FileReadResult;
  workspaceDirectory: string;
}

export type FileDocumentAction =
  | ({ type: 'open-started'; relativePath: string } & Place)
  | ({ type: 'open-succeeded'; reload: boolean } & Loaded)
  | { type: 'unsaved-text-found'; text: UnsavedText; workspaceDirectory: string; gone: boolean }
  | ({ type: 'refresh-succeeded' } & Loaded)
  | { type: 'relocated'; workspaceDirectory: string; relativePath: string }
  | { type: 'open-failed'; message: string }
  | { type: 'reload-failed'; message: string }
  | ({ type: 'revealed' } & Place)
  | { type: 'draft-changed'; contents: string; diskRevision: string | undefined }
  | { type: 'save-started' }
  | { type: 'save-succeeded'; contents: string; expectedRevision: string; revision: string }
  | { type: 'save-failed'; message: string }
  | { type: 'conflict-changed'; conflict: boolean }
  | { type: 'gone-changed'; gone: boolean }
  | { type: 'discarded' }
  | { type: 'rendered-changed'; rendered: boolean }
  | { type: 'reset' };

const extensionOf = (path: string) => /[^/]\.([^./]+)$/.exec(path)?.[1]?.toLowerCase() ?? '';

export const isMarkdownPath = (path: string): boolean => ['md', 'mdown', 'markdown'].includes(extensionOf(path));
export const isMermaidPath = (path: string): boolean => ['mmd', 'mermaid'].includes(extensionOf(path));
export const isNotebookPath = (path: string): boolean => extensionOf(path) === 'ipynb';

/** What divides the cells of a table that is a text. */
export function delimiterOf(path: string): ',' | '\t' | undefined {
  const extension = extensionOf(path);
  if (extension === 'csv') return ',';
  return extension === 'tsv' ? '\t' : undefined;
}

/** Diagrams and tables open as what they show, unless a line is asked for. */
const opensRendered = (path: string, line: number | undefined) =>
  line === undefined && (isMermaidPath(path) || delimiterOf(path) !== undefined);

export const hasEdits = ({ file, revision, draft, originalContents }: FileDocument): boolean =>
  file?.kind === 'text' && revision !== null && draft !== originalContents;

export const isDirty = (document: FileDocument): boolean =>
  hasEdits(document) || (document.gone && document.file?.kind === 'text' && document.revision !== null);

function load(document: FileDocument, { file, workspaceDirectory }: Loaded): FileDocument {
  const contents = file.kind === 'text' ? file.contents : '';
  const revision = (file.kind === 'text' && file.revision) || null;
  // After a save the file can become again what the editor had begun with, such as when git takes a change back.
  const isBack = revision === document.editorRevision && contents !== document.draft;
  return {
    ...document,
    reloadVersion: document.reloadVersion + (isBack ? 1 : 0),
    file,
    workspaceDirectory,
    loading: false,
    error: null,
    saveError: null,
    draft: contents,
    originalContents: contents,
    revision,
    draftRevision: revision,
    editorRevision: revision,
    caret: undefined,
    conflict: false,
    gone: false,
    saving: false,
  };
}

const hidden = { revealLine: undefined, revealColumn: undefined };

export function reduceFileDocument(document: FileDocument, action: FileDocumentAction): FileDocument {
  switch (action.type) {
    case 'open-started': {
      const { relativePath, line, column } = action;
      const isSameFile = relativePath === document.selectedPath;
      const staysOpen = isSameFile && line === undefined;
      return {
        ...document,
        selectedPath: relativePath,
        openedPath: isSameFile ? document.openedPath : relativePath,
        revealLine: line,
        revealColumn: column,
        loading: true,
        error: null,
        rendered: staysOpen ? document.rendered : opensRendered(relativePath, line),
      };
    }
    case 'open-succeeded': {
      const loaded = load(document, action);
      return action.reload ? { ...loaded, reloadVersion: document.reloadVersion + 1 } : loaded;
    }
    case 'unsaved-text-found': {
      const { workspaceDirectory, text, gone } = action;
      const { contents, originalContents, revision } = text;
      const file = { kind: 'text', contents, byteLength: contents.length, truncated: false, revision } as const;
      // The editor of a view that slept still has the text from before.
      const reloadVersion = document.reloadVersion + (document.file && document.draft !== contents ? 1 : 0);
      const loaded = load(document, { file, workspaceDirectory });
      return { ...loaded, originalContents, caret: text.place, reloadVersion, gone };
    }
    case 'refresh-succeeded':
      return { ...load(document, action), ...hidden };
    case 'relocated': {
      const { workspaceDirectory, relativePath } = action;
      const place = { workspaceDirectory, selectedPath: relativePath };
      const path = joinWorkspacePath(workspaceDirectory, relativePath);
      // Where only the folder is another one, a file that is gone still is.
      const gone =
        document.gone && path === joinWorkspacePath(document.workspaceDirectory ?? '', document.selectedPath ?? '');
      return { ...document, ...place, ...hidden, loading: false, saving: false, error: null, saveError: null, gone };
    }
    case 'open-failed':
      return {
        ...document,
        file: null,
        workspaceDirectory: null,
        loading: false,
        error: action.message,
        draft: '',
        originalContents: '',
        revision: null,
        draftRevision: null,
        editorRevision: null,
        conflict: false,
        gone: false,
      };
    case 'reload-failed':
      return { ...document, loading: false, saveError: action.message };
    case 'revealed':
      return { ...document, revealLine: action.line, revealColumn: action.column, rendered: false };
    case 'draft-changed': {
      const { contents, diskRevision = document.draftRevision } = action;
      if (contents === document.draft) return document;
      // Saves since then have changed nothing but what this editor had.
      const isPresent = contents === document.originalContents || diskRevision === document.editorRevision;
      return { ...document, draft: contents, draftRevision: isPresent ? document.revision : diskRevision };
    }
    case 'save-started':
      return { ...document, saving: true };
    case 'save-succeeded': {
      const { contents, expectedRevision, revision } = action;
      const ended = { saving: false, conflict: false, gone: false, saveError: null };
      // Somebody may have gone back further while it was written.
      const draftRevision = document.draftRevision === expectedRevision ? revision : document.draftRevision;
      return { ...document, ...ended, originalContents: contents, revision, draftRevision };
    }
    case 'save-failed':
      return { ...document, saving: false, saveError: action.message };
    case 'conflict-changed':
      return { ...document, conflict: action.conflict, saving: false };
    case 'gone-changed':
      return action.gone === document.gone
        ? document
        : { ...document, gone: action.gone, conflict: false, saveError: null };
    case 'discarded':
      return {
        ...document,
        draft: document.originalContents,
        draftRevision: document.revision,
        conflict: false,
        gone: false,
        saveError: null,
        reloadVersion: document.reloadVersion + 1,
      };
    case 'rendered-changed':
      return { ...document, rendered: action.rendered };
    case 'reset':
      return emptyDocument;
  }
}
