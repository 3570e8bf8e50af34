import { expect, onTestFinished, test, vi } from 'vitest';
import { acquireGuest } from './guestPool';

const closed: string[] = [];
vi.mock('@vorn/desktop-shell/guest-view', () => ({
  createGuestView: (_purpose: string, url: string) => ({
    element: new EventTarget(),
    hasMoved: false,
    setShown: () => {},
    close: () => void closed.push(url),
  }),
}));

test('a page that nobody sees ends soon, one in which somebody has done something only with its pane, or after others, but never words', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const open = new Set(['read', 'a', 'b', 'c', 'd', 'e', 'chess', 'go', 'whist', 'skat']);
  const use = (pageKey: string, event: Event) => {
    const lease = acquireGuest({
      pageKey,
      startUrl: pageKey,
      isPaneOpen: () => open.has(pageKey),
      isPaneElsewhere: () => false,
    });
    lease.view.element.dispatchEvent(event);
    lease.release(pageKey);
    vi.advanceTimersByTime(60_000);
  };
  const press = (key: string, ctrlKey = false) => Object.assign(new Event('keydown'), { key, ctrlKey });
  use('read', press('r', true));
  expect(closed).toEqual(['read']);
  use('a', press('x'));
  use('b', press('x'));
  open.delete('b');
  vi.advanceTimersByTime(1000);
  expect(closed).toEqual(['read', 'b']);
  for (const pageKey of ['c', 'd', 'e']) use(pageKey, pageKey === 'c' ? new Event('paste') : press('x'));
  for (const pageKey of ['chess', 'go', 'whist', 'skat']) use(pageKey, new Event('mousedown'));
  expect(closed).toEqual(['read', 'b', 'chess']);
  // What was written there has been sent.
  use('a', new Event('submit'));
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
  Object.assign(first.view, { hasMoved: true });
  const again = show();
  expect(again.view).not.toBe(first.view);
  expect(closed).toContain('moves');
});
