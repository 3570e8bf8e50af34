/*
 * Checks that a late view finishes loading while `Activity` hides it, and shows once it is visible
 * again. Hiding cleans up effects, so the component is not told at that moment.
 */
import { Activity } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { lateView, LoadingContext } from './lateView';

test('a view that comes while the person is elsewhere is there when they come back', async () => {
  // Set once loading has begun. Called earlier it would do nothing, and `preload` below would
  // never end.
  let come = () => {};
  const View = lateView(async () => {
    await new Promise<void>((resolve) => (come = resolve));
    return () => 'Files';
  });
  // As in the window, it is not drawn again for that.
  const pane = (
    <p>
      <View />
    </p>
  );
  const session = (mode: 'visible' | 'hidden') => (
    <LoadingContext value="Loading">
      <Activity mode={mode}>{pane}</Activity>
    </LoadingContext>
  );
  const { rerender } = await render(session('visible'));
  await expect.element(page.getByText('Loading')).toBeVisible();
  await rerender(session('hidden'));
  come();
  // Joins the load already under way, so the view is certainly there afterwards.
  await View.preload();
  await rerender(session('visible'));
  await expect.element(page.getByText('Files')).toBeVisible();
});
