/*
 * Turns the output of a freshly spawned server into the address at which it can be reached. Lines
 * of stdout are read until one announces a URL; the exit of the child, the timeout or an
 * unacceptable URL rejects instead. Whichever comes first settles the promise, and the clean-up
 * then runs in either case.
 */
import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';
import { StartupError } from './StartupError';

/**
 * A signal wins over the code: SIGKILL gives "SIGKILL", while code 1 with the word "code" gives
 * "code 1".
 */
export function exitReason(code: number | null, signal: NodeJS.Signals | null, codeWord: string): string {
  return signal ?? `${codeWord} ${code ?? 'unknown'}`;
}

/** The address that a line announces, or undefined. It must lead to this computer. */
function announcedAddress(line: string): string | undefined {
  const [, found] = /\bon\s+(https?:\/\/\S+)/i.exec(line) ?? [];
  if (!found) return undefined;
  const { protocol, hostname, port, origin } = new URL(found.replace(/[),.;]+$/, ''));
  // URL leaves port empty for the default of the protocol, so an explicit :80 is refused too.
  if (protocol === 'http:' && (hostname === '127.0.0.1' || hostname === 'localhost') && port !== '') return origin;
  throw new StartupError(`Vorn reported a non-loopback listening URL: ${origin}`);
}

/** Waits until the server says where it listens. */
export function waitForListeningAddress(child: ChildProcess, timeoutMs: number): Promise<string> {
  const { stdout } = child;
  if (!stdout) return Promise.reject(new StartupError('Vorn server stdout is unavailable.'));
  const reader = createInterface({ input: stdout });
  let cleanUp = () => {};
  const address = new Promise<string>((resolve, reject) => {
    const onExit = (code: number | null, signal: NodeJS.Signals | null) =>
      reject(new StartupError(`Vorn server exited before becoming ready (${exitReason(code, signal, 'code')}).`));
    const timer = setTimeout(
      () => reject(new StartupError('Vorn server did not report a listening URL before startup timed out.')),
      timeoutMs,
    );
    child.once('exit', onExit);
    reader.on('line', (line) => {
      try {
        const found = announcedAddress(line);
        if (found) resolve(found);
      } catch (error) {
        // Errors thrown in a listener would not reach the promise by themselves.
        reject(error as Error);
      }
    });
    cleanUp = () => {
      clearTimeout(timer);
      child.off('exit', onExit);
      reader.close();
      // Later output is read and dropped, or the server would stop at a full pipe.
      stdout.resume();
    };
  });
  // The executor above runs at once, so cleanUp is already the real one here.
  return address.finally(() => cleanUp());
}
