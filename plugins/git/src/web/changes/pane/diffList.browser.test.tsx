/*
 * Renders the real `DiffList` in a browser, in a box of fixed height, and checks what is drawn,
 * where it stands and what gets copied. The diffs are parsed from patch texts written here, and
 * `viewOf` wraps them in the providers that the list needs. The tests share one handle, one kernel
 * and the list's memory of scroll places, which outlives an unmount and is kept by list name. Many
 * checks poll or wait for frames because files enter the list over time and drawing follows
 * scrolling.
 */
import { processFile } from '@pierre/diffs';
import { createInMemoryTransport } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { TooltipProvider } from '@vorn/ui';
import { createRef } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { DiffListItem } from '../stream/DiffTreeBuilder';
import { DiffList, type DiffListHandle } from './DiffList';
import type { ChangesFileActions } from './useFileActions';

/**
 * Each file has one replaced line, and its id equals the name in its header, so `showItem` and
 * `getByText` can use the same string.
 */
const items = Array.from({ length: 1200 }, (_, index): DiffListItem => {
  const name = `file-${index}`;
  const text = `diff --git a/${name} b/${name}\n--- a/${name}\n+++ b/${name}\n@@ -1 +1 @@\n-old\n+new\n`;
  return { id: name, type: 'diff', fileDiff: processFile(text, { isGitDiff: true })!, textKey: name, version: 0 };
});
const look = {
  diffStyle: 'unified',
  diffIndicators: 'bars',
  showBackgrounds: true,
  showLineNumbers: true,
  wrapLines: true,
} as const;
const actions: ChangesFileActions = { async writeText() {}, openTarget: () => undefined, async open() {} };
const list = createRef<DiffListHandle>();
const windowId = 'w';
const transport = createInMemoryTransport().connectRenderer(windowId);
const kernel = createRendererKernel({ windowId, platform: 'linux', transport, registrations: [] });
/**
 * A test with its own `name` starts without a place remembered from another test. The fixed height
 * matters too: the list restores and keeps its place only while it has a height. Scrolling is set
 * inline, so it does not depend on a stylesheet for the class names.
 */
const viewOf = (shown: readonly DiffListItem[], name = 'list') => (
  <KernelProvider kernel={kernel}>
    <TooltipProvider>
      <div style={{ height: 400, display: 'grid', gridTemplateRows: '100%' }}>
        <DiffList
          {...{ ref: list, items: shown, look, actions, codeTheme: 'pierre-light', mode: 'light', name }}
          loadFiles={() => Promise.reject(new Error('Not asked for.'))}
          onToggle={() => {}}
          containerRef={(element) => element?.style.setProperty('overflow', 'auto')}
        />
      </div>
    </TooltipProvider>
  </KernelProvider>
);

test('any file of a long list can be shown as soon as the list is there, and is in view again the next time', async () => {
  const first = await render(viewOf(items));
  // At this moment the file may not be listed yet. The list then remembers the id and scrolls
  // there once its files have changed.
  list.current?.showItem('file-1100');
  await expect.element(page.getByText('file-1100')).toBeVisible();
  // Unmounting stores the scroll anchor under the name `list`, which the second render uses again.
  await first.unmount();
  await render(viewOf(items));
  await expect.element(page.getByText('file-1100')).toBeVisible();
});

test('what is read at the end of the list stays in view while further files come in', async () => {
  const screen = await render(viewOf(items.slice(1, 101), 'growing'));
  list.current?.showItem('file-100');
  const last = page.getByText('file-100', { exact: true });
  await expect.element(last).toBeVisible();
  const topOf = () => last.element().getBoundingClientRect().top;
  const top = topOf();
  // Now file-0 comes in above everything else. Without an anchor the last file would move down by
  // the height of one file, which is well over the 20 pixels allowed below.
  await screen.rerender(viewOf(items.slice(0, 101), 'growing'));
  // The height of files far above is a guess that may still change by some pixels.
  for (let frame = 0; frame < 20; frame++) {
    expect(Math.abs(topOf() - top)).toBeLessThan(20);
    await new Promise(requestAnimationFrame);
  }
});

test('thousands of files come and go while the list is open', async () => {
  const few = items.slice(-3);
  const screen = await render(viewOf(few, 'crowded'));
  const region = page.getByRole('region', { name: 'Changed lines' });
  const heightOf = () => region.element().scrollHeight;
  await expect.element(page.getByText('file-1199')).toBeVisible();
  const height = heightOf();
  await screen.rerender(viewOf(items, 'crowded'));
  // More than 1200 * 40 = 48000 pixels are reached only when the files have really been listed,
  // and this takes several frames.
  await expect.poll(heightOf).toBeGreaterThan(items.length * 40);
  list.current?.showItem('file-600');
  await expect.element(page.getByText('file-600')).toBeVisible();
  // The file at which the view stands disappears along with nearly all others, so the list has to
  // find a new place by itself.
  await screen.rerender(viewOf(few, 'crowded'));
  await expect.element(page.getByText('file-1199')).toBeVisible();
  await expect.element(page.getByText('file-600')).not.toBeInTheDocument();
  // Equal to the pixel: nothing of the heights of the removed files may remain.
  expect(heightOf()).toBe(height);
});

test('further lines are offered only where the file may go on', async () => {
  // Writes a patch whose change is followed by `unchanged` lines. Git normally adds three lines of
  // context, so two mean that the file ends there, while after three it may go on. The counts in
  // the hunk header include the changed line: 3 for two unchanged lines.
  const endingWith = (name: string, unchanged: number): DiffListItem => {
    const after = Array.from({ length: unchanged }, (_, index) => ` ${name} ${index}\n`).join('');
    const lines = `@@ -5,${unchanged + 1} +5,${unchanged + 1} @@\n-old\n+new\n${after}`;
    const text = `diff --git a/${name} b/${name}\n--- a/${name}\n+++ b/${name}\n${lines}`;
    return { id: name, type: 'diff', fileDiff: processFile(text, { isGitDiff: true })!, textKey: name, version: 0 };
  };
  await render(viewOf([endingWith('ends', 2), endingWith('goes on', 3)], 'ends'));
  await expect.element(page.getByText('goes on 2')).toBeVisible();
  // The list hides an offer through `visibility`, which leaves the element in the document, so
  // counting the elements alone would give too many.
  const offers = () =>
    page
      .getByText('More unmodified lines')
      .elements()
      .filter((element) => element.checkVisibility({ visibilityProperty: true }));
  expect(offers()).toHaveLength(1);
});

test.each([
  ['is still drawn when the mouse that selects is far below it, or it would not be copied', 'line'],
  ['is not drawn any more when the scroll bar was moved far down, or all further scrolling would take long', 'bar'],
])('the first line %s', async (_what, pressed) => {
  await render(viewOf(items.slice(0, 50), pressed));
  const first = page.getByText('file-0', { exact: true });
  await expect.element(first).toBeVisible();
  const region = page.getByRole('region', { name: 'Changed lines' }).element();
  // The lines are drawn in a shadow root, and only a `composed` event leaves it to reach listeners
  // further out.
  const press = (target: Element, shiftKey = false) =>
    target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true, shiftKey }));
  // A press on a scroll bar has the scrolling element itself as its target, which is why the
  // region stands for the bar.
  press(pressed === 'line' ? first.element() : region);
  for (let top = 0; top <= 3000; top += 100) {
    region.scrollTop = top;
    await new Promise(requestAnimationFrame);
  }
  window.dispatchEvent(new PointerEvent('pointerup'));
  // Moves the end of the selection.
  press(region.querySelector('diffs-container')!, true);
  // Two more small steps after the release make the list draw again, which shows whether the first
  // line is still held when no button is down.
  for (const top of [2900, 2800]) {
    region.scrollTop = top;
    await new Promise(requestAnimationFrame);
  }
  expect(first.elements()).toHaveLength(pressed === 'line' ? 1 : 0);
});

test('after Ctrl+A all lines of a long file are copied, also when they had been selected before', async () => {
  const lines = Array.from({ length: 2000 }, (_, index) => `line ${index}`);
  const patch = `diff --git a/a b/a\nnew file mode 100644\n--- /dev/null\n+++ b/a\n@@ -0,0 +1,2000 @@\n+${lines.join('\n+')}\n`;
  await render(viewOf([{ ...items[0]!, id: 'a', fileDiff: processFile(patch, { isGitDiff: true })! }], 'long'));
  // Has to listen before the keys are pressed. An event bubbles to `window` last, so
  // `clipboardData` already holds what handlers further in have put there.
  const copied = new Promise((resolve) => {
    const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain'));
    window.addEventListener('copy', tell, { once: true });
  });
  await page.getByText('line 3', { exact: true }).click();
  await userEvent.keyboard('{Control>}a{/Control}');
  // This click drops the first selection, so the second Ctrl+A has to select everything anew. Only
  // a few of the 2000 lines are drawn at a time, so the copied text can't come from the drawn rows
  // alone.
  await page.getByText('line 9', { exact: true }).click();
  await userEvent.keyboard('{Control>}ac{/Control}');
  expect(await copied).toBe(lines.join('\n'));
});

test('what is indented by a tab stands within a block that is indented by spaces, and near where all lines have tabs', async () => {
  const fileOf = (name: string, lines: string[]): DiffListItem => {
    const text = `diff --git a/${name} b/${name}\nnew file mode 100644\n--- /dev/null\n+++ b/${name}\n@@ -0,0 +1,${lines.length} @@\n+${lines.join('\n+')}\n`;
    return { id: name, type: 'diff', fileDiff: processFile(text, { isGitDiff: true })!, textKey: name, version: 0 };
  };
  // The bracket stands at column 4. In the first file a tab must be wider than that, in the second
  // one narrower, although the single spaces of its comment also look like indentation. Both files
  // are in one list, so the width has to be set for each file.
  const mixed = fileOf('gnu.txt', ['if (a)', '    {', '\tinner', '    }']);
  await render(viewOf([mixed, fileOf('tabs.txt', ['/**', ' * A comment.', ' */', '\tfar'])], 'tabs'));
  // The line's element includes the indentation, so its own left edge would be the same for all.
  // The range starts at the first visible character instead, which is index 1 in the line with
  // `inner`.
  const startOf = async (words: string) => {
    const line = page.getByText(words, { exact: true });
    await expect.element(line).toBeVisible();
    const text = document.createTreeWalker(line.element(), NodeFilter.SHOW_TEXT).nextNode()!;
    const range = new Range();
    range.setStart(text, text.textContent!.search(/\S/));
    range.setEnd(text, text.textContent!.trimEnd().length);
    return range.getBoundingClientRect().left;
  };
  const [bracket, inner, far] = [await startOf('{'), await startOf('inner'), await startOf('far')];
  expect(inner).toBeGreaterThan(bracket);
  expect(far).toBeLessThan(bracket);
});
