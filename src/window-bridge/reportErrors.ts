/** As the main process hears it. */
const CHANNEL = 'crash:report';
/** An error that comes with every frame is told a few times, and then no more. */
const MAX_REPORTS = 50;

let count = 0;

/** Tells the main process of something that failed here. It decides whether anybody else hears of it. */
export function reportError(error: unknown): void {
  const shell = globalThis.desktopShell;
  if (!shell) {
    // The page may wait for its shell still. An ordinary browser never gets one.
    addEventListener('desktopshell', () => reportError(error), { once: true });
    return;
  }
  if (++count > MAX_REPORTS) return;
  const { name, message, stack } = error instanceof Error ? error : new Error(String(error));
  shell.send(CHANNEL, { name, message, ...(stack && { stack }) });
}

/** Reports what nobody caught. */
export function reportPageErrors(): void {
  addEventListener('error', ({ error, message }) => reportError(error ?? message));
  addEventListener('unhandledrejection', ({ reason }) => reportError(reason));
}
