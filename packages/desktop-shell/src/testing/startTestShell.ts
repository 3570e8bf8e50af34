import { existsSync, mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Browser, type Page } from 'playwright-core';
import { vi } from 'vitest';
import type { DesktopShell, ShellWindow, WindowOptions } from '../DesktopShell';
import { launchBrowser } from '../launchBrowser';
import { startDesktopShell } from '../startDesktopShell';
import { removeFolder } from './removeFolder';

export const APP = 'http://app.localhost/';

/** Stricter than any program needs it: the shell's own scripts, sockets and styles have to work under it. */
const POLICY =
  "default-src 'none'; connect-src 'self'; script-src 'unsafe-inline'; worker-src blob:; frame-src http://*.localhost";

export interface TestShell {
  shell: DesktopShell;
  dataFolder: string;
  openWindow(path: string, options?: Partial<WindowOptions>): Promise<{ window: ShellWindow; page: Page }>;
  findPage(url: string): Page;
  /** Lets go of the windows: what a test tool is connected to runs otherwise than for people. */
  leave(): Promise<void>;
  /** Ends the shell and starts another with the same data. */
  restart(): Promise<void>;
  close(): Promise<void>;
}

/** A real shell without a display, whose windows a test can drive. `pages` holds the body of each host's pages. */
export async function startTestShell(
  pages: Record<string, string | ((path: string) => string)>,
  { firstPage, guestFlags }: { firstPage?: string; guestFlags?: string[] } = {},
): Promise<TestShell> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'desktop-shell-'));
  let browser: Browser;

  async function start() {
    const launched = await launchBrowser({ host: 'app.localhost', headless: true, dataFolder, firstPage });
    const shell = startDesktopShell(launched, {
      application: { id: 'test-program', name: 'Test program', version: '1.0.0', command: ['test-program'] },
      onError: (message, error) => console.error(message, error),
      readStore: (file) =>
        existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Record<string, unknown>) : {},
      hasTestDoor: true,
      hasDeveloperTools: true,
      guestFlags,
    });
    for (const [host, body] of Object.entries(pages)) {
      const headers = { 'content-type': 'text/html', 'content-security-policy': POLICY };
      const bodyOf = typeof body === 'string' ? () => body : body;
      const answer = ({ url }: Request) => new Response(`<!doctype html>${bodyOf(new URL(url).pathname)}`, { headers });
      shell.serve(host, answer, { isOpen: ({ url }) => host !== 'app.localhost' || url === firstPage });
    }
    browser = await chromium.connectOverCDP((await shell.testDoor) ?? '');
    return shell;
  }

  async function stop() {
    await browser.close();
    await test.shell.close();
  }

  function findPage(url: string): Page {
    const pages = browser.contexts().flatMap((context) => context.pages());
    const page = pages.find((candidate) => candidate.url() === url);
    if (!page) throw new Error(`No window shows "${url}".`);
    return page;
  }

  const test: TestShell = {
    shell: await start(),
    dataFolder,
    findPage,
    async openWindow(path, options) {
      const window = await test.shell.openWindow({ title: 'A window', width: 900, height: 700, ...options });
      await window.load(APP + path);
      // Playwright hears of a new window on its own way.
      return { window, page: await vi.waitFor(() => findPage(APP + path)) };
    },
    leave: () => browser.close(),
    async restart() {
      await stop();
      test.shell = await start();
    },
    async close() {
      await stop();
      await removeFolder(dataFolder);
    },
  };
  return test;
}
