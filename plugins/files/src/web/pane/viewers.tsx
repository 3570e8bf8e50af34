import type { ComponentType } from 'react';
import { delimiterOf, type FileDocument, isMarkdownPath, isMermaidPath } from '../document/documentState';
import type { FileDocumentController } from '../document/FileDocumentController';

/** What a view of a file gets. */
export interface FileViewProps {
  workSessionId: string;
  workspaceDirectory: string;
  relativePath: string;
  /** As it stands now, with what was typed and not saved. */
  document: FileDocument;
  controller: FileDocumentController;
  /** Opens another file of the same folder, in a tab of its own. */
  openFile(relativePath: string): void;
}

interface FileViewer {
  /** The first viewer that takes the document shows it; what nobody takes is shown as text. */
  takes(document: FileDocument, path: string): boolean;
  /** The code behind it comes with the first such file. */
  load(): Promise<ComponentType<FileViewProps>>;
}

export const fileViewers: readonly FileViewer[] = [
  {
    takes: ({ file }) => file?.kind === 'image',
    load: async () => (await import('./ImageFileView')).ImageFileView,
  },
];

/** The button that changes between the source of a file and what it shows; the words are its tooltip. */
export function renderedToggle(path: string, isRendered: boolean): string | undefined {
  if (delimiterOf(path)) return isRendered ? 'Edit source' : 'Show as table';
  const language = isMermaidPath(path) ? 'Mermaid' : isMarkdownPath(path) ? 'Markdown' : undefined;
  return language && (isRendered ? `Show ${language} source` : `Show rendered ${language}`);
}
