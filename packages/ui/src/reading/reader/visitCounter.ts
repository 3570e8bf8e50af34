/*
 * Keeps the tallies of one visit in a closure. A timer adds up active seconds from the last touch,
 * and end stops it and turns everything into the summary, so it has to be called for the timer to
 * go away.
 */
import type { FocusVisitSummary } from '../service';

/** Who has not touched anything for this long has stopped reading. */
const ATTENTION_MS = 30_000;

export type MoveCause = 'keys' | 'scroll' | 'pointer';

/** Counts what a person does in the reader, from now on. */
export function createVisitCounter() {
  const startedAt = Date.now();
  const visited = new Set<number>();
  const moves: Record<MoveCause, number> = { keys: 0, scroll: 0, pointer: 0 };
  const counts = { copies: 0, typingAttempts: 0, findAttempts: 0 };
  let lastTouchAt = startedAt;
  let activeSeconds = 0;
  const timer = setInterval(() => {
    if (Date.now() - lastTouchAt < ATTENTION_MS) activeSeconds++;
  }, 1000);
  return {
    touch: () => void (lastTouchAt = Date.now()),
    count(what: keyof typeof counts): void {
      counts[what]++;
    },
    // Without a cause, as at the start, the paragraph counts as visited but not as a move.
    focused(index: number, cause: MoveCause | undefined): void {
      if (cause) moves[cause]++;
      visited.add(index);
    },
    end(blockCount: number): FocusVisitSummary {
      clearInterval(timer);
      // The -1 covers a visit without any paragraph: reached is then 0. With highest index 2 of 3
      // blocks it is 3, so 100 percent.
      const reached = Math.max(-1, ...visited) + 1;
      return {
        durationSeconds: Math.round((Date.now() - startedAt) / 1000),
        activeSeconds,
        blockCount,
        blocksVisited: visited.size,
        maxBlockPct: blockCount === 0 ? 0 : Math.round((reached / blockCount) * 100),
        movesByKeys: moves.keys,
        movesByScroll: moves.scroll,
        movesByPointer: moves.pointer,
        ...counts,
      };
    },
  };
}

export type VisitCounter = ReturnType<typeof createVisitCounter>;
