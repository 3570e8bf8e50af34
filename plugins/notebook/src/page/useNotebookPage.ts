/*
 * Carries the parts of one notebook page down its React tree through a context, so components
 * below the provider reach them without props.
 */
import type { NotebookClient } from '@vorn/notebook-client/protocol';
import { createContext, useContext } from 'react';
import type { NotebookEditor } from './cells/NotebookEditor';
import type { PageSession } from './session/PageSession';

export interface NotebookPageParts {
  session: PageSession;
  client: NotebookClient;
  editor: NotebookEditor;
  /** Where results run that may do anything. */
  outputDocumentUrl: string;
}

const NotebookPageContext = createContext<NotebookPageParts | undefined>(undefined);
export const NotebookPageProvider = NotebookPageContext.Provider;

export function useNotebookPage(): NotebookPageParts {
  const parts = useContext(NotebookPageContext);
  // The context starts as undefined, so a component outside the provider fails here and not later.
  if (!parts) throw new Error('This belongs into a notebook page.');
  return parts;
}
