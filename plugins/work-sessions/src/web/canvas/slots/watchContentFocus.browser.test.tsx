/*
 * Tests when watchContentFocus reports a pane and when it holds back. Each test builds a real
 * canvas in the page, moves the focus or sends events, and compares the list of reported pane ids.
 * The window's focus and the awaited pane are shared by the whole page, so the helpers undo their
 * changes as each test ends.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { beginWish, endWish } from '../../keyboard/wish';
import { watchContentFocus } from './watchContentFocus';

/** A canvas with one pane, and what is reported of it. */
function watchPane(paneId: string, content: string) {
  // The pane id is read from the nearest element with data-pane-group-id, so the markup needs both
  // attributes; the canvas must be in the document for its content to take the focus.
  const canvas = document.createElement('div');
  canvas.innerHTML = `<div data-pane-group-id="g" data-pane-id="${paneId}">${content}</div>`;
  document.body.append(canvas);
  const reported: string[] = [];
  const stop = watchContentFocus(canvas, (id) => reported.push(id));
  onTestFinished(() => {
    stop();
    canvas.remove();
  });
  return { canvas, reported };
}

function awaitPane() {
  const wish = beginWish({ paneId: 'opened' });
  onTestFinished(() => endWish(wish));
  return wish;
}

function mockFocus(hasFocus: boolean) {
  const mock = vi.spyOn(document, 'hasFocus').mockReturnValue(hasFocus);
  onTestFinished(() => mock.mockRestore());
  return mock;
}

test('a frame that has the focus before its window does is reported once the window has it', async () => {
  const hasFocus = mockFocus(false);
  const { canvas, reported } = watchPane('page', '<iframe title="Page"></iframe>');
  canvas.querySelector('iframe')?.focus();
  window.dispatchEvent(new Event('blur'));
  await vi.waitFor(() => expect(hasFocus).toHaveBeenCalled());
  expect(reported).toEqual([]);
  // No event follows this change: the focused frame keeps the timer going, and the next check
  // reports it.
  hasFocus.mockReturnValue(true);
  await vi.waitFor(() => expect(reported).toEqual(['page']));
});

test('a frame to which a closing dialog gives the focus back does not come before the pane that was opened there', async () => {
  const hasFocus = mockFocus(true);
  const { canvas, reported } = watchPane('left', '<iframe title="Page"></iframe>');
  awaitPane();
  canvas.querySelector('iframe')?.focus();
  window.dispatchEvent(new Event('blur'));
  // Every check asks for the window's focus once, so a second call proves that one whole check has
  // passed without a report.
  await vi.waitFor(() => expect(hasFocus.mock.calls.length).toBeGreaterThan(1));
  expect(reported).toEqual([]);
});

test('whoever still types in a pane that they have left for one that opens does not bring it back to the front', () => {
  const { canvas, reported } = watchPane('left', '<div data-pane-slot="left"><input></div>');
  const wish = awaitPane();
  const field = canvas.querySelector('input')!;
  // A key of one letter passes the filter for keys, which leaves the awaited pane as the one
  // reason for silence.
  const release = () => field.dispatchEvent(new KeyboardEvent('keyup', { key: 'a', bubbles: true }));
  field.focus();
  release();
  expect(reported).toEqual([]);
  endWish(wish);
  release();
  expect(reported).toEqual(['left']);
});

test('a click reports its pane before anything within hears of it, so that what it opens comes after', () => {
  const { canvas, reported } = watchPane('chat', '<div data-pane-slot="chat"><button>Open</button></div>');
  const button = canvas.querySelector('button');
  button?.addEventListener('click', () => reported.push('opened'));
  // A click made by script moves no focus, and a click is reported only if the focus is within the
  // slot.
  button?.focus();
  button?.click();
  expect(reported).toEqual(['chat', 'opened']);
});
