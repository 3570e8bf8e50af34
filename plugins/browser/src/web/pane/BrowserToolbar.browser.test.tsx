import { nextFrame } from '@vorn/ui';
import { createRef } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { normalizeBrowserUrl } from '../../contracts';
import { BrowserToolbar } from './BrowserToolbar';

test('who goes on from the address field at once keeps the keyboard', async () => {
  const addressField = createRef<HTMLInputElement>();
  const nothing = () => {};
  await render(
    <BrowserToolbar
      {...{ page: undefined, currentAddress: '', hasPage: false, hasError: false, isAttached: true, addressField }}
      run={nothing}
      navigate={() => true}
      onEscape={nothing}
      onOpenInDefaultBrowser={nothing}
    />,
  );
  const menu = page.getByRole('button', { name: 'Browser menu' });
  addressField.current?.focus();
  (menu.element() as HTMLElement).focus();
  await nextFrame();
  await nextFrame();
  await expect.element(menu).toHaveFocus();
});

test('words are no address in a window either, so they stay in the field', () => {
  expect(() => normalizeBrowserUrl('two words')).toThrow('Enter a valid URL.');
});
