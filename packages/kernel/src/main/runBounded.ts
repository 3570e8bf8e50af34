/**
 * Runs the steps one after another, all within the time limit. Answers whether they have ended; a step that was running
 * when the time was up goes on by itself, and those after it are left out.
 */
export async function runBounded(steps: readonly (() => Promise<void>)[], timeoutMs: number): Promise<boolean> {
  let isTimeUp = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<false>((resolve) => {
    timer = setTimeout(() => {
      isTimeUp = true;
      resolve(false);
    }, timeoutMs);
  });
  const run = async () => {
    for (const step of steps) {
      if (isTimeUp) break;
      await step();
    }
    return true;
  };
  try {
    return await Promise.race([run(), timeout]);
  } finally {
    clearTimeout(timer);
  }
}
