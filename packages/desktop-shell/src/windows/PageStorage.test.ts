import { chownSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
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
  const storageId = { storageKey: 'http://app.localhost/', isLocalStorage: true };
  listeners.get('DOMStorage.domStorageItemAdded')?.({ storageId, key, newValue });
}

// Nobody else can give a file away.
test.runIf(process.getuid?.() === 0)('a start with sudo leaves the file to the person', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  chownSync(folder, 1234, 1234);
  const storage = new PageStorage(folder, 'http://app.localhost', () => {});
  await keepInPage(storage, 'theme', 'dark');
  await storage.settled();
  expect(statSync(join(folder, 'page-storage.json'))).toMatchObject({ uid: 1234, gid: 1234 });
});

test('what cannot be written is told once, and written as soon as that works', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'page-storage.json');
  mkdirSync(`${file}.new`);
  const failures: unknown[] = [];
  const storage = new PageStorage(folder, 'http://app.localhost', (error) => failures.push(error));
  await keepInPage(storage, 'theme', 'dark');
  await keepInPage(storage, 'size', '14');
  await storage.settled();
  expect(failures).toMatchObject([{ code: 'EISDIR' }]);
  rmSync(`${file}.new`, { recursive: true });
  await expect
    .poll(() => existsSync(file) && (JSON.parse(readFileSync(file, 'utf8')) as unknown))
    .toEqual({ theme: 'dark', size: '14' });
});

test.each(['', '{"theme":"da', 'null'])('begins anew with a damaged file: %j', async (text) => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'page-storage.json'), text);
  const sent: string[] = [];
  const session = { send: (method: string) => Promise.resolve(sent.push(method)) };
  await new PageStorage(folder, 'http://app.localhost', () => {}).giveBack(session as unknown as DevToolsSession);
  expect(sent).toEqual([]);
});
