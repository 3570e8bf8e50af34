/*
 * Runs the program on a display of its own and works it with real window and key events, which
 * page automation alone would not send through the window system. One program serves all the
 * tests, and further processes get the same home and display through the shared environment.
 * Several tests minimise the window or open another, and they wait for the main window to be in
 * front again before they end or go on.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { hasDisplayPrograms, removeFolder, startDisplay, type TestDisplay } from '@vorn/desktop-shell/testing';
import type { KernelBridge } from '@vorn/kernel';
import type { Frame } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { reloadUnanswered } from '../support/reloadUnanswered';
import { callMain, runProgram, type RunningProgram } from '../support/runProgram';

describe.skipIf(!hasDisplayPrograms)('on a display', () => {
  const home = mkdtempSync(join(tmpdir(), 'vorn-display-'));
  // The folder that the program takes by itself, so that a link finds the program that runs.
  const dataFolder = join(home, '.config', 'Vorn Zudovuz Dev');
  let display: TestDisplay;
  let program: RunningProgram;
  let environment: NodeJS.ProcessEnv;

  beforeAll(async () => {
    mkdirSync(dataFolder, { recursive: true });
    display = await startDisplay();
    environment = { HOME: home, DISPLAY: display.name, VORN_SKIP_ONBOARDING: '1' };
    program = await runProgram({ dataFolder, environment });
  });
  afterAll(async () => {
    // The program stops before the display that it draws on, and the home goes last because the
    // data folder lies in it.
    await program.stop();
    display.stop();
    await removeFolder(home);
  });

  const isInFront = () => vi.waitFor(() => expect(display.run('getactivewindow', 'getwindowname')).toBe('Vorn Dev'));

  /** Starts a program that has to end by itself, and answers how it ended. */
  async function run(command: string, ...args: string[]) {
    const env = { ...process.env, ...environment };
    // The exit event gives the code first, or null when a signal ended the process, so a
    // comparison with 0 fails then too. A command that cannot be started rejects.
    const [exitCode] = await once(spawn(command, args, { env, stdio: 'ignore' }), 'exit');
    return exitCode as number;
  }

  it('comes to the front when it is started a second time', async () => {
    await isInFront();
    display.run('getactivewindow', 'windowminimize');
    // Asking for the active window throws once there is none. Without this wait, the last check
    // could pass on the window as it was before it was minimised.
    await vi.waitFor(() => expect(() => display.run('getactivewindow')).toThrow());
    expect(await run(process.execPath, 'dist/main/main.js')).toBe(0);
    await isInFront();
  });

  it('scrolls a terminal while a selection is drawn beyond its edge', async () => {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'Shell' }, 'vorn.work-sessions');
    await page.getByText('Shell', { exact: true }).first().click();
    await page.keyboard.press('Control+Backquote');
    const lines = page.frameLocator('#terminal-frame').locator('.xterm-rows');
    await expect.poll(() => lines.innerText()).toMatch(/[#$]/);
    await page.keyboard.type('clear; seq 200\n');
    // The whole line "200" shows that the output has ended; the typed command does not match. By
    // then "1" has scrolled out of view.
    await expect.poll(() => lines.innerText()).toMatch(/^200$/m);
    const [left, top] = await page.evaluate(() => {
      const frame = document.querySelector('#terminal-frame')!.getBoundingClientRect();
      // The frame's position is relative to the page, so the window's position and the height of
      // its own bars are added. With screenY 0, heights of 800 and 770 and a frame at 100, the top
      // is 130.
      return [screenX + frame.x, screenY + outerHeight - innerHeight + frame.y];
    });
    const move = (y: number) => display.run('mousemove', `${left! + 60}`, `${Math.round(top! + y)}`);
    move(200);
    display.run('mousedown', '1');
    const drawSelection = () => {
      move(100);
      move(-40);
      return lines.innerText();
    };
    await expect.poll(drawSelection).toMatch(/^1$/m);
    display.run('mouseup', '1');
  });

  it('says where it runs to who starts it at another display', () => {
    const start = (variables: NodeJS.ProcessEnv) => {
      const env = { ...process.env, ...environment, ...variables };
      // This throws when the program exits with anything but 0, so both starts have to end
      // normally as well as print their message.
      return execFileSync(process.execPath, ['dist/main/main.js'], { env, encoding: 'utf8' });
    };
    // The ending ".0" names a screen of the same display, so this start must count as being at the
    // same place.
    expect(start({ DISPLAY: `${display.name}.0` })).toContain('its window comes to the front');
    const elsewhere = start({ DISPLAY: 'localhost:10.0' });
    expect(elsewhere).toContain(`at the display "${display.name}"`);
    // The quotation mark after the process number keeps a longer number from matching.
    expect(elsewhere).toContain(`kill ${program.process.pid}"`);
  });

  it('ends without a complaint when its window is closed as soon as it can be seen', async () => {
    const first = display.run('getactivewindow');
    // A data folder of its own makes this a separate program instead of a second start of the
    // running one. Its end is awaited only after its window has been closed.
    const ended = run(process.execPath, 'dist/main/main.js', `--user-data-dir=${join(home, 'impatient')}`);
    await vi.waitFor(() => expect(display.run('getactivewindow')).not.toBe(first));
    display.press('alt+F4');
    expect(await ended).toBe(0);
    await isInFront();
  });

  it('opens the page of a link that another program hands to the system', async () => {
    display.run('getactivewindow', 'windowminimize');
    // Only now the system knows who opens such links.
    await vi.waitFor(async () =>
      expect(await run('xdg-open', 'vorn-desktop-dev://packages/add?package=numpy')).toBe(0),
    );
    await isInFront();
    const place = () => program.page.evaluate(() => location.hash);
    await vi.waitFor(async () => expect(await place()).toBe('#/settings/environments?package=numpy&packageAction=add'));
  });

  it('keeps the keys of a command from its pages and from the browser, once the window has said which', async () => {
    const { page } = program;
    await callMain(page, 'vorn.work-sessions/work-sessions', 'create', { title: 'First' }, 'vorn.work-sessions');
    // The script runs in each new document, frames included, before the document's own code. Every
    // frame therefore has a list of its own, and listening in the capture phase records keys
    // before the page's elements can stop them.
    await page.addInitScript(() => {
      const keys: string[] = [];
      Object.assign(globalThis, { keys });
      addEventListener('keydown', ({ code }) => void keys.push(code), true);
    });
    const keysOf = (frame: Frame) => frame.evaluate(() => (globalThis as unknown as { keys: string[] }).keys);

    await reloadUnanswered(page);
    // At this stage the page still receives the key. It is pressed again until the list shows it.
    await vi.waitFor(async () => {
      display.press('ctrl+shift+t');
      expect(await keysOf(page.mainFrame())).toContain('KeyT');
    });

    await page.evaluate(() => {
      location.hash = '#/';
    });
    // What is done from here on is done in the new page.
    await page.reload();
    await page.getByText('First', { exact: true }).first().click();
    await page.evaluate(() => {
      const { kernelBridge } = globalThis as unknown as { kernelBridge: KernelBridge };
      const heard: string[] = [];
      Object.assign(globalThis, { heard });
      kernelBridge.onShortcut((chord) => void heard.push(chord));
      const frame = document.createElement('iframe');
      frame.srcdoc = '<input>';
      frame.style.cssText = 'position: fixed; top: 0; left: 0; z-index: 9999';
      document.body.append(frame);
    });
    await page.frameLocator('iframe').getByRole('textbox').click();
    const frame = page.frames()[1]!;
    // The "a" proves that the inner frame has the keyboard and records keys. Only then does the
    // absence of "KeyT" below mean anything.
    await vi.waitFor(async () => {
      display.press('a');
      expect(await keysOf(frame)).toContain('KeyA');
    });
    // The keys go down without coming up, so the wait below covers their repeats. The chord must
    // still be heard exactly once.
    display.run('keydown', 'ctrl', 'keydown', 'shift', 'keydown', 't');
    await page.getByPlaceholder('Open a new tab…').waitFor();
    // Held keys repeat after less than a second.
    await wait(1000);
    display.run('keyup', 't', 'keyup', 'shift', 'keyup', 'ctrl');
    expect(await page.evaluate(() => (globalThis as unknown as { heard: string[] }).heard)).toEqual([
      'Ctrl+Shift+KeyT',
    ]);
    expect(await keysOf(frame)).not.toContain('KeyT');
    // The original page must be the only one, so the browser did not act on the chord by opening
    // another.
    expect(program.browser.contexts().flatMap((context) => context.pages())).toEqual([page]);
  });
});
