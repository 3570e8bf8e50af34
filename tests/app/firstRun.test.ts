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
    // The application menu is there over the first run, too.
    await page.keyboard.press('F10');
    for (const name of ['File', 'New session']) await page.getByRole('menuitem', { name }).click();
    await page.getByRole('menu').first().waitFor({ state: 'detached' });
    await page.waitForTimeout(500);
    await page.keyboard.type('abc');
    expect(await page.evaluate(() => document.activeElement?.closest('[role=dialog]') !== null)).toBe(true);
    expect((await input.innerText()).trim()).toBe('');
  } finally {
    await program.stop();
  }
});
