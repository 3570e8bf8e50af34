/*
 * Launches the real browser on a display started for these tests and checks what the first window
 * shows there: its name and the colours at its middle. One display serves the whole suite, while
 * each test gets a data folder and a browser of its own. A test has to await launch, because the
 * clean-up closes the browser that it stores.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { launchBrowser, type LaunchedBrowser, type LaunchOptions } from './launchBrowser';
import { removeFolder } from './testing/removeFolder';
import { hasDisplayPrograms, startDisplay, type TestDisplay } from './testing/startDisplay';

describe.skipIf(!hasDisplayPrograms)('the first window', () => {
  let display: TestDisplay;
  let dataFolder: string;
  let browser: LaunchedBrowser;
  // A title that went through a shell unquoted would come out changed by its quotes and its dollar
  // sign.
  const firstWindow = { title: `It's "$HOME"`, rememberAs: 'main', width: 800, height: 600 };
  const launch = async (options?: Partial<LaunchOptions>) => {
    browser = await launchBrowser({ host: 'app.localhost', dataFolder, firstWindow, colorScheme: 'dark', ...options });
  };
  const hasName = () =>
    vi.waitFor(() => expect(display.run('getactivewindow', 'getwindowname')).toBe(firstWindow.title));

  beforeAll(async () => {
    display = await startDisplay();
    vi.stubEnv('DISPLAY', display.name);
  });
  afterAll(() => display.stop());
  beforeEach(() => void (dataFolder = mkdtempSync(join(tmpdir(), 'desktop-shell-launch-'))));
  afterEach(async () => {
    // The browser ends first, so that it writes nothing more while its data folder is removed.
    await browser.process.close();
    browser.server.close();
    await removeFolder(dataFolder);
  });

  test('bears its name and one dark colour however late the process of its page begins', async () => {
    const colors = display.watchMiddle();
    // With this flag it never begins.
    await launch({ browserFlags: ['--renderer-startup-dialog'] });
    await hasName();
    // Well before that the browser draws its window.
    await wait(500);
    // The list is compared whole, so a flash of another colour in between fails the test.
    expect(colors).toEqual(['000000', '0f0f0f']);
  });

  test('shows its page', async () => {
    const colors = display.watchMiddle();
    await launch();
    const page = '<!doctype html><title>Page</title><body style="background: #123456">';
    const answer = () => new Response(page, { headers: { 'content-type': 'text/html' } });
    browser.server.ownPages.set(browser.emptyPage, page);
    browser.server.serve('app.localhost', answer, { isOpen: () => true });
    await vi.waitFor(() => expect(colors.at(-1)).toBe('123456'));
    // Compared as text, 0f0f0f and the page's own 123456 sort below 200000, while a white ffffff
    // does not.
    expect(colors.filter((color) => color > '200000')).toEqual([]);
  });
});
