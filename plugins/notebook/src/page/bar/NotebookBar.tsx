/*
 * Draws the bar above the cells, with the notebook's path, buttons that act on the whole notebook
 * and the state of its Python. Changes to cells go through the editor, while interrupt and restart
 * are requests to the client whose failures are left to the notices. Busy state, lifecycle and
 * path come from the runtime state, so the buttons follow it by themselves. Several actions hand
 * the focus back to the selected cell, so that typing goes on there.
 */
import { Button, PathLabel, QuestionDialog, Separator, Spinner, TipButton } from '@vorn/ui';
import { FastForward, FlaskConical, Plus, RotateCcw, Square } from 'lucide-react';
import { useState } from 'react';
import { focusSelectedCell, goOnInCell } from '../earlyKeys';
import { useNotebookPage } from '../useNotebookPage';
import { pathBelow } from '../session/paths';
import { useIsBusy, usePageState, useRuntimeState } from '../session/useSession';

/** Says which notebook it is, and what can be done with all of it. */
export function NotebookBar({ isRailOpen, onToggleRail }: { isRailOpen: boolean; onToggleRail?: () => void }) {
  // Both come from the page's provider, so the bar can only be rendered inside it.
  const { editor, client } = useNotebookPage();
  const isBusy = useIsBusy();
  return (
    <header
      className="flex h-9 flex-none items-center gap-1 border-b border-border-subtle pr-1.5 pl-3 text-xs"
      onClick={goOnInCell(editor)}
    >
      <NotebookPath />
      <Button variant="ghost" size="xs" onClick={() => editor.runAll()}>
        <FastForward data-icon="inline-start" className="size-3" />
        <span className="max-[20rem]:sr-only">Run all</span>
      </Button>
      <TipButton
        aria-label="Interrupt"
        disabled={!isBusy}
        className="text-foreground"
        onClick={() => {
          // The notices tell how Python stands.
          void client.request('interrupt').catch(() => {});
          // The button is soon disabled, and would keep the keys for itself.
          focusSelectedCell(editor);
        }}
      >
        <Square />
      </TipButton>
      <RestartButton />
      <TipButton
        aria-label="Add cell"
        className="text-foreground"
        onClick={() => editor.insert(1, { isEditing: true })}
      >
        <Plus />
      </TipButton>
      <Separator orientation="vertical" className="mx-1 my-2.25" />
      <PythonButton isBusy={isBusy} isRailOpen={isRailOpen} onClick={onToggleRail} />
    </header>
  );
}

function RestartButton() {
  const { client, editor } = useNotebookPage();
  // Decides whether a restart needs a question. Recorded runs in a running kernel are taken as a
  // sign of variables; with no runs, or in any other lifecycle, Python is restarted straight away.
  const hasVariables = useRuntimeState(
    ({ lifecycle, runs }) => lifecycle === 'Running' && Object.keys(runs).length > 0,
  );
  const [isAsking, setAsking] = useState(false);
  const restart = () => {
    // Closes the question when the restart comes from its answer, and changes nothing when it
    // comes directly from the button.
    setAsking(false);
    // The notices tell how Python stands.
    void client.request('restart').catch(() => {});
  };
  return (
    <>
      <TipButton
        aria-label="Restart Python"
        className="text-foreground"
        onClick={() => (hasVariables ? setAsking(true) : restart())}
      >
        <RotateCcw />
      </TipButton>
      <QuestionDialog
        open={isAsking}
        // Who writes on means the cell, and not this button.
        finalFocus={() => {
          // The focus is placed by hand, and false is returned so that the dialog does not then
          // send it back to the button that opened it.
          focusSelectedCell(editor);
          return false;
        }}
        title="Restart Python?"
        description="Its variables will be gone. The results in the notebook stay."
        onClose={() => setAsking(false)}
        answers={[{ label: 'Restart', variant: 'destructive', run: restart }]}
      />
    </>
  );
}

function NotebookPath() {
  const { session } = useNotebookPage();
  // The title stands in for a notebook that has no path yet.
  const { folder, title } = usePageState(session);
  const path = useRuntimeState((state) => state.path);
  // With a path, the steps are those below the folder; without one there is a single step, which
  // is empty if there is no title either.
  const steps = path ? pathBelow(folder, path) : [title ?? ''];
  // In a narrow pane there is only room for a letter of it, and the tab has the name.
  const className = 'min-w-12 max-[20rem]:invisible max-[20rem]:min-w-0';
  // The full path appears on hovering, as the steps shown may leave out the folder.
  return <PathLabel {...{ steps, className }} title={path ?? undefined} />;
}

interface PythonButtonProps {
  isBusy: boolean;
  isRailOpen: boolean;
  /**
   * Undefined when the presentation shows no rail. The button then still tells the state of Python
   * but does nothing on a click.
   */
  onClick: (() => void) | undefined;
}

function PythonButton({ isBusy, isRailOpen, onClick }: PythonButtonProps) {
  const python = useRuntimeState((state) => state.python);
  // Shows the spinner while Python is being prepared, too. The spoken label says 'busy' only for
  // `isBusy`, so the two can differ during a start.
  const isStarting = useRuntimeState(({ lifecycle }) => ['Starting', 'Installing', 'SettingUp'].includes(lifecycle));
  const name = pythonName(python);
  return (
    <Button
      variant="ghost"
      size="xs"
      aria-label={`${name}${isBusy ? ': busy' : ''}`}
      aria-expanded={isRailOpen}
      className="min-w-0 shrink font-normal text-muted-foreground"
      onClick={onClick}
    >
      {isBusy || isStarting ? (
        <Spinner data-icon="inline-start" aria-hidden className="size-3 text-info" />
      ) : (
        <FlaskConical data-icon="inline-start" className="size-3" />
      )}
      <span className="truncate">{name}</span>
    </Button>
  );
}

/** "atlas · Python 3.12"; one of the system is only "Python 3.12". */
function pythonName(python: { name: string; version: string } | null): string {
  // No Python is known yet, so the button keeps a plain name rather than an empty label.
  if (!python) return 'Python';
  // Keeps the first two parts: '3.12.4' becomes 'Python 3.12', and a version of one part stays as
  // it is.
  const version = `Python ${python.version.split('.').slice(0, 2).join('.')}`;
  // An environment that is itself called 'Python' would otherwise read 'Python · Python 3.12'.
  return python.name === 'Python' ? version : `${python.name} · ${version}`;
}
