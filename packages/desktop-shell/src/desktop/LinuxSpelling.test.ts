/*
 * Small shell scripts take the checkers' names at the front of `PATH`, and the tests compare what
 * `LinuxSpelling` makes of their output. The scripts share one folder and stay there from test to
 * test; only `PATH` is put back.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { LinuxSpelling } from './LinuxSpelling';

const folder = mkdtempSync(join(tmpdir(), 'spelling-'));
afterAll(() => rmSync(folder, { recursive: true }));
afterEach(() => vi.unstubAllEnvs());

/** A checker that notes what it is asked and always answers the same. */
function install(program: string, script: string) {
  // `cat` returns when its input ends, so the script answers after the whole question is in
  // `asked`.
  writeFileSync(join(folder, program), `#!/bin/sh\ncat > '${folder}/asked'\n${script}\n`, { mode: 0o755 });
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
}

test.each([
  ['a misspelled word', '& recieve 3 1: receive, relieve, I have', ['receive', 'relieve', 'I have']],
  ['a word that resembles none', '# zzxx 1', []],
  ['a known word', '*', undefined],
  ['a word made of two', '-', undefined],
])('reads what is said of %s', async (_name, line, suggestions) => {
  // The banner comes first, as a line that must not be taken for an answer.
  install('aspell', `echo '@(#) International Ispell'; echo "${line}"`);
  expect(await new LinuxSpelling().suggest('word')).toEqual(suggestions);
  expect(readFileSync(join(folder, 'asked'), 'utf8')).toBe('^word\n');
});

test('where one checker has no dictionary, the other one is asked', async () => {
  // No output at all is what sends the question on to `hunspell`.
  install('aspell', 'exit 1');
  install('hunspell', `echo '& helo 1 0: hello'`);
  expect(await new LinuxSpelling().suggest('helo')).toEqual(['hello']);
});
