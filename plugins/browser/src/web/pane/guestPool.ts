import { createGuestView, type GuestView } from '@vorn/desktop-shell/guest-view';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';

/** A view that is built anew, or that slept for a moment, finds its page as it was. */
const GRACE_MS = 1000;
/** Pages in which somebody has written wait as long as their panes are open, but no more of them than these. */
const WRITTEN_LIMIT = 3;

interface PoolEntry {
  view: GuestView;
  references: number;
  isWrittenIn: boolean;
  /** The pane's address when the page was last seen. */
  leftAt: string | undefined;
  release: ReturnType<typeof setTimeout> | undefined;
}

export interface GuestLease {
  view: GuestView;
  /** Works once. Takes the pane's address by now. */
  release(address: string): void;
}

interface GuestRequest {
  pageKey: string;
  /** The pane's address: what a new guest begins with. */
  startUrl: string;
  isPaneOpen: () => boolean;
}

const pool = new Map<string, PoolEntry>();

/** Where pages were scrolled to: another guest loads them anew, also in another window. */
const places = new PaneMemory<{ address: string; scrolled: GuestView['scrolled'] }>(100, 'web pages');

function createEntry(pageKey: string, startUrl: string): PoolEntry {
  const place = places.recall(pageKey);
  const view = createGuestView(startUrl, place?.address === startUrl ? place.scrolled : undefined);
  const entry: PoolEntry = { view, references: 0, isWrittenIn: false, leftAt: undefined, release: undefined };
  view.element.addEventListener('keydown', ({ key }) => {
    if (key.length === 1) entry.isWrittenIn = true;
  });
  return entry;
}

/** Whether the page is kept for the words in it: that it can be loaded again does not bring them back. */
function isKept(entry: PoolEntry): boolean {
  const waiting = [...pool.values()].filter(({ references, isWrittenIn }) => references === 0 && isWrittenIn);
  return waiting.slice(-WRITTEN_LIMIT).includes(entry);
}

function endGuest(pageKey: string, { view, release }: PoolEntry) {
  clearTimeout(release);
  pool.delete(pageKey);
  view.close();
}

/** The guest of a pane. */
export function acquireGuest({ pageKey, startUrl, isPaneOpen }: GuestRequest): GuestLease {
  const waiting = pool.get(pageKey);
  // In another window the person has gone on to another page meanwhile.
  if (waiting?.references === 0 && waiting.leftAt !== startUrl) endGuest(pageKey, waiting);
  const entry = pool.get(pageKey) ?? createEntry(pageKey, startUrl);
  // The pages shown last are the last ones.
  pool.delete(pageKey);
  pool.set(pageKey, entry);
  clearTimeout(entry.release);
  entry.references += 1;

  const closeLater = () => {
    entry.release = setTimeout(() => {
      if (isPaneOpen() && isKept(entry)) return closeLater();
      endGuest(pageKey, entry);
    }, GRACE_MS);
  };
  let isReleased = false;
  return {
    view: entry.view,
    release(address) {
      if (isReleased) return;
      isReleased = true;
      entry.leftAt = address;
      places.keep(pageKey, { address, scrolled: entry.view.scrolled });
      entry.references -= 1;
      if (entry.references > 0) return;
      entry.view.setShown(false);
      closeLater();
    },
  };
}
