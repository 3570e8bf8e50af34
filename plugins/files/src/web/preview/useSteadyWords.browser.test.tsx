/*
 * Checks in a real browser that a reader's place survives edits to the text, and that an old place
 * is not applied a second time. Real layout is needed, as the hook measures where blocks stand and
 * moves scrollTop.
 */
import '@vorn/ui/styles.css';
import { MarkdownView } from '@vorn/ui/markdown';
import { Activity, useRef } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useSteadyWords } from './useSteadyWords';

/**
 * The fixed height makes the element itself scroll. Without it scrollTop would stay 0, and the
 * hook takes no reading from a page at its top.
 */
function Page({ text }: { text: string }) {
  const scroller = useRef<HTMLDivElement>(null);
  useSteadyWords(scroller, text);
  return (
    <div ref={scroller} data-testid="page" style={{ height: 200, overflow: 'auto' }}>
      <MarkdownView text={text} />
    </div>
  );
}

test.each([
  ['new words above', (text: string) => `# New\n\nwords\n\n${text}`],
  ['words that go', (text: string) => text.replace('word 3\n\nword 4\n\n', '')],
  ['words that change', (text: string) => text.replace('word 3\n', `${'many '.repeat(500)}\n`)],
])('%s leave the reader where they are', async (_what, change) => {
  const text = Array.from({ length: 200 }, (_, index) => `word ${index}`).join('\n\n');
  const { rerender } = await render(<Page text={text} />);
  page.getByTestId('page').element().scrollTop = 2000;
  // Measured in the window, not in the page: scrollTop may change as long as the word stays where
  // the reader sees it.
  const top = () => page.getByText('word 70', { exact: true }).element().getBoundingClientRect().top;
  const before = top();
  await rerender(<Page text={change(text)} />);
  expect(top()).toBeCloseTo(before, 0);
});

test('who has read on since is not brought back when the page hides and shows again', async () => {
  const text = Array.from({ length: 200 }, (_, index) => `word ${index}`).join('\n\n');
  const view = (words: string, mode: 'visible' | 'hidden' = 'visible') => (
    <Activity mode={mode}>
      <Page text={words} />
    </Activity>
  );
  const { rerender } = await render(view(text));
  const scroller = page.getByTestId('page').element();
  scroller.scrollTop = 2000;
  const changed = `# New\n\n${text}`;
  // This change makes the hook take a reading and use it up. The later renders have the same text.
  await rerender(view(changed));
  scroller.scrollTop = 3000;
  await rerender(view(changed, 'hidden'));
  // Showing the page again runs the layout effect again. A reading that was still there would move
  // the page away from 3000.
  await rerender(view(changed));
  expect(scroller.scrollTop).toBe(3000);
});
