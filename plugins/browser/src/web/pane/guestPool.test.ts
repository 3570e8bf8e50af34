import { expect, onTestFinished, test, vi } from 'vitest';
import { acquireGuest } from './guestPool';

const closed: string[] = [];
vi.mock('@vorn/desktop-shell/guest-view', () => ({
  createGuestView: (url: string) => ({
    element: new EventTarget(),
    setShown: () => {},
    close: () => void closed.push(url),
  }),
}));

test('a page that nobody sees ends soon, one in which somebody has written only with its pane, or after others', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const open = new Set(['read', 'a', 'b', 'c', 'd']);
  const show = (pageKey: string) => acquireGuest({ pageKey, startUrl: pageKey, isPaneOpen: () => open.has(pageKey) });
  const write = (pageKey: string) => {
    const lease = show(pageKey);
    lease.view.element.dispatchEvent(Object.assign(new Event('keydown'), { key: 'x' }));
    lease.release(pageKey);
  };
  show('read').release('read');
  write('a');
  vi.advanceTimersByTime(60_000);
  expect(closed).toEqual(['read']);
  write('b');
  open.delete('b');
  vi.advanceTimersByTime(1000);
  expect(closed).toEqual(['read', 'b']);
  for (const pageKey of ['c', 'd', 'e']) {
    open.add(pageKey);
    write(pageKey);
  }
  vi.advanceTimersByTime(60_000);
  expect(closed).toEqual(['read', 'b', 'a']);
});

test('a pane that comes back from another window shows the page that the person went on to there', () => {
  const show = (startUrl: string) => acquireGuest({ pageKey: 'moved', startUrl, isPaneOpen: () => true });
  const first = show('/form');
  first.release('/form');
  const again = show('/form');
  expect(again.view).toBe(first.view);
  // The page went on by itself while it was seen.
  again.release('/next');
  const third = show('/next');
  expect(third.view).toBe(first.view);
  third.release('/next');
  expect(show('/elsewhere').view).not.toBe(first.view);
  expect(closed).toContain('/form');
});
