/*
 * Runs `BrowserProcess` against small shell scripts in Chromium's place, each in a temporary
 * folder that is removed after its test. The first script plays both a browser on its pipes and
 * the further start that opens a window. The others write to their error output and end with code
 * 21; as they say nothing over the pipe, that text stays in the `reason` of `exited`, where the
 * tests read it.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BrowserProcess } from './BrowserProcess';

test('a window that is wanted while the browser ends leaves no other browser that keeps the profile', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'browser');
  const started = join(folder, 'started');
  // It ends when it is told something. A second start finds no first one, and stays.
  const script = `case "$*" in
    *--remote-debugging-pipe*) head -c 1 <&3 > /dev/null ;;
    *) touch ${started}; exec sleep 60 ;;
  esac`;
  writeFileSync(program, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  const profile = join(folder, 'profile');
  const browser = await BrowserProcess.start({
    program,
    profile,
    headless: false,
    firstPage: 'about:blank',
    extra: [],
  });
  // Not awaited: the second start sleeps, so this settles only once something ends it.
  const opened = browser.openWindow('about:blank');
  // The script makes this file just before it sleeps, so `close` meets a start that is truly under
  // way.
  await vi.waitFor(() => expect(existsSync(started)).toBe(true));
  const closed = browser.close();
  // `close` notes that it is closing before it first waits, so this call is refused even if the
  // process still runs.
  await expect(browser.openWindow('about:blank')).rejects.toThrow('The browser has ended.');
  await closed;
  // The end of the first process kills the second. Otherwise this would wait out the 60 seconds of
  // sleep.
  await opened;
});

test('a browser that cannot start tells why', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'browser');
  writeFileSync(program, '#!/bin/sh\necho "It may not write there." >&2\nexit 21\n', { mode: 0o755 });
  const options = { program, profile: join(folder, 'profile'), headless: false, firstPage: 'about:blank', extra: [] };
  // `start` succeeds even so: it waits for the profile and the environment, not for the browser's
  // first answer. The failure shows in `exited`.
  const browser = await BrowserProcess.start(options);
  expect((await browser.exited).reason).toBe('Chromium ended with code 21.\nIt may not write there.');
});

test('a screen reader hears nothing of a browser without windows, which it would take for the one in front', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'browser');
  writeFileSync(program, '#!/bin/sh\necho "Accessibility: $ACCESSIBILITY_ENABLED" >&2\nexit 21\n', { mode: 0o755 });
  // Being headless is what sets the variable to 0; the script prints the value it was given.
  const options = { program, profile: join(folder, 'profile'), headless: true, firstPage: 'about:blank', extra: [] };
  const browser = await BrowserProcess.start(options);
  expect((await browser.exited).reason).toContain('Accessibility: 0');
});

test('a browser knows files by all their letters where no language is set', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'browser');
  writeFileSync(program, '#!/bin/sh\nlocale charmap >&2\nexit 21\n', { mode: 0o755 });
  const options = { program, profile: join(folder, 'profile'), headless: false, firstPage: 'about:blank', extra: [] };
  // Emptied because a language set on the machine that runs the test could give UTF-8 by itself.
  for (const name of ['LANG', 'LC_ALL', 'LC_CTYPE']) vi.stubEnv(name, '');
  onTestFinished(() => void vi.unstubAllEnvs());
  const browser = await BrowserProcess.start(options);
  expect((await browser.exited).reason).toContain('UTF-8');
});

test('a dark window has a dark title bar whichever version of the toolkit the browser takes', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'browser-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = join(folder, 'browser');
  // The shell cuts the list at its first colon: `/a/toolkit:/usr/share` becomes `/a/toolkit`, the
  // folder that was put before the others.
  const theme = '"${XDG_DATA_DIRS%%:*}/themes/$GTK_THEME"';
  // `-o` prints just the matching part and `-h` leaves out file names. The shell sorts the two
  // folders, so version 3 comes before version 4 below.
  writeFileSync(program, `#!/bin/sh\ngrep -ho 'theme/.*dark' ${theme}/gtk-[34].0/gtk.css >&2\nexit 21\n`, {
    mode: 0o755,
  });
  const options = { program, profile: join(folder, 'profile'), headless: false, firstPage: 'about:blank', extra: [] };
  const browser = await BrowserProcess.start({ ...options, colorScheme: 'dark' });
  // The first line tells the exit code and is dropped.
  expect((await browser.exited).reason.split('\n').slice(1)).toEqual([
    'theme/Adwaita/gtk-contained-dark',
    'theme/Default/Default-dark',
  ]);
});
