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
  const title = `It's "$HOME"`;
  const shows = (name: string, color: string) =>
    vi.waitFor(() => expect([display.run('getactivewindow', 'getwindowname'), colors.at(-1)]).toEqual([name, color]));

  beforeAll(async () => {
    display = await startDisplay();
    vi.stubEnv('DISPLAY', display.name);
    vi.stubEnv('WAYLAND_DISPLAY', '');
    colors = display.watchMiddle();
  });
  afterAll(() => display.stop());

  test('a white window that is called after its host has a title and one dark colour until it has its own', async () => {
    const window = spawn('xev', ['-name', 'app.localhost_/', '-geometry', '800x600+300+200'], { stdio: 'ignore' });
    await shows('app.localhost_/', 'ffffff');
    dressNewWindow({ host: 'app.localhost', title, cover: 0x0f0f0f, deafMs: 0 });
    await shows(title, '0f0f0f');
    for (const name of ['app.localhost_/page', 'app.localhost/page?build=1']) {
      display.run('getactivewindow', 'set_window', '--name', name);
      await shows(title, '0f0f0f');
    }
    display.run('getactivewindow', 'set_window', '--name', 'Page');
    await shows('Page', 'ffffff');
    window.kill();
  });

  test('what is typed in such a window waits for its page', async () => {
    const about = ['-event', 'keyboard', '-event', 'property'];
    const window = spawn('stdbuf', ['-oL', 'xev', '-name', 'app.localhost_/', ...about]);
    let events = '';
    window.stdout.on('data', (text) => (events += text));
    dressNewWindow({ host: 'app.localhost', title, cover: 0x0f0f0f, deafMs: 0 });
    await vi.waitFor(() => expect(display.run('getwindowfocus', 'getwindowname')).toBe(title));
    display.run('type', 'ab');
    display.run('getwindowfocus', 'set_window', '--name', 'Page');
    await vi.waitFor(() => expect(events).toMatch(/WM_NAME[^]*KeyPress[^]*keysym 0x61[^]*KeyPress[^]*keysym 0x62/));
    expect(events.match(/KeyPress/g)).toHaveLength(2);
    window.kill();
  });

  test('the browser shows its first window in this way, and then the page', async () => {
    const dataFolder = mkdtempSync(join(tmpdir(), 'desktop-shell-first-window-'));
    const firstWindow = { title, rememberAs: 'main', width: 800, height: 600 };
    const browser = await launchBrowser({ host: 'app.localhost', dataFolder, firstWindow, colorScheme: 'dark' });
    // Nobody answers for the page yet.
    await shows(title, '0f0f0f');
    const page = '<!doctype html><title>Page</title><body style="background: #123456">';
    const answer = () => new Response(page, { headers: { 'content-type': 'text/html' } });
    const server = new LoopbackServer(browser.port, 'app.localhost');
    server.serve('app.localhost', answer, { isOpen: () => true });
    await vi.waitFor(() => expect(colors.at(-1)).toBe('123456'));
    await browser.process.close();
    server.close();
    await removeFolder(dataFolder);
  });
});
