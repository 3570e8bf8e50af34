/** How many sessions keep what they show, so that going back to one is instant. Hidden, a session costs only memory. */
const MOUNTED_LIMIT = 8;
/** How many of the hidden ones may have frames, as terminals and notebooks do: the pages in them are at work all the same. */
const HIDDEN_FRAMED_LIMIT = 2;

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
  hasFrames: (id: string) => boolean,
): MountedSessions {
  const { mounted, recent, last } = before;
  if (shown !== null && shown !== recent[0]) {
    const others = recent.filter((id) => id !== shown);
    const tooMany = new Set(others.filter(hasFrames).slice(HIDDEN_FRAMED_LIMIT));
    const nextRecent = [shown, ...others.filter((id) => !tooMany.has(id))].slice(0, MOUNTED_LIMIT);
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

export interface Arrival {
  id: string;
  /** The session that is seen until the new one is whole. */
  before: string;
}

/** A session that is drawn anew comes in several steps. What was there stays meanwhile. */
export function nextArrival(
  arrival: Arrival | undefined,
  known: MountedSessions,
  next: MountedSessions,
): Arrival | undefined {
  const before = arrival?.before ?? known.last;
  const isNew = next.last !== null && !known.mounted.includes(next.last);
  return isNew && before !== null ? { id: next.last as string, before } : undefined;
}
