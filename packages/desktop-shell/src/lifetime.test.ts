/*
 * Checks what happens to the browser when its program is killed, and the reverse. The fixture is
 * bundled once into a temporary folder; then each test runs it as a child process, waits for its
 * line "ready", kills one of the two with SIGKILL and watches the other, through /proc or through
 * the program's output. This needs a system with /proc, such as Linux.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, readlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { removeFolder } from './testing/removeFolder';

// The program runs as the product does: bundled, in a process of its own.
const folder = mkdtempSync(join(tmpdir(), 'desktop-shell-lifetime-'));

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true, external: ['@napi-rs/keyring'] },
    build: { ssr: join(import.meta.dirname, 'lifetime.fixture.ts'), target: 'node20', outDir: join(folder, 'program') },
  });
});
afterAll(() => removeFolder(folder));

/**
 * Each name gives a data folder of its own, so that the browsers of the two tests share no
 * profile.
 */
async function startProgram(name: string) {
  const dataFolder = join(folder, name);
  const program = spawn(process.execPath, [join(folder, 'program', 'lifetime.fixture.js'), dataFolder], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const lines: string[] = [];
  createInterface(program.stdout!).on('line', (line) => lines.push(line));
  await vi.waitFor(() => expect(lines).toContain('ready'));
  // Chromium's lock is a link to `<computer>-<process id>`.
  const browserId = Number(
    readlinkSync(join(dataFolder, 'chromium', 'SingletonLock'))
      .split('-')
      .at(-1),
  );
  return { program, lines, browserId };
}

/** The browser began a process group, and its helpers belong to it. */
function processesOf(group: number): string[] {
  return readdirSync('/proc').filter((id) => {
    try {
      // From "812 (chrome) S 800 790" this takes what follows the last bracket: state S, parent
      // 800, group 790. The name in brackets may hold spaces, so splitting the whole line would
      // shift the fields.
      const [state, , groupId] = readFileSync(`/proc/${id}/stat`, 'utf8').split(') ').at(-1)!.split(' ');
      return Number(groupId) === group && state !== 'Z';
    } catch {
      // Names in /proc that are no process end up here, and so does a process that ended after the
      // listing.
      return false;
    }
  });
}

const end = (program: ChildProcess) =>
  new Promise<void>((resolve) => {
    program.on('exit', () => resolve());
    program.kill('SIGKILL');
  });

test('nothing of the browser is left when the program is killed', async () => {
  const { program, browserId } = await startProgram('killed-program');
  // Shows that the group is found at all; otherwise the empty list below would prove nothing.
  expect(processesOf(browserId).length).toBeGreaterThan(2);
  await end(program);
  await vi.waitFor(() => expect(processesOf(browserId)).toEqual([]));
});

test('the program learns at once that its browser was killed', async () => {
  const { program, lines, browserId } = await startProgram('killed-browser');
  process.kill(browserId, 'SIGKILL');
  await vi.waitFor(() => expect(lines).toContain('Chromium was ended by SIGKILL.'));
  await end(program);
});
