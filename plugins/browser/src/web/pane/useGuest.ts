/*
 * Connects a pane to its pooled guest page in two effects. The first prepares the browser; only
 * then does the second take a lease, put the view's element into the place and listen to it. When
 * the view reports its id, that id is attached in the main process, and an address entered earlier
 * is navigated to. Cleanup undoes this and gives the lease back, so the page itself can outlive
 * the component.
 */
import { pageUrlOf } from '@vorn/addresses';
import type { GuestView } from '@vorn/desktop-shell/guest-view';
import { type DomainObjectHandle, messageOf } from '@vorn/kernel';
import { useSdk } from '@vorn/kernel/react';
import { findPaneWindow, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { browserPageKey, type pagesObject } from '../../contracts';
import { acquireGuest } from './guestPool';

const CRASH_RELOADS = 3;
const CRASH_DELAY_MS = 250;

interface GuestOptions {
  pages: DomainObjectHandle<typeof pagesObject>;
  workSessionId: string;
  paneId: string;
  /** What a new guest begins with; empty for none. */
  startAddress: string;
  /** Where the page belongs. */
  place: RefObject<HTMLElement | null>;
  onError(message: string): void;
  /** A key that the page has no use for. */
  onKey(chord: string): void;
}

/** Puts the pane's guest in its place, and tells the main process which one it is. */
export function useGuest({ pages, workSessionId, paneId, startAddress, place, onError, onKey }: GuestOptions) {
  const sdk = useSdk();
  const [isPrepared, setIsPrepared] = useState(false);
  const [view, setView] = useState<GuestView>();
  const [isAttached, setIsAttached] = useState(false);
  /** What was entered before there was a guest to go there. */
  const pendingAddress = useRef<string>(undefined);
  const crashes = useRef(0);
  // Holds the newest address and callbacks, so the long-lived listeners see them without being
  // effect dependencies. As dependencies, a new callback on each render would release and acquire
  // the guest again.
  const latest = useRef({ startAddress, onError, onKey });
  latest.current = { startAddress, onError, onKey };

  useEffect(() => {
    let isActive = true;
    pages.methods.prepare().then(
      () => isActive && setIsPrepared(true),
      (error: unknown) => isActive && latest.current.onError(messageOf(error, "The browser isn't available.")),
    );
    return () => {
      isActive = false;
    };
  }, [pages]);

  useEffect(() => {
    if (!isPrepared) return undefined;
    const lease = acquireGuest({
      pageKey: browserPageKey(workSessionId, paneId),
      startUrl: pageUrlOf(latest.current.startAddress),
      isPaneOpen: () => {
        // With no state for the work session the list is empty, so the pane counts as closed and
        // the pool may end its page.
        const { panes = [] } = sdk.domainObjects.get(panesObject)?.getState().byWorkSession[workSessionId] ?? {};
        return panes.some(({ id }) => id === paneId);
      },
      isPaneElsewhere: () => findPaneWindow(sdk, workSessionId, paneId) !== undefined,
    });
    place.current?.append(lease.view.element);
    setView(lease.view);
    let isActive = true;
    let boundId: number | undefined;
    let reload: ReturnType<typeof setTimeout> | undefined;

    async function attach(webContentsId: number) {
      // Noted before the call is answered, so that cleanup also detaches an id whose attach is
      // still under way or has failed.
      boundId = webContentsId;
      try {
        await pages.methods.attach({ workSessionId, paneId, webContentsId });
        // The pane may have been cleaned up during the await; its state and the pending address
        // must then stay untouched.
        if (!isActive) return;
        setIsAttached(true);
        const url = pendingAddress.current;
        // Cleared before navigating, so a later attach doesn't go to the same address again.
        pendingAddress.current = undefined;
        if (url !== undefined) await pages.methods.navigate({ workSessionId, paneId, url });
      } catch (error) {
        if (isActive) latest.current.onError(messageOf(error, 'Unable to attach browser tab.'));
      }
    }
    const stopListening = lease.view.listen({
      ready: (id) => void attach(id),
      failed: (message) => latest.current.onError(message),
      keyUnused: (chord) => latest.current.onKey(chord),
      crashed() {
        // The count lasts as long as the component and isn't reset by a reload that works. Three
        // crashes are reloaded after 250, 500 and 750 ms; the fourth only reports the error.
        if (crashes.current >= CRASH_RELOADS) {
          latest.current.onError('The browser process stopped repeatedly. Close and reopen this tab to retry.');
          return;
        }
        crashes.current += 1;
        reload = setTimeout(() => lease.view.reload(), CRASH_DELAY_MS * crashes.current);
      },
    });
    return () => {
      isActive = false;
      clearTimeout(reload);
      stopListening();
      lease.view.element.remove();
      // Reads the address as it is at cleanup, not as it was when the guest was acquired, because
      // the pool restores the scroll position only if the next start address equals this one.
      lease.release(pageUrlOf(latest.current.startAddress));
      setView(undefined);
      setIsAttached(false);
      if (boundId !== undefined) {
        // The page is gone, whether or not that is noted.
        pages.methods.detach({ workSessionId, paneId, webContentsId: boundId }).catch(() => {});
      }
    };
  }, [sdk, pages, isPrepared, workSessionId, paneId, place]);

  // Before the guest is attached only the last address is kept: entering one and then another goes
  // to the second.
  const goTo = async (url: string) => {
    if (isAttached) await pages.methods.navigate({ workSessionId, paneId, url });
    else pendingAddress.current = url;
  };
  return { view, isAttached, goTo };
}
