/*
 * Shows one notebook: the bar, notices, cells with their search, the Python rail and, when saving
 * needs an answer, a question. Once the session has a client, an editor is built around it and
 * shared with the parts below through the provider. Until then NotOpen tells how the connection
 * stands. The session owns saving and connecting, the client carries requests to the runtime, and
 * the editor is handed to onReady so that the keyboard can go to it.
 */
import {
  Button,
  ChangedOnDiskDialog,
  EmptyState,
  FindScope,
  OncePaused,
  QuestionDialog,
  Spinner,
  TooltipProvider,
} from '@vorn/ui';
import { CircleAlert } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import type { NotebookConnectMessage } from '../contracts';
import { NotebookBar } from './bar/NotebookBar';
import { NotebookNotices } from './bar/NotebookNotices';
import { CellList } from './cells/CellList';
import { lastPlace, rememberChosenCell } from './cells/lastPlace';
import { NotebookEditor } from './cells/NotebookEditor';
import { NotebookPageProvider, useNotebookPage } from './useNotebookPage';
import { PythonRail } from './rail/PythonRail';
import type { PageSession } from './session/PageSession';
import { fileNameOf } from './session/paths';
import { usePageState, useRuntimeState } from './session/useSession';

interface NotebookPageProps {
  session: PageSession;
  bootstrap: NotebookConnectMessage['bootstrap'];
  /** The keyboard has its place. */
  onReady: (editor: NotebookEditor) => void;
}

export function NotebookPage({ session, bootstrap, onReady }: NotebookPageProps) {
  const { client, isAskingToOverwrite } = usePageState(session);
  const { outputDocumentUrl, presentation } = bootstrap;
  // Open at first only if `initialCollapsed` is explicitly false; without a presentation it starts
  // closed. This is read once, and afterwards the person's choice counts.
  const [isRailOpen, setRailOpen] = useState(presentation?.rail.initialCollapsed === false);
  // Rebuilt only for another client, session or output address. A new editor on every render would
  // lose its state and call onReady each time.
  const parts = useMemo(() => {
    if (!client) return undefined;
    const run = async (ids: string[]) => {
      // Has to finish before the cells are sent. The request itself is not waited for, so `run` is
      // done once it is on its way and not when the cells have ended.
      await session.takeBack();
      const cells = ids.map((id) => ({ id }));
      // What goes wrong stands below the cell or in a notice.
      client.request('execute', { cells }).catch(() => {});
    };
    // Looks at the client's state at each call, so the editor does not work with the runs of the
    // moment it was built.
    const isRunning = (id: string) => client.state.runs[id]?.status === 'running';
    // A new editor starts at the cell, and in the mode, that was last in use, so a new client does
    // not throw the person back to the top.
    const { chosenCell, isEditing } = lastPlace();
    const editor = new NotebookEditor(client.notebook, run, isRunning, chosenCell, isEditing);
    rememberChosenCell(editor);
    return { client, session, outputDocumentUrl, editor };
  }, [client, session, outputDocumentUrl]);
  // After rendering, so that the parts the editor belongs to are on the page when the keyboard
  // goes there.
  useEffect(() => {
    if (parts) onReady(parts.editor);
  }, [parts, onReady]);
  // Has to come after the hooks above, which React needs in the same order on every render.
  if (!parts) return <NotOpen session={session} />;
  // The rail needs both: `visible` from the presentation and the open state here. If it is not
  // visible, the bar gets no function to toggle it.
  const rail = presentation?.rail;
  return (
    <NotebookPageProvider value={parts}>
      <TooltipProvider>
        <div className="flex h-full flex-col">
          <NotebookBar
            isRailOpen={isRailOpen}
            onToggleRail={rail?.visible ? () => setRailOpen(!isRailOpen) : undefined}
          />
          <NotebookNotices />
          <div className="relative flex min-h-0 flex-1">
            <FindScope
              placeholder="Find in notebook"
              qaPrefix="notebook-find"
              searchRootSelector=".notebook-cells"
              className="flex min-w-0 flex-1"
            >
              <CellList />
            </FindScope>
            {rail?.visible && isRailOpen && <PythonRail side={rail.side} onClose={() => setRailOpen(false)} />}
          </div>
          {isAskingToOverwrite && (
            <OncePaused>
              <SaveQuestion />
            </OncePaused>
          )}
        </div>
      </TooltipProvider>
    </NotebookPageProvider>
  );
}

/** The notebook's file is not as it was left, or not there. */
function SaveQuestion() {
  const { session } = useNotebookPage();
  const path = useRuntimeState((state) => state.path);
  const missingFile = useRuntimeState((state) => state.missingFile);
  // The only save here that overwrites. It serves the changed file as well as the old name of a
  // missing one.
  const saveHere = () => session.save({ overwrite: true });
  // Without a path or a missing file there is no name to ask about, so the question is about the
  // contents: reload, overwrite or cancel.
  if (!path || !missingFile) {
    return (
      <ChangedOnDiskDialog
        onCancel={session.keepUnsaved}
        onReload={() => void session.reload()}
        onOverwrite={saveHere}
      />
    );
  }
  const name = fileNameOf(path);
  // With a known new name there are two answers and the new name is the prominent one; without it,
  // 'Save again' is the only one offered.
  const { renamedTo } = missingFile;
  const saveThere = async (renamed: string) => {
    // The session has to follow the renamed file before it saves. This save does not overwrite,
    // unlike saveHere.
    await session.followFile(renamed);
    await session.save();
  };
  return (
    <QuestionDialog
      title={renamedTo ? 'File renamed' : 'File renamed or deleted'}
      description={
        renamedTo
          ? `${name} is now ${fileNameOf(renamedTo)}. Under which name is it saved?`
          : `${name} is no longer in its folder.`
      }
      onClose={session.keepUnsaved}
      answers={[
        { label: renamedTo ? 'Use old name' : 'Save again', variant: renamedTo ? 'outline' : 'default', run: saveHere },
        ...(renamedTo ? [{ label: 'Use new name', run: () => saveThere(renamedTo) }] : []),
      ]}
    />
  );
}

/** Until the notebook is there. */
function NotOpen({ session }: { session: PageSession }) {
  const { connection } = usePageState(session);
  // Asked first, as the notebook itself is fine here: the way on is to take it back, not to try
  // again.
  if (connection.status === 'elsewhere') {
    return (
      <EmptyState role="status" className="h-full" title="This notebook is shown in another tab or window.">
        <Button variant="outline" size="sm" onClick={session.regainFocus}>
          Show it here
        </Button>
      </EmptyState>
    );
  }
  // An offline connection with no problem named still counts as opening, so the error below always
  // has a text to show.
  if (connection.status !== 'offline' || !connection.problem) {
    // Mostly over before anyone could read it.
    return (
      <EmptyState
        role="status"
        className="h-full animate-late"
        icon={<Spinner aria-hidden />}
        title="Opening notebook…"
      />
    );
  }
  return (
    <EmptyState
      role="alert"
      className="h-full"
      icon={<CircleAlert />}
      title="Could not open the notebook"
      description={connection.problem}
    >
      <Button variant="outline" size="sm" onClick={() => void session.tryAgain()}>
        Try again
      </Button>
    </EmptyState>
  );
}
