/*
 * Turns what the session and the Python runtime report into one-line notices, several of which can
 * stand at once. Page state and runtime state come in through hooks, and the connection status
 * decides which notices may show: those about Python, a missing file or a change on disk need it
 * to be online. Every line is drawn by the same component, which also runs the offered action and
 * locks its button meanwhile. Actions only call the session or the client; a notice goes away when
 * the state behind it changes, not because its button was pressed.
 */
import type { YNotebook } from '@jupyter/ydoc';
import { Button, mergeClasses, Spinner, useTickingNow } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { goOnInCell } from '../earlyKeys';
import { useNotebookPage } from '../useNotebookPage';
import { fileNameOf } from '../session/paths';
import { usePageState, useRuntimeState } from '../session/useSession';
import { inWords, usePackageRequest } from './usePackageRequest';

/**
 * `isError` decides between the roles `alert` and `status`, not just the color. The title of an
 * action is its identity as well as its label, so two actions with one title count as the same
 * while either runs.
 */
interface NoticeProps {
  children: ReactNode;
  isError?: boolean;
  isBusy?: boolean;
  action?: { title: string; run: () => unknown };
}

/** One line below the bar, at the place where it matters. */
function Notice({ children, isError, isBusy, action }: NoticeProps) {
  const { editor } = useNotebookPage();
  /** The title of the action that was chosen: while it runs the notice may come to offer another one. */
  const [running, setRunning] = useState<string>();
  // Compares titles, so a new action can be pressed while the old one still runs. If "Save again"
  // is under way and the file turns out to be renamed, the same notice offers "Use new name" with
  // its button enabled.
  const isRunning = running !== undefined && running === action?.title;
  // `act` is called apart from its action object, so a method handed over directly, such as
  // `session.tryAgain`, can't rely on `this`.
  const run = async ({ title, run: act }: NonNullable<typeof action>) => {
    setRunning(title);
    // Awaiting inside the `try` covers plain return values, promises that reject and errors thrown
    // at once alike. In each case the line after it still unlocks the button.
    try {
      await act();
    } catch {
      // The notice stays, and says what is wrong.
    }
    // Clears only its own title. If a second action was started meanwhile, the end of the first
    // must not unlock the button of the second.
    setRunning((latest) => (latest === title ? undefined : latest));
  };
  return (
    <div
      role={isError ? 'alert' : 'status'}
      onClick={goOnInCell(editor)}
      className={mergeClasses(
        'flex min-h-8 flex-none items-center gap-2 border-b border-border-subtle px-3 py-1 text-xs leading-snug text-muted-foreground',
        isError && 'text-destructive',
      )}
    >
      {isError && <TriangleAlert className="flex-none" />}
      {(isBusy || isRunning) && <Spinner aria-hidden className="size-3 flex-none text-info" />}
      <span className="min-w-0 flex-1 wrap-break-word">{children}</span>
      {action && (
        <Button variant="outline" size="xs" disabled={isRunning} onClick={() => void run(action)}>
          {action.title}
        </Button>
      )}
    </div>
  );
}

export function NotebookNotices() {
  const { session } = useNotebookPage();
  const { connection, saveProblem, isAskingToOverwrite, ...page } = usePageState(session);
  const runtimeKeepProblem = useRuntimeState((state) => state.keepProblem);
  // Offline, the page's own report on keeping the text counts; in every other status the runtime's
  // does. The same value tells the offline notice whether it may promise that the text is kept. A
  // problem with saving takes precedence over it further down.
  const keepProblem = connection.status === 'offline' ? page.keepProblem : runtimeKeepProblem;
  const changedOnDisk = useRuntimeState((state) => state.changedOnDisk);
  return (
    <>
      {connection.status === 'online' && <PythonNotice />}
      <LanguageNotice />
      {connection.status === 'elsewhere' && (
        <Notice action={{ title: 'Show it here', run: session.regainFocus }}>
          This notebook is shown in another tab or window.
        </Notice>
      )}
      {connection.status === 'offline' && <OfflineNotice {...connection} isKept={!keepProblem} />}
      {connection.status === 'online' && <MissingFileNotice />}
      {changedOnDisk && connection.status === 'online' && (
        // Whoever asks for the question does not write: the click gives the cell the keyboard only afterwards.
        <Notice action={{ title: 'Choose version', run: () => flushSync(session.askToOverwrite) }}>
          The file has changed on disk. You see your unsaved changes.
        </Notice>
      )}
      {keepProblem && !saveProblem && <Notice isError>What you write isn't being saved. {keepProblem}</Notice>}
      {saveProblem && !isAskingToOverwrite && (
        <Notice isError action={{ title: 'Save again', run: () => session.save() }}>
          {saveProblem}
        </Notice>
      )}
    </>
  );
}

function LanguageNotice() {
  const { client } = useNotebookPage();
  // The selector ignores the runtime state and reads the notebook's metadata. It returns a plain
  // string, so equal answers compare as equal.
  const language = useRuntimeState(() => languageOf(client.notebook));
  // Matches anywhere and in any case: "Python" and "ipython" stay silent, "julia" brings the
  // notice. The `false` of a match draws nothing.
  return !/python/i.test(language) && <Notice>This notebook is written in {language}. Only Python runs here.</Notice>;
}

/** As the notebook's file names it. */
function languageOf(notebook: YNotebook): string {
  const info = notebook.getMetadata('language_info') as { name?: string } | undefined;
  const kernel = notebook.getMetadata('kernelspec') as { language?: string } | undefined;
  // A notebook that has neither entry counts as Python, so a new one without metadata shows no
  // language notice.
  return info?.name ?? kernel?.language ?? 'python';
}

function MissingFileNotice() {
  const { session } = useNotebookPage();
  const path = useRuntimeState((state) => state.path);
  const missingFile = useRuntimeState((state) => state.missingFile);
  if (!path || !missingFile) return null;
  const { renamedTo } = missingFile;
  // Without a new name the file can only be written again at its old path, which needs
  // `overwrite`. With one, the session can follow the file instead.
  if (!renamedTo) {
    return (
      <Notice action={{ title: 'Save again', run: () => session.save({ overwrite: true }) }}>
        {fileNameOf(path)} was renamed or deleted.
      </Notice>
    );
  }
  return (
    <Notice action={{ title: 'Use new name', run: () => session.followFile(renamedTo) }}>
      {fileNameOf(path)} was renamed to {fileNameOf(renamedTo)}.
    </Notice>
  );
}

/** The runtime is mostly back before anyone could read this. */
const BACK_SOON_MS = 3000;

function OfflineNotice({ since, problem, isKept }: { since: number; problem?: string; isKept: boolean }) {
  const { session } = useNotebookPage();
  // With `since` at 10,000, nothing shows at 12,000 because 2,000 is below the limit; at 13,000
  // the notice appears. A known problem doesn't wait for that, and its text replaces the whole
  // default sentence.
  const isBackSoon = useTickingNow(1000) - since < BACK_SOON_MS;
  if (isBackSoon && !problem) return null;
  return (
    <Notice isError action={{ title: 'Try again', run: session.tryAgain }}>
      {problem ?? `The notebook runtime is not available.${isKept ? ' What you write is kept.' : ''}`}
    </Notice>
  );
}

function PythonNotice() {
  const { client } = useNotebookPage();
  const lifecycle = useRuntimeState((state) => state.lifecycle);
  const problem = useRuntimeState((state) => state.problem);
  // Called before the early returns, since hooks must run in the same order on each render.
  const request = usePackageRequest();
  const restart = { title: 'Restart', run: () => client.request('restart') };
  if (lifecycle === 'SettingUp') return <Notice isBusy>Python is being set up…</Notice>;
  if (lifecycle === 'Installing') {
    return (
      <Notice isBusy action={{ title: 'Stop', run: () => client.request('interrupt') }}>
        Installing {request ? inWords(request.packages) : 'packages'}…
      </Notice>
    );
  }
  // Comes before the checks for an ended or failed Python, so a pending request is shown instead
  // of their restart action. The problem, if there is one, gets a line of its own above it.
  if (request) {
    return (
      <>
        {problem && <Notice isError>{problem}</Notice>}
        <Notice action={{ title: 'Install', run: request.approve }}>
          This notebook needs {inWords(request.packages)}.
          {request.suspicions.map((suspicion) => (
            <strong key={suspicion.package} className="ml-1 font-medium text-warning">
              {suspicion.package} looks like {suspicion.similar_to}.
            </strong>
          ))}
        </Notice>
      </>
    );
  }
  if (lifecycle === 'Ended') return <Notice action={restart}>Python has ended. Its variables are gone.</Notice>;
  // A problem can also come up while Python runs; then the button says "Restart". Otherwise it
  // says "Try again", but both send the same `restart` request.
  if (lifecycle === 'Failed' || problem) {
    return (
      <Notice isError action={lifecycle === 'Running' ? restart : { ...restart, title: 'Try again' }}>
        {problem ?? 'Python could not be started.'}
      </Notice>
    );
  }
  return null;
}
