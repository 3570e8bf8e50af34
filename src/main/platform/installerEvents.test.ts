import { expect, test, vi } from 'vitest';
import { handleInstallerEvent, isInstallerEvent } from './installerEvents';

const installation = {
  executable: 'C:\\Users\\Ada\\AppData\\Local\\VornZudovuz\\app-1.2.3\\vorn-zudovuz.exe',
  resourcesFolder: 'C:\\Users\\Ada\\AppData\\Local\\VornZudovuz\\app-1.2.3\\resources',
  squirrelName: 'VornZudovuz',
};

test('after an installation the list of installed programs shows an icon that outlives the version', async () => {
  const copy = vi.fn(async () => {});
  const run = vi.fn(async () => {});
  await handleInstallerEvent('--squirrel-updated', installation, { copy, run });
  const icon = 'C:\\Users\\Ada\\AppData\\Local\\VornZudovuz\\app.ico';
  expect(copy).toHaveBeenCalledWith(`${installation.resourcesFolder}\\icon.ico`, icon);
  const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\VornZudovuz';
  expect(run.mock.calls).toEqual([['reg.exe', ['add', key, '/v', 'DisplayIcon', '/t', 'REG_SZ', '/d', icon, '/f']]]);
});

test('nothing is written when the icon is missing, or for another event', async () => {
  const run = vi.fn(async () => {});
  await handleInstallerEvent('--squirrel-install', installation, { copy: () => Promise.reject(new Error('no')), run });
  await handleInstallerEvent('--squirrel-uninstall', installation, { copy: async () => {}, run });
  expect(run).not.toHaveBeenCalled();
  expect(['--squirrel-obsolete', '--safe-mode', undefined].map(isInstallerEvent)).toEqual([true, false, false]);
});
