/*
 * Joins a session's stored panes, the catalog of pane kinds, the layout and the pop-out windows
 * into one canvas. The layout hook turns the stored panes into the layout to draw and the actions
 * on it; launching and window handling are added to those actions here, and the parts below reach
 * them through CanvasContext. CanvasLayout decides where a pane stands and calls renderPane for
 * what is in it, so placing and content stay apart. A session without panes gets EmptySession,
 * which stands outside of that provider.
 */
import { kernelWindowsObject } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { Later, UnseenContext } from '@vorn/ui';
import { useContext, useMemo } from 'react';
import { usePaneLauncher } from '../panes/openPaneIn';
import { PaneBody } from '../panes/PaneBody';
import { openPaneWindow } from '../panes/paneWindows';
import { useSessionPanes } from '../panes/sessionPanes';
import { useSessionDirectory } from '../window/openSession';
import { CanvasContext, type CanvasContextValue } from './canvasContext';
import { CanvasLayout } from './columns/CanvasLayout';
import { EmptySession } from './EmptySession';
import { usePoppedOutPanes } from './layout/poppedOutPanes';
import { useSessionLayout } from './layout/useSessionLayout';

/** The panes of a session, as the person arranged them. */
export function SessionCanvas({ workSession }: { workSession: WorkSession }) {
  const { id: workSessionId, workspaceId } = workSession;
  const sdk = useSdk();
  const windows = useDomainObject(kernelWindowsObject);
  const stored = useSessionPanes(workSessionId);
  const { kinds, launch } = usePaneLauncher(workSessionId);
  const { layout, actions: layoutActions } = useSessionLayout(workSessionId, stored, kinds.layoutKindOf);
  const poppedOut = usePoppedOutPanes(workSessionId);
  const directory = useSessionDirectory(workSession);
  // Kept while the stored list is the same, because the context below depends on the identity of
  // this map: a new one at every render would draw all readers of the context again.
  const panesById = useMemo(() => new Map(stored.panes.map((pane) => [pane.id, pane])), [stored.panes]);

  const context = useMemo((): CanvasContextValue => {
    const windowOf = (paneId: string) => ({ windowId: poppedOut?.[paneId] ?? '' });
    return {
      workSessionId,
      panes: panesById,
      kinds,
      poppedOut,
      actions: {
        ...layoutActions,
        launchPane(kind, groupId) {
          // The new pane is put into the stored layout, so what waits has to be there first.
          layoutActions.flush();
          launch(kind, { into: groupId });
        },
        popOut(paneId) {
          const pane = panesById.get(paneId);
          // An id that is not among the panes opens nothing.
          if (pane) openPaneWindow(sdk, workSessionId, pane).catch(tellFailure(sdk, 'Could not pop out the pane'));
        },
        // While the windows object is undefined, the optional call ends the whole chain: nothing
        // is asked for and no failure is told. The same holds for docking.
        focusPoppedOut: (paneId) =>
          void windows?.methods.focus(windowOf(paneId)).catch(tellFailure(sdk, 'Could not show the window')),
        // To dock is to close the window. The content returns to the canvas once poppedOut no
        // longer lists the pane.
        dock: (paneId) =>
          void windows?.methods.close(windowOf(paneId)).catch(tellFailure(sdk, 'Could not dock the pane')),
      },
    };
  }, [workSessionId, panesById, kinds, poppedOut, layoutActions, windows, launch, sdk]);

  const isUnseen = useContext(UnseenContext);
  // An id in the layout that has no stored pane draws nothing.
  const renderPane = (paneId: string, visible: boolean) => {
    const pane = panesById.get(paneId);
    return (
      pane && (
        // Until the session is seen, what stands around the panes is drawn apart from them.
        <Later isAtOnce={!isUnseen}>
          <PaneBody {...{ workSessionId, pane, workspaceId, directory, visible }} kind={kinds.byKey.get(pane.kind)} />
        </Later>
      )
    );
  };
  const canAddPanes = kinds.inSession.some(({ addable }) => addable);
  return (
    <div data-qa-id="session-canvas" className="size-full min-h-0 min-w-0">
      {stored.panes.length === 0 ? (
        <EmptySession workSession={workSession} canAddPanes={canAddPanes} />
      ) : (
        <CanvasContext value={context}>
          <CanvasLayout layout={layout} arrangement={stored.arrangement} renderPane={renderPane} />
        </CanvasContext>
      )}
    </div>
  );
}
