import { spawn } from 'node:child_process';

/** Starts this program again with other arguments. The caller has let go of everything it holds, and ends. */
export function relaunch([program = process.execPath, ...command]: readonly string[], args: readonly string[]): void {
  spawn(program, [...command, ...args], { detached: true, stdio: 'ignore', cwd: process.cwd() }).unref();
}
