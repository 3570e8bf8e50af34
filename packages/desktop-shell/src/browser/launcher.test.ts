/*
 * Starts a real process through a launcher script, lets learnLaunch read its command line and
 * environment from `/proc`, and checks what recallLaunch gives back. The launch has to be learned
 * while the process runs, and the file it is kept in then serves until its content or the launcher
 * changes.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { appendFileSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { removeFolder } from '../testing/removeFolder';
import { learnLaunch, recallLaunch } from './launcher';

test.skipIf(!existsSync('/etc/chromium.d'))('a launch is repeated until its launcher changes', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'desktop-shell-launcher-'));
  const [file, launcher] = [join(folder, 'launch.json'), join(folder, 'launcher')];
  const code = 'console.log(1); setInterval(() => {}, 1000)';
  // The comment inside matters: a script that never mentions `/etc/chromium.d` is not learned
  // from.
  const script = `#!/bin/sh
# It would read /etc/chromium.d here.
export ADDED='of the system' GIVEN=changed
exec '${process.execPath}' -e '${code}' -- "$@"
`;
  writeFileSync(launcher, script, { mode: 0o755 });
  expect(recallLaunch(file, launcher)).toBeUndefined();

  const environment = { ...process.env, GIVEN: 'once', KEPT: 'as it is' };
  const flags = ['--own', 'with spaces'];
  const browser = spawn(launcher, flags, { env: environment, stdio: ['ignore', 'pipe', 'ignore'] });
  // The first output proves that `exec` has replaced the shell; before that, `/proc` would show
  // the shell's command line.
  await once(browser.stdout, 'data');
  learnLaunch(file, launcher, { pid: browser.pid!, flags, environment });
  browser.kill();
  // The two flags given at the start are cut off the end, and `KEPT` is left out because its value
  // did not change.
  expect(recallLaunch(file, launcher)).toEqual({
    program: process.execPath,
    flags: ['-e', code, '--'],
    environment: { ADDED: 'of the system', GIVEN: 'changed' },
  });

  const known = readFileSync(file, 'utf8');
  // A number has no `every`, so the check throws, and that too must end as undefined.
  writeFileSync(file, JSON.stringify({ ...(JSON.parse(known) as object), flags: 5 }));
  expect(recallLaunch(file, launcher)).toBeUndefined();
  writeFileSync(file, known);

  // Writing to the script changes its ctime, which is part of the stored sources.
  appendFileSync(launcher, '# Another version');
  expect(recallLaunch(file, launcher)).toBeUndefined();
  await removeFolder(folder);
});
