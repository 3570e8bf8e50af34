/** Stops waiting when the signal aborts, and fails with its reason. */
export function unlessAborted<Value>(promise: Promise<Value>, signal: AbortSignal): Promise<Value> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason as Error);
    if (signal.aborted) stop();
    signal.addEventListener('abort', stop, { once: true });
    promise.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop));
  });
}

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
