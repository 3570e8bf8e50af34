/*
 * Keeps the last reported location of each window and turns requests to move into events that name
 * one window. A request goes through windowFor, which picks the target, and is then emitted; the
 * state changes later, when the window reports its new location through reportLocation. The keys
 * of that state are also the last choice for a target, so entries of closed windows are removed.
 */
import {
  type CallerContext,
  type DomainObjectProvider,
  KernelError,
  kernelWindowsObject,
  type PluginSdk,
  trackEvent,
} from '@vorn/kernel';
import { navigationObject, type TargetWindow } from '../../contracts';
import { resolveTargetWindow } from './targetWindow';

/** `vorn.shell/appearance` and `appearance` both lead to `/settings/appearance`. */
export const settingsPath = (section?: string): string =>
  !section ? '/settings' : `/settings/${section.slice(section.indexOf('/') + 1)}`;

/** Under this name the home page is counted. */
const HOME_PAGE = '/plugins/chat';

/** Where each window is, and requests to move one. The window that an event names carries it out. */
export function provideNavigation(sdk: PluginSdk): void {
  // Reads the state at the time of each request. navigation is declared further down, which works
  // because this runs from its methods, after the object is provided.
  const windowFor = (request: TargetWindow, caller: CallerContext) =>
    resolveTargetWindow(sdk, request, caller, Object.keys(navigation.state.windows));
  const requestNavigation = (
    request: TargetWindow,
    caller: CallerContext,
    path: string,
    search: Record<string, string> = {},
  ) => navigation.emit('navigate-requested', { windowId: windowFor(request, caller), path, search });

  const navigation: DomainObjectProvider<typeof navigationObject> = sdk.domainObjects.provide(navigationObject, () => ({
    initialState: { windows: {} },
    methods: {
      navigate: (request, caller) => requestNavigation(request, caller, request.path, request.search),
      // What is left in request after taking out section and setting still carries the windowId
      // for the choice of the window. Without a setting the search stays empty instead of holding
      // an undefined value.
      openSettings: ({ section, setting, ...request }, caller) =>
        requestNavigation(request, caller, settingsPath(section), setting === undefined ? {} : { setting }),
      goHome: (request, caller) => requestNavigation(request, caller, '/'),
      openDialog: ({ dialog, input, ...request }, caller) =>
        navigation.emit('dialog-requested', { windowId: windowFor(request, caller), dialog, input }),
      openTakeover: ({ takeover, input, ...request }, caller) =>
        navigation.emit('takeover-requested', { windowId: windowFor(request, caller), takeover, input }),
      closeTakeover: (request, caller) =>
        navigation.emit('takeover-close-requested', { windowId: windowFor(request, caller) }),
      reportLocation(location, { pluginId, process, windowId }) {
        // A location is filed under the caller's own window id, so a caller without a window has
        // no place to put one.
        if (pluginId !== 'vorn.shell' || process !== 'renderer' || windowId === undefined) {
          throw new KernelError('PERMISSION_DENIED', "Only vorn.shell's windows report where they are.");
        }
        // Has to be read before the update, which replaces the entry that the path is compared
        // with.
        const before = navigation.state.windows[windowId];
        navigation.update(({ windows }) => ({ windows: { ...windows, [windowId]: location } }));
        // A visit is counted when the path changes. Going from / to / with another search counts
        // nothing; a first report counts, since there is no entry before it.
        if (before?.path !== location.path) {
          trackEvent(sdk, 'page-visit', { path: location.path === '/' ? HOME_PAGE : location.path });
        }
      },
    },
  }));

  sdk.domainObjects.track(kernelWindowsObject, {
    added(windows) {
      windows.on('closed', ({ windowId }) => {
        // Splits the entry of the closed window from the others. A window that never reported has
        // none, and then the state is left alone.
        const { [windowId]: closed, ...others } = navigation.state.windows;
        if (closed) navigation.setState({ windows: others });
      });
    },
  });
}
