import { readFileSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import { findBrowserFolder } from '../browser/findBrowserFolder';

/** A display as the environment names it. Each of its screens shows the same windows. */
const displayIn = (variables: string) => /^(?:WAYLAND_)?DISPLAY=(.+?)(?:\.\d+)?$/m.exec(variables)?.[1];

/**
 * The program that works with a data folder, and the display that its windows are on, if they are on another one than this
 * process has. Only Linux tells it.
 */
export function findRunningElsewhere(dataFolder: string): { pid: number; display: string | undefined } | undefined {
  try {
    const profile = join(findBrowserFolder(process.env.CHROMIUM_PATH ?? 'chromium', dataFolder), 'chromium');
    // Chromium's lock is a link to `<computer>-<process id>`. It writes over its own variables, so its parent's count.
    const browser = readlinkSync(join(profile, 'SingletonLock')).split('-').at(-1);
    const pid = Number(/\) \S (\d+)/.exec(readFileSync(`/proc/${browser}/stat`, 'utf8'))?.[1]);
    const display = displayIn(readFileSync(`/proc/${pid}/environ`, 'utf8').replaceAll('\0', '\n'));
    const { DISPLAY = '', WAYLAND_DISPLAY = '' } = process.env;
    if (display && [DISPLAY.replace(/\.\d+$/, ''), WAYLAND_DISPLAY].includes(display)) return undefined;
    return { pid, display };
  } catch {
    return undefined;
  }
}
