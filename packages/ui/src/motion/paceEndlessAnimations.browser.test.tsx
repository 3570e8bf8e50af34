/*
 * Checks in a real browser that a spinner keeps turning while its own animation stands paused,
 * that hiding it detaches the effect, and that an ended animation does not return.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Spinner } from '../display/Spinner';
import { paceEndlessAnimations } from './paceEndlessAnimations';
import '../styles.css';

test('a spinner turns without the browser drawing each frame, also after it was hidden, and costs nothing meanwhile', async () => {
  paceEndlessAnimations();
  const { container, rerender } = await render(<Spinner />);
  const spinner = page.getByRole('status').element();
  const turn = () => getComputedStyle(spinner).transform;
  const turnsOn = async () => {
    const before = turn();
    await expect.poll(turn).not.toBe(before);
  };
  const [animation] = spinner.getAnimations();
  await expect.poll(() => animation?.playState).toBe('paused');
  await turnsOn();

  // `checkVisibility` now answers false, so the next step sets the effect to null. Once shown
  // again, a step puts back the one kept in the map.
  container.style.contentVisibility = 'hidden';
  await expect.poll(() => animation?.effect).toBe(null);
  container.style.contentVisibility = '';
  await turnsOn();

  // What has ended does not come back.
  await rerender(<Spinner className="animate-none" />);
  expect(spinner.getAnimations()).toEqual([]);
  expect(turn()).toBe('none');
});
