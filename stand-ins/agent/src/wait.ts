/** Fails with the signal's reason when it aborts first. */
export function wait(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((elapsed, aborted) => {
    signal.throwIfAborted();
    const stop = () => {
      clearTimeout(timer);
      aborted(signal.reason);
    };
    const timer = setTimeout(() => {
      signal.removeEventListener('abort', stop);
      elapsed();
    }, milliseconds);
    signal.addEventListener('abort', stop, { once: true });
  });
}
