/*
 * Decides what a notebook pane shows and asks about unsaved changes before it closes. Behind the
 * account gate the view goes through stages: the pane's record names a notebook, the runtime is
 * available, a new notebook's environment has been prepared, and then the frame with the page
 * mounts. Until then a notice stands in its place, and a failed file or runtime can be tried
 * again. Alongside, the close question registers a guard for the pane, whose promise is settled by
 * what the person picks in the dialog.
 */
import { Listeners, messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  CloseFileTabDialog,
  Empty,
  EmptyContent,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyState,
  EmptyTitle,
  Spinner,
} from '@vorn/ui';
import { CircleAlert, RotateCw } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { notebookOpenState, notebookPanePath, notebooksObject, paneNotebookId } from '../../contracts';
import { NotebookAccountGate } from '../NotebookAccountGate';
import type { NotebookCloseGuards } from './NotebookCloseGuards';
import { NotebookFrame } from './NotebookFrame';

interface NotebookPaneProps extends PaneProps {
  guards: NotebookCloseGuards;
}

export function NotebookPane(props: NotebookPaneProps) {
  // Undefined as long as the pane's record names no notebook. The gate then gets no close
  // question, as there is nothing to ask about.
  const notebookId = paneNotebookId(props.pane);
  return (
    <div className="flex size-full flex-col bg-background">
      <NotebookAccountGate
        pending={<ProgressNotice qaId="notebook-view-loading" title="Loading notebook…" />}
        heading={notebookId && <CloseQuestion {...props} notebookId={notebookId} isSignedOut />}
      >
        <NotebookHostView {...props} />
      </NotebookAccountGate>
    </div>
  );
}

type Runtime = { status: 'checking' } | { status: 'available' } | { status: 'unavailable'; reason: string };

/** Panes without a runtime. Who tries again in one does so for all. */
const waitingPanes = new Listeners();

/** Has the runtime started, and says how that went. Answers of an earlier attempt count no longer. */
function useRuntime(): [Runtime, tryAgain: () => void] {
  const notebooks = useDomainObject(notebooksObject);
  const [attempt, setAttempt] = useState(0);
  // The answer is stored with the attempt and the object it belongs to. When `attempt` goes from 0
  // to 1, the result of attempt 0 stops matching in that same render, so the pane shows "checking"
  // without a reset.
  const [result, setResult] = useState<{ runtime: Runtime; attempt: number; notebooks: typeof notebooks }>();
  useEffect(() => {
    // Until the object is there nobody can be asked, and the runtime counts as "checking".
    if (!notebooks) return undefined;
    let isCurrent = true;
    const show = (runtime: Runtime) => isCurrent && setResult({ runtime, attempt, notebooks });
    // A rejected call becomes an unavailable runtime too, so it ends in a notice with a reason and
    // a retry instead of endless checking.
    notebooks.methods.status().then(
      ({ availability: { status, reason = 'The notebook runtime daemon is unavailable.' } }) =>
        show(status === 'available' ? { status } : { status, reason }),
      (error: unknown) =>
        show({ status: 'unavailable', reason: messageOf(error, 'Could not start the notebook runtime.') }),
    );
    return () => void (isCurrent = false);
  }, [notebooks, attempt]);
  const isCurrent = result?.attempt === attempt && result.notebooks === notebooks;
  const runtime: Runtime = isCurrent ? result.runtime : { status: 'checking' };
  const isWaiting = runtime.status === 'unavailable';
  // Only panes whose runtime is unavailable listen, so trying again leaves working panes alone.
  // The pane that was clicked is one of the listeners and gets its own new attempt this way.
  useEffect(() => (isWaiting ? waitingPanes.add(() => setAttempt((last) => last + 1)) : undefined), [isWaiting]);
  return [runtime, () => waitingPanes.notify()];
}

/** Whether the folder of a new notebook has its environment, as far as there can be one. */
function useEnvironment(isNeeded: boolean, notebookId: string | undefined, directory: string | null, runtime: Runtime) {
  const notebooks = useDomainObject(notebooksObject);
  const [prepared, setPrepared] = useState<string>();
  // A string compares by value as an effect dependency, where a new array would differ on each
  // render. For notebook `n` in `/w` it is `["n","/w"]`, which the effect parses back.
  const wanted = isNeeded && notebookId && directory ? JSON.stringify([notebookId, directory]) : undefined;
  const isAvailable = runtime.status === 'available';
  useEffect(() => {
    if (!wanted || !notebooks || !isAvailable) return undefined;
    let isCurrent = true;
    const [id, workingDirectory] = JSON.parse(wanted) as [string, string];
    const settle = () => isCurrent && setPrepared(wanted);
    // Success and failure settle alike: a folder whose environment could not be prepared must not
    // keep the notebook from opening.
    notebooks.methods.prepareEnvironment({ notebookId: id, workingDirectory }).then(settle, settle);
    return () => void (isCurrent = false);
  }, [wanted, notebooks, isAvailable]);
  // `prepared` holds the pair and not a flag, so a different folder counts as unprepared until its
  // own call has settled. A notebook that has a file, or no directory, waits for nothing.
  return !wanted || prepared === wanted;
}

function NotebookHostView({ workSessionId, pane, directory, keyboardRef, guards }: NotebookPaneProps) {
  const notebooks = useDomainObject(notebooksObject);
  const mode = useDomainState(themeObject, (state) => state.mode) ?? 'light';
  const notebookId = paneNotebookId(pane);
  const openState = notebookOpenState(pane.metadata);
  const [runtime, tryAgain] = useRuntime();
  // Once its page is shown, a notebook that gets a file keeps it.
  const [isNew] = useState(!notebookPanePath(pane));
  const isEnvironmentReady = useEnvironment(isNew, notebookId, directory, runtime);

  const open = useCallback(() => {
    // What goes wrong stands in the pane's record.
    notebooks?.methods.resolvePane({ workSessionId, paneId: pane.id }).catch(() => {});
  }, [notebooks, workSessionId, pane.id]);
  // Its record changes with each attempt: one that fails is the person's to repeat.
  const [hadFailed] = useState(openState === 'error');
  // A notebook that was already in error at mount is left to the person. An error that comes later
  // changes none of these dependencies, so it does not start an attempt by itself.
  useEffect(() => {
    if (!notebookId && !hadFailed) open();
  }, [notebookId, hadFailed, open]);

  const body = (): ReactNode => {
    // Comes before the check for an id: a file that failed to open may have none, and would
    // otherwise show "Opening notebook…" without end.
    if (openState === 'error') {
      return (
        <ErrorNotice
          qaId="notebook-file-open-error"
          title="Could not open the notebook"
          action={<TryAgain qaId="notebook-file-open-retry" onClick={open} />}
        >
          {pane.metadata.notebookOpenError || 'The notebook file could not be opened.'}
        </ErrorNotice>
      );
    }
    if (!notebookId) return <ProgressNotice qaId="notebook-file-opening" title="Opening notebook…" />;
    if (runtime.status === 'checking') {
      return <ProgressNotice qaId="notebook-runtime-starting" title="Starting the notebook runtime…" />;
    }
    if (runtime.status === 'unavailable') {
      return (
        <ErrorNotice
          qaId="notebook-runtime-error"
          title="Could not start the notebook runtime"
          action={<TryAgain qaId="notebook-runtime-retry" onClick={tryAgain} />}
        >
          {runtime.reason}
        </ErrorNotice>
      );
    }
    // Comes after the runtime checks because the preparation starts only once the runtime is
    // available; earlier, this notice would hide that the runtime is starting or has failed.
    if (!isEnvironmentReady) {
      return <ProgressNotice qaId="notebook-environment-preparing" title="Preparing the notebook environment…" />;
    }
    // A page belongs to one notebook.
    return <NotebookFrame key={notebookId} {...{ workSessionId, pane, directory, keyboardRef, notebookId, mode }} />;
  };
  // The question stands beside the body and not in the frame, so the pane keeps its guard while a
  // notice takes the page's place.
  return (
    <div data-qa-id="notebook-view" className="flex size-full min-h-0 flex-col">
      {body()}
      {notebookId && <CloseQuestion {...{ workSessionId, pane, notebookId, guards }} />}
    </div>
  );
}

interface CloseQuestionProps extends Pick<NotebookPaneProps, 'workSessionId' | 'pane' | 'guards'> {
  notebookId: string;
  /** No page is there then, which would tell of changes and save them. */
  isSignedOut?: boolean;
}

/** Asks what becomes of unsaved changes before the pane closes. */
function CloseQuestion({ workSessionId, pane, notebookId, guards, isSignedOut = false }: CloseQuestionProps) {
  const notebooks = useDomainObject(notebooksObject);
  const isDirty = useDomainState(notebooksObject, ({ dirty }) => dirty[notebookId] === true) ?? false;
  const notebookPath = notebookPanePath(pane);
  useEffect(() => {
    if (!isSignedOut) return;
    // The tab shows it. Without a runtime nobody knows.
    notebooks?.methods.hasUnsavedChanges({ notebookId, ...(notebookPath && { notebookPath }) }).catch(() => {});
  }, [isSignedOut, notebooks, notebookId, notebookPath]);
  // Holds the way to answer the close request that is waiting. The dialog is shown as long as this
  // is set.
  const [closing, setClosing] = useState<{ answer: (mayClose: boolean) => void }>();
  // A pane without known changes has no guard. If `canClose` then learns of changes from the
  // runtime, it brings the pane forward and waits until this effect registers one.
  useEffect(() => {
    if (!isDirty && !isSignedOut) return undefined;
    return guards.register(
      workSessionId,
      pane.id,
      () =>
        new Promise((answer) =>
          setClosing((earlier) => {
            // Who asks again waits for this answer.
            earlier?.answer(false);
            // The request before it was just answered with false, so at most one is open and no
            // caller is left with a promise that never settles.
            return { answer };
          }),
        ),
    );
  }, [isDirty, isSignedOut, guards, workSessionId, pane.id]);
  // Nobody can answer a question that is gone.
  useEffect(() => () => closing?.answer(false), [closing]);

  if (!closing || !notebooks) return null;
  const end = (mayClose: boolean) => {
    // Clearing the state makes the cleanup above answer false as well. A promise keeps its first
    // answer, so the one given here stands.
    closing.answer(mayClose);
    setClosing(undefined);
  };
  return (
    <CloseFileTabDialog
      title={pane.title}
      onCancel={() => end(false)}
      onDiscard={async () => {
        // The pane may close only after the changes are discarded. If this call fails, `end` is
        // not reached and the question stays open.
        await notebooks.methods.discard({ notebookId });
        end(true);
      }}
      onSave={async () => {
        if (isSignedOut) return 'Sign in to Vorn to save this notebook.';
        const { outcome, reason, conflict } = await notebooks.methods.save({ notebookId });
        if (conflict) {
          // The notebook's own question takes over, and the pane stays for it.
          end(false);
          return null;
        }
        // After a failure `closing` is still set, so the dialog remains and the person can save
        // again, discard or cancel.
        if (outcome === 'failed') return reason ?? `Could not save ${pane.title}.`;
        // Only a reported save lets the pane close; with any other outcome the question stays.
        if (outcome === 'saved') end(true);
        return null;
      }}
    />
  );
}

interface NoticeProps {
  qaId: string;
  title: string;
}

/**
 * The status role lets a screen reader announce the title when it gets to it, and the spinner is
 * hidden from it as mere decoration.
 */
const ProgressNotice = ({ qaId, title }: NoticeProps) => (
  // Mostly over before anyone could read it.
  <EmptyState data-qa-id={qaId} role="status" className="animate-late" icon={<Spinner aria-hidden />} title={title} />
);

const TryAgain = ({ qaId, onClick }: { qaId: string; onClick: () => void }) => (
  <Button variant="outline" size="sm" data-qa-id={qaId} onClick={onClick}>
    <RotateCw data-icon="inline-start" /> Try again
  </Button>
);

/**
 * The alert role has an error announced at once, unlike the progress notice. `qaId` marks the text
 * of the reason, not the whole notice.
 */
const ErrorNotice = ({ qaId, title, children, action }: NoticeProps & { children: ReactNode; action?: ReactNode }) => (
  <Empty role="alert">
    <EmptyHeader>
      <EmptyIcon variant="icon">
        <CircleAlert />
      </EmptyIcon>
      <EmptyTitle>{title}</EmptyTitle>
      <EmptyDescription data-qa-id={qaId}>{children}</EmptyDescription>
    </EmptyHeader>
    {action && <EmptyContent>{action}</EmptyContent>}
  </Empty>
);
