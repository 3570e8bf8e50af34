/*
 * Checks in a real browser, with real clicks and keys, that a clicked row counts as free for the
 * keyboard until the focus moves on.
 */
import { userEvent } from 'vitest/browser';
import { afterEach, expect, it } from 'vitest';
import { isKeyboardFree } from './keyboardPlace';

afterEach(() => document.body.replaceChildren());

it('is free on a row that was clicked, also when keys are pressed there before the composer comes', async () => {
  document.body.innerHTML = '<button data-sidebar-select>One</button><button data-sidebar-select>Two</button>';
  const [one, two] = document.querySelectorAll('button') as unknown as [HTMLElement, HTMLElement];
  await userEvent.click(one);
  await userEvent.keyboard('dr');
  expect(isKeyboardFree()).toBe(true);

  // Tab moves the focus, and the `focusin` listener forgets the clicked row. The second row has
  // the focus now but was never clicked.
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(two);
  expect(isKeyboardFree()).toBe(false);
});
