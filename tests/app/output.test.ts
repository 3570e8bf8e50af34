import { once } from 'node:events';
import { expect, it } from 'vitest';
import { callMain, runProgram } from '../support/runProgram';

it('goes on when nobody reads its output any more, and still ends when it is told to', async () => {
  // The flag service that cannot be reached gives it something to say again and again.
  const { page, process: child, stop } = await runProgram({ environment: { VORN_SKIP_ONBOARDING: '1' } });
  const ended = once(child, 'exit');
  try {
    child.stdout?.destroy();
    child.stderr?.destroy();
    await page.waitForTimeout(3000);
    expect(await callMain(page, 'kernel/os', 'logFilePath', undefined, 'vorn.shell')).toMatchObject({ ok: true });
    child.kill('SIGTERM');
    const limit = setTimeout(() => child.kill('SIGKILL'), 20_000);
    expect(await ended).toEqual([0, null]);
    clearTimeout(limit);
  } finally {
    child.kill('SIGKILL');
    await stop();
  }
}, 60_000);
