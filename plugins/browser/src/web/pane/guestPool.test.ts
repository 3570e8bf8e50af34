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

test('a page that nobody sees ends soon, one in which somebody has done something only with its pane, or after others, words last', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const open = new Set(['read', 'a', 'game', 'b', 'c', 'd']);
  const show = (pageKey: string) =>
    acquireGuest({
      pageKey,
      startUrl: pageKey,
      isPaneOpen: () => open.has(pageKey),
      isPaneElsewhere: () => false,
    });
  const write = (pageKey: string) => {
    const lease = show(pageKey);
    const isPasted = pageKey === 'c';
    lease.view.element.dispatchEvent(isPasted ? new Event('paste') : Object.assign(new Event('keydown'), { key: 'x' }));
    lease.release(pageKey);
  };
  const read = show('read');
  read.view.element.dispatchEvent(Object.assign(new Event('keydown'), { key: 'r', ctrlKey: true }));
  read.release('read');
  write('a');
  const game = show('game');
  game.view.element.dispatchEvent(new Event('mousedown'));
  game.release('game');
  vi.advanceTimersByTime(60_000);
  expect(closed).toEqual(['read']);
  write('b');
  open.delete('b');
  vi.advanceTimersByTime(1000);
  expect(closed).toEqual(['read', 'b']);
  for (const pageKey of ['c', 'd', 'e']) {
    open.add(pageKey);
    write(pageKey);
    vi.advanceTimersByTime(60_000);
  }
  expect(closed).toEqual(['read', 'b', 'game', 'a']);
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
