/*
 * Opens a window with the shell's real frame for tests, joined to a main side in the same process.
 * The main side starts first with navigation and notifications, then a renderer kernel connects to
 * its transport and is activated, and the result holds a view ready to render. Callers add their
 * own parts through the options, whose defaults give a guest that contributes nothing.
 */
import '@vorn/ui/styles.css';
import { buildRegistrations, definePlugin, type PluginManifestInput, type PluginSdk } from '@vorn/kernel';
import { AppRoot, createRendererKernel } from '@vorn/kernel/window';
import { corePlugin } from '@vorn/plugin-core/contracts';
import { navigationObject, notificationsObject, shellPlugin } from '../contracts';
import { provideNavigation } from '../main/navigation/provideNavigation';
import { provideNotifications } from '../main/notifications/provideNotifications';
import { createShellRendererPlugin } from '../web/entry';
import { guestManifest, startMainSide } from './startMainSide';

interface ShellWindowOptions {
  /** What the guest contributes to the window, by extension point. */
  contributes?: NonNullable<NonNullable<PluginManifestInput['contributes']>['extensions']>;
  /**
   * Added to the guest's manifest together with its contributions.
   */
  contextKeys?: PluginManifestInput['contextKeys'];
  /** What else the shell's main part does. */
  main?: (sdk: PluginSdk) => void;
  /** What the core plugin's main part does. */
  core?: (sdk: PluginSdk) => void;
  /** The guest's part in every window. */
  web?: (sdk: PluginSdk) => void;
}

/** The real frame around the views of a guest. */
export async function openShellWindow({
  contributes = {},
  contextKeys = [],
  main = () => {},
  core,
  web = () => {},
}: ShellWindowOptions = {}) {
  // The same manifest goes to the main side and to the window, so both know the same contributions
  // and context keys.
  const guest = { ...guestManifest, contextKeys, contributes: { extensions: contributes } };
  const side = await startMainSide({
    guest,
    core,
    windows: { main: 'main', w1: 'secondary' },
    register(sdk) {
      provideNavigation(sdk);
      provideNotifications(sdk);
      // Runs last, so it can already reach the navigation and notification objects.
      main(sdk);
    },
  });
  side.main.kernelSdk.context.set('zudovuz', true);
  // The window id has to match the one given to the transport and the entry main among the windows
  // above. For w1 there is a role but no kernel.
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    logger: side.logger,
    transport: side.transport.connectRenderer('main'),
    registrations: buildRegistrations(
      { 'vorn.shell': createShellRendererPlugin(), 'vorn.guest': definePlugin({ register: web }) },
      [corePlugin, shellPlugin, { manifest: guest, definitions: {} }],
    ),
  });
  // The view is handed out after activation, so a test renders plugins that are already
  // registered.
  await kernel.activate();
  // The navigation and notification methods act as the guest in the main process. Without a
  // windowId their requests go to the window main, by its role.
  return {
    ...side,
    kernel,
    view: <AppRoot kernel={kernel} />,
    navigation: side.guest.get(navigationObject)!.methods,
    notifications: side.guest.get(notificationsObject)!.methods,
  };
}
