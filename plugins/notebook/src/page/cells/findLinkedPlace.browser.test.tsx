/*
 * Renders several Markdown cells and follows every link in them, in document order, to the text of
 * the place it finds.
 */
import { MarkdownView } from '@vorn/ui/markdown';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { findLinkedPlace } from './findLinkedPlace';

const contents = '[Results](#3.-Résults-&-more) [results](#3-résults-more) [Nothing](#nothing) [Broken](#%) [Top](#)';

test('a link in the contents leads to its heading, and a note to the one of its own cell', async () => {
  await render(
    <>
      {[contents, '# 3. Résults & more', 'One[^1]\n\n[^1]: First', 'Two[^1]\n\n[^1]: Second'].map((text) => (
        <div data-cell key={text}>
          <MarkdownView text={text} />
        </div>
      ))}
    </>,
  );
  // "#%" cannot be decoded and holds no letter or digit, so it leads nowhere. Both notes share
  // their ids, so only the search within the link's own cell tells "First" from "Second".
  const places = page
    .getByRole('link')
    .elements()
    .map((link) => findLinkedPlace(link as HTMLAnchorElement)?.textContent?.trim());
  const heading = '3. Résults & more';
  expect(places).toEqual([heading, heading, undefined, undefined, undefined, 'First ↩', '1', 'Second ↩', '1']);
});
