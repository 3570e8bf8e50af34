/*
 * Checks in a real browser where links within markdown lead. One test hands rendered links
 * straight to `findLinkedPlace`; the other presses a link and watches the scroll position and the
 * address.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MarkdownView } from '@vorn/ui/markdown';
import { findLinkedPlace } from './findLinkedPlace';

/**
 * The first two names both come down to `3-résults-more`. `#%` cannot be decoded and is kept as it
 * is, but holds no letter or digit, so like the bare `#` it leads nowhere.
 */
const contents = '[Results](#3.-Résults-&-more) [results](#3-résults-more) [Nothing](#nothing) [Broken](#%) [Top](#)';

test('a link in the contents leads to its heading, and a note to the one of its own part', async () => {
  await render(
    <>
      {[contents, '# 3. Résults & more', 'One[^1]\n\n[^1]: First', 'Two[^1]\n\n[^1]: Second'].map((text) => (
        <MarkdownView key={text} text={text} />
      ))}
    </>,
  );
  // Notes are sought in the link's own view, headings in the whole document, for the contents and
  // the heading are separate views.
  const places = page
    .getByRole('link')
    .elements()
    .map((link) => findLinkedPlace(link as HTMLAnchorElement, link.closest('.aui-md'), document)?.textContent?.trim());
  const heading = '3. Résults & more';
  expect(places).toEqual([heading, heading, undefined, undefined, undefined, 'First ↩', '1', 'Second ↩', '1']);
});

test('a link within a text scrolls to its place, and the window stays on its page', async () => {
  // A plain jump would add `#the-last` to the address.
  const address = location.href;
  const screen = await render(
    <div style={{ height: 200, overflow: 'auto' }}>
      <MarkdownView text={`[Last](#the-last)\n\n${'words\n\n'.repeat(50)}## The last`} />
    </div>,
  );
  await screen.getByRole('link', { name: 'Last' }).click();
  await expect.element(screen.getByRole('heading', { name: 'The last' })).toBeInViewport();
  expect(location.href).toBe(address);
});
