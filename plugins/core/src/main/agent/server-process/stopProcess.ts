import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';

const hasExited = ({ exitCode, signalCode }: ChildProcess) => exitCode !== null || signalCode !== null;

const killWindowsTree = (pid: number) =>
  void spawn('taskkill', ['/PID', String(pid), '/T', '/F'], { windowsHide: true, stdio: 'ignore' }).on(
    'error',
    () => {},
  );

/** Reaches the process and all that it started. Answers false when nobody is left. */
function signalProcessGroup(child: ChildProcess, signal: NodeJS.Signals): boolean {
  const { pid } = child;
  if (pid === undefined) return false;
  if (process.platform === 'win32') {
    if (signal !== 'SIGKILL') return child.kill(signal);
    killWindowsTree(pid);
    return true;
  }
  try {
    return process.kill(-pid, signal);
  } catch {
    return child.kill(signal);
  }
}

/** Asks the process to end, and ends it with everything that it left behind when it does not. */
export async function stopProcess(child: ChildProcess, timeoutMs: number): Promise<void> {
  if (child.pid === undefined) return;
  if (!hasExited(child)) {
    const exited = once(child, 'exit');
    signalProcessGroup(child, 'SIGTERM');
    const waiting = new AbortController();
    // The wait is broken off below.
    await Promise.race([exited, delay(timeoutMs, undefined, { signal: waiting.signal }).catch(() => {})]);
    waiting.abort();
  }
  signalProcessGroup(child, 'SIGKILL');
}
