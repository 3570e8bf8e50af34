/*
 * Runs prepareProfile on temporary profiles and looks at what is on disk afterwards. One test lays
 * out the links and files of a browser that never cleaned up, the other damages saved preferences
 * one section at a time.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { removeFolder } from '../testing/removeFolder';
import { prepareProfile } from './profile';

test('what a browser left when the computer went off is removed, also where another program has its number', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => removeFolder(folder));
  const [profile, sockets] = [join(folder, 'profile'), join(folder, 'sockets')];
  for (const path of [profile, sockets]) mkdirSync(path);
  writeFileSync(join(sockets, 'SingletonSocket'), '');
  symlinkSync('12345', join(sockets, 'SingletonCookie'));
  symlinkSync(join(sockets, 'SingletonSocket'), join(profile, 'SingletonSocket'));
  // This number belongs to a live process, the test itself. On Linux its command line is read as
  // well, and without `--user-data-dir=` there the lock counts as left over, so nothing waits for
  // it.
  symlinkSync(`${hostname()}-${process.pid}`, join(profile, 'SingletonLock'));
  await prepareProfile(profile);
  expect(readdirSync(profile)).toEqual(['Default']);
  // The folder can only go once the socket and the cookie in it are deleted, as `rmdirSync`
  // refuses one that is not empty.
  expect(existsSync(sockets)).toBe(false);
});

test('the browser offers no translation and asks nobody about passwords, also with a profile from before', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => removeFolder(profile));
  await prepareProfile(profile);
  const file = join(profile, 'Default', 'Preferences');
  const first = JSON.parse(readFileSync(file, 'utf8'));
  const quiet = { translate: { enabled: false }, profile: { password_manager_leak_detection: false } };
  expect(first).toMatchObject(quiet);
  for (const name of Object.keys(quiet)) {
    // Replaces one whole section, so `translate` becomes `{ name: 'Mine' }` and lacks `enabled`: a
    // missing value must lead to a rewrite just as a wrong one does.
    writeFileSync(file, JSON.stringify({ ...first, [name]: { name: 'Mine' } }));
    await prepareProfile(profile);
    expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject(quiet);
  }
});
