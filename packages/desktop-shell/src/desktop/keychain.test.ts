/*
 * Works with real files in one temporary folder that the tests share. The first test needs a
 * machine whose own keychain does not answer, as `createKeychain` takes the file only then. It
 * writes through one keychain and reads through a second, so only the file can carry the secrets
 * over.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createKeychain } from './keychain';

const folder = mkdtempSync(join(tmpdir(), 'keychain-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('without a keychain service the secrets are in a file that only this person can read', async () => {
  const file = join(folder, 'secrets', 'plugins.json');
  const keychain = createKeychain({ service: 'Test', file });
  expect(await keychain.storage()).toBe('file');
  expect(await keychain.get('one:token')).toBeUndefined();
  expect(await keychain.delete('one:token')).toBe(false);
  // Each change reads the whole file and writes it anew, so without the queue one would undo
  // another. `__proto__` would vanish if it were assigned as a key of a plain object.
  await Promise.all([keychain.set('one:token', 'a'), keychain.set('two:token', 'b'), keychain.set('__proto__', 'c')]);
  expect(statSync(file).mode & 0o777).toBe(0o600);

  const afterRestart = createKeychain({ service: 'Test', file });
  expect(await afterRestart.get('one:token')).toBe('a');
  expect(await afterRestart.get('__proto__')).toBe('c');
  expect(await afterRestart.delete('two:token')).toBe(true);
  expect(readFileSync(file, 'utf8')).not.toContain('two:token');
});

// `null` is sound JSON, but has no entries to read, so it counts as damaged, too.
test.each(['', '{"one:token":"a', 'null'])('a damaged file takes new secrets and is kept beside: %j', async (text) => {
  const file = join(folder, 'damaged.json');
  writeFileSync(file, text);
  const keychain = createKeychain({ service: 'Test', file });
  expect(await keychain.get('one:token')).toBeUndefined();
  await keychain.set('one:token', 'b');
  expect(await keychain.get('one:token')).toBe('b');
  expect(readFileSync(`${file}.damaged`, 'utf8')).toBe(text);
});
