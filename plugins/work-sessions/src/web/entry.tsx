/*
 * Registers the work sessions in a window, along one of two paths. The main window gets the
 * sessions view with its commands, list, header parts and the hand-over of older panes, while a
 * secondary window gets its own commands and an exchange of keys. The main path also makes a
 * second SDK for the window, and the registrations that follow take either that one or the plain
 * one. In a secondary window the two are the same object.
 */
import { createValue, definePlugin, type PluginSdk } from '@vorn/kernel';
import { registerActivityTracking } from './activity/activityTracking';
import { registerAttention } from './attention/registerAttention';
import { WorkSessionsMain } from './canvas/WorkSessionsMain';
import { registerCleanupSettings } from './cleanup/registerCleanupSettings';
import { registerPaneCommands } from './commands/registerPaneCommands';
import {
  registerNewSessionCommands,
  registerSecondaryWindowCommands,
  registerSessionCommands,
} from './commands/registerSessionCommands';
import { handOverLegacyPanes } from './legacy/handOver';
import { requestLauncherStart } from './window/startRequests';
import { LayoutsMenu } from './layouts/LayoutsMenu';
import { registerSessionList } from './list/registerSessionList';
import { SessionSearchHost } from './search/SessionSearchHost';
import { returnKeyboard } from './keyboard/keyboardInFront';
import { keepLeftWords } from './keyboard/keepLeftWords';
import { handOverKeys } from './keyboard/keysBetweenWindows';
import { promiseKeyboard } from './keyboard/promiseKeyboard';
import { watchKeyboard } from './keyboard/watchKeyboard';
import { goToSession } from './panes/goToSession';
import { openOrRevealPane } from './panes/openPaneIn';
import { registerPaneResourceActions } from './panes/paneFiles';
import { syncPaneWindows } from './panes/paneWindows';
import { PaneWindowView } from './views/PaneWindowView';
import { registerSavedPage } from './saved/registerSavedPage';
import { registerAppNavigationPanel } from './shortcuts/registerAppNavigationPanel';
import { SessionHeaderActions, SessionBreadcrumb } from './views/SessionHeader';
import { ActiveViewActions, ActiveViewTitle } from './views/SessionsViewHeader';
import { SessionsViewWindowView } from './views/SessionsViewWindow';
import { provideWorkSessionsWindow } from './window/provideWorkSessionsWindow';
import { registerWorkspaceDialogs } from './workspaces/registerWorkspaceDialogs';
import { forgetSharedPanes, workSessionsPlugin } from '../contracts';

/** What the main window shows of the work sessions. Answers the SDK for what follows that. */
function registerMainWindow(sdk: PluginSdk): PluginSdk {
  forgetSharedPanes();
  // Has to come before the registrations below that take `windowSdk`. Its other result,
  // `showInPlace`, is handed on to the session commands.
  const { windowSdk, showInPlace } = provideWorkSessionsWindow(sdk, {
    openPane: openOrRevealPane,
    goToSession,
    startWithPane: requestLauncherStart,
  });
  registerSessionCommands(sdk, showInPlace);
  registerPaneCommands(sdk);
  registerNewSessionCommands(sdk);
  registerSavedPage(sdk);
  const { extensions } = sdk;
  // A single value shared by the search host in the main view and the session list, so a change
  // made through one is seen by the other.
  const search = createValue(false);
  extensions.implement(workSessionsPlugin.main['work-sessions'], {
    component: () => (
      <>
        <WorkSessionsMain />
        <SessionSearchHost search={search} />
      </>
    ),
    takeKeyboard: returnKeyboard,
  });
  extensions.implement(workSessionsPlugin.topBarTitle['session-title'], SessionBreadcrumb);
  extensions.implement(workSessionsPlugin.topBarActions['session-actions'], SessionHeaderActions);
  extensions.implement(workSessionsPlugin.topBarTitle['view-title'], ActiveViewTitle);
  extensions.implement(workSessionsPlugin.topBarActions['view-actions'], ActiveViewActions);
  extensions.implement(workSessionsPlugin.workSessionActions.layouts, LayoutsMenu);
  registerSessionList(windowSdk, search);
  promiseKeyboard(windowSdk);
  syncPaneWindows(windowSdk);
  handOverLegacyPanes(windowSdk);
  // The caller goes on with this SDK, so that tracking, attention and dialogs work on the same
  // window as the list and the panes.
  return windowSdk;
}

export const createWorkSessionsRendererPlugin = () =>
  definePlugin({
    register(sdk) {
      // What `watchKeyboard` answers is its own undo, and it runs when the plugin is disposed of.
      // The watch starts before anything else is registered.
      sdk.onDispose(watchKeyboard());
      // A window that shows a single pane or view has no navigation of its own.
      const isSecondary = sdk.context.get('kernel/secondaryWindow');
      // Choosing the SDK also does the work: the whole main window is registered within this
      // expression, before any of the shared registrations below.
      const windowSdk = isSecondary ? sdk : registerMainWindow(sdk);
      if (isSecondary) {
        registerSecondaryWindowCommands(sdk);
        handOverKeys(sdk);
      }
      // Both window views are registered on either path, not in the secondary branch alone.
      sdk.extensions.implement(workSessionsPlugin.windowViews.pane, PaneWindowView);
      sdk.extensions.implement(workSessionsPlugin.windowViews['work-sessions-view'], SessionsViewWindowView);
      // It looks up the open session and its panes through the SDK it is given, and hands words to
      // a pane's kind once their session is left or the page goes.
      keepLeftWords(windowSdk);
      registerActivityTracking(windowSdk);
      registerAttention(windowSdk);
      registerCleanupSettings(sdk);
      registerAppNavigationPanel(sdk);
      registerWorkspaceDialogs(windowSdk);
      registerPaneResourceActions(sdk);
    },
  });
