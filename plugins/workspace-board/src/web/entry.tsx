/*
 * Connects the board to the host. Registration creates one set of services for the window, with
 * the store at its centre, mirrors that store in a domain object, and hands the same services to
 * each view and menu item it contributes. The session list button, grouping, dialog and commands
 * are added in the main window alone, so a secondary window has its own way to ask before
 * clearing.
 */
import { createValue, definePlugin, logFailure, type PluginSdk, trackEvent } from '@vorn/kernel';
import { navigationObject, showToast } from '@vorn/plugin-shell/contracts';
import { sessionsWindowObject, type WorkSessionsViewProps } from '@vorn/plugin-work-sessions/contracts';
import { lateView } from '@vorn/ui';
import type { ReactNode } from 'react';
import { BOARD_VIEW_KEY, CLEAR_BOARD_DIALOG_KEY, boardWindowObject, workspaceBoardPlugin } from '../contracts';
import { createBoardActions } from './boardActions';
import { BoardListToggle } from './BoardListToggle';
import { createBoardStore } from './createBoardStore';
import { type BoardServices, BoardServicesContext } from './services';
import { boardGrouping, boardMenuItems } from './sessionContributions';
import { boardPreferredWidth } from './view/boardPreferredWidth';

/**
 * Dynamic imports keep these components out of the initial load of the entry. They need the
 * `.then`-like step to a named export because the modules have no default one in use here.
 */
const WorkspaceBoard = lateView(async () => (await import('./view/WorkspaceBoard')).WorkspaceBoard);
const BoardHeaderActions = lateView(async () => (await import('./view/BoardHeaderActions')).BoardHeaderActions);
const ClearBoardDialog = lateView(async () => (await import('./ClearBoardDialog')).ClearBoardDialog);

/**
 * Called once per registration: store, actions and both values must be the same objects for
 * everything that shows the board in this window.
 */
function createServices(sdk: PluginSdk, isSecondary: boolean): BoardServices {
  const store = createBoardStore(sdk);
  const track = (event: string, data?: Record<string, unknown>) => trackEvent(sdk, event, data);
  const tell: BoardServices['tell'] = (toast) => showToast(sdk, toast);
  // A value keeps the id until somebody reads it. The add-column command can run before the late
  // view is there, and a mere callback would then be lost.
  const pendingColumnNaming = createValue<string | null>(null);
  const clearDialogOpen = createValue(false);
  const actions = createBoardActions({
    store,
    track,
    editLabel: pendingColumnNaming.set,
    openClearDialog() {
      // The `clear-board` dialog is implemented in the main window alone, so a secondary window
      // raises its own flag instead of going through navigation.
      if (isSecondary) return clearDialogOpen.set(true);
      sdk.domainObjects
        .get(navigationObject)
        ?.methods.openDialog({ dialog: CLEAR_BOARD_DIALOG_KEY })
        .catch(logFailure(sdk, 'Could not ask whether to clear the board'));
    },
    // The actions give a plain message, which becomes the title of an info toast.
    tell: (title) => tell({ level: 'info', title }),
  });
  return { store, track, tell, actions, pendingColumnNaming, clearDialogOpen };
}

/** Mirrors the board of this window for other plugins. */
function provideBoardWindow(sdk: PluginSdk, { store }: BoardServices): void {
  // Built from the store on each call, for the initial state and again after each notification.
  const state = () => ({ board: store.snapshot(), available: store.available() });
  const provider = sdk.domainObjects.provide(boardWindowObject, () => ({ initialState: state(), methods: {} }));
  // Disposal ends the subscription, so the provider gets no state after the plugin is gone.
  sdk.onDispose(store.subscribe(() => provider.setState(state())));
}

/** What only the main window has: the way to the board, and what the shell shows for it. */
function implementInMainWindow(sdk: PluginSdk, { store, track, actions }: BoardServices): void {
  // Looked up at each use, as the object may not be there yet; the actions accept its absence.
  const sessionWindow = () => sdk.domainObjects.get(sessionsWindowObject);
  sdk.extensions.implement(workspaceBoardPlugin.workSessionListActions.board, () => (
    <BoardListToggle {...{ actions }} />
  ));
  sdk.extensions.implement(workspaceBoardPlugin.workSessionGroupings.board, boardGrouping(store));
  sdk.extensions.implement(workspaceBoardPlugin.dialogs['clear-board'], ({ close }) => (
    <ClearBoardDialog {...{ store, track }} onClose={close} />
  ));
  sdk.extensions.implement(workspaceBoardPlugin.commands.open, () => actions.toggleBoard(sessionWindow(), 'command'));
  sdk.extensions.implement(workspaceBoardPlugin.commands['add-column'], () => {
    const window = sessionWindow();
    // Shows rather than toggles, so that a visible board is not hidden by adding a column. A
    // detached board is not the current view and is asked for as well.
    if (window?.getState().view !== BOARD_VIEW_KEY) actions.showBoard(window, 'command');
    actions.addColumnFromView();
  });
  sdk.extensions.implement(workspaceBoardPlugin.commands.clear, actions.requestClearBoard);
}

export const workspaceBoardRendererPlugin = definePlugin({
  register(sdk) {
    // Decides where the clear question appears and whether the main window's contributions are
    // made.
    const isSecondary = sdk.context.get('kernel/secondaryWindow');
    const services = createServices(sdk, isSecondary);
    provideBoardWindow(sdk, services);
    // View and header actions are separate contributions, so each is wrapped on its own; the
    // shared `services` object is what links them.
    const withServices = (children: ReactNode) => (
      <BoardServicesContext value={services}>{children}</BoardServicesContext>
    );
    sdk.extensions.implement(workspaceBoardPlugin.workSessionsViews.board, {
      component: (props: WorkSessionsViewProps) => withServices(<WorkspaceBoard {...props} />),
      headerActions: () => withServices(<BoardHeaderActions />),
      preferredWidth: boardPreferredWidth,
    });
    // Registered in both kinds of window, unlike the contributions below.
    const menu = boardMenuItems(services.store, services.track);
    for (const id of ['add-to-board', 'move-on-board', 'remove-from-board'] as const) {
      sdk.extensions.implement(workspaceBoardPlugin.workSessionMenus[id], menu[id]);
    }
    if (!isSecondary) implementInMainWindow(sdk, services);
  },
});
