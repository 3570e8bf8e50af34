import { readFileSync, realpathSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { findLauncher } from './launcher';

/**
 * Where the browser may keep files. One from a snap may not write into hidden folders of the home, and has temporary files of
 * its own: there each data folder has its place in the snap's.
 */
export const findBrowserFolder = (program: string, dataFolder: string): string =>
  isFromSnap(program) ? join(homedir(), 'snap/chromium/common', dataFolder) : dataFolder;

/** Such a program is a link to `snap`, or a script that leads there. */
function isFromSnap(program: string): boolean {
  const launcher = findLauncher(program);
  if (!launcher) return false;
  const isLink = launcher.includes('/snap/bin/') || basename(realpathSync(launcher)) === 'snap';
  // The browser itself is far larger than a script.
  return isLink || (statSync(launcher).size < 2 ** 16 && /\bsnap(\/bin\/| run )/.test(readFileSync(launcher, 'utf8')));
}
