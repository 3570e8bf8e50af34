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
    lease.release();
  };
  show('read').release();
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
