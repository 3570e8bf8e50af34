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
