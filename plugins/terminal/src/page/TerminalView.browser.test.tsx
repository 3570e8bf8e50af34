import { afterEach, beforeEach, expect, test } from 'vitest';
import type { TerminalRequest, TerminalTheme, TerminalUpdate } from '../contracts';
import './page.css';
import { TerminalView } from './TerminalView';

const BRACKETED_PASTE = '\x1b[?2004h';

let view: TerminalView;
let shell: MessagePort;
let written: string;

beforeEach(() => {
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
  await expect.poll(() => document.querySelector('.xterm-rows')?.textContent).toContain('$');
}

test('a pasted text reaches the shell as one paste, whatever it holds', async () => {
  await startShell(BRACKETED_PASTE);
  view.paste('one\ttwo\x1b[201~\r\nrm *\x03\x9b201~\n');
  await expect.poll(() => written).toBe('\x1b[200~one\ttwo[201~\rrm *201~\r\x1b[201~');
});
