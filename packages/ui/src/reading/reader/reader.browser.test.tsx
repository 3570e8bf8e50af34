/*
 * Tests the reader in a real browser, because its results depend on layout, scrolling and keys.
 * The first tests check how HTML is cut into blocks and which block is nearest to a height. The
 * others render the Reader fixture, wait until a paragraph has distance 0, then press keys,
 * rerender or edit the DOM, and compare focus, screen position and the calls of three shared
 * mocks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Input, Popover, PopoverContent, PopoverTrigger } from '../..';
import '../../styles.css';
import { FocusReader } from './FocusReader';
import { blockIndexAt, type ReadingBlock, readingBlocks } from '../text/readingBlocks';
import { useFocusLayer } from '../readingContext';
import { readingThemeStyle, readingTypography } from '../settings/readingTheme';
import { DEFAULT_READING_SETTINGS } from '../../themes';

// A fixed height of 600 puts the middle of the view at 300, which a test below relies on.
beforeEach(() => page.viewport(900, 600));

/**
 * A plus sign joins the elements of one block, so 'ts+code' is one block of two elements.
 */
const textOf = (blocks: readonly ReadingBlock[]) =>
  blocks.map((block) => block.map((element) => element.textContent).join('+'));

function elementOf(html: string): HTMLElement {
  const element = document.createElement('div');
  element.innerHTML = html;
  // Only an element in the document has a layout to measure; replacing the children also removes
  // what the call before left.
  document.body.replaceChildren(element);
  return element;
}

const header = '<div class="aui-code-header-root">ts</div>';

// Blank, hidden and ruled lines give no block, and a nested list belongs to its outer item. An
// item with only an image counts, with empty text, while an empty item does not. A code header
// joins the pre right after it, just the nearest of two headers, and is dropped before anything
// else.
test.each([
  ['<p>one</p><p> </p><hr><p hidden>x</p><h2>two</h2>', ['one', 'two']],
  ['<ul><li>a<ul><li>b</li></ul></li><li><img></li><li></li></ul>', ['ab', '']],
  [`${header}<pre>code</pre>`, ['ts+code']],
  [`${header}${header}<pre>code</pre>`, ['ts+code']],
  [`${header}<ul><li>a</li></ul><p>b</p>`, ['a', 'b']],
  ['<div class="aui-md"><p>inner</p></div>', ['inner']],
])('%s is read as %j', (html, blocks) => {
  expect(textOf(readingBlocks(elementOf(`<section class="aui-md">${html}</section>`)))).toEqual(blocks);
});

test('the nearest paragraph to a height is found, in a gap the upper one when both are equally near', () => {
  const paragraph = '<p style="height: 20px; margin: 0 0 20px">x</p>';
  const blocks = readingBlocks(elementOf(`<div class="aui-md">${paragraph.repeat(3)}</div>`));
  const { top } = blocks[0]![0]!.getBoundingClientRect();
  // The paragraphs cover 0 to 20, 40 to 60 and 80 to 100. At 30 the first two are both 10 away and
  // the upper wins; at 31 the second is nearer.
  expect([-50, 10, 30, 31, 50, 500].map((y) => blockIndexAt(blocks, top + y))).toEqual([0, 0, 0, 1, 1, 2]);
  expect(blockIndexAt([], 0)).toBe(-1);
});

const onExit = vi.fn();
const onFocusChange = vi.fn();
const onVisitEnd = vi.fn();
beforeEach(() => void vi.clearAllMocks());

/**
 * Mounted only while the popover is open, so the constant true claims the keys for just that time.
 */
function Settings() {
  useFocusLayer(true);
  return <Input aria-label="Name" />;
}

/**
 * Each word is the key of its paragraph, so words must differ, and a word that stays keeps its
 * element in a rerender. Its length sets the height: 'one' is 120 pixels high, 'three' 200.
 */
const Reader = ({ words, dimming = 0 }: { words: string[]; dimming?: number }) => (
  <FocusReader
    theme={readingThemeStyle('dark')}
    typography={readingTypography(DEFAULT_READING_SETTINGS)}
    initialBlock={1}
    control={
      <Popover>
        <PopoverTrigger>Settings</PopoverTrigger>
        <PopoverContent>
          <Settings />
        </PopoverContent>
      </Popover>
    }
    {...{ dimming, onExit, onFocusChange, onVisitEnd }}
  >
    <div className="aui-md">
      {words.map((word) => (
        <p key={word} style={{ height: word.length * 40 }}>
          {word}
        </p>
      ))}
    </div>
  </FocusReader>
);

const focused = () => document.querySelector<HTMLElement>('[data-focus-distance="0"]');
const topOf = (word: string) => Math.round(page.getByText(word, { exact: true }).element().getBoundingClientRect().top);

test('arrows move from paragraph to paragraph, and end at both ends', async () => {
  const { unmount } = await render(<Reader words={['one', 'two', 'three']} />);
  await expect.poll(() => focused()?.textContent).toBe('two');
  const { top, bottom } = focused()!.getBoundingClientRect();
  // The precision of -1 allows a difference of less than 5 pixels.
  expect((top + bottom) / 2).toBeCloseTo(300, -1);
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}{ArrowDown}{ArrowDown}x');
  expect(focused()?.textContent).toBe('three');
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}');
  expect(focused()?.textContent).toBe('one');
  await unmount();
  // Steps past an end count as no move: one down to 'three' and two up to 'one' make 3. The x is
  // the typing attempt.
  const summary = { blockCount: 3, blocksVisited: 3, maxBlockPct: 100, movesByKeys: 3, typingAttempts: 1 };
  expect(onVisitEnd.mock.calls).toEqual([[expect.objectContaining(summary), 0]]);
});

test('the paragraph chosen by key keeps the focus, however long the way there takes', async () => {
  const long = 'x'.repeat(40);
  await render(<Reader words={['one', long]} />);
  await expect.poll(() => focused()?.textContent).toBe(long);
  onFocusChange.mockClear();
  const scroller = document.querySelector('[data-qa-id="focus-reader-scroller"]')!;
  const ended = new Promise((resolve) => scroller.addEventListener('scrollend', resolve, { once: true }));
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }));
  // Puts the clock a second ahead, past the 450 ms guard, while the view still glides. From then
  // on only the remembered goal of the glide keeps scrolling from choosing the long paragraph
  // again.
  const now = performance.now.bind(performance);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 1000);
  await ended;
  // A choice made by scrolling waits for an animation frame, so a wrong one would show only after
  // this.
  await new Promise(requestAnimationFrame);
  clock.mockRestore();
  expect(onFocusChange.mock.calls.map(([index]) => index)).toEqual([0]);
});

test('the paragraph in focus stays where it is when others come, grow or go', async () => {
  const { rerender } = await render(<Reader words={['one', 'two', 'three']} />);
  await expect.poll(() => focused()?.textContent).toBe('two');
  const place = topOf('two');
  await rerender(<Reader words={['earlier', 'earliest', 'one', 'two', 'three', 'later']} />);
  await expect.poll(() => topOf('two')).toBe(place);
  await rerender(<Reader words={['one', 'two', 'three']} />);
  await expect.poll(() => topOf('two')).toBe(place);
  expect(focused()?.textContent).toBe('two');
  // The one call is from the start. 'two' went from index 1 to 3 and back, but a focus that merely
  // moves along with its paragraph is not announced.
  expect(onFocusChange).toHaveBeenCalledOnce();
  // One that is gone gives its place to the next.
  await rerender(<Reader words={['one', 'three']} />);
  await expect.poll(() => focused()?.textContent).toBe('three');
  // Needs no polling, since focus and scroll position are corrected in the same pass.
  expect(topOf('three')).toBe(place);
});

test('the words in focus are found again when they stand in another element', async () => {
  const { unmount } = await render(<Reader words={['one', 'two', 'three']} />);
  await expect.poll(() => focused()?.textContent).toBe('two');
  const place = topOf('two');
  // As a file is drawn anew that was changed: its elements stay, and the words move on.
  const [first, second, third] = document.querySelectorAll('.focus-reader-column p');
  third!.after(Object.assign(document.createElement('p'), { textContent: 'three' }));
  // 'two' now stands in the third element, which begins lower than the second; its top stays the
  // same only if the view scrolls by the difference.
  [first!.textContent, second!.textContent, third!.textContent] = ['new', 'one', 'two'];
  await expect.poll(() => focused()?.textContent).toBe('two');
  expect(topOf('two')).toBe(place);
  await unmount();
  // The end reports the new index 2, though the paragraph was focused as index 1.
  expect(onVisitEnd.mock.calls[0]?.[1]).toBe(2);
});

test('others fade by their distance', async () => {
  const words = ['one', 'two', 'three', 'four', 'fifth'];
  const { rerender } = await render(<Reader words={words} dimming={75} />);
  const opacities = () =>
    words.map((word) => (page.getByText(word, { exact: true }).element() as HTMLElement).style.opacity);
  // Dark scheme, strength 75: at distance 1 the opacity is 0.3 - 0.18 * 0.15 / 0.4 = 0.2325,
  // rounded to 0.23. 'fifth' is three away and gets the lowest step.
  await expect.poll(opacities).toEqual(['0.23', '', '0.23', '0.17', '0.11']);
  await rerender(<Reader words={words} />);
  // Without dimming the opacity is 1, which is written as no inline style at all.
  await expect.poll(opacities).toEqual(['', '', '', '', '']);
});

test('Escape closes the settings first, then the reader', async () => {
  await render(<Reader words={['one', 'two']} />);
  await page.getByText('Settings').click();
  await page.getByRole('textbox').fill('ab');
  await userEvent.keyboard('{ArrowDown}{Escape}');
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
  // The first Escape belongs to the open layer; the reader gets the keys back once Settings is
  // unmounted.
  expect(onExit).not.toHaveBeenCalled();
  expect(focused()?.textContent).toBe('two');
  await userEvent.keyboard('{Escape}');
  expect(onExit.mock.calls).toEqual([['escape']]);
});
