/*
 * Runs real windows on a display of its own and checks what `dressNewWindow` does to them until
 * their page has a name: the title, the covering colour and the keys typed meanwhile. The first
 * tests use `xev` as the window, the last one a real browser. All share one display and ask it for
 * the active or focused window, so each test ends its windows before the next begins.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { launchBrowser } from '../launchBrowser';
import { LoopbackServer } from '../server/LoopbackServer';
import { removeFolder } from '../testing/removeFolder';
import { hasDisplayPrograms, startDisplay, type TestDisplay } from '../testing/startDisplay';
import { dressNewWindow } from './dressNewWindow';

describe.skipIf(!hasDisplayPrograms)('on a display', () => {
  let display: TestDisplay;
  let colors: string[];
  // Quotes and a dollar sign would come out changed if a shell ever interpreted the title.
  const title = `It's "$HOME"`;
  const shows = (name: string, color: string) =>
    vi.waitFor(() => expect([display.run('getactivewindow', 'getwindowname'), colors.at(-1)]).toEqual([name, color]));

  beforeAll(async () => {
    // The display has to run first, since `DISPLAY` takes its name and the programs started later
    // inherit that.
    display = await startDisplay();
    vi.stubEnv('DISPLAY', display.name);
    colors = display.watchMiddle();
  });
  afterAll(() => display.stop());

  test('a white window that is called after its host has a title and one dark colour until it has its own', async () => {
    const window = spawn('xev', ['-name', 'app.localhost_/', '-geometry', '800x600+300+200'], { stdio: 'ignore' });
    await shows('app.localhost_/', 'ffffff');
    dressNewWindow({ host: 'app.localhost', title, cover: 0x0f0f0f, deafMs: 0 });
    await shows(title, '0f0f0f');
    // Names that still begin with the host are addresses, not titles, so the cover has to stay
    // through both.
    for (const name of ['app.localhost_/page', 'app.localhost/page?build=1']) {
      display.run('getactivewindow', 'set_window', '--name', name);
      await shows(title, '0f0f0f');
    }
    // The first name of another kind ends the cover, and the white of `xev` shows again.
    display.run('getactivewindow', 'set_window', '--name', 'Page');
    await shows('Page', 'ffffff');
    window.kill();
  });

  /** A window that tells what is typed in it. */
  const open = (name: string, place: string) => {
    const about = ['-event', 'keyboard', '-event', 'property'];
    // Into a pipe `xev` would hold its output back in blocks; `stdbuf -oL` passes on each line as
    // it comes.
    const program = spawn('stdbuf', ['-oL', 'xev', '-name', name, '-geometry', place, ...about]);
    let events = '';
    program.stdout.on('data', (text) => (events += text));
    // Goes from each `KeyPress` to the nearest `keysym`, some lines further on: `keysym 0x61, a`
    // yields `a`.
    const pressed = () => [...events.matchAll(/KeyPress[^]*?keysym 0x\w+, (\w+)/g)].map(([, key]) => key);
    // A busy display may take a key for one that is held, and repeat its letter.
    const keys = () =>
      pressed()
        .join('')
        .replaceAll(/(.)\1+/g, '$1');
    return { program, keys };
  };
  const hasKeyboard = (name: string) =>
    vi.waitFor(() => expect(display.run('getwindowfocus', 'getwindowname')).toBe(name));

  test('of two windows that open together each has its own title, and what is typed in it', async () => {
    const windows = [];
    for (const title of ['First', 'Second']) {
      // Here the call comes before its window opens. Waiting for the title before the next round
      // makes sure that the stored `id` belongs to this window.
      dressNewWindow({ host: 'app.localhost', title, cover: 0x0f0f0f, deafMs: 0 });
      const window = open('app.localhost_/', '200x200+0+0');
      await hasKeyboard(title);
      windows.push({ ...window, id: display.run('getwindowfocus') });
    }
    for (const { id, keys } of windows) {
      // `--sync` waits until the focus has moved, or the letters could land in the other window.
      display.run('windowfocus', '--sync', id, 'type', 'ab');
      display.run('set_window', '--name', 'Page', id);
      await vi.waitFor(() => expect(keys()).toBe('ab'));
    }
    for (const { program } of windows) program.kill();
  });

  test('what is typed in such a window waits for its page, and what is typed in another one does not', async () => {
    const other = open('Other', '200x200+0+0');
    await hasKeyboard('Other');
    const window = open('app.localhost_/', '200x200+600+0');
    // This time the window is opened before the call.
    dressNewWindow({ host: 'app.localhost', title, cover: 0x0f0f0f, deafMs: 0 });
    await hasKeyboard(title);
    // Kept because the window is renamed later, when it no longer has the focus.
    const id = display.run('getwindowfocus');
    display.run('type', 'ab');
    display.run('search', '--name', '^Other$', 'windowfocus');
    await hasKeyboard('Other');
    display.run('type', 'cd');
    await vi.waitFor(() => expect(other.keys()).toBe('cd'));
    // Checked only after `cd` has arrived in the other window, so that an empty result means the
    // keys are held and not merely late.
    expect(window.keys()).toBe('');
    display.run('set_window', '--name', 'Page', id);
    display.run('windowfocus', id);
    // The letters typed before the focus moved away arrive once the window has its page's name and
    // the focus again.
    await vi.waitFor(() => expect(window.keys()).toBe('ab'));
    expect(other.keys()).toBe('cd');
    window.program.kill();
    other.program.kill();
  });

  test('the browser shows its first window in this way, and then the page', async () => {
    const dataFolder = mkdtempSync(join(tmpdir(), 'desktop-shell-first-window-'));
    const firstWindow = { title, rememberAs: 'main', width: 800, height: 600 };
    // No server runs at this point, so the window can show nothing but its title and cover.
    const browser = await launchBrowser({ host: 'app.localhost', dataFolder, firstWindow, colorScheme: 'dark' });
    // Nobody answers for the page yet.
    await shows(title, '0f0f0f');
    const page = '<!doctype html><title>Page</title><body style="background: #123456">';
    const answer = () => new Response(page, { headers: { 'content-type': 'text/html' } });
    // The server needs the browser's port, and so can only follow the launch.
    const server = new LoopbackServer(browser.port, 'app.localhost');
    server.serve('app.localhost', answer, { isOpen: () => true });
    await vi.waitFor(() => expect(colors.at(-1)).toBe('123456'));
    // The browser ends first, as it uses both the server and the data folder.
    await browser.process.close();
    server.close();
    await removeFolder(dataFolder);
  });
});
