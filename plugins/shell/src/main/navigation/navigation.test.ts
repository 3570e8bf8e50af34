/*
 * Tests navigation requests, toasts and notices with the real providers registered on a started
 * main side. start collects navigate requests and toasts in one array, so a test can check their
 * order across both objects. Calls through the guest come from the main process and carry no
 * window, while openWindow adds a renderer kernel on the same transport whose calls carry its
 * window id. Together they cover the ways in which a target window is chosen.
 */
import { createKernelCore, builtInKernelDefinitions, buildRegistrations, kernelContextKeys } from '@vorn/kernel';
import { corePlugin } from '@vorn/plugin-core/contracts';
import { expect, it } from 'vitest';
import { navigationObject, notificationsObject, shellPlugin } from '../../contracts';
import { startMainSide, type WindowRoles } from '../../testing/startMainSide';
import { provideNotifications } from '../notifications/provideNotifications';
import { provideNavigation, settingsPath } from './provideNavigation';

async function start(windows?: WindowRoles) {
  // Without windows the key is left out altogether, so the default of startMainSide applies.
  const side = await startMainSide({
    ...(windows && { windows }),
    // Both are needed: the toast method looks into navigation's state for windows to fall back on.
    register(sdk) {
      provideNavigation(sdk);
      provideNotifications(sdk);
    },
  });
  const navigation = side.guest.get(navigationObject)!;
  const notifications = side.guest.get(notificationsObject)!;
  const requests: unknown[] = [];
  navigation.on('navigate-requested', (request) => requests.push(request));
  // Keeps three fields of a toast, so the expected entries stay free of the rest.
  notifications.on('toast', ({ windowId, title, pluginId }) => requests.push({ windowId, title, pluginId }));
  /** The shell's window part in a window of its own. */
  const openWindow = async (windowId: string) => {
    const kernel = createKernelCore({
      process: 'renderer',
      windowId,
      transport: side.transport.connectRenderer(windowId),
      logger: side.logger,
      registrations: buildRegistrations({}, [corePlugin, shellPlugin]),
      kernelDefinitions: builtInKernelDefinitions,
      kernelContextKeys,
    });
    // The kernel has to be active before the window's objects are asked for below.
    await kernel.activate();
    return kernel.sdkFor('vorn.shell').domainObjects;
  };
  return { ...side, navigation, notifications, requests, openWindow };
}

it('shows what a secondary window or the main process asks for in the main window', async () => {
  // The toast from w1 goes to main because w1 has the secondary role. The settings request from
  // the guest has no window and goes to main too, and its section vorn.work-sessions/cleanup loses
  // everything up to the slash.
  const { navigation, notifications, requests, openWindow } = await start({ main: 'main', w1: 'secondary' });
  const secondary = await openWindow('w1');
  await secondary.get(notificationsObject)!.methods.toast({ title: 'Saved' });
  await navigation.methods.openSettings({ section: 'vorn.work-sessions/cleanup', setting: 'age' });
  // A window named in the request is taken as it is, even when no such window exists.
  await notifications.methods.toast({ title: 'Here', windowId: 'gone' });
  expect(requests).toEqual([
    { windowId: 'main', title: 'Saved', pluginId: 'vorn.shell' },
    { windowId: 'main', path: '/settings/cleanup', search: { setting: 'age' } },
    { windowId: 'gone', title: 'Here', pluginId: 'vorn.guest' },
  ]);
});

it('answers a request of a window there, also while another one is the main window', async () => {
  // With two windows in the main role, a search by role would find the first one, main. The
  // caller's own window is tried before that, so the request stays in second.
  const { requests, openWindow } = await start({ main: 'main', second: 'main' });
  const second = await openWindow('second');
  await second.get(navigationObject)!.methods.goHome({});
  expect(requests).toEqual([{ windowId: 'second', path: '/', search: {} }]);
});

it('refuses a request when no window is open', async () => {
  // An empty map leaves no window with the main role, and none has reported a location, so both
  // fallbacks come up empty.
  const { navigation, notifications } = await start({});
  const refusal = { code: 'UNAVAILABLE', message: 'No window is open to show this in.' };
  await expect(navigation.methods.goHome({})).rejects.toMatchObject(refusal);
  await expect(notifications.methods.toast({ title: 'Lost' })).rejects.toMatchObject(refusal);
});

it('knows where the windows are, counts their pages and forgets closed ones', async () => {
  const { navigation, tracked, openWindow, closeWindow } = await start();
  const { methods } = (await openWindow('main')).get(navigationObject)!;
  await methods.reportLocation({ path: '/', search: {} });
  // The path is the same and just the search differs, so this report updates the location without
  // counting a visit. Three reports therefore give two events, the first under the name
  // /plugins/chat.
  await methods.reportLocation({ path: '/', search: { setting: 'x' } });
  await methods.reportLocation({ path: '/settings', search: {} });
  expect(navigation.lookup('main')).toEqual({ path: '/settings', search: {} });
  expect(tracked).toEqual([
    { event: 'page-visit', data: { path: '/plugins/chat' } },
    { event: 'page-visit', data: { path: '/settings' } },
  ]);
  // The guest is neither vorn.shell nor in a renderer, so its report is refused.
  await expect(navigation.methods.reportLocation({ path: '/', search: {} })).rejects.toMatchObject({
    code: 'PERMISSION_DENIED',
  });
  // The closed event of the window takes its entry out of navigation's state.
  closeWindow('main');
  expect(navigation.getState().windows).toEqual({});
});

// A name without a slash stays whole: indexOf gives -1, so the slice starts at 0.
it.each([
  [undefined, '/settings'],
  ['vorn.shell/appearance', '/settings/appearance'],
  ['about', '/settings/about'],
])('finds the page of the settings section %s', (section, path) => {
  expect(settingsPath(section)).toBe(path);
});

it('replaces a notice that is posted again; its plugin dismisses it by its own id', async () => {
  const { notifications, shell } = await start();
  const id = await notifications.methods.post({ id: 'disk', title: 'The disk is full' });
  // The same own id from the same plugin gives the same key, so one notice is left with the newer
  // title.
  await notifications.methods.post({ id: 'disk', title: 'The disk is nearly full', level: 'warning' });
  expect(id).toBe('vorn.guest/disk');
  expect(Object.values(notifications.getState().notices)).toMatchObject([{ id, title: 'The disk is nearly full' }]);
  const ofShell = shell.get(notificationsObject)!;
  // For the shell, disk means vorn.shell/disk, which does not exist, so the guest's notice stays.
  // The same call by the guest below finds vorn.guest/disk.
  await ofShell.methods.dismiss({ id: 'disk' });
  expect(notifications.lookup(id)).toBeTruthy();
  await notifications.methods.dismiss({ id: 'disk' });
  expect(notifications.getState().notices).toEqual({});
});
