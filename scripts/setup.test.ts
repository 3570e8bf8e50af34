/*
 * Runs the setup in processes of its own, on a made-up system: a temporary folder that is the
 * whole PATH, with small shell scripts as its commands. Each test changes a command or two and
 * then looks at the path that was found or at the files that the commands left behind.
 */
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';

/** A system whose package manager has no Chromium. */
function openSystem() {
  const folder = mkdtempSync(join(tmpdir(), 'setup-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const add = (name: string, script: string) =>
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  add('true', '');
  // Drops the `-n` and runs the rest, so `sudo -n true` succeeds and the setup takes it that it
  // may install.
  add('sudo', 'shift; exec "$@"');
  add('setsid', 'exec /usr/bin/setsid "$@"');
  // Returns at once, so waiting for a lock costs the tests no time.
  add('sleep', '');
  add('apt-get', 'exit 100');
  const env = { PATH: folder, HOME: folder, PLAYWRIGHT_BROWSERS_PATH: join(folder, 'browsers') };
  const evaluate = (code: string, more = {}) =>
    execFileSync(process.execPath, ['-e', code], {
      cwd: import.meta.dirname,
      env: { ...env, ...more },
      encoding: 'utf8',
      stdio: 'pipe',
    }).trim();
  // The setup also prints lines such as "Installing Chromium…"; the path comes last.
  const findChromium = (more = {}) =>
    evaluate("import('./setup.mjs').then(({ findChromium }) => console.log(findChromium()))", more).split('\n').at(-1);
  return { folder, env, add, evaluate, findChromium };
}

// That path is looked up outside PATH, so a real snap would be found before anything made here.
test.skipIf(existsSync('/snap/bin/chromium'))('where apt has no Chromium, it comes from a snap', () => {
  const { folder, add, findChromium } = openSystem();
  add('snap', `[ "$*" = "install chromium" ] && /bin/ln -s /bin/sh ${folder}/chromium`);
  expect(findChromium()).toBe(join(folder, 'chromium'));
});

test.skipIf(existsSync('/snap/bin/chromium'))('a Chromium that playwright-core has installed is found again', () => {
  const { evaluate, findChromium } = openSystem();
  const path = evaluate("console.log(require('playwright-core').chromium.executablePath())");
  mkdirSync(dirname(path), { recursive: true });
  symlinkSync('/bin/sh', path);
  expect(findChromium()).toBe(path);
});

test.skipIf(existsSync('/snap/bin/chromium'))(
  'where nobody has a Chromium for the processor, a sentence says so',
  () => {
    const { findChromium } = openSystem();
    // Node.js hands NODE_OPTIONS on to its children, so the process that asks `playwright-core`
    // sees this processor, too.
    const onAnother = "--import=data:text/javascript,Object.defineProperty(process,'arch',{value:'riscv64'})";
    expect(() => findChromium({ NODE_OPTIONS: onAnother })).toThrow(/\nChromium is missing: .*\n$/);
  },
);

test('the setup waits until others have fetched the lists of packages, and until they have installed theirs', () => {
  const { folder, add, findChromium } = openSystem();
  // Each of `update` and `install` fails once with a lock, then works. `install` also needs the
  // file `lists`, so it fails if the setup went on without repeating `update`.
  add(
    'apt-get',
    `cd ${folder}
    [ -e $1 ] || { : >$1; echo "E: Could not get lock /var/lib/$1. It is held by process 1" >&2; exit 100; }
    [ $1 = update ] && : >lists || { [ -e lists ] && /bin/ln -s /bin/sh chromium; }`,
  );
  expect(findChromium()).toBe(join(folder, 'chromium'));
});

test('packages are installed to the end, also when the setup is ended with all that it has started', async () => {
  const { folder, env, add } = openSystem();
  const has = (name: string) => vi.waitFor(() => expect(existsSync(join(folder, name))).toBe(true), 30_000);
  // `whole` appears only if writing to stderr still works once the setup is gone, which a pipe to
  // it would prevent.
  add('apt-get', `cd ${folder}; : >begun; until [ -e ended ]; do /bin/sleep 0.1; done; echo told >&2 && : >whole`);
  const code = "import('./setup.mjs').then(({ installWithSystem }) => installWithSystem('x', 'x'))";
  const setup = spawn(process.execPath, ['-e', code], { cwd: import.meta.dirname, env, detached: true });
  await has('begun');
  // `detached` made the setup leader of a process group, and the minus sign ends that whole group.
  // Only what `setsid` moved out of it lives on.
  process.kill(-setup.pid!);
  await once(setup, 'exit');
  writeFileSync(join(folder, 'ended'), '');
  await has('whole');
});

test('an installation of other versions that was broken off is made good for the former ones, too', () => {
  const { folder, add, env } = openSystem();
  cpSync(import.meta.dirname, join(folder, 'scripts'), { recursive: true });
  writeFileSync(join(folder, 'package.json'), '{}');
  for (const name of ['sh', 'mv']) symlinkSync(`/bin/${name}`, join(folder, name));
  const install = (versions: string, npm: string) => {
    // Notes each run of npm. The shell gives its process over to npm, so `$PPID` below is the
    // setup itself, killed before it can write its mark.
    add('npm', `echo ${versions} >>${folder}/installed; ${npm}`);
    writeFileSync(join(folder, 'package-lock.json'), versions);
    const code = `import('${folder}/scripts/setup.mjs').then(({ installPackages }) => installPackages())`;
    spawnSync(process.execPath, ['-e', code], { env });
  };
  install('old', '');
  install('old', '');
  install('new', 'kill -KILL $PPID');
  install('old', '');
  // The second `old` finds its mark and runs no npm. The last one runs it again, because `new`
  // removed that mark before it was broken off.
  expect(readFileSync(join(folder, 'installed'), 'utf8').split('\n')).toEqual(['old', 'new', 'old', '']);
});
