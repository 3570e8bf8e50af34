import { createGuestView, type GuestView } from '@vorn/desktop-shell/guest-view';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';

/** A view that is built anew, or that slept for a moment, finds its page as it was. */
const GRACE_MS = 1000;
/** Pages in which somebody has done something wait as long as their panes are open, but no more than these without words. */
const USED_LIMIT = 3;

interface PoolEntry {
  view: GuestView;
  references: number;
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
  /** Whether the pane has a window of its own, which comes for the page as soon as it is there. */
  isPaneElsewhere: () => boolean;
}

const pool = new Map<string, PoolEntry>();

interface Place {
  address: string;
  scrolled: GuestView['scrolled'];
}

/** How pages were left, for the next view of them, also in another window. */
const places = new PaneMemory<Place>(100, 'web pages');

function createEntry(pageKey: string, startUrl: string): PoolEntry {
  const place = places.recall(pageKey);
  const view = createGuestView(pageKey, startUrl, place?.address === startUrl ? place.scrolled : undefined);
  return { view, references: 0, release: undefined };
}

/** Whether the page is kept for what was done in it: that it can be loaded again does not bring that back. */
function isKept(entry: PoolEntry): boolean {
  const played = [...pool.values()].filter(({ references, view }) => references === 0 && view.loss === 1);
  return entry.view.loss === 2 || played.slice(-USED_LIMIT).includes(entry);
}

function endGuest(pageKey: string, { view, release }: PoolEntry) {
  clearTimeout(release);
  pool.delete(pageKey);
  view.close();
}

/** The guest of a pane. */
export function acquireGuest({ pageKey, startUrl, isPaneOpen, isPaneElsewhere }: GuestRequest): GuestLease {
  const waiting = pool.get(pageKey);
  if (waiting?.view.hasMoved) endGuest(pageKey, waiting);
  const entry = pool.get(pageKey) ?? createEntry(pageKey, startUrl);
  // The pages shown last are the last ones.
  pool.delete(pageKey);
  pool.set(pageKey, entry);
  clearTimeout(entry.release);
  entry.references += 1;

  const closeLater = () => {
    entry.release = setTimeout(() => {
      if (isPaneOpen() && !entry.view.hasMoved && (isPaneElsewhere() || isKept(entry))) return closeLater();
      endGuest(pageKey, entry);
    }, GRACE_MS);
  };
  let isReleased = false;
  return {
    view: entry.view,
    release(address) {
      if (isReleased) return;
      isReleased = true;
      places.keep(pageKey, { address, scrolled: entry.view.scrolled });
      entry.references -= 1;
      if (entry.references > 0) return;
      entry.view.setShown(false);
      closeLater();
    },
  };
}
