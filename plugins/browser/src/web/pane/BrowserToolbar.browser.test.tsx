/*
 * Runs the toolbar in a real browser to check where the keyboard goes, which depends on true
 * focus, clicks and animation frames. A helper renders it with harmless defaults, so each test
 * passes just the props it is about. The last test covers the address normalizer alone and renders
 * nothing.
 */
import { nextFrame } from '@vorn/ui';
import { type ComponentProps, createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { normalizeBrowserUrl } from '../../contracts';
import { BrowserToolbar } from './BrowserToolbar';

const nothing = () => {};

function renderToolbar(props: Partial<ComponentProps<typeof BrowserToolbar>>) {
  const addressField = createRef<HTMLInputElement>();
  // The given props are spread last and so replace the defaults, among them the address field's
  // ref.
  return render(
    <BrowserToolbar
      {...{ page: undefined, currentAddress: '', hasPage: false, hasError: false, isAttached: true, addressField }}
      run={nothing}
      navigate={() => true}
      onEscape={nothing}
      onLeave={nothing}
      onOpenInDefaultBrowser={nothing}
      {...props}
    />,
  );
}

test('who goes on from the address field at once keeps the keyboard', async () => {
  const addressField = createRef<HTMLInputElement>();
  await renderToolbar({ addressField });
  const menu = page.getByRole('button', { name: 'Browser menu' });
  addressField.current?.focus();
  // Focus leaves before the next frame, in which the field would select its text. Two frames are
  // awaited so that this callback has surely run.
  (menu.element() as HTMLElement).focus();
  await nextFrame();
  await nextFrame();
  await expect.element(menu).toHaveFocus();
});

test('a click on a button leads back to the page, where a space scrolls; who pressed it by key stays', async () => {
  const onLeave = vi.fn();
  await renderToolbar({ hasPage: true, onLeave });
  await page.getByRole('button', { name: 'Refresh' }).click();
  // A mouse click reports a detail of 1 and leads to onLeave. The mock moves no focus, so Enter
  // then presses the same button with a detail of 0, and the count stays at 1.
  expect(onLeave).toHaveBeenCalledTimes(1);
  await userEvent.keyboard('{Enter}');
  expect(onLeave).toHaveBeenCalledTimes(1);
});

test('words are no address in a window either, so they stay in the field', () => {
  expect(() => normalizeBrowserUrl('two words')).toThrow('Enter a valid URL.');
});
