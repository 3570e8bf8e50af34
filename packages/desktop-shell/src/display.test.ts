import { execFileSync, spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { DesktopShell, ShellWindow } from './DesktopShell';
import { startDesktopShell } from './startDesktopShell';

// What only a display with a window manager can show: real keys, the close button, minimised windows.

const isInstalled = (program: string) => {
  try {
    return execFileSync('sh', ['-c', `command -v ${program}`]).length > 0;
  } catch {
    return false;
  }
};

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
const until = <Result>(check: () => Result | Promise<Result>) => vi.waitFor(check, 20_000);

describe.skipIf(!['Xvfb', 'openbox', 'xdotool'].every(isInstalled))('with a display', () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'desktop-shell-display-'));
  const helpers: ChildProcess[] = [];
  let shell: DesktopShell;

  beforeAll(async () => {
    const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1400x1000x24'], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    const number = await new Promise((resolve) => (server.stdio[3] as Readable).once('data', resolve));
    vi.stubEnv('DISPLAY', `:${String(number).trim()}`);
    helpers.push(spawn('openbox', { stdio: 'ignore' }), server);
    shell = await startDesktopShell({
      application: { id: 'test-program', name: 'Test program', version: '1.0.0', command: ['test-program'] },
      onError: (message, error) => console.error(message, error),
      host: 'app.localhost',
      dataFolder,
    });
    const page = '<!doctype html><input autofocus>';
    shell.serve('app.localhost', () => new Response(page, { headers: { 'content-type': 'text/html' } }));
  });
  afterAll(async () => {
    await shell.close();
    for (const helper of helpers) helper.kill();
    rmSync(dataFolder, { recursive: true, force: true });
  });

  const press = (...keys: string[]) => execFileSync('xdotool', ['key', ...keys]);
  const focused = (window: ShellWindow) => until(() => expect(window.isFocused).toBe(true));

  async function openWindow(title: string, hidden = false) {
    const size = { width: 800, height: 600, minimumWidth: 600, minimumHeight: 500 };
    const window = await shell.openWindow({ title, ...size, hidden });
    await window.load('http://app.localhost/');
    return window;
  }

  test('a hidden window is minimised until it is shown', async () => {
    const window = await openWindow('Hidden', true);
    await until(async () => expect(await window.getState()).toBe('minimized'));
    await window.show();
    await focused(window);
    expect(await window.getState()).toBe('normal');
    expect(await window.getBounds()).toMatchObject({ width: 800, height: 600 });
  });

  test('keys reach the window in front, and the browser does not act on them', async () => {
    const [first] = shell.windows;
    const second = await openWindow('Second');
    await focused(second);
    expect(first?.isFocused).toBe(false);
    const pressed: string[] = [];
    for (const window of shell.windows) window.on('chord', ({ chord }) => pressed.push(`${window.id} ${chord}`));
    for (const window of shell.windows) window.setChords(['Ctrl+KeyT', 'Ctrl+KeyW']);
    press('ctrl+t', 'ctrl+w', 'ctrl+n', 'F11', 'F5');
    await until(() => expect(pressed).toHaveLength(2));
    await first?.show();
    await focused(first!);
    press('ctrl+w');
    await until(() => expect(pressed).toEqual(['2 Ctrl+KeyT', '2 Ctrl+KeyW', '1 Ctrl+KeyW']));
    expect(await second.getState()).toBe('normal');
    expect(shell.windows).toHaveLength(2);
  });

  test('a window that was made too small grows back', async () => {
    const window = shell.focusedWindow!;
    execFileSync('xdotool', ['getactivewindow', 'windowsize', '300', '200']);
    await until(async () => expect(await window.getBounds()).toMatchObject({ width: 600, height: 500 }));
  });

  test('the close button asks, and the last window to close ends the browser without an alarm', async () => {
    const events: string[] = [];
    shell.on('browser-lost', () => events.push('browser-lost'));
    shell.on('all-windows-closed', () => events.push('all-windows-closed'));
    const window = shell.focusedWindow!;
    const answers = [false, true];
    window.setCloseHandler(() => answers.shift()!);
    press('alt+F4');
    await until(() => expect(answers).toHaveLength(1));
    expect(window.isClosed).toBe(false);
    press('alt+F4');
    await until(() => expect(window.isClosed).toBe(true));
    const [last] = shell.windows;
    await last?.show();
    await focused(last!);
    press('alt+F4');
    await until(() => expect(events).toEqual(['all-windows-closed']));
  });
});
