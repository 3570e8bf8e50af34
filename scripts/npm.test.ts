/*
 * Starts the real npm on a throwaway package whose script imports `npm.mjs` and prints variables
 * as JSON, to compare with those npm was given. The first test has them read from npm's own
 * process; the second calls `withoutNpm` directly, which needs no such reading.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const { PATH = '', HOME = tmpdir() } = process.env;

/** What a script finds that npm starts, once it has done something about its variables. */
function runScript(own: Record<string, string>, code: string): Record<string, string> {
  const folder = mkdtempSync(join(tmpdir(), 'npm-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const module = new URL('npm.mjs', import.meta.url).href;
  writeFileSync(join(folder, 'start.mjs'), `import * as npm from '${module}';\n${code}`);
  // With `true` left to run, the shell stays between npm and node, so the search has to climb past
  // it.
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ scripts: { start: 'node start.mjs; true' } }));
  const output = execFileSync('npm', ['run', '--silent', 'start'], { cwd: folder, env: own, encoding: 'utf8' });
  return JSON.parse(output) as Record<string, string>;
}

test.runIf(process.platform === 'linux')('a program that npm starts inherits the variables of the person', () => {
  // The value of COLOR has a `=` and a line break, at neither of which it may be cut.
  const own = { PATH, HOME, COLOR: 'a=b\nc', VISUAL: 'emacs', npm_config_registry: 'https://r.example' };
  expect(runScript(own, 'npm.restoreEnvironment();\nconsole.log(JSON.stringify(process.env));')).toEqual(own);
});

test('where the process of npm cannot be read, a program inherits nothing that leads its own programs astray', () => {
  const own = { HOME, npm_config_registry: 'https://r.example' };
  const code = 'console.log(JSON.stringify(npm.withoutNpm(process.env)));';
  const { PATH: path, ...others } = runScript({ ...own, PATH }, code);
  expect(path).toMatch(/^\/(?!.*node_modules)/);
  // Under npm, PATH already starts with npm's folders and loses these too, so only its end must
  // match.
  expect(PATH.endsWith(path!)).toBe(true);
  expect(others).toMatchObject(own);
  const ofNpm = /^(?:COLOR|EDITOR|INIT_CWD|NODE|npm_(?!config_).*|npm_config_.*prefix)$/;
  expect(Object.keys(others).filter((name) => ofNpm.test(name))).toEqual([]);
});
