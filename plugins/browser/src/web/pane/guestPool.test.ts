import type { GuestView } from '@vorn/desktop-shell/guest-view';
import { expect, onTestFinished, test, vi } from 'vitest';
import { acquireGuest } from './guestPool';

const closed: string[] = [];
vi.mock('@vorn/desktop-shell/guest-view', () => ({
  createGuestView: (_purpose: string, url: string) => ({
    hasMoved: false,
    setShown: () => {},
    close: () => void closed.push(url),
  }),
}));

test('a page that nobody sees ends soon, one in which somebody has done something only with its pane, or after others, but never words', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const open = new Set(['read', 'a', 'b', 'c', 'd', 'e', 'chess', 'go', 'whist', 'skat']);
  // One full visit: acquire, set what would be lost, release, then a minute in which the
  // one-second check can run many times.
  const use = (pageKey: string, loss: GuestView['loss']) => {
    const lease = acquireGuest({
      pageKey,
      startUrl: pageKey,
      isPaneOpen: () => open.has(pageKey),
      isPaneElsewhere: () => false,
    });
    Object.assign(lease.view, { loss });
    lease.release(pageKey);
    vi.advanceTimersByTime(60_000);
  };
  use('read', 0);
  expect(closed).toEqual(['read']);
  for (const pageKey of ['a', 'b']) use(pageKey, 2);
  open.delete('b');
  vi.advanceTimersByTime(1000);
  expect(closed).toEqual(['read', 'b']);
  for (const pageKey of ['c', 'd', 'e']) use(pageKey, 2);
  // Four pages with loss 1 exceed the limit of three, so the first, chess, ends. The pages with
  // loss 2 don't count.
  for (const pageKey of ['chess', 'go', 'whist', 'skat']) use(pageKey, 1);
  expect(closed).toEqual(['read', 'b', 'chess']);
  // What was written there has been sent.
  use('a', 1);
  expect(closed).toEqual(['read', 'b', 'chess', 'go']);
});

test('a page waits until the window that its pane has got takes it, and comes back with the pane', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const isPaneElsewhere = vi.fn(() => false);
  const show = () => acquireGuest({ pageKey: 'moves', startUrl: 'moves', isPaneOpen: () => true, isPaneElsewhere });
  const first = show();
  first.release('moves');
  isPaneElsewhere.mockReturnValue(true);
  vi.advanceTimersByTime(5000);
  expect(closed).not.toContain('moves');
  // A moved view can't be used again, so the next acquire closes it and builds another.
  Object.assign(first.view, { hasMoved: true });
  const again = show();
  expect(again.view).not.toBe(first.view);
  expect(closed).toContain('moves');
});
