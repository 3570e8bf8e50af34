import { execFileSync, spawn } from 'node:child_process';
import type { Readable } from 'node:stream';
import { expect, vi } from 'vitest';
import { displayAddress } from '../desktop/display/displayAddress';
import { openDisplay } from '../desktop/display/openDisplay';

const isInstalled = (program: string) => {
  try {
    return execFileSync('sh', ['-c', `command -v ${program}`]).length > 0;
  } catch {
    return false;
  }
};

/** Whether tests can have a display on this machine. */
export const hasDisplayPrograms = ['Xvfb', 'openbox', 'xdotool', 'xev', 'xprop'].every(isInstalled);

export interface TestDisplay {
  /** For the environment variable `DISPLAY`. */
  name: string;
  /** Presses real keys, as `xdotool` names them. */
  press(...chords: string[]): void;
  /** Runs `xdotool` and answers what it prints. */
  run(...command: string[]): string;
  /** The colours that the middle of the screen has from now on, one after another, as `0f0f0f`. */
  watchMiddle(): string[];
  stop(): void;
}

const SIZE = { width: 1400, height: 1000 };

function watchPixel(name: string, x: number, y: number): string[] {
  const colors: string[] = [];
  openDisplay(displayAddress(name)!, {
    opened({ root, send }) {
      const question = [Buffer.from(new Uint32Array([root]).buffer), Buffer.from(new Uint16Array([x, y, 1, 1]).buffer)];
      const look = () =>
        send(73, 2, [...question, Buffer.alloc(4, 0xff)], (answer) => {
          const color = answer.readUIntLE(32, 3).toString(16).padStart(6, '0');
          if (color !== colors.at(-1)) colors.push(color);
          setTimeout(look, 5);
        });
      look();
    },
    event() {},
  });
  return colors;
}

/** A display of its own with a window manager, which nobody sees. */
export async function startDisplay(): Promise<TestDisplay> {
  // Without `-noreset` the display begins anew whenever its last program leaves, and takes one that just arrives along.
  const server = spawn('Xvfb', ['-displayfd', '3', '-noreset', '-screen', '0', `${SIZE.width}x${SIZE.height}x24`], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const number = await new Promise((resolve) => (server.stdio[3] as Readable).once('data', resolve));
  const name = `:${String(number).trim()}`;
  const env = { ...process.env, DISPLAY: name };
  const startManager = () => spawn('openbox', { stdio: 'ignore', env });
  let manager = startManager();
  const run = (...command: string[]) =>
    execFileSync('xdotool', command, { env, encoding: 'utf8', stdio: 'pipe' }).trim();
  // Only a display with a window manager knows desktops.
  await vi.waitFor(() => {
    if (manager.exitCode !== null) manager = startManager();
    return run('get_desktop');
  });
  // With its first key a display gets another keyboard, and its window manager takes the keys that it listens to anew. It
  // has done so once it has heard what was said afterwards.
  run('key', 'shift', 'set_num_desktops', '1');
  await vi.waitFor(() => expect(run('get_num_desktops')).toBe('1'));
  return {
    name,
    run,
    press: (...chords) => void run('key', ...chords),
    watchMiddle: () => watchPixel(name, SIZE.width / 2, SIZE.height / 2),
    stop() {
      manager.kill();
      server.kill();
    },
  };
}
