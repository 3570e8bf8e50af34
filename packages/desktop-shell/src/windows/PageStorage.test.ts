/*
 * Tests how changes in a page reach the file and how they return from it. The first two tests send
 * a storage event through a fake session and look at the real file in a temporary folder; the last
 * one reads the script that is sent to the page.
 */
import { chownSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { PageStorage } from './PageStorage';

async function keepInPage(storage: PageStorage, key: string, newValue: string) {
  const listeners = new Map<string, (event: object) => void>();
  const session = {
    on: (event: string, listener: (event: object) => void) => listeners.set(event, listener),
    send: () => Promise.resolve(),
  };
  await storage.follow(session as unknown as DevToolsSession);
  // `follow` ignores storage whose key is not the origin with a slash at its end.
  const storageId = { storageKey: 'http://app.localhost/', isLocalStorage: true };
  listeners.get('DOMStorage.domStorageItemAdded')?.({ storageId, key, newValue });
}

// Nobody else can give a file away.
test.runIf(process.getuid?.() === 0)('a start with sudo leaves the file to the person', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The saved file is expected to take its owner from this folder, not from the process.
  chownSync(folder, 1234, 1234);
  const storage = new PageStorage(
    folder,
    'http://app.localhost',
    () => ({}),
    () => {},
  );
  await keepInPage(storage, 'theme', 'dark');
  await storage.settled();
  expect(statSync(join(folder, 'page-storage.json'))).toMatchObject({ uid: 1234, gid: 1234 });
});

test('what cannot be written is told once, and written as soon as that works', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'page-storage.json');
  // A folder where the temporary file should go makes each write fail with EISDIR.
  mkdirSync(`${file}.new`);
  const failures: unknown[] = [];
  const storage = new PageStorage(
    folder,
    'http://app.localhost',
    () => ({}),
    (error) => failures.push(error),
  );
  await keepInPage(storage, 'theme', 'dark');
  await keepInPage(storage, 'size', '14');
  await storage.settled();
  // The second change fails as well, but less than a minute after the first failure was told, so
  // it stays silent.
  expect(failures).toMatchObject([{ code: 'EISDIR' }]);
  rmSync(`${file}.new`, { recursive: true });
  // No further change is made: the retry timer alone writes both values, as the failed ones were
  // kept in memory.
  await expect
    .poll(() => existsSync(file) && (JSON.parse(readFileSync(file, 'utf8')) as unknown))
    .toEqual({ theme: 'dark', size: '14' });
});

test('gives back what pages can have kept, and nothing else that stands in the file', async () => {
  // Only texts and null pass the filter; null stands for a removed key, and the page has to learn
  // of that, too.
  const stored = () => ({ theme: 'dark', size: 14, gone: null, list: ['x'] });
  const sent: string[] = [];
  const session = { send: (_method: string, { expression }: { expression: string }) => sent.push(expression) };
  const storage = new PageStorage('/', 'http://app.localhost', stored, () => {});
  await storage.giveBack(session as unknown as DevToolsSession);
  expect(sent).toEqual([expect.stringContaining('({"theme":"dark","gone":null})')]);
});
