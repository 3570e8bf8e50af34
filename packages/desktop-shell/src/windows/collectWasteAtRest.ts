import { setTimeout as delay } from 'node:timers/promises';
import type { DevToolsSession } from '../browser/DevToolsPipe';

/** Who has done nothing in a window for so long rests. By then its page's start is over, too, also on a busy machine. */
const REST_MS = 15_000;
/** What makes a collection worth it: it holds the page for some 40 ms after its start, and for 200 with many long chats. */
const MUCH_BYTES = 24e6;

/** How often the page has heard of a key, a press or the pointer's way. */
const USES = '[...performance.eventCounts.values()].reduce((sum, count) => sum + count, 0)';

/**
 * The browser alone keeps what a page's start, and later each larger piece of work, has let go of until as much again has
 * come. Runs until the page goes.
 */
export async function collectWasteAtRest(session: DevToolsSession, signal: AbortSignal): Promise<void> {
  const countUses = async (): Promise<unknown> =>
    (await session.send('Runtime.evaluate', { expression: USES })).result.value;
  const sizeOfHeap = async () => (await session.send('Runtime.getHeapUsage')).totalSize;
  let kept = 0;
  let uses = await countUses();
  for (;;) {
    await delay(REST_MS, undefined, { ref: false, signal });
    const before = uses;
    uses = await countUses();
    if (uses !== before || (await sizeOfHeap()) < kept + MUCH_BYTES) continue;
    await session.send('HeapProfiler.collectGarbage');
    kept = await sizeOfHeap();
  }
}
