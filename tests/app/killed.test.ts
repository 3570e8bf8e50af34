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
    await expect.poll(async () => (await write(0)).ok, { timeout: 20_000 }).toBe(true);
    const writes = Array.from({ length: 1000 }, (_, index) => write(index));
    const settled = Promise.allSettled(writes);
    await vi.waitFor(() => expect(stored()).toBeGreaterThan(20), 20_000);
    const ended = once(program.process, 'exit');
    program.process.kill('SIGKILL');
    await Promise.all([ended, settled]);

    expect(stored()).toBeLessThan(1000);
    const stores = readdirSync(folder).filter((name) => name.endsWith('.json'));
    for (const name of stores) JSON.parse(readFileSync(join(folder, name), 'utf8'));
  } finally {
    await program.stop();
  }
}, 60_000);
