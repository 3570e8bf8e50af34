import { definePlugin, kernelWindowViewPoint, type PluginSdk } from '@vorn/kernel';
import { mainPoint, topBarActionPoint, topBarTitlePoint } from '@vorn/plugin-shell/contracts';
import { registerActivityTracking } from './activity/activityTracking';
import { WorkSessionsMain } from './canvas/WorkSessionsMain';
import { registerPaneCommands } from './commands/registerPaneCommands';
import { registerNewSessionCommands, registerSessionCommands } from './commands/registerSessionCommands';
import { requestLauncherStart } from './launcher/startRequests';
import { registerSessionList } from './list/registerSessionList';
import { watchKeyboard } from './panes/paneKeyboard';
import { openOrRevealPane } from './panes/openPaneIn';
import { registerPaneResourceActions } from './panes/paneFiles';
import { syncPaneWindows } from './panes/paneWindows';
import { PaneWindowView } from './panes/PaneWindowView';
import { registerAppNavigationPanel } from './shortcuts-panel/registerAppNavigationPanel';
import { bindToasts } from './toasts';
import { SessionHeaderActions, SessionBreadcrumb } from './views/SessionHeader';
import { ActiveViewActions, ActiveViewTitle } from './views/SessionsViewHeader';
import { SessionsViewWindowView } from './views/SessionsViewWindow';
import { provideWorkSessionsWindow } from './window/provideWorkSessionsWindow';
import { registerWorkspaceDialogs } from './workspaces/registerWorkspaceDialogs';

/** What the main window shows of the work sessions. Answers the SDK for what follows that. */
function registerMainWindow(sdk: PluginSdk): PluginSdk {
  const { windowSdk, showInPlace } = provideWorkSessionsWindow(sdk, {
    openPane: openOrRevealPane,
    startWithPane: requestLauncherStart,
  });
  registerSessionCommands(sdk, showInPlace);
  registerPaneCommands(sdk);
  registerNewSessionCommands(sdk);
  const { extensions } = sdk;
  extensions.implement(mainPoint, 'work-sessions', { component: WorkSessionsMain });
  extensions.implement(topBarTitlePoint, 'session-title', SessionBreadcrumb);
  extensions.implement(topBarActionPoint, 'session-actions', SessionHeaderActions);
  extensions.implement(topBarTitlePoint, 'view-title', ActiveViewTitle);
  extensions.implement(topBarActionPoint, 'view-actions', ActiveViewActions);
  syncPaneWindows(windowSdk);
  return windowSdk;
}

export const createWorkSessionsRendererPlugin = () =>
  definePlugin({
    register(sdk) {
      bindToasts(sdk);
      sdk.onDispose(watchKeyboard());
      // A window that shows a single pane or view has no navigation of its own.
      const windowSdk = sdk.context.get('kernel/secondaryWindow') ? sdk : registerMainWindow(sdk);
      sdk.extensions.implement(kernelWindowViewPoint, 'pane', PaneWindowView);
      sdk.extensions.implement(kernelWindowViewPoint, 'work-sessions-view', SessionsViewWindowView);
      registerActivityTracking(windowSdk);
      registerSessionList(windowSdk);
      registerAppNavigationPanel(sdk);
      registerWorkspaceDialogs(windowSdk);
      registerPaneResourceActions(sdk);
    },
  });
