/** By then the start is over, also on a busy machine. */
const REST_MS = 10_000;
/** The share of that time in which a program that keeps nobody waiting has something to do, also while agents write. */
const LITTLE_WORK = 0.3;
/** What makes another collection worth its 20 ms. */
const MUCH_BYTES = 8 * 1024 * 1024;

/** V8 alone keeps what the start, and later each larger piece of work, has let go of until as much again has come. */
export function collectWasteAtRest(): void {
  let kept = 0;
  let looked = performance.eventLoopUtilization();
  const look = async () => {
    const { utilization } = performance.eventLoopUtilization(looked);
    looked = performance.eventLoopUtilization();
    const isWorthIt = utilization < LITTLE_WORK && process.memoryUsage.rss() > kept + MUCH_BYTES;
    if (isWorthIt) {
      const { collectWaste } = await import('./collectWaste');
      await collectWaste();
    }
    // The system gets some of it back only a little later.
    kept = Math.min(isWorthIt ? Infinity : kept, process.memoryUsage.rss());
  };
  setInterval(() => void look(), REST_MS).unref();
}
