import { getFiletypeFromFileName } from '@pierre/diffs';
import { EditStateManager } from '@pierre/diffs/edit';
import type { StateOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';

/** What an earlier view of the pane has left of a text comes back with it, but only where it is still that text. */
function editStateKey(paneId: string, name: string, contents: string): string {
  const kept = EditStateManager.get('file', paneId);
  if (kept?.document.getText() === contents) {
    // It may have been renamed since, and the library takes another name or language for another file.
    kept.fileInfo.name = name;
    const value = getFiletypeFromFileName(name);
    Object.defineProperty(kept.document, 'languageId', { configurable: true, value });
  } else if (kept) EditStateManager.clear('file', paneId);
  return paneId;
}

/** The panes whose editors may have left something. */
const edited = new Set<string>();

/** Of the last hundred editors the library keeps the whole text, with all that could be undone. */
function forgetClosedPanes({ byWorkSession }: StateOf<typeof panesObject>): void {
  const open = new Set(Object.values(byWorkSession).flatMap(({ panes }) => panes.map(({ id }) => id)));
  for (const paneId of edited) {
    if (open.has(paneId)) continue;
    EditStateManager.clear('file', paneId);
    edited.delete(paneId);
  }
}

/** Names what can be undone in a pane, so that its next view has it, too. It is forgotten with the pane. */
export function useKeptEdits(paneId: string, controller: FileDocumentController, name: string): () => string {
  const panes = useDomainObject(panesObject);
  useEffect(() => {
    if (panes) forgetClosedPanes(panes.getState());
    edited.add(paneId);
  }, [panes, paneId]);

  // The view draws its text anew for each other function that it gets.
  return useCallback(() => editStateKey(paneId, name, controller.getState().draft), [paneId, controller, name]);
}
