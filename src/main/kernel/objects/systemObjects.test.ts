/*
 * Runs the providers of system objects in a kernel on top of a fake desktop shell and tests what
 * plugins get back. `startHost` provides the objects, starts the kernel and registers the
 * clean-up; a test then takes objects through `get`, acting as one of two plugins. Each call makes
 * its own temporary folder, so no preference or secret passes from one test to the next.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  kernelAppMenuObject,
  kernelDataCollectionObject,
  kernelKeychainObject,
  kernelNotificationsObject,
  kernelOsObject,
  kernelTrashObject,
  kernelUpdaterObject,
  type DomainObjectDefinition,
  type HostPermission,
  type PluginSdk,
} from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { testHost } from '@vorn/kernel/testing';
import type { DesktopShell } from '@vorn/desktop-shell';
import { createKeychain } from '@vorn/desktop-shell';
import { FakeShell } from '@vorn/desktop-shell/testing';
import { expect, onTestFinished, test } from 'vitest';
import { scopedLogger } from '../../platform/logger';
import { PreferencesStore } from '../../platform/stores/PreferencesStore';
import { Updater } from '../../platform/updates/Updater';
import { ZudovuzNotifications } from '../../platform/ZudovuzNotifications';
import { ZudovuzShell } from '../../platform/ZudovuzShell';
import { AppMenuController } from '../appMenu';
import { provideAppMenu } from './provideAppMenu';
import { provideDataCollection } from './provideDataCollection';
import { provideKeychain } from './provideKeychain';
import { provideHandOffs, provideNotifications } from './provideOperatingSystem';
import { provideUpdater } from './provideUpdater';

/**
 * Both plugins declare these, so in the keychain test it is the key of the entry, not a missing
 * permission, that keeps secrets apart.
 */
const PERMISSIONS: HostPermission[] = [
  'os',
  'trash',
  'notifications',
  'app-menu',
  'keychain',
  'updater',
  'data-collection',
];

/** The kernel with what the system offers, and two plugins that may use all of it. */
async function startHost() {
  const folder = mkdtempSync(join(tmpdir(), 'system-objects-'));
  const shell = new FakeShell();
  const preferences = new PreferencesStore(join(folder, 'preferences.json'), () => {});
  // Filled when each plugin registers. Tests act through a plugin's own sdk, because the keychain
  // takes the `pluginId` of the caller.
  const plugins: Record<string, PluginSdk> = {};
  const logger = { debug() {}, info() {}, warn() {}, error() {} };
  const kernel = createMainKernel({
    registrations: ['vorn.one', 'vorn.two'].map((id) => ({
      source: 'bundled',
      manifest: { manifestVersion: 1, id, displayName: id, version: '1.0.0', permissions: { host: PERMISSIONS } },
      entry: { register: (sdk: PluginSdk) => void (plugins[id] = sdk) },
    })),
    logger,
    host: testHost,
  });
  const sdk = kernel.kernelSdk;
  const system = {
    shell: shell as DesktopShell,
    links: new ZudovuzShell(shell),
    notifications: new ZudovuzNotifications(shell.notifications),
    logFilePath: () => join(folder, 'main.log'),
  };
  provideHandOffs(sdk, system);
  provideNotifications(sdk, system);
  provideDataCollection(sdk, preferences, 'development');
  // This controller draws nothing; the menu test here needs only the refusal, which happens before
  // the controller is used.
  provideAppMenu(sdk, new AppMenuController({ render: () => [], fallback: () => [], show: () => {} }));
  provideKeychain(sdk, createKeychain({ service: 'Test', file: join(folder, 'secrets.json') }));
  const updater = new Updater({
    isPackaged: false,
    platform: 'linux',
    arch: 'x64',
    currentVersion: '1.2.3',
    track: 'stable',
    publishUrls: {},
    way: { packageFormat: 'deb' },
    fetch,
    restart: async () => true,
    // Writes to the same preferences that `startHost` returns, so a test can see whether a track
    // was stored.
    persistTrack: (track) => preferences.setReleaseTrack(track),
    logger: scopedLogger('updates'),
  });
  provideUpdater(sdk, updater);
  await kernel.start();
  // Runs after a failed test too. The kernel stops before the folder is removed, since preferences
  // and secrets have their files there.
  onTestFinished(async () => {
    await kernel.stop();
    rmSync(folder, { recursive: true });
  });
  // Acts as `vorn.one` by default; only the keychain test asks for the second plugin.
  const get = <Definition extends DomainObjectDefinition>(definition: Definition, plugin = 'vorn.one') =>
    plugins[plugin]!.domainObjects.get(definition)!;
  return { shell, preferences, get };
}

test('what the system refuses is a sentence for the person, or a plain no', async () => {
  const { shell, get } = await startHost();
  const { moveToTrash } = get(kernelTrashObject).methods;
  const system = get(kernelOsObject).methods;
  await moveToTrash({ path: '/w/notes.txt' });
  await expect(moveToTrash({ path: 'notes.txt' })).rejects.toMatchObject({
    code: 'BUSINESS',
    message: 'The item could not be moved to the trash.',
  });
  // A refused link is answered with false, while a refused path for the trash throws.
  expect(await system.openExternal({ url: 'file:///etc/passwd' })).toBe(false);
  // From here on the desktop fails, so the move that has to succeed stands above this line.
  shell.desktop.failure = new Error('There is no trash for this disk.');
  await expect(moveToTrash({ path: '/w/notes.txt' })).rejects.toThrow('The item could not be moved to the trash.');
  await expect(system.showItemInFolder({ path: '/w' })).rejects.toThrow(
    'The file could not be shown in the file manager.',
  );
  expect(await system.showLogs()).toEqual({ revealed: false });

  // Replaced after the notification service was built, which works because support is asked for
  // when something is shown.
  shell.notifications.isSupported = async () => false;
  expect(await get(kernelNotificationsObject).methods.show({ title: 'Done' })).toEqual({ delivered: false });
  // Only the first move is on record: the relative path, the link and the calls made after
  // `failure` was set left no entry.
  expect(shell.desktop.calls).toEqual([['moveToTrash', '/w/notes.txt']]);
});

test('plugins keep secrets under the same key apart', async () => {
  const { get } = await startHost();
  const one = get(kernelKeychainObject, 'vorn.one').methods;
  const two = get(kernelKeychainObject, 'vorn.two').methods;
  await one.set({ key: 'token', value: 'a' });
  // The value lies under `vorn.one:token`; this call looks for `vorn.two:token`, finds nothing and
  // gets null.
  expect(await two.get({ key: 'token' })).toBeNull();
  await two.set({ key: 'token', value: 'b' });
  // Deletes `vorn.two:token` alone, so the value of the first plugin is still `a` below.
  await two.delete({ key: 'token' });
  expect(await one.get({ key: 'token' })).toBe('a');
});

test('a choice that one service does not take is saved, and the person learns of it', async () => {
  const { preferences, get } = await startHost();
  const dataCollection = get(kernelDataCollectionObject);
  // A listener that rejects makes `setAllowDataCollection` fail, although the choice itself is
  // saved.
  preferences.onDidChangeAllowDataCollection(() => Promise.reject(new Error('offline')));
  await expect(dataCollection.methods.setChoice({ allowed: false })).rejects.toMatchObject({
    code: 'BUSINESS',
    message: 'Could not apply data collection preference to all services. Retry the change.',
  });
  // Both values are false because `setChoice` reads the state again even when it throws.
  expect(dataCollection.getState()).toMatchObject({ choice: false, allowed: false });
});

test('what cannot be is refused: a menu without a window, an unknown release track', async () => {
  const { preferences, get } = await startHost();
  // The call comes from a plugin in the main process, so it carries no window id.
  await expect(get(kernelAppMenuObject).methods.setMenu({ menus: [] })).rejects.toMatchObject({
    code: 'VALIDATION',
    message: 'An app menu is set from the window it belongs to.',
  });
  const updater = get(kernelUpdaterObject);
  await expect(updater.methods.setTrack({ track: 'beta' })).rejects.toMatchObject({
    code: 'VALIDATION',
    message: 'Unknown release track "beta".',
  });
  expect(await updater.methods.setTrack({ track: 'preview' })).toMatchObject({ state: { track: 'preview' } });
  // The argument is `stable`, so the answer `preview` must come from what `persistTrack` stored.
  expect(preferences.getReleaseTrack('stable')).toBe('preview');
});
