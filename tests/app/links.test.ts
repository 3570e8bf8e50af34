import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { runProgram } from '../support/runProgram';

const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-links-'));
const environment = { VORN_SKIP_ONBOARDING: '1' };
afterEach(() => rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 }));

it('opens the page of a link: the one that the program is started with, and one that comes later', async () => {
  const program = await runProgram({
    dataFolder,
    environment,
    arguments: ['vorn-desktop-dev://models/install?model=org%2Fname&file=a.gguf&x=1'],
  });
  try {
    const { page } = program;
    const place = () => page.evaluate(() => location.hash);
    await expect
      .poll(place, { timeout: 5000 })
      .toBe('#/settings/local-model-server?model=org%2Fname&file=a.gguf&modelAction=install');

    await page.evaluate(() => {
      location.hash = '#/';
    });
    const second = spawn(process.execPath, [
      'dist/main/main.js',
      `--user-data-dir=${dataFolder}`,
      'vorn-desktop-dev://packages/add?package=numpy',
    ]);
    await once(second, 'exit');
    await expect.poll(place, { timeout: 5000 }).toBe('#/settings/environments?package=numpy&packageAction=add');
  } finally {
    await program.stop();
  }
}, 60_000);
