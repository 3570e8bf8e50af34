import { kernelWindowsObject, logFailure } from '@vorn/kernel';
import { useDomainObject, useKernel, useSdk } from '@vorn/kernel/react';
import { type Pane, panesObject, type WorkSession, workSessionLabel } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { DockableWindow, WindowGone } from './SessionsViewWindow';
import { useSessionDirectory, useWorkSession } from '../window/openSession';
import { PaneBody } from '../panes/PaneBody';
import { usePaneKinds } from '../panes/paneKinds';
import { giveKeyboard } from '../keyboard/giveKeyboard';
import { useKeyboardInFront } from '../keyboard/keyboardInFront';
import { whenLineEnds } from '../keyboard/lastDeed';
import { askForKeys } from '../keyboard/keysBetweenWindows';
import { useSessionPanes } from '../panes/sessionPanes';

/** The window closes once nobody writes on in it: the main one would have the rest. */
function PaneGone({ isClosed }: { isClosed: boolean }) {
  const { id: windowId } = useKernel().window;
  const sdk = useSdk();
  useEffect(() => {
    if (!isClosed) return;
    const close = () => sdk.domainObjects.get(kernelWindowsObject)?.methods.close({ windowId });
    whenLineEnds().then(close).catch(logFailure(sdk, 'Could not close the window of a pane'));
  }, [isClosed, sdk, windowId]);
  return <WindowGone title="This pane was closed" qaId="pane-window-gone" />;
}

function PaneWindow({ workSession, pane }: { workSession: WorkSession; pane: Pane }) {
  const paneId = pane.id;
  const { id: workSessionId, workspaceId } = workSession;
  const title = workSessionLabel(workSession);
  const ownWindow = useKernel().window;
  const sdk = useSdk();
  const windows = useDomainObject(kernelWindowsObject);
  const directory = useSessionDirectory(workSession);
  const { byKey } = usePaneKinds();
  const [hasEnded, setEnded] = useState(false);
  useKeyboardInFront(paneId);
  useEffect(() => askForKeys(paneId), [paneId]);
  const paneTitle = pane.title;
  useEffect(() => {
    if (!paneTitle) return;
    document.documentElement.dataset['windowTitle'] = paneTitle;
    document.title = paneTitle;
  }, [paneTitle]);
  // A pane hands over what was typed last, and where it was scrolled to, when its view ends. A window that closes ends none.
  useEffect(() => {
    const endView = () => flushSync(() => setEnded(true));
    addEventListener('pagehide', endView);
    return () => removeEventListener('pagehide', endView);
  }, []);
  const kind = byKey.get(pane.kind);
  const dock = () => {
    // What is typed until the main window has the keyboard is for the pane, too.
    giveKeyboard(paneId);
    windows?.methods.close({ windowId: ownWindow.id }).catch(logFailure(sdk, 'Could not close the window of a pane'));
  };
  return (
    <DockableWindow
      qaId="pane-window"
      dockQaId="pane-window-dock"
      title={
        <span className="flex min-w-0 items-baseline gap-2">
          <span className="truncate font-medium">{pane.title}</span>
          {/* A session has the title of its first chat. */}
          {title !== pane.title && <span className="truncate text-muted-foreground">{title}</span>}
        </span>
      }
      onDock={dock}
    >
      {!hasEnded && <PaneBody {...{ workSessionId, pane, workspaceId, directory }} visible kind={kind} />}
    </DockableWindow>
  );
}

/** The page of a window that shows one pane of a session. */
export function PaneWindowView({ params }: { params: Readonly<Record<string, string>> }) {
  const { workSessionId = '', paneId } = params;
  const workSession = useWorkSession(workSessionId);
  const pane = useSessionPanes(workSessionId).panes.find(({ id }) => id === paneId);
  const isKnown = useDomainObject(panesObject) !== undefined && paneId !== undefined;
  return workSession && pane ? <PaneWindow {...{ workSession, pane }} /> : <PaneGone isClosed={isKnown && !pane} />;
}
