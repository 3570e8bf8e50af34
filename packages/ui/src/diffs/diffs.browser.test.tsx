/*
 * Renders `DiffView` in a real browser and checks what it draws: the text and colours of lines,
 * what the accessibility tree holds, how many elements a long file costs and how many workers
 * start. `view` makes a diff from two texts, and `drawn` finds it again by its label and reads the
 * elements out of its shadow root. Drawing and colouring go on after `render` has returned, so the
 * tests poll until a state is reached and then assert the rest at once. The list of workers is
 * shared by the tests and not emptied between them.
 */
import { parseDiffFromFile } from '@pierre/diffs';
import { beforeEach, expect, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { applyTheme } from '../appearance/applyTheme';
import { defaultAppearance } from '../themes';
import { DiffView } from './DiffView';
import { textFingerprint } from './textFingerprint';
import '../styles.css';

/**
 * `vi.hoisted` runs this before the imports, so a module that takes hold of `Worker` while it
 * loads gets the counting class too. The subclass still starts a real worker and merely records
 * it.
 */
const { workers } = vi.hoisted(() => {
  const started: Worker[] = [];
  const NativeWorker = globalThis.Worker;
  globalThis.Worker = class extends NativeWorker {
    constructor(...options: ConstructorParameters<typeof Worker>) {
      super(...options);
      started.push(this);
    }
  };
  return { workers: started };
});

const file = (contents: string) => ({ name: 'a.ts', contents });
const view = (before: string | null, after: string, cacheKey: string) => (
  <DiffView
    label={cacheKey}
    mode="light"
    codeTheme="pierre-light"
    diffs={[{ ...parseDiffFromFile(before === null ? null : file(before), file(after)), cacheKey }]}
  />
);
/**
 * A query from the document does not cross into a shadow root, hence the step through
 * `shadowRoot`. Without a container the result is an empty array, which a poll can simply try
 * again.
 */
const drawn = (label: string, selector = '*') => [
  ...(page
    .getByRole('group', { name: label })
    .element()
    .querySelector('diffs-container')
    ?.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? []),
];

beforeEach(() => applyTheme(defaultAppearance, 'light'));

test('a changed line shows before and after in the colours of its language, without marks inside it', async () => {
  await render(view('const a = 1;\nkeep();\n', 'const a = 2;\nkeep();\n', 'changed'));
  await expect
    .poll(() => drawn('changed', '[data-line]').map((line) => [line.dataset['lineType'], line.textContent.trim()]))
    .toEqual([
      ['change-deletion', 'const a = 1;'],
      ['change-addition', 'const a = 2;'],
      ['context', 'keep();'],
    ]);
  // The set keeps equal colours once, so this counts different colours and not spans.
  await expect
    .poll(() => new Set(drawn('changed', '[data-line] span').map((span) => getComputedStyle(span).color)).size)
    .toBeGreaterThan(2);
  // Comes after the polls, as a diff that is not drawn yet would give an empty array as well.
  expect(drawn('changed', '[data-diff-span]')).toEqual([]);
});

test('a screen reader says before the code of a line whether it was added or removed, and reads no numbers', async () => {
  await render(view('old\nsame\n', 'new\nsame\n', 'heard'));
  // The test itself runs in a frame of the runner's page, so the tree is asked for by child frame.
  const { frameTree } = await cdp().send('Page.getFrameTree');
  // Only what is drawn has a box, and Orca leaves out the rest.
  const heard = async () => {
    const trees = (frameTree.childFrames ?? []).map(({ frame }) =>
      cdp().send('Accessibility.getFullAXTree', { frameId: frame.id }),
    );
    // Some are listed twice.
    const nodes = new Map((await Promise.all(trees)).flatMap((tree) => tree.nodes.map((node) => [node.nodeId, node])));
    return [...nodes.values()]
      .filter(({ role }) => role?.value === 'InlineTextBox')
      .map(({ name }) => String(name?.value).trim());
  };
  // The whole list has to match: a line number that is read out would be one more entry and fail
  // it.
  await expect.poll(heard).toEqual(['Removed', 'old', 'Added', 'new', 'same']);
});

test('code in Markdown has its colours before a file of its language was shown', async () => {
  const markdown = { name: 'a.md', contents: '# Title\n\n```python\ndef answer(): return 42\n```\n' };
  const diff = { ...parseDiffFromFile(null, markdown), cacheKey: 'markdown' };
  await render(<DiffView label="markdown" mode="light" codeTheme="pierre-light" diffs={[diff]} />);
  // Takes innermost spans, since the text of an outer one contains the words of those within it.
  const colors = () =>
    drawn('markdown', '[data-line] span')
      .filter((span) => /def|answer|return|42/.test(span.textContent) && span.childElementCount === 0)
      .map((span) => getComputedStyle(span).color);
  await expect.poll(() => new Set(colors()).size).toBeGreaterThan(1);
});

test('of a long file few lines are drawn, also at its end', async () => {
  const lines = Array.from({ length: 5000 }, (_, index) => `export const value${index} = [${index}, 'text'];`);
  await render(view(null, `${lines.join('\n')}\n`, 'long'));
  // Waits for the first lines, so that the list has its height before `scrollHeight` is read.
  await expect.poll(() => drawn('long', '[data-line]').length).toBeGreaterThan(20);
  const scroller = page.getByRole('group', { name: 'long' }).element().firstElementChild;
  scroller?.scrollTo({ top: scroller.scrollHeight });
  await expect.poll(() => drawn('long', '[data-line]').at(-1)?.textContent).toContain('value4999');
  await expect.poll(() => drawn('long', '[data-line] span').length).toBeGreaterThan(100);
  // 5000 lines with at least one element each would be over 5000 elements, so fewer than 3000
  // shows that the rest is left out.
  expect(drawn('long').length).toBeLessThan(3000);
});

test('all diffs of a window share two workers, also after the last one has left the screen', async () => {
  const first = await render(view('a();\n', 'b();\n', 'first'));
  await expect.poll(() => drawn('first', '[data-line]').length).toBe(2);
  // With this no diff is mounted. A pool that ended with its last view would have to start new
  // workers for the second diff, and the count would pass two.
  await first.unmount();
  await render(view('c();\n', 'd();\n', 'second'));
  await expect.poll(() => drawn('second', '[data-line] span').length).toBeGreaterThan(2);
  expect(workers).toHaveLength(2);
});

test('a text is known by its length and hash', () => {
  // 3 is the length. The hash of `abc` is 0x1a47e90b, or 440920331, which is `7aigaz` in base 36.
  expect(textFingerprint('abc')).toBe('3:7aigaz');
});
