import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { startUpdateFeed } from '@vorn/stand-in-updates';
import { version } from '../../package.json';
import { addToFeed } from '../../scripts/updateFeed.mjs';
import { afterRestart, callMain, runProgram } from '../support/runProgram';

const folder = mkdtempSync(join(tmpdir(), 'vorn-packaged-'));
const programFolder = join(folder, 'somewhere else');

beforeAll(() => {
  execFileSync(process.execPath, ['scripts/package.mjs', join(folder, 'packaged')]);
  renameSync(join(folder, 'packaged'), programFolder);
});
afterAll(() => removeFolder(folder));

it('runs from a folder that was packaged and then moved elsewhere', async () => {
  // Started from a menu, a program learns of the proxy only from the login shell.
  const dataFolder = join(folder, 'home');
  mkdirSync(dataFolder);
  writeFileSync(join(dataFolder, '.profile'), 'export HTTPS_PROXY=http://127.0.0.1:9\n');
  const program = await runProgram({ programFolder, dataFolder, environment: { VORN_SKIP_ONBOARDING: '1' } });
  try {
    await program.page.getByRole('button', { name: 'New session' }).waitFor();
    expect(program.output()).toContain('packaged=true');
    await expect.poll(program.output).toContain('Requests to the outside go through 127.0.0.1:9.');
    // Whose work is in the program can be read there.
    const noticesOf = (name: string) =>
      readFileSync(join(programFolder, 'versions', version, 'resources', name), 'utf8');
    expect(noticesOf('THIRD_PARTY_NOTICES.txt')).toMatch(/^react-dom \d/m);
    expect(noticesOf('LICENSES.chromium.html')).toContain('class="license"');
    // The agent comes along, and starts from there.
    await expect.poll(program.output).toMatch(/Ready at http:\/\/127\.0\.0\.1:\d+/);
  } finally {
    await program.stop();
  }
});

it('restarts into the next version, and goes back from one that cannot start', async () => {
  const feed = join(folder, 'feed');
  const server = await startUpdateFeed({ folder: feed });
  const release = (next: string, write: (versionFolder: string) => void): void => {
    const versionFolder = join(folder, next);
    write(versionFolder);
    addToFeed(feed, { version: next, versionFolder, notes: 'What is new.' });
  };
  release('9.0.0', (versionFolder) => {
    // Two thirds are notebooks' runtime and source maps, which updates don't need, and packing them takes longest.
    const isNeeded = (path: string) => !/\/runtimed$|\.map$/.test(path);
    cpSync(join(programFolder, 'versions', version), versionFolder, { recursive: true, filter: isNeeded });
    const settings = join(versionFolder, 'packaged');
    writeFileSync(settings, readFileSync(settings, 'utf8').replace(`"${version}"`, '"9.0.0"'));
  });

  const dataFolder = join(folder, 'data');
  mkdirSync(dataFolder);
  const environment = { ...server.environment, VORN_SKIP_ONBOARDING: '1' };
  let { page, browser } = await runProgram({ programFolder, dataFolder, environment });
  const update = (method: string) => callMain(page, 'kernel/updater', method, undefined, 'vorn.shell');
  const restart = async (action: () => Promise<unknown>) => {
    const before = browser;
    ({ page, browser } = await afterRestart(dataFolder, action));
    await before.close();
  };
  try {
    await update('check');
    const restartToUpdate = page.getByRole('button', { name: 'Restart to update' });
    await restartToUpdate.hover();
    await page.getByText('What is new.').waitFor();
    await restart(async () => {
      await restartToUpdate.click();
      await page.getByRole('button', { name: 'Install and restart' }).click();
    });
    release('9.1.0', (versionFolder) => {
      mkdirSync(join(versionFolder, 'main'), { recursive: true });
      writeFileSync(join(versionFolder, 'main/main.js'), 'throw new Error("No.");');
    });
    // The program may be looking by itself at this moment, and then takes no further order.
    await expect
      .poll(() => update('check'))
      .toMatchObject({
        value: { state: { currentVersion: '9.0.0', downloadedVersion: '9.1.0' } },
      });
    // Its answer may be lost with the window.
    await restart(() => update('install').catch(() => {}));
    await page.getByText('Version 9.1.0 could not start, so 9.0.0 runs again.').waitFor();
    expect(await update('check')).toMatchObject({ value: { state: { status: 'up-to-date' } } });
  } finally {
    await callMain(page, 'kernel/app', 'quit').catch(() => {});
    await browser.close();
    server.close();
  }
});
