import { writeFileSync } from 'node:fs';

/**
 * Gives this process a name of its own, by which `killall` and `pkill` go: whoever ends all that is called `node` means the
 * servers of a project. Unlike with `process.title`, what it was started with can still be read.
 */
export function nameProcess(name: string): void {
  try {
    writeFileSync('/proc/self/comm', name);
  } catch {
    // Only Linux has names that can be written.
  }
}
