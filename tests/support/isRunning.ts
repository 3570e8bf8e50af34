import { readFileSync } from 'node:fs';

/** Whether a process has not ended yet. Where nobody asks for its end, as in a container, it stays in the list as a zombie. */
export function isRunning(pid: number): boolean {
  try {
    return !/\) Z [^)]*$/.test(readFileSync(`/proc/${pid}/stat`, 'utf8'));
  } catch {
    return false;
  }
}
