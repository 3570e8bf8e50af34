/*
 * Checks that a link given to the program ends up as the hash of its page. The first test passes
 * links with the start, through a second process, and around a reload. The second writes one
 * straight to the socket in the data folder while the program is still starting.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync } from 'node:fs';
import { createConnection } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterEach, expect, it } from 'vitest';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { reloadUnanswered } from '../support/reloadUnanswered';
import { runProgram } from '../support/runProgram';

const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-links-'));
const environment = { VORN_SKIP_ONBOARDING: '1' };
// The path is made once for both tests, so clearing it keeps a socket file of the first from being
// taken for that of the second.
afterEach(() => removeFolder(dataFolder));

it('opens the page of a link: with the start, later, and while the window loads anew', async () => {
  const program = await runProgram({
    dataFolder,
    environment,
    arguments: ['vorn-desktop-dev://packages/add?package=org%2Fname&channel=a&x=1'],
  });
  try {
    const { page } = program;
    const place = () => page.evaluate(() => location.hash);
    await expect.poll(place).toBe('#/settings/environments?package=org%2Fname&channel=a&packageAction=add');

    await page.evaluate(() => {
      location.hash = '#/';
    });
    const openLink = async (link: string) => {
      // The second process gets the same data folder and has to end by itself, or this wait never
      // finishes.
      await once(spawn(process.execPath, ['dist/main/main.js', `--user-data-dir=${dataFolder}`, link]), 'exit');
    };
    await openLink('vorn-desktop-dev://packages/add?package=numpy');
    await expect.poll(place).toBe('#/settings/environments?package=numpy&packageAction=add');

    await reloadUnanswered(page);
    await openLink('vorn-desktop-dev://packages/add?package=scipy');
    await page.evaluate(() => location.reload());
    await expect.poll(place).toBe('#/settings/environments?package=scipy&packageAction=add');
  } finally {
    await program.stop();
  }
});

it('of two links that come with the start, the later one stays open', async () => {
  const link = (name: string) => `vorn-desktop-dev://packages/add?package=${name}`;
  const socketFile = join(dataFolder, 'instance.sock');
  // Not awaited yet, as the second link has to arrive while this start is under way.
  const starting = runProgram({ dataFolder, environment, arguments: [link('first')] });
  // The second start finds the first one as soon as that has its name.
  while (!existsSync(socketFile)) await delay(5);
  // `end` writes the message and closes this side of the connection, without waiting for an
  // answer.
  createConnection(socketFile).end(JSON.stringify({ arguments: [link('second')], folder: dataFolder }));
  const program = await starting;
  try {
    await expect.poll(() => program.page.evaluate(() => location.hash)).toContain('package=second');
  } finally {
    await program.stop();
  }
});
