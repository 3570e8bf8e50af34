import { setTimeout as delay } from 'node:timers/promises';

/** Who writes has mostly gone on by then. */
const PAUSE_MS = 1000;

/** When the person last did something, in whichever window. */
export type LastDeed = () => Promise<number>;

/** How a page's question is to open. */
export interface Turn {
  isUnexpected: boolean;
}

/**
 * Settles when a page may ask: at once where its last use was the last thing that the person did, for they wait for it; else
 * when they have paused.
 */
export async function awaitTurn(lastDeed: LastDeed, lastUse: () => number): Promise<Turn> {
  while (true) {
    const deed = await lastDeed();
    const isUnexpected = deed > lastUse();
    if (!isUnexpected || Date.now() - deed > PAUSE_MS) return { isUnexpected };
    await delay(100);
  }
}
