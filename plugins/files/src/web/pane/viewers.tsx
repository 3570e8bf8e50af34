import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import type { ComponentType } from 'react';
import {
  delimiterOf,
  type FileDocument,
  isMarkdownPath,
  isMermaidPath,
  isNotebookPath,
} from '../document/documentState';
import type { FileDocumentController } from '../document/FileDocumentController';

/** What a view of a file gets. */
export interface FileViewProps {
  workSessionId: string;
  paneId: string;
  workspaceDirectory: string;
  relativePath: string;
  /** As it stands now, with what was typed and not saved. */
  document: FileDocument;
  controller: FileDocumentController;
  /** Opens another file of the same folder, in a tab of its own. */
  openFile(relativePath: string): void;
  /** Takes the place that wants the keyboard. */
  keyboardRef: PaneProps['keyboardRef'];
}

interface FileViewer {
  /** The first viewer that takes the document shows it; what nobody takes is shown as text. */
  takes(document: FileDocument, path: string): boolean;
  /** The code behind it comes with the first such file. */
  load(): Promise<ComponentType<FileViewProps>>;
}

export const fileViewers: readonly FileViewer[] = [
  {
    takes: (_document, path) => isNotebookPath(path),
    load: async () => (await import('./NotebookHandOff')).NotebookHandOff,
  },
  {
    takes: ({ file }) => file?.kind === 'image',
    load: async () => (await import('./MediaFileViews')).ImageFileView,
  },
  {
    takes: ({ file, rendered }, path) =>
      file?.kind === 'table' || (file?.kind === 'text' && rendered && delimiterOf(path) !== undefined),
    load: async () => (await import('../table/TableFileView')).TableFileView,
  },
  {
    takes: ({ file, rendered }, path) => file?.kind === 'text' && rendered && isMermaidPath(path),
    load: async () => (await import('./MediaFileViews')).DiagramFileView,
  },
  {
    takes: ({ file, rendered }, path) => file?.kind === 'text' && rendered && isMarkdownPath(path),
    load: async () => (await import('../preview/MarkdownFileView')).MarkdownFileView,
  },
];

/** The button that changes between the source of a file and what it shows; the words are its tooltip. */
export function renderedToggle(path: string, isRendered: boolean): string | undefined {
  if (delimiterOf(path)) return isRendered ? 'Edit source' : 'Show as table';
  const language = isMarkdownPath(path) ? 'Markdown' : isMermaidPath(path) ? 'Mermaid' : undefined;
  return language && (isRendered ? `Show ${language} source` : `Show rendered ${language}`);
}
