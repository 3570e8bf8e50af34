/*
 * Starts real shells and compares the variables that they hand back. The first test asks the login
 * shell of whoever runs it; the others put a script in its place with `useLoginShell`. That has to
 * come before `loginShellEnvironment`, which imports `default-shell` only when it is called.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { loginShellEnvironment } from './loginShellEnvironment';

afterEach(() => vi.unstubAllEnvs());

test('a value arrives as it is, whatever its lines look like', async () => {
  // Split at line ends, `NOTE` would yield a `PATH` of its own.
  const values = { NOTE: 'one\nPATH=/nowhere\n\ntwo\n', BOLD: '\u001b[1m' };
  for (const [name, value] of Object.entries(values)) vi.stubEnv(name, value);
  const environment = await loginShellEnvironment(new AbortController().signal);
  expect(environment).toMatchObject(values);
  expect(environment.PATH).not.toBe('/nowhere');
});

function useLoginShell(script: string): string {
  const folder = mkdtempSync(join(tmpdir(), 'login-shell-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const shell = join(folder, 'shell');
  writeFileSync(shell, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  vi.doMock('default-shell', () => ({ default: shell }));
  onTestFinished(() => vi.doUnmock('default-shell'));
  return folder;
}

// A script gets the options as `$1` and the printing command as `$2`. The first one drops both, so
// its `sh` reads from the input what to do. The tcsh one refuses `-ilc` twice and answers the
// third try, `-ic`.
test.each([
  ['hands over to another one', 'export TOOLS=here; exec sh'],
  ['hands over to tmux, which wants a terminal', '[ "$TMUX" ] || exec false; TOOLS=here exec sh -c "$2"'],
  ['knows no "-l", as tcsh', '[ "$1" = -ic ] && TOOLS=here exec sh -c "$2"'],
  // In the program's own session it would stop the program, too.
  ['wants the terminal', `[ $(ps -o sid= $$) != $(ps -o sid= ${process.pid}) ] && TOOLS=here exec sh -c "$2"`],
])('what the start-up files set is there also when the login shell %s', async (_what, script) => {
  useLoginShell(script);
  const environment = await loginShellEnvironment(new AbortController().signal);
  // The last resorts, zsh and bash, would answer as well, but without `TOOLS`.
  expect(environment).toMatchObject({ TOOLS: 'here' });
  // Else the person's terminals would take themselves for some of tmux.
  expect(environment).not.toHaveProperty('TMUX');
});

test('a login shell whose start-up files ask until they are answered is ended with the wait for it', async () => {
  // `exec` keeps the process id, so `$$` is the very process that the signal ends.
  const folder = useLoginShell('echo $$ > "${0%/*}/asks"; until [ "$answer" = y ]; do read answer; done');
  const stop = new AbortController();
  const asked = loginShellEnvironment(stop.signal);
  // The line end in the pattern keeps a half-written number out; until it matches, this throws and
  // is tried again.
  const shell = await vi.waitFor(() => Number(/\d+\n/.exec(readFileSync(join(folder, 'asks'), 'utf8'))![0]));
  stop.abort();
  await expect(asked).rejects.toThrow('aborted');
  await vi.waitFor(() => expect(() => process.kill(shell, 0)).toThrow('ESRCH'));
});
