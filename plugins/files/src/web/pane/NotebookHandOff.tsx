/*
 * Stands in the place of a notebook's content and offers a button that opens the file through the
 * session's panes. The path is joined from the folder and the relative path and given to
 * openFileInSession, and the kind of the pane that comes back tells whether it worked. A failure
 * is shown under the button, which can then be pressed again.
 */
import { messageOf, trackEvent } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { Button, EmptyState, FieldError } from '@vorn/ui';
import { useState } from 'react';
import { FILES_PANE_KIND, FILES_TELEMETRY_EVENTS, joinWorkspacePath, openFileInSession } from '../../contracts';
import { useFilesServices } from '../services';
import type { FileViewProps } from './viewers';

const UNAVAILABLE = 'The Notebook panel is unavailable.';

/** Notebooks have a pane of their own, which this one leads to. */
export function NotebookHandOff({ workSessionId, workspaceDirectory, relativePath }: FileViewProps) {
  const panes = useDomainObject(panesObject);
  const { sdk } = useFilesServices();
  const [isOpening, setOpening] = useState(false);
  const [failure, setFailure] = useState<string>();
  const open = async () => {
    setOpening(true);
    setFailure(undefined);
    try {
      const path = joinWorkspacePath(workspaceDirectory, relativePath);
      const pane = panes && (await openFileInSession(panes, { workSessionId, path }));
      // A pane of the files kind counts as a failure too, since it is not the Notebook panel. Only
      // another kind of pane is reported as an opened notebook.
      if (!pane || pane.kind === FILES_PANE_KIND) setFailure(UNAVAILABLE);
      else trackEvent(sdk, FILES_TELEMETRY_EVENTS.notebookOpened, { source: 'files-button' });
    } catch (error) {
      setFailure(messageOf(error, UNAVAILABLE));
    }
    // The catch above handles a failure, so this line is reached either way and the button is
    // enabled again.
    setOpening(false);
  };
  return (
    <EmptyState
      className="min-h-0 flex-1"
      title="Open as a notebook"
      description="Use the Notebook panel to view and edit this file."
    >
      <Button variant="outline" size="sm" disabled={isOpening} onClick={() => void open()}>
        {isOpening ? 'Opening…' : 'Open in Notebook panel'}
      </Button>
      {failure && <FieldError>{failure}</FieldError>}
    </EmptyState>
  );
}
