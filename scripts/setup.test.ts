import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

/** A system whose package manager has no Chromium. */
function openSystem() {
  const folder = mkdtempSync(join(tmpdir(), 'setup-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const add = (name: string, script: string) =>
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  add('true', '');
  add('sudo', 'shift; exec "$@"');
  add('apt-get', 'exit 100');
  const env = { PATH: folder, HOME: folder, PLAYWRIGHT_BROWSERS_PATH: join(folder, 'browsers') };
  const evaluate = (code: string, more = {}) =>
    execFileSync(process.execPath, ['-e', code], {
      cwd: import.meta.dirname,
      env: { ...env, ...more },
      encoding: 'utf8',
      stdio: 'pipe',
    }).trim();
  const findChromium = (more = {}) =>
    evaluate("import('./setup.mjs').then(({ findChromium }) => console.log(findChromium()))", more).split('\n').at(-1);
  return { folder, add, evaluate, findChromium };
}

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
    const onAnother = "--import=data:text/javascript,Object.defineProperty(process,'arch',{value:'riscv64'})";
    expect(() => findChromium({ NODE_OPTIONS: onAnother })).toThrow(/\nChromium is missing: .*\n$/);
  },
);
