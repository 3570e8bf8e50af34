import { chownSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { PageStorage } from './PageStorage';

// Nobody else can give a file away.
test.runIf(process.getuid?.() === 0)('a start with sudo leaves the file to the person', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  chownSync(folder, 1234, 1234);
  const storage = new PageStorage(folder, 'http://app.localhost');
  const listeners = new Map<string, (event: object) => void>();
  const session = {
    on: (event: string, listener: (event: object) => void) => listeners.set(event, listener),
    send: () => Promise.resolve(),
  };
  await storage.follow(session as unknown as DevToolsSession);
  const storageId = { storageKey: 'http://app.localhost/', isLocalStorage: true };
  listeners.get('DOMStorage.domStorageItemAdded')?.({ storageId, key: 'theme', newValue: 'dark' });
  await storage.settled();
  expect(statSync(join(folder, 'page-storage.json'))).toMatchObject({ uid: 1234, gid: 1234 });
});

test.each(['', '{"theme":"da', 'null'])('begins anew with a damaged file: %j', async (text) => {
  const folder = mkdtempSync(join(tmpdir(), 'page-storage-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'page-storage.json'), text);
  const sent: string[] = [];
  const session = { send: (method: string) => Promise.resolve(sent.push(method)) };
  await new PageStorage(folder, 'http://app.localhost').giveBack(session as unknown as DevToolsSession);
  expect(sent).toEqual([]);
});
