import { spawn } from 'node:child_process';

/** Starts this program again with other arguments. The caller has let go of everything it holds, and ends. */
export function relaunch(programArguments: readonly string[]): void {
  const [script = ''] = process.argv.slice(1);
  const args = [...process.execArgv, script, ...programArguments];
  spawn(process.execPath, args, { detached: true, stdio: 'ignore', cwd: process.cwd() }).unref();
}
