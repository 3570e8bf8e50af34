/*
 * Starts the program twice: once to kill it in the middle of many writes and parse what is left on
 * the disk, and once to read the names of its processes with `ps`.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { callMain, runProgram } from '../support/runProgram';

it('keeps every store whole when it is killed while it writes', async () => {
  const program = await runProgram();
  try {
    const folder = join(program.dataFolder, 'kernel');
    const stored = () => {
      const { overrides } = JSON.parse(readFileSync(join(folder, 'keybindings.json'), 'utf8')) as { overrides: object };
      return Object.keys(overrides).length;
    };
    const write = (index: number) =>
      callMain(program.page, 'kernel/keybindings', 'setOverride', { command: `a.b/${index}`, chord: 'F2' });
    // The page is there before all that it can call.
    await expect.poll(async () => (await write(0)).ok).toBe(true);
    // Sends calls in batches of 100, numbered 1 to 100, then 101 to 200, each with a command of
    // its own so that the stored object grows. Calls under way at the kill may reject, which
    // allSettled lets pass, and the loop then ends on `killed`.
    const writeOn = async () => {
      for (let next = 1; !program.process.killed; next += 100) {
        await Promise.allSettled(Array.from({ length: 100 }, (_, index) => write(next + index)));
      }
    };
    const settled = writeOn();
    await vi.waitFor(() => expect(stored()).toBeGreaterThan(20));
    // Listened for before the signal goes out, since an exit that came first would leave the
    // promise pending.
    const ended = once(program.process, 'exit');
    program.process.kill('SIGKILL');
    await Promise.all([ended, settled]);

    const stores = readdirSync(folder).filter((name) => name.endsWith('.json'));
    // A file cut off in mid-write makes JSON.parse throw, and that fails the test.
    for (const name of stores) JSON.parse(readFileSync(join(folder, name), 'utf8'));
  } finally {
    await program.stop();
  }
});

it('is not among what `killall node` ends, and its agent not among what `pkill -f serve` ends either', async () => {
  const program = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1' } });
  try {
    const id = String(program.process.pid);
    const names = (...which: string[]) =>
      execFileSync('ps', ['-o', 'comm=', ...which], { encoding: 'utf8' })
        .trim()
        .split('\n');
    expect(names('-p', id)).toEqual(['vorn-zudovuz']);
    await expect.poll(() => names('--ppid', id)).toContain('vorn-agent');
    expect(execFileSync('ps', ['-o', 'args=', '--ppid', id], { encoding: 'utf8' })).not.toContain('serve ');
  } finally {
    await program.stop();
  }
});
