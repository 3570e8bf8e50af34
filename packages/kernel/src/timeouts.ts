/** Fails with `makeError` when the promise takes longer. What the promise does afterwards is of no account. */
export async function withTimeout<Value>(
  promise: Promise<Value>,
  milliseconds: number,
  makeError: () => Error,
): Promise<Value> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(makeError()), milliseconds);
  });
  try {
    return await Promise.race([promise, timeout]);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Aborted by whichever comes first. Node.js 20 may forget a time limit that only `AbortSignal.any` knows, and then it
 * never ends anything.
 */
export function anySignal(...signals: readonly (AbortSignal | null | undefined)[]): AbortSignal {
  const controller = new AbortController();
  for (const signal of signals) {
    if (signal?.aborted) controller.abort(signal.reason);
    // One that lives as long as the program must not collect listeners.
    signal?.addEventListener('abort', () => controller.abort(signal.reason), { signal: controller.signal });
  }
  return controller.signal;
}
