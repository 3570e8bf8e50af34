/*
 * Checks what a path label shows at two widths, and in which order its parts are drawn. Both tests
 * measure places on the screen, because the order of texts in the document does not tell how they
 * are seen.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import '../styles.css';
import { PathLabel } from './PathLabel';

test.each([
  [100, false],
  [600, true],
])('in %d pixels a path shows its name, and folders only where there is room: %s', async (width, hasFolders) => {
  const view = await render(
    <div className="flex text-xs" style={{ width }}>
      <PathLabel steps={['notebooks', '2026', 'levels.ipynb']} />
    </div>,
  );
  const { bottom } = view.container.querySelector('span')!.getBoundingClientRect();
  // Folders without room are still in the document, so a text counts as seen only when its top
  // lies above the bottom of the label's first span.
  const isSeen = (words: string) => view.getByText(words).element().getBoundingClientRect().top < bottom;
  expect([isSeen('levels.ipynb'), isSeen('notebooks / 2026 /')]).toEqual([true, hasFolders]);
});

test('the folders of a path stand in their order, each before its slash, whatever script they are in', async () => {
  const { container } = await render(<PathLabel steps={['عقد', 'حساب', 'README.md']} />);
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  const places: Record<string, number> = {};
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    for (const { 0: word, index } of text.nodeValue!.matchAll(/[^\s/]+|\//g)) {
      const range = new Range();
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      // Both slashes share one key, so the later one in the document overwrites the earlier.
      places[word] = range.getBoundingClientRect().left;
    }
  }
  const inOrder = Object.keys(places).toSorted((one, other) => places[one]! - places[other]!);
  // Of the slashes, the last one.
  expect(inOrder).toEqual(['عقد', 'حساب', '/', 'README.md']);
});
