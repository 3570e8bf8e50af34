interface StopReport {
  timedOut(): void;
  failed(error: unknown): void;
}

/**
 * Runs a stop and waits until it has ended, at most `timeoutMs` and no longer than `givenUp` is pending. Never fails; a
 * stop that is no longer waited for goes on by itself.
 */
export async function waitForStop(
  stop: () => unknown,
  timeoutMs: number,
  report: StopReport,
  givenUp?: Promise<void>,
): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<void>((resolve) => {
    timer = setTimeout(() => {
      report.timedOut();
      resolve();
    }, timeoutMs);
  });
  try {
    await Promise.race([Promise.resolve().then(stop), timeout, ...(givenUp ? [givenUp] : [])]);
  } catch (error) {
    report.failed(error);
  } finally {
    clearTimeout(timer);
  }
}
