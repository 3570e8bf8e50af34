/*
 * Starts a bound command under a shell, kills that shell with SIGKILL and waits until the command
 * is gone too.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, test, vi } from 'vitest';
import { isRunning } from '../../../../../tests/support/isRunning';
import { boundToThisProgram } from './processes';

test.runIf(process.platform === 'linux')('a server ends with a program that is killed', async () => {
  // The exec keeps the process number, so what $$ prints is also the number of sleep.
  const command = boundToThisProgram('sh', ['-c', 'echo $$; exec sleep 60']);
  const program = spawn('sh', ['-c', '"$@" & wait', 'sh', ...command.flat()], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [pid] = await once(program.stdout, 'data');
  program.kill('SIGKILL');
  await vi.waitFor(() => expect(isRunning(Number(pid))).toBe(false));
});
