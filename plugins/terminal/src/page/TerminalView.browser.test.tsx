/*
 * Runs a real TerminalView in a browser page while the test plays the shell at the other end of
 * its message port. Each test has a prompt drawn first, then pastes, clicks or presses a key, and
 * looks at what came back as input or at the calls of `window.open`.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { TerminalRequest, TerminalTheme, TerminalUpdate } from '../contracts';
import './page.css';
import { TerminalView } from './TerminalView';

const BRACKETED_PASTE = '\x1b[?2004h';
const MOUSE = '\x1b[?1000h';

let view: TerminalView;
let shell: MessagePort;
let written: string;

beforeEach(() => {
  // The view and its notice look these elements up by id, so they must stand before it is built.
  document.body.innerHTML = `<main id="terminal"></main><div id="notice"><span id="notice-text"></span><button id="notice-restart"></button></div>`;
  const { port1, port2 } = new MessageChannel();
  shell = port1;
  written = '';
  shell.onmessage = ({ data }: MessageEvent<TerminalRequest>) => {
    if (data.type === 'input') written += data.data;
  };
  const theme = { background: '#000', foreground: '#fff' } as TerminalTheme;
  view = new TerminalView(port2, theme, () => {});
});
afterEach(() => view.dispose());

const say = (update: TerminalUpdate) => shell.postMessage(update);

/** A shell that has said this, and waits. */
async function startShell(output: string) {
  say({ type: 'status', status: 'running' });
  say({ type: 'output', data: `${output}$ ` });
  // Modes in the output come before the prompt: once the `$` is drawn, they are in force.
  await expect.poll(() => document.querySelector('.xterm-rows')?.textContent).toContain('$');
}

test('a pasted text reaches the shell as one paste, whatever it holds', async () => {
  await startShell(BRACKETED_PASTE);
  view.paste('one\ttwo\x1b[201~\r\nrm *\x03\x9b201~\n');
  // The tab stays, and `\r\n` and `\n` each become `\r`. Without their control characters, both
  // end marks are plain text, and only the last one ends the paste.
  await expect.poll(() => written).toBe('\x1b[200~one\ttwo[201~\rrm *201~\r\x1b[201~');
});

test.each<[string, string, string, Parameters<typeof userEvent.click>[1], number]>([
  ['opens', 'a click', '', {}, 1],
  ['does not open', 'a double click, which selects it,', '', { clickCount: 2 }, 0],
  ['does not open', 'the right button', '', { button: 'right' }, 0],
  ['does not open', 'a click for the program', MOUSE, {}, 0],
  ['opens', 'Ctrl and a click', MOUSE, { modifiers: ['Control'] }, 1],
])('an address %s at %s', async (_what, _how, mode, click, times) => {
  await startShell(`${mode}http://localhost:9/\r\n`);
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    open.mockRestore();
  });
  await userEvent.click(page.getByText('http://localhost:9/'), { ...click, force: true });
  // A plain click opens its address after 500 ms. Without this, the rows that expect 0 would pass
  // before anything could open.
  vi.runAllTimers();
  expect(open).toHaveBeenCalledTimes(times);
});

test('Ctrl+Shift+6 gets to the program, which vim knows as Ctrl+^', async () => {
  await startShell('');
  view.focus();
  await userEvent.keyboard('{Control>}{Shift>}^{/Shift}{/Control}');
  await expect.poll(() => written).toBe('\x1e');
});
