import { setTimeout as delay } from 'node:timers/promises';
import type { DevToolsSession } from '../browser/DevToolsPipe';

/** By then a page's start is over, also on a busy machine. */
const REST_MS = 10_000;
/** With more in it a page has long been at work. Then it was collected already, and would be held for half a second. */
const MOST_BYTES = 60e6;

/**
 * The browser alone keeps what a page's start has let go of until as much again has come. To collect it holds the page for
 * some 40 ms, so it waits until nobody uses the window.
 */
export async function collectStartWaste(session: DevToolsSession): Promise<void> {
  const isInUse = async () => {
    const { result } = await session.send('Runtime.evaluate', { expression: 'navigator.userActivation.isActive' });
    return result.value === true;
  };
  do await delay(REST_MS, undefined, { ref: false });
  while (await isInUse());
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  if (usedSize < MOST_BYTES) await session.send('HeapProfiler.collectGarbage');
}
