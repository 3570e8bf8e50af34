import { execFileSync } from 'node:child_process';
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { startUpdateFeed } from '@vorn/stand-in-updates';
import { version } from '../../package.json';
import { addToFeed } from '../../scripts/packaging/updateFeed.mjs';
import { afterRestart, callMain, runProgram } from '../support/runProgram';

const folder = mkdtempSync(join(tmpdir(), 'vorn-packaged-'));
const programFolder = join(folder, 'somewhere else');

beforeAll(() => {
  // As a build leaves it for a program that still runs.
  writeFileSync('dist/window/assets/EarlierPage.js', '');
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
    expect(noticesOf('THIRD_PARTY_NOTICES.txt')).not.toMatch(/^@vorn|: undefined$/m);
    expect(noticesOf('LICENSES.chromium.html')).toContain('class="license"');
    expect(readdirSync(join(programFolder, 'versions', version, 'window/assets'))).not.toContain('EarlierPage.js');
    // The agent comes along, and starts from there.
    await expect.poll(program.output).toMatch(/Ready at http:\/\/127\.0\.0\.1:\d+/);
  } finally {
    await program.stop();
  }
});

/** The packaged program beside a feed with one more version. */
async function runBesideFeed(next: string, write: (versionFolder: string) => void) {
  const feed = join(folder, 'feed');
  const versionFolder = join(folder, next);
  mkdirSync(join(versionFolder, 'main'), { recursive: true });
  write(versionFolder);
  addToFeed(feed, { version: next, versionFolder, notes: 'What is new.' });
  const server = await startUpdateFeed({ folder: feed });
  onTestFinished(() => server.close());

  const dataFolder = join(folder, `data of ${next}`);
  mkdirSync(dataFolder);
  const environment = { ...server.environment, VORN_SKIP_ONBOARDING: '1' };
  let { page, browser } = await runProgram({ programFolder, dataFolder, environment });
  onTestFinished(async () => {
    await callMain(page, 'kernel/app', 'quit').catch(() => {});
    await browser.close();
  });
  return {
    page,
    /** Answers the page of the program that runs then. */
    async restart(action: () => Promise<unknown>) {
      const before = browser;
      ({ page, browser } = await afterRestart(dataFolder, action));
      await before.close();
      return page;
    },
  };
}

const updater = (page: Page, method: string) => callMain(page, 'kernel/updater', method, undefined, 'vorn.shell');

/** Has it look for a version until it says this. It may be looking by itself, and then takes no further order. */
const checkUntil = (page: Page, state: object) =>
  expect.poll(() => updater(page, 'check')).toMatchObject({ value: { state } });

it('goes back from a version that cannot start', async () => {
  const { page, restart } = await runBesideFeed('9.0.0', (versionFolder) =>
    writeFileSync(join(versionFolder, 'main/main.js'), 'throw new Error("No.");'),
  );
  await checkUntil(page, { currentVersion: version, downloadedVersion: '9.0.0' });
  // Its answer may be lost with the window.
  const next = await restart(() => updater(page, 'install').catch(() => {}));
  await next.getByText(`Version 9.0.0 could not start, so ${version} runs again.`).waitFor();
  await checkUntil(next, { status: 'up-to-date' });
});

/** A copy of the first version under another number. */
function copyVersion(versionFolder: string, next: string) {
  const first = join(programFolder, 'versions', version);
  cpSync(join(first, 'main'), join(versionFolder, 'main'), { recursive: true });
  // To pack a second copy of the large parts would take longer than all the rest.
  for (const part of ['window', 'resources', 'node_modules', 'package.json']) {
    symlinkSync(join(first, part), join(versionFolder, part));
  }
  const settings = readFileSync(join(first, 'packaged'), 'utf8');
  writeFileSync(join(versionFolder, 'packaged'), settings.replace(`"${version}"`, `"${next}"`));
}

it('goes back at once from a version whose window fails', async () => {
  const { page, restart } = await runBesideFeed('9.0.5', (versionFolder) => {
    copyVersion(versionFolder, '9.0.5');
    const window = join(versionFolder, 'window');
    const source = realpathSync(window);
    rmSync(window);
    cpSync(source, window, { recursive: true });
    const html = readFileSync(join(window, 'index.html'), 'utf8');
    // Under a name of its own, as the browser keeps what it has loaded.
    writeFileSync(join(window, 'index.html'), html.replace(/assets\/index-[^"]+\.js/, 'assets/broken.js'));
    writeFileSync(join(window, 'assets/broken.js'), 'throw new Error("No window.");');
  });
  await checkUntil(page, { downloadedVersion: '9.0.5' });
  const next = await restart(() => updater(page, 'install').catch(() => {}));
  await next.getByText(`Version 9.0.5 could not start, so ${version} runs again.`).waitFor();
  await next.getByRole('button', { name: 'Details' }).click();
  await next.getByText('Error: No window.').waitFor();
});

it('restarts into the next version', async () => {
  const { page, restart } = await runBesideFeed('9.1.0', (versionFolder) => copyVersion(versionFolder, '9.1.0'));
  await checkUntil(page, { downloadedVersion: '9.1.0' });
  const restartToUpdate = page.getByRole('button', { name: 'Restart to update' });
  await restartToUpdate.hover();
  await page.getByText('What is new.').waitFor();
  const next = await restart(async () => {
    await restartToUpdate.click();
    await page.getByRole('button', { name: 'Install and restart' }).click();
  });
  expect(await updater(next, 'check')).toMatchObject({ value: { state: { currentVersion: '9.1.0' } } });
});
