import { notifyManager } from '@tanstack/react-query';
import { kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import { serverObject } from '@vorn/plugin-core/contracts';
import { shellWindowObject, shellPlugin } from '@vorn/plugin-shell/contracts';
import { betweenSteps } from '@vorn/ui';
import { createShellRouter, navigateTo } from './frame/createShellRouter';
import { keepDialogsUnmarked } from './frame/keepDialogsUnmarked';
import { ShellFrame } from './frame/ShellFrame';
import { createShellUi } from './ShellUi';
import { routeDeepLinks } from './location/deepLinks';
import { trackWindowLocation } from './location/trackWindowLocation';
import { syncAppMenu } from './menu/syncAppMenu';
import { watchAgentServerNotice } from './overlays/watchAgentServerNotice';
import { provideTheme } from './provideTheme';

/** The frame, its pages and its commands: only the main window has them. */
function registerMainWindow(sdk: PluginSdk): () => void {
  // What is asked for when a chat opens is answered while it is being drawn.
  notifyManager.setScheduler(betweenSteps);
  const router = createShellRouter();
  const ui = createShellUi();
  const navigate = navigateTo(router);
  sdk.extensions.implement(shellPlugin.root.frame, () => <ShellFrame router={router} ui={ui} />);

  // The application menu can be opened over the first run, too.
  const command = (id: keyof typeof shellPlugin.commands, run: () => unknown) =>
    sdk.extensions.implement(shellPlugin.commands[id], () => (ui.isFirstRunShown() ? undefined : run()));
  command('open-settings', () => navigate('/settings'));
  command('go-home', () => navigate('/'));
  command('toggle-sidebar', () => ui.toggleSidebar());
  command('command-palette', () => ui.setPaletteOpen(!ui.isPaletteOpen()));
  command('show-shortcuts', () => ui.setShortcutsOpen(!ui.isShortcutsOpen()));

  let isTakeoverShown = false;
  sdk.onDispose(
    ui.subscribe(() => {
      const isShown = ui.takeover() !== undefined;
      if (isShown === isTakeoverShown) return;
      isTakeoverShown = isShown;
      sdk.context.set('takeoverShown', isShown);
    }),
  );
  return () => {
    trackWindowLocation(sdk, { router, ui, navigate });
    routeDeepLinks(sdk, navigate);
    watchAgentServerNotice(sdk);
  };
}

/** The window of a single pane has no settings of its own: the main window comes to the front with them. */
function registerSecondaryWindow({ domainObjects, extensions }: PluginSdk): void {
  const { key } = shellPlugin.commands['open-settings'];
  extensions.implement(shellPlugin.commands['open-settings'], () =>
    domainObjects.get(kernelWindowsObject)?.methods.runInMain({ command: key }),
  );
}

/** Makes a window one of this program: its theme, its menu, its commands and, in the main one, the frame. */
export function registerShellWindow(sdk: PluginSdk): void {
  const { domainObjects, extensions, windowId } = sdk;
  provideTheme(sdk);
  keepDialogsUnmarked();
  const startMainWindow = sdk.context.get('kernel/secondaryWindow')
    ? registerSecondaryWindow(sdk)
    : registerMainWindow(sdk);
  domainObjects.provide(shellWindowObject, () => ({
    initialState: {},
    methods: {},
    start() {
      syncAppMenu(sdk);
      startMainWindow?.();
    },
  }));
  extensions.implement(shellPlugin.commands['close-window'], async () => {
    if (windowId !== undefined) await domainObjects.get(kernelWindowsObject)?.methods.close({ windowId });
  });
  extensions.implement(shellPlugin.commands['restart-server'], () =>
    domainObjects.get(serverObject)?.methods.restart(),
  );
}
