/** How many sessions keep what they show, so that going back to one is instant. Hidden, a session costs only memory. */
const MOUNTED_LIMIT = 8;
/** How many of the hidden ones may have frames, as terminals and notebooks do: the pages in them are at work all the same. */
const HIDDEN_FRAMED_LIMIT = 2;
/** How many elements the hidden ones may have together: what an agent wrote for an hour takes as much memory as the program. */
const HIDDEN_ELEMENTS_LIMIT = 30_000;

/** What a session costs while it is hidden. */
export interface SessionSize {
  hasFrames: boolean;
  elements: number;
}

export interface MountedSessions {
  /** In the order in which they came, so that none of them is moved on the page. */
  mounted: readonly string[];
  /** The most recently shown first. */
  recent: readonly string[];
  /** What was shown at the last update. */
  last: string | null;
}

export const NO_MOUNTED_SESSIONS: MountedSessions = { mounted: [], recent: [], last: null };

/** Answers `before` itself when nothing changed. */
export function nextMountedSessions(
  before: MountedSessions,
  shown: string | null,
  isLauncherShown: boolean,
  sizeOf: (id: string) => SessionSize,
): MountedSessions {
  const { mounted, recent, last } = before;
  if (shown !== null && shown !== recent[0]) {
    const others = recent.filter((id) => id !== shown);
    const nextRecent = [shown, ...withinLimits(others, sizeOf)].slice(0, MOUNTED_LIMIT);
    const kept = mounted.filter((id) => nextRecent.includes(id));
    return { mounted: kept.includes(shown) ? kept : [...kept, shown], recent: nextRecent, last: shown };
  }
  // From a session straight to the New Session page: the session was closed.
  if (isLauncherShown && last !== null) {
    const isOpen = (id: string) => id !== last;
    return { mounted: mounted.filter(isOpen), recent: recent.filter(isOpen), last: null };
  }
  return last === shown ? before : { ...before, last: shown };
}

/** The one that was shown last stays, however large it is: many go back to it at once. */
function withinLimits(hidden: readonly string[], sizeOf: (id: string) => SessionSize): string[] {
  let framed = 0;
  let elements = 0;
  return hidden.filter((id, index) => {
    const size = sizeOf(id);
    const isWithin =
      index === 0 ||
      ((!size.hasFrames || framed < HIDDEN_FRAMED_LIMIT) && elements + size.elements <= HIDDEN_ELEMENTS_LIMIT);
    if (!isWithin) return false;
    if (size.hasFrames) framed++;
    elements += size.elements;
    return true;
  });
}

export interface Arrival {
  id: string;
  /** The session that is seen until the new one is whole; null for the New Session page. */
  before: string | null;
}

/** A session that is drawn anew comes in several steps. What was there stays meanwhile. */
export function nextArrival(
  arrival: Arrival | undefined,
  known: MountedSessions,
  next: MountedSessions,
  wasLauncherShown: boolean,
): Arrival | undefined {
  const before = arrival ? arrival.before : known.last;
  const isNew = next.last !== null && !known.mounted.includes(next.last);
  // In a window that has just begun there is nothing to see until then.
  const hasBefore = arrival !== undefined || before !== null || wasLauncherShown;
  return isNew && hasBefore ? { id: next.last as string, before } : undefined;
}
