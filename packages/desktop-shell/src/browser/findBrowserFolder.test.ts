/*
 * Builds a small home and PATH out of links, scripts and folders, and checks which launchers
 * findBrowserFolder takes for a snap and so moves the data folder below `snap/chromium/common`.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findBrowserFolder } from './findBrowserFolder';

test('a browser from a snap keeps its files where snaps may write, whatever leads to it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-folder-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  vi.stubEnv('HOME', folder);
  // The outer folder comes first and holds a directory called `google-chrome`: the search has to
  // pass it over and go on to the script in `bin`.
  vi.stubEnv('PATH', `${folder}:${join(folder, 'bin')}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  for (const name of ['bin', 'google-chrome']) mkdirSync(join(folder, name));
  const write = (name: string, line: string) =>
    writeFileSync(join(folder, 'bin', name), `#!/bin/sh\n${line}\n`, { mode: 0o755 });
  write('snap', '');
  // Recognised by its resolved name, `snap`; the script below is recognised by the `snap/bin/` in
  // its text.
  symlinkSync('snap', join(folder, 'bin/chromium'));
  write('chromium-browser', 'exec /snap/bin/chromium "$@"');
  write('google-chrome', 'exec /opt/google/chrome/chrome "$@"');

  const data = '/home/ada/.config/Program';
  const ofSnap = join(folder, 'snap/chromium/common/home/ada/.config/Program');
  expect(findBrowserFolder('chromium', data)).toBe(ofSnap);
  expect(findBrowserFolder(join(folder, 'bin/chromium-browser'), data)).toBe(ofSnap);
  expect(findBrowserFolder('google-chrome', data)).toBe(data);
  // Neither a name that is not found nor a directory counts as a launcher, so the data folder
  // comes back unchanged.
  for (const none of ['missing', folder]) expect(findBrowserFolder(none, data)).toBe(data);
});
