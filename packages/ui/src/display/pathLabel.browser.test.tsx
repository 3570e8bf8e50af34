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
  const isSeen = (words: string) => view.getByText(words).element().getBoundingClientRect().top < bottom;
  expect([isSeen('levels.ipynb'), isSeen('notebooks / 2026 /')]).toEqual([true, hasFolders]);
});
