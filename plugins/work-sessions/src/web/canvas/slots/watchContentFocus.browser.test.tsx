import { expect, onTestFinished, test, vi } from 'vitest';
import { beginWish, endWish } from '../../keyboard/wish';
import { watchContentFocus } from './watchContentFocus';

test('a frame that has the focus before its window does is reported once the window has it', async () => {
  const canvas = document.createElement('div');
  canvas.innerHTML = '<div data-pane-group-id="g" data-pane-id="page"><iframe title="Page"></iframe></div>';
  document.body.append(canvas);
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const reported: string[] = [];
  const stop = watchContentFocus(canvas, (paneId) => reported.push(paneId));
  onTestFinished(() => {
    stop();
    hasFocus.mockRestore();
    canvas.remove();
  });

  canvas.querySelector('iframe')?.focus();
  window.dispatchEvent(new Event('blur'));
  await vi.waitFor(() => expect(hasFocus).toHaveBeenCalled());
  expect(reported).toEqual([]);
  hasFocus.mockReturnValue(true);
  await vi.waitFor(() => expect(reported).toEqual(['page']));
});

test('a frame to which a closing dialog gives the focus back does not come before the pane that was opened there', async () => {
  const canvas = document.createElement('div');
  canvas.innerHTML = '<div data-pane-group-id="g" data-pane-id="left"><iframe title="Page"></iframe></div>';
  document.body.append(canvas);
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const reported: string[] = [];
  const stop = watchContentFocus(canvas, (paneId) => reported.push(paneId));
  const wish = beginWish({ paneId: 'opened', after: performance.now() });
  onTestFinished(() => {
    endWish(wish);
    stop();
    hasFocus.mockRestore();
    canvas.remove();
  });

  canvas.querySelector('iframe')?.focus();
  window.dispatchEvent(new Event('blur'));
  await vi.waitFor(() => expect(hasFocus.mock.calls.length).toBeGreaterThan(1));
  expect(reported).toEqual([]);
});

test('whoever still types in a pane that they have left for one that opens does not bring it back to the front', () => {
  const canvas = document.createElement('div');
  canvas.innerHTML = '<div data-pane-group-id="g" data-pane-id="left"><div data-pane-slot="left"><input></div></div>';
  document.body.append(canvas);
  const reported: string[] = [];
  const stop = watchContentFocus(canvas, (paneId) => reported.push(paneId));
  const wish = beginWish({ paneId: 'opened', after: performance.now() });
  onTestFinished(() => {
    endWish(wish);
    stop();
    canvas.remove();
  });

  const field = canvas.querySelector('input')!;
  const release = () => field.dispatchEvent(new KeyboardEvent('keyup', { key: 'a', bubbles: true }));
  field.focus();
  release();
  expect(reported).toEqual([]);
  endWish(wish);
  release();
  expect(reported).toEqual(['left']);
});

test('a click reports its pane before anything within hears of it, so that what it opens comes after', () => {
  const canvas = document.createElement('div');
  canvas.innerHTML =
    '<div data-pane-group-id="g" data-pane-id="chat"><div data-pane-slot="chat"><button>Open</button></div></div>';
  document.body.append(canvas);
  const order: string[] = [];
  const stop = watchContentFocus(canvas, (paneId) => order.push(paneId));
  onTestFinished(() => {
    stop();
    canvas.remove();
  });

  const button = canvas.querySelector('button');
  button?.addEventListener('click', () => order.push('opened'));
  button?.focus();
  button?.click();
  expect(order).toEqual(['chat', 'opened']);
});
