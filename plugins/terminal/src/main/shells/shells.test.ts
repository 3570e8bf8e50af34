/*
 * Checks how shells are chosen, started, written to and recognised, mostly against real processes.
 * The tests of order and environment call plain functions, while the others start git, sh or cat
 * and look at what really comes back. Those that make folders or long-lived processes clean them
 * up even when an expectation fails. Output arrives in pieces at any time, so these tests collect
 * it and wait for a condition instead of a fixed time.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { commit, git } from '@vorn/git-client/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { listForegroundProcesses, processNameFromCommand } from './foregroundProcess';
import { type PtyProcess, ptyAdapter } from './PtyAdapter';
import { buildShellEnvironment, shellCandidates, spawnFirstShell } from './shellLaunch';

const size = { cols: 80, rows: 24 };
const names = (platform: NodeJS.Platform, environment: Record<string, string>) =>
  shellCandidates(platform, environment).map(({ shell }) => shell);

test('the shell of the person comes first, and none is tried twice', () => {
  expect(names('linux', { SHELL: '/usr/bin/fish' })[0]).toBe('/usr/bin/fish');
  expect(names('linux', { SHELL: '/bin/zsh' })).toEqual(['/bin/zsh', '/bin/bash', '/bin/sh', 'zsh', 'bash', 'sh']);
  // The blank COMSPEC is trimmed to nothing and dropped, so pwsh.exe moves up to the first place,
  // and the system's folder follows SystemRoot.
  expect(names('win32', { COMSPEC: ' ', SystemRoot: 'D:\\Win' }).slice(0, 2)).toEqual([
    'pwsh.exe',
    'D:\\Win\\System32\\WindowsPowerShell\\v1.0\\powershell.exe',
  ]);
});

test('a shell inherits what the person has set, and nothing that was set for this program alone', () => {
  const own = { HOME: '/h', NPM_TOKEN: 'secret', npm_config_registry: 'https://r.example', VORN_LOG_LEVEL: 'debug' };
  const shell = { TERM: 'xterm-256color', COLORTERM: 'truecolor', TERM_PROGRAM: 'Vorn Zudovuz' };
  // Only the listed keys are compared. The inherited TERM is there to show that the terminal's own
  // value replaces it.
  expect(buildShellEnvironment({ ...own, TERM: 'dumb', VORN_WEB_HOST_URL: 'x', A: undefined })).toMatchObject({
    ...own,
    ...shell,
  });
  expect(buildShellEnvironment({ VORN_WEB_HOST_URL: 'x' })).not.toHaveProperty('VORN_WEB_HOST_URL');
});

test('a forced push from a shell replaces what the branch has had, and no commit that the program alone has fetched', () => {
  const top = mkdtempSync(join(tmpdir(), 'vorn-push-'));
  onTestFinished(() => rmSync(top, { recursive: true }));
  const [mine, theirs] = [join(top, 'mine'), join(top, 'theirs')];
  git(top, 'init', '-q', '--bare', '-b', 'main', 'shared.git');
  git(top, 'clone', '-q', 'shared.git', mine);
  const amendAndPush = () => {
    git(mine, 'commit', '-q', '--amend', '-m', 'Amended');
    execFileSync('git', ['push', '-q', '--force-with-lease'], {
      cwd: mine,
      env: buildShellEnvironment(process.env),
      stdio: 'pipe',
    });
  };
  commit(mine, 'a.txt');
  git(mine, 'push', '-q');
  // This push goes through: the commit it replaces is the one that was pushed from here just
  // before.
  amendAndPush();
  git(top, 'clone', '-q', 'shared.git', theirs);
  const pushed = commit(theirs, 'b.txt');
  git(theirs, 'push', '-q');
  // The fetch moves the remote-tracking branch to the other clone's commit, so a bare
  // --force-with-lease would now find what it expects. Git refuses only because the environment
  // also demands that the replaced commit was once part of the local branch.
  git(mine, 'fetch', '-q');
  expect(amendAndPush).toThrow('remote ref updated since checkout');
  expect(git(join(top, 'shared.git'), 'rev-parse', 'main')).toBe(pushed);
});

test.runIf(process.platform === 'linux')('programs that start later have no hold of a terminal', async () => {
  // Here /proc/self is ls itself, so this counts the terminals that a newly started child has
  // inherited. Without a match the result is null, hence the fallback to 0.
  const terminals = () => execFileSync('ls', ['-l', '/proc/self/fd'], { encoding: 'utf8' }).match(/ptmx/g)?.length ?? 0;
  const before = terminals();
  const shell = await ptyAdapter.spawn({ ...size, shell: '/bin/sh', args: [], cwd: tmpdir(), env: {} });
  // Compared with the earlier count and not with 0, as the test runner may have passed on
  // terminals of its own.
  expect(terminals()).toBe(before);
  shell.kill();
});

test('a missing shell gives way to the next one, a missing folder to none', async () => {
  const options = { ...size, env: { PATH: '/usr/bin:/bin' } };
  // With -c and no further arguments, $0 is the name under which the shell was started, so the
  // output tells which candidate ran.
  const candidates = [
    { shell: '/nowhere/zsh', args: [] },
    { shell: 'sh', args: ['-c', 'echo from $0'] },
  ];
  const shell = await spawnFirstShell(ptyAdapter, { ...options, cwd: tmpdir() }, candidates);
  let output = '';
  shell.onData((text) => (output += text));
  const exit = await new Promise((resolve) => shell.onExit(resolve));
  expect([exit, output]).toEqual([{ exitCode: 0, signal: 0 }, 'from sh\r\n']);
  // This message fits none of the wordings for a missing shell, so the first candidate's failure
  // is already thrown on.
  await expect(spawnFirstShell(ptyAdapter, { ...options, cwd: '/nowhere' }, candidates)).rejects.toThrow(
    'The folder "/nowhere" does not exist.',
  );
  await expect(spawnFirstShell(ptyAdapter, { ...options, cwd: '/' }, [])).rejects.toThrow('No supported shell');
});

test('a program that answers what it reads gets a long paste whole, and then what is typed', async () => {
  // Without raw mode the terminal would turn each \r into \n, and with echo on every character
  // would come back twice. The word ready is printed after stty, so nothing is written before
  // these settings hold.
  const answer = { ...size, shell: '/bin/sh', args: ['-c', 'stty raw -echo; echo ready; cat'], cwd: tmpdir() };
  const program = await ptyAdapter.spawn({ ...answer, env: buildShellEnvironment(process.env) });
  onTestFinished(() => program.kill('SIGKILL'));
  let output = '';
  program.onData((text) => (output += text));
  await vi.waitFor(() => expect(output).toContain('ready'));
  output = '';
  // Each line has 15 bytes, 300,000 in all: far more than a terminal takes at once. Characters of
  // two and four bytes show whether a write that stops in the middle of one goes on at the right
  // byte.
  const paste = 'a line ü 😀\r'.repeat(20_000);
  program.write(paste);
  program.write('typed');
  await vi.waitFor(() => expect(output.endsWith('typed')).toBe(true));
  // The line break behind ready can arrive after the output was emptied, so leading white space is
  // dropped.
  expect(output.trimStart() === `${paste}typed`).toBe(true);
});

test('the program that runs in a shell is known by its name', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-shell-'));
  const shell: PtyProcess = await ptyAdapter.spawn({
    shell: '/bin/sh',
    args: [],
    cwd: folder,
    ...size,
    env: buildShellEnvironment(process.env),
  });
  try {
    // A shell that waits at its prompt has no entry of its own.
    expect((await listForegroundProcesses()).get(shell.pid)).toBeUndefined();
    shell.write('sleep 60\r');
    // The shell needs a moment to start the program, so the list is asked for again until the name
    // appears.
    await vi.waitFor(async () => expect((await listForegroundProcesses()).get(shell.pid)).toBe('sleep'));
  } finally {
    shell.kill('SIGHUP');
    rmSync(folder, { recursive: true });
  }
});

// Folders, the brackets around a name and, on Windows, the .EXE ending fall away. A blank command
// has no name.
test.each([
  ['/usr/bin/vim', 'linux', 'vim'],
  ['(bash)', 'linux', 'bash'],
  ['[kworker/0:1 x]', 'linux', '0:1'],
  ['Code.EXE', 'win32', 'Code'],
  [' ', 'linux', null],
] as const)('the command %j on %s is %j', (command, platform, name) => {
  expect(processNameFromCommand(command, platform)).toBe(name);
});
