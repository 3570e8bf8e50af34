import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { CURRENT_TERMS_VERSION } from '@vorn/plugin-core/contracts';
import { startWebServices } from '@vorn/stand-in-web';
import { expect, it, onTestFinished } from 'vitest';
import { callMain, runProgram } from '../support/runProgram';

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
    const isInDialog = () => page.evaluate(() => document.activeElement?.closest('[role=dialog]') !== null);
    await expect.poll(isInDialog).toBe(true);
    await page.waitForTimeout(500);
    await page.keyboard.type('abc');
    expect(await isInDialog()).toBe(true);
    expect((await input.innerText()).trim()).toBe('');
    await page.evaluate(() => document.querySelector<HTMLElement>('#root button')?.focus());
    expect(await isInDialog()).toBe(true);
  } finally {
    await program.stop();
  }
});

it('how the program started is reported only once the terms are accepted', async () => {
  const services = await startWebServices();
  onTestFinished(() => services.close());
  const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-terms-'));
  onTestFinished(() => removeFolder(dataFolder));
  const environment = { VORN_CRASH_REPORT_URL: services.crashReportUrl };
  const reports = () =>
    services.crashReports.map(({ payload }) => payload.transaction ?? payload.exception?.values?.[0]?.value);
  /** However long it takes: only the whole test has a limit. */
  const arrival = async (report: string) => {
    while (!reports().includes(report)) await delay(25);
  };

  const first = await runProgram({ dataFolder, environment });
  try {
    // The page is there before its code, and only that tells of errors.
    await first.page.waitForFunction(() => 'kernelBridge' in globalThis);
    // Reports begin with the start. What comes after the first one has arrived comes after all of that.
    for (const message of ['First', 'Second']) {
      await first.page.evaluate((text) => void setTimeout(() => Promise.reject(new Error(text))), message);
      await arrival(message);
    }
    expect(reports()).not.toContain('startup');
    await callMain(first.page, 'vorn.core/terms', 'accept', { version: CURRENT_TERMS_VERSION }, 'vorn.shell');
  } finally {
    await first.stop();
  }
  const second = await runProgram({ dataFolder, environment });
  try {
    await arrival('startup');
  } finally {
    await second.stop();
  }
});
