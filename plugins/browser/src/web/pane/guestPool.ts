import { createGuestView, type GuestView } from '@vorn/desktop-shell/guest-view';

/** A view that is built anew, or that slept for a moment, finds its page as it was. */
const GRACE_MS = 1000;

interface PoolEntry {
  view: GuestView;
  references: number;
  release: ReturnType<typeof setTimeout> | undefined;
}

export interface GuestLease {
  view: GuestView;
  /** Works once. */
  release(): void;
}

const pool = new Map<string, PoolEntry>();

/** The guest of a pane. `startUrl` counts only when there is none yet. */
export function acquireGuest(pageKey: string, startUrl: string): GuestLease {
  const entry = pool.get(pageKey) ?? { view: createGuestView(startUrl), references: 0, release: undefined };
  pool.set(pageKey, entry);
  clearTimeout(entry.release);
  entry.references += 1;
  let isReleased = false;
  return {
    view: entry.view,
    release() {
      if (isReleased) return;
      isReleased = true;
      entry.references -= 1;
      if (entry.references > 0) return;
      entry.view.setShown(false);
      entry.release = setTimeout(() => {
        pool.delete(pageKey);
        entry.view.close();
      }, GRACE_MS);
    },
  };
}
