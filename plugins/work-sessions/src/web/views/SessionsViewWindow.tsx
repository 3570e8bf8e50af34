import { kernelWindowsObject, logFailure } from '@vorn/kernel';
import { useDomainObject, useKernel, useSdk } from '@vorn/kernel/react';
import { workSessionsCommandIds } from '@vorn/plugin-work-sessions/contracts';
import { Button, EmptyState } from '@vorn/ui';
import type { ReactNode } from 'react';
import { useSessionsViewContribution } from '../window/sessionsViews';
import { type SessionsView, SessionsViewBody } from './SessionsViewHost';
import { SessionsViewOwnActions, SessionsViewTitle } from './SessionsViewHeader';

interface WindowGoneProps {
  title: string;
  qaId: string;
}

/** What a window shows whose subject is no longer there. */
export const WindowGone = ({ title, qaId }: WindowGoneProps) => (
  <EmptyState
    data-qa-id={qaId}
    className="h-full bg-background"
    title={title}
    description="You can close this window."
  />
);

interface DockableWindowProps {
  /** Begins the `data-qa-id` of the parts. */
  qaId: string;
  dockQaId: string;
  title: ReactNode;
  actions?: ReactNode;
  onDock: () => void;
  children: ReactNode;
}

/** A window for something that otherwise lives in the main one, with the button that brings it back there. */
export const DockableWindow = ({ qaId, dockQaId, title, actions, onDock, children }: DockableWindowProps) => (
  <div
    data-qa-id={qaId}
    // Whoever clicks into the window writes there, as beside a field in the main one.
    tabIndex={-1}
    data-beside-field
    className="flex size-full min-h-0 min-w-0 flex-col bg-background outline-none"
  >
    <header data-qa-id={`${qaId}-header`} className="flex h-12 flex-none items-center gap-2 px-3">
      <div className="min-w-0 flex-1">{title}</div>
      {actions}
      <Button variant="ghost" size="sm" data-qa-id={dockQaId} onClick={onDock}>
        Dock
      </Button>
    </header>
    <div className="relative flex min-h-0 flex-1 flex-col">{children}</div>
  </div>
);

function SessionsViewWindow({ view }: { view: SessionsView }) {
  const { commands, window: ownWindow } = useKernel();
  const sdk = useSdk();
  const windows = useDomainObject(kernelWindowsObject);
  const dock = async () => {
    await commands
      .execute(workSessionsCommandIds.showWorkSessionsView, { view: view.key })
      .catch(logFailure(sdk, 'Could not show the view in the main window'));
    windows?.methods.focusMain().catch(logFailure(sdk, 'Could not bring the main window to the front'));
    windows?.methods.close({ windowId: ownWindow.id }).catch(logFailure(sdk, 'Could not close the window of a view'));
  };
  return (
    <DockableWindow
      qaId="sessions-view-window"
      dockQaId="sessions-view-dock"
      title={<SessionsViewTitle view={view} />}
      actions={<SessionsViewOwnActions view={view} detached />}
      onDock={() => void dock()}
    >
      <SessionsViewBody view={view} detached />
    </DockableWindow>
  );
}

const SessionsViewGone = () => <WindowGone title="This view is no longer available" qaId="sessions-view-gone" />;

/** The page of a window that shows one view of the work sessions. */
export function SessionsViewWindowView({ params }: { params: Readonly<Record<string, string>> }) {
  const view = useSessionsViewContribution(params.view);
  return view ? <SessionsViewWindow view={view} /> : <SessionsViewGone />;
}
