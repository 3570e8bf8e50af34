import type { DesktopShell } from '@vorn/desktop-shell';
import { expect, test } from 'vitest';
import { ZudovuzShell } from './ZudovuzShell';

/** Notes what reaches the system; a trash that is full takes nothing. */
function startShell({ isTrashFull = false } = {}) {
  const taken: string[] = [];
  const take = async (what: string) => void taken.push(what);
  // Rejects before anything is noted, so a full trash leaves the list as it was.
  const moveToTrash = async (path: string) => (isTrashFull ? Promise.reject(new Error('full')) : take(path));
  const desktop = { openLink: take, showInFileManager: take, moveToTrash };
  return { taken, shell: new ZudovuzShell({ desktop } as unknown as DesktopShell) };
}

test.each([
  ['https://example.com/a b', 'https://example.com/a%20b'],
  ['file:///etc/passwd', undefined],
  ['mailto:ada@example.com', undefined],
  ['no address', undefined],
])('of links only web addresses leave the program: %s', async (url, opened) => {
  const { shell, taken } = startShell();
  expect(await shell.openExternal(url)).toBe(opened !== undefined);
  // The space in "a b" arrives as %20, because the normal form is handed on. For refused input the
  // empty list proves that the desktop was not asked.
  expect(taken).toEqual(opened ? [opened] : []);
});

test('what the trash does not take is reported', async () => {
  const { shell, taken } = startShell();
  // The relative path fails the isAbsolute check before the desktop is called, so only the second
  // one is taken.
  expect([await shell.trashItem('notes.txt'), await shell.trashItem('/w/notes.txt')]).toEqual([false, true]);
  expect(taken).toEqual(['/w/notes.txt']);
  expect(await startShell({ isTrashFull: true }).shell.trashItem('/w/notes.txt')).toBe(false);
});

test('whoever follows a link that the system does not open is told', async () => {
  const refused: string[] = [];
  const desktop = { openLink: () => Promise.reject(new Error('no browser')) };
  const shell = new ZudovuzShell({ desktop } as unknown as DesktopShell, (link) => void refused.push(link));
  await shell.followLink('https://example.com/');
  await shell.followLink('file:///etc/passwd');
  // The file link is dropped before any attempt to open it, so it causes no callback.
  expect(refused).toEqual(['https://example.com/']);
});
