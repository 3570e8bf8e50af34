import { type ChildProcess, execFile } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';

export const hasExited = ({ exitCode, signalCode }: ChildProcess) => exitCode !== null || signalCode !== null;

/**
 * A command that the system ends when this program does, however that happens: a model may hold all of the memory. Where
 * there is nothing that arranges for it, the command runs as it is.
 */
export function boundToThisProgram(path: string, parameters: readonly string[]): [string, string[]] {
  if (process.platform !== 'linux') return [path, [...parameters]];
  const bind = 'setpriv --pdeathsig KILL';
  return ['sh', ['-c', `${bind} true 2>/dev/null && exec ${bind} "$0" "$@"; exec "$0" "$@"`, path, ...parameters]];
}

/** Reaches a process and all that it started, where it leads a group of its own. */
export function signalGroup(pid: number, signal: NodeJS.Signals): void {
  if (process.platform === 'win32') {
    execFile('taskkill', ['/pid', String(pid), '/T', '/F'], { windowsHide: true }, () => {});
    return;
  }
  try {
    process.kill(-pid, signal);
  } catch {
    process.kill(pid, signal);
  }
}

export function signalProcessTree(child: ChildProcess, signal: NodeJS.Signals): void {
  if (child.pid === undefined) return;
  try {
    signalGroup(child.pid, signal);
  } catch {
    // It has ended in the meantime.
  }
}

/** Ends a process with all that it started. Settles when it is gone, or when that takes too long. */
export async function killAndWait(child: ChildProcess, timeoutMs: number): Promise<void> {
  if (child.pid === undefined || hasExited(child)) return;
  const waiting = new AbortController();
  const exited = once(child, 'exit', { signal: waiting.signal });
  signalProcessTree(child, 'SIGKILL');
  // A process that never started is gone, too.
  await Promise.race([exited, delay(timeoutMs, undefined, { signal: waiting.signal })]).catch(() => {});
  waiting.abort();
  // Nobody waits for it any more.
  exited.catch(() => {});
}
