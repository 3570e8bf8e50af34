/*
 * Starts the program with different data folders, environments and arguments, and checks what it
 * shows, stores and leaves behind. Every test gets a new data folder, and what a test puts there
 * has to be written before the start. Tests that need a window use runProgram and must stop the
 * program before the folder is removed. Those where the start itself fails run dist/main/main.js
 * and read its status and error output; that path is relative, so the program must be built and
 * the working directory must be the one with dist in it.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, realpathSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { builtInPlugins } from '@vorn/bundled-plugins';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { reloadUnanswered } from '../support/reloadUnanswered';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { afterRestart, callMain, runProgram } from '../support/runProgram';

let dataFolder: string;
beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), 'vorn-start-'));
});
afterEach(() => removeFolder(dataFolder));

/**
 * Has to come before the program's first start and once per test, since making the kernel folder
 * throws when it is there already. The ids are unknown so that a test can also store something
 * that is no id.
 */
function turnOff(pluginIds: unknown[]): void {
  mkdirSync(join(dataFolder, 'kernel'));
  writeFileSync(join(dataFolder, 'kernel', 'plugins.json'), JSON.stringify({ disabled: pluginIds }));
}

it('opens its window, and starts the window again when the main process had left it without an answer', async () => {
  const program = await runProgram({ dataFolder });
  try {
    const { page } = program;
    expect(await page.evaluate(() => [innerWidth, innerHeight])).toEqual([1280, 860]);
    // Takes the words between "Startup: " and the time from the output so far, in their order. The
    // login environment is left out, so it may be ready at any point without breaking the
    // comparison.
    const steps = () =>
      Array.from(program.output().matchAll(/Startup: (.+) at \d+ ms\./g), ([, step]) => step).filter(
        (step) => step !== 'login environment ready',
      );
    await expect.poll(steps).toEqual(['app ready', 'plugins activated', 'window shown']);
    await expect.poll(program.output).toMatch(/Node\.js \d+\.\S+, Chromium \d+\.\d+/);

    // The clock has to be replaced before the reload, so that the new page counts its waiting time
    // on it and half a minute passes in one step.
    await page.clock.install();
    await reloadUnanswered(page);
    const failure = page.getByText("Vorn Zudovuz couldn't start this window");
    // Each round moves the clock on by 30 seconds. If the page had not begun to wait in the first
    // round, a later one still takes it past its limit.
    await expect
      .poll(async () => {
        await page.clock.fastForward(30_000);
        return failure.isVisible();
      })
      .toBe(true);
    await page.getByText('The main process did not answer within 30000 ms.').waitFor();
    await page.getByRole('button', { name: 'Reload' }).click();
    await failure.waitFor({ state: 'detached' });
  } finally {
    await program.stop();
  }
});

it('finds the repository of each folder, also when git has started it for another one', async () => {
  const folder = join(dataFolder, 'project');
  spawnSync('git', ['init', '-q', folder]);
  // Git hands such variables to what it starts, a hook for example. If they were passed on, git
  // would look in /nowhere and not in the folder it is asked about.
  const environment = { VORN_SKIP_ONBOARDING: '1', GIT_DIR: '/nowhere', GIT_INDEX_FILE: '/nowhere/index' };
  const program = await runProgram({ dataFolder, environment });
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/workspaces', 'create', { folders: [{ path: folder, isPrimary: true }] });
    const found = await callMain(page, 'vorn.git/repository', 'status', { directory: folder });
    expect(found).toMatchObject({ ok: true, value: { exists: true } });
  } finally {
    await program.stop();
  }
});

it('leaves no git behind that waits for a pipe', async () => {
  // The links in /proc hold real paths, and find compares them as text, so a path through a
  // symbolic link would match nothing.
  const folder = realpathSync(dataFolder);
  const project = join(folder, 'project');
  mkdirSync(join(project, 'deep'), { recursive: true });
  // Whoever opens a named pipe to read it waits until somebody writes. Git reads the .gitignore of
  // a folder when it looks for new files there, so it hangs in "deep".
  spawnSync('sh', ['-c', 'git init -q; touch deep/a; mkfifo deep/.gitignore'], { cwd: project });
  const waiting = () => {
    // Lists the processes whose working directory is the project, one line for each as
    // /proc/<pid>/cwd. No such process gives an empty text.
    const found = spawnSync('find', ['/proc', '-maxdepth', '2', '-name', 'cwd', '-lname', project], {
      encoding: 'utf8',
    });
    return found.stdout;
  };
  const program = await runProgram({ dataFolder });
  try {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/workspaces', 'create', { folders: [{ path: project, isPrimary: true }] });
    // Not awaited, because the answer cannot come while git hangs. When the program stops, the
    // call may fail, and without the catch that would count as an unhandled rejection.
    void callMain(page, 'vorn.git/repository', 'workingTreeStats', { directory: project }).catch(() => {});
    // Without this the last check would also pass if git had never started or never hung.
    await expect.poll(waiting).not.toBe('');
  } finally {
    await program.stop();
  }
  await expect.poll(waiting).toBe('');
});

it('says what runs when no plugin has an interface to show', async () => {
  turnOff(builtInPlugins.map(({ manifest }) => manifest.id));
  const program = await runProgram({ dataFolder });
  try {
    await program.page.getByText('Vorn Zudovuz is running', { exact: true }).waitFor();
    await program.page
      .getByText("The kernel started, but no plugins are installed yet, so there's no interface to show.")
      .waitFor();
  } finally {
    await program.stop();
  }
});

it('does not run compiled code that was damaged on the disk', async () => {
  const folder = join(dataFolder, 'compiled');
  const first = await runProgram({ dataFolder });
  // It is kept once the start is over, and that may be after the window is there.
  await expect.poll(() => existsSync(folder)).toBe(true);
  await first.stop();
  const files = readdirSync(folder).map((name) => join(folder, name));
  // The first 4000 bytes stay and the rest becomes zero, so a file of 10,000 bytes keeps its
  // beginning and loses 6000. One that is no longer than 4000 stays as it is.
  for (const file of files) writeFileSync(file, readFileSync(file).fill(0, 4000));
  // Made after the list was read, so it is neither damaged nor looked at in the poll below.
  const other = join(folder, 'notes');
  writeFileSync(other, '');

  const program = await runProgram({ dataFolder });
  // A damaged file ends in a zero. Another last byte in one of them shows that it was written
  // anew.
  await expect.poll(() => files.some((file) => readFileSync(file).at(-1) !== 0)).toBe(true);
  await program.stop();
  // Whoever chooses a folder for the program's data may have had one of this name there.
  expect(existsSync(other)).toBe(true);
});

it('starts with stores whose values somebody has damaged', async () => {
  // Store files below the data folder, with the fields to be damaged in each.
  const stores = {
    'preferences.json': ['themeSource', 'installationId', 'logLevel'],
    'windows.json': ['main'],
    'kernel/native-theme.json': ['chrome'],
    'kernel/keybindings.json': ['overrides'],
    'kernel/plugins.json': ['disabled'],
    'plugins/vorn.chat/drafts.json': ['state'],
    'plugins/vorn.chat/prompt-queues.json': ['queues'],
    'plugins/vorn.core/models-preferences.json': ['byAgent', 'recent', 'favorites'],
    'plugins/vorn.core/agent-external-apps.json': ['clients', 'port'],
    'plugins/vorn.core/flag-cache.json': ['known'],
    'plugins/vorn.shell/appearance.json': ['preferences'],
    'plugins/vorn.work-sessions/panes.json': ['byWorkSession'],
    'plugins/vorn.work-sessions/work-sessions.json': ['workSessions'],
    'plugins/vorn.work-sessions/workspaces.json': ['workspaces', 'activeId'],
  };
  for (const [file, fields] of Object.entries(stores)) {
    mkdirSync(dirname(join(dataFolder, file)), { recursive: true });
    // The files remain valid JSON, so reading them works and the trouble is in the values:
    // windows.json becomes {"main":7}.
    writeFileSync(join(dataFolder, file), JSON.stringify(Object.fromEntries(fields.map((field) => [field, 7]))));
  }
  const program = await runProgram({ dataFolder, environment: { VORN_SKIP_ONBOARDING: '1' } });
  try {
    await program.page.getByRole('button', { name: 'New session' }).waitFor();
    // The window can come up although a plugin failed, so the output is checked as well.
    expect(program.output()).not.toContain('Activation failed');
  } finally {
    await program.stop();
  }
});

it('offers a way back from safe mode, with the plugins that were turned off', async () => {
  // The 3 is no plugin id. The page is to count one plugin and name vorn.git alone.
  turnOff(['vorn.git', 3]);
  const relaunchFile = join(dataFolder, 'relaunch.json');
  const program = await runProgram({
    dataFolder,
    arguments: ['--safe-mode'],
    environment: { VORN_DEV_RELAUNCH_FILE: relaunchFile },
  });
  try {
    const { page } = program;
    await page.getByText('1 plugin turned off: vorn.git').waitFor();
    const buttons = page.getByRole('button');
    expect(await buttons.allTextContents()).toEqual(['Turn plugins on and restart', 'Restart', 'Quit']);
    // Listens before the click, since the program may have ended by the time the click returns,
    // and the event would be missed. The answer is the exit code and the signal: 0 and null for an
    // end of its own accord.
    const ended = once(program.process, 'exit');
    await buttons.first().click();
    expect(await ended).toEqual([0, null]);
    expect(readFileSync(relaunchFile, 'utf8')).toBe('{"safeMode":false}');
    // The whole list is emptied, including the entry that was no id.
    expect(JSON.parse(readFileSync(join(dataFolder, 'kernel', 'plugins.json'), 'utf8'))).toEqual({ disabled: [] });
  } finally {
    await program.stop();
  }
});

it('starts anew when somebody opens it while it still ends', async () => {
  const first = await runProgram({ dataFolder });
  const ended = once(first.process, 'exit');
  first.process.kill('SIGTERM');
  // Started without waiting for the first to end, so both want the same data folder for a while.
  const second = await runProgram({ dataFolder });
  try {
    expect(await ended).toEqual([0, null]);
    expect(await second.page.evaluate(() => document.title)).toBe('Vorn Dev');
  } finally {
    await first.stop();
    await second.stop();
  }
});

it('opens its further windows again when it starts itself anew', async () => {
  const first = await runProgram({ dataFolder });
  // Opened with the same view and key before and after the restart, which is how the last check
  // can find it again. The "ü" goes through storing and reading, too.
  const window = { view: 'vorn.work-sessions/pane', key: 'a', title: 'Notes', params: { text: 'ü' } };
  await callMain(first.page, 'kernel/windows', 'open', window);
  const { page, browser } = await afterRestart(dataFolder, () =>
    // Its answer may be lost with the window.
    callMain(first.page, 'kernel/app', 'relaunch', { safeMode: false }).catch(() => {}),
  );
  try {
    const titles = () =>
      Promise.all(
        page
          .context()
          .pages()
          .map((each) => each.title()),
      );
    await expect.poll(titles).toContain('Notes');
    // The kernel knows it as the same one.
    const opened = await callMain(page, 'kernel/windows', 'open', window);
    // "opened" is false because the window was already back; a second one with the same key would
    // be a mistake.
    expect(opened).toEqual({ ok: true, value: { windowId: 'w1', opened: false } });
  } finally {
    // The restarted program is asked through its own page to end, and its answer may be lost as
    // the page goes.
    await callMain(page, 'kernel/app', 'quit').catch(() => {});
    await browser.close();
    await first.stop();
  }
});

it('says that there is no such display, and fails', () => {
  const start = ['dist/main/main.js', `--user-data-dir=${dataFolder}`];
  const env = { ...process.env, DISPLAY: ':7777' };
  // When the time is up, the process is killed and the status is null, so a start that hangs fails
  // the next check instead of blocking the tests.
  const { status, stderr } = spawnSync(process.execPath, start, { env, timeout: 60_000 });
  expect(status).toBe(1);
  // The dot matches no line break and the pattern spans the whole output, so exactly one line is
  // allowed: no stack trace before or after it.
  expect(String(stderr)).toMatch(/^Vorn Zudovuz failed to start. There is no display ":7777"\. .*\n$/);
});

it('says that Node.js is too old', () => {
  // Loaded ahead of the program, this gives process.versions another node entry. The real Node.js
  // still runs everything, but the program reads 16.20.2.
  const older = "Object.defineProperty(process, 'versions', { value: { ...process.versions, node: '16.20.2' } })";
  const start = ['--import', `data:text/javascript,${older}`, 'dist/main/main.js', `--user-data-dir=${dataFolder}`];
  const { status, stderr } = spawnSync(process.execPath, start, { timeout: 60_000 });
  expect([status, String(stderr)]).toEqual([
    1,
    'Vorn Zudovuz failed to start. It needs Node.js 20.20 or newer, and this is 16.20.2.\n',
  ]);
});

it('says what is wrong with a data folder that cannot be used', () => {
  const taken = join(dataFolder, 'taken');
  writeFileSync(taken, '');
  // A file stands where the folder should be in the first case. In the second the folder is
  // missing and cannot be made, because /proc takes no new folders.
  for (const [folder, problem] of [
    [taken, 'There is a file in its place.'],
    ['/proc/folder', 'Nothing can be stored there.'],
  ]) {
    const start = ['dist/main/main.js', `--user-data-dir=${folder}`];
    const { status, stderr } = spawnSync(process.execPath, start, { timeout: 60_000 });
    expect(status).toBe(1);
    expect(String(stderr)).toContain(`The data folder "${folder}" can't be used. ${problem}`);
  }
});
