import { expect, it } from 'vitest';
import { runProgram } from '../support/runProgram';

it('the first run has the keyboard, and the composer behind it hears nothing', async () => {
  const program = await runProgram();
  try {
    const { page } = program;
    const input = page.getByLabel('Message input');
    await page.getByRole('dialog').waitFor();
    // The composer loads later, and would take the keyboard then.
    await input.waitFor({ state: 'attached' });
    await page.waitForTimeout(500);
    await page.keyboard.type('abc');
    expect(await page.evaluate(() => document.activeElement?.closest('[role=dialog]') !== null)).toBe(true);
    expect((await input.innerText()).trim()).toBe('');
  } finally {
    await program.stop();
  }
});
