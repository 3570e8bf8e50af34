/*
 * Shows a failure to start as a small web page in a browser window and waits until that browser
 * has ended. Title and text are escaped into the page, which travels inside its own address, so no
 * server or file is needed for it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { APP_HOST } from '@vorn/addresses';
import { launchBrowser } from '@vorn/desktop-shell/launch';

const STYLE = `
  :root { color-scheme: light dark }
  body { margin: 0; min-height: 100vh; box-sizing: border-box; padding: 28px 32px; font: 14px/1.5 Inter, system-ui, sans-serif;
    background: light-dark(#fff, #111); color: light-dark(#0a0a0a, #d4d4d4); overflow-wrap: anywhere }
  h1 { margin: 0 0 12px; font-size: 16px; font-weight: 600 }
  p { margin: 0; white-space: pre-line }`;

/**
 * Goes over the text once, so the "&" that it puts in is not escaped again: "a<b" becomes
 * "a&#60;b".
 */
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** Says in a window why the program cannot start, also where it has no data folder. Settles when that was closed. */
export async function showStartProblem(title: string, problem: string): Promise<void> {
  // Without either variable it settles at once and shows nothing.
  if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) return;
  const page = `<!doctype html><title>${escapeHtml(title)}</title><style>${STYLE}</style>
    <h1>${escapeHtml(title)}</h1><p>${escapeHtml(problem)}</p>`;
  const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-problem-'));
  try {
    // The page must be encoded: a bare "#", as in "#fff" or "&#60;", would end the address there.
    const browser = await launchBrowser({
      dataFolder,
      host: APP_HOST,
      firstPage: `data:text/html;charset=utf-8,${encodeURIComponent(page)}`,
      colorScheme: 'system',
      browserFlags: ['--window-size=560,340'],
    });
    await browser.process.exited;
    rmSync(browser.folder, { recursive: true, force: true });
  } finally {
    // Also runs when the launch fails; that error still reaches the caller.
    rmSync(dataFolder, { recursive: true, force: true });
  }
}
