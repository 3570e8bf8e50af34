/*
 * Drives the tab strip of a real session window in a browser and checks what is on the screen:
 * scroll offsets, boxes, menus, shortcut hints and toasts. Most tests seed one session whose panes
 * are joined into one group, change it through a command, the pane methods or the pointer, and
 * then read the DOM. Because scrolling and layout settle over several frames, positions are mostly
 * polled with `vi.waitFor`. The viewport width decides whether the tabs overflow, so the number of
 * tabs and the width of a test belong together.
 */
import { dropGroupOnGroup, type Layout, serializeLayout } from '@vorn/plugin-work-sessions/contracts';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../../testing/openSessionWindow';
import { createPane, sessionPanes } from '../../../testing/sessionPanes';

/**
 * Numbered from one, so `ids(3)` gives `tab 1`, `tab 2` and `tab 3`.
 */
const ids = (count: number) => Array.from({ length: count }, (_id, index) => `tab ${index + 1}`);
/**
 * Folds each later group into the group `tab 1`, carrying the joined layout from step to step. It
 * needs a first pane with the id `tab 1`.
 */
const inOneGroup = (layout: Layout) =>
  layout.groups.slice(1).reduce((joined, { id }) => dropGroupOnGroup(joined, id, 'tab 1', 'inside'), layout);

/**
 * The viewport is set before rendering, so the first measurement already has the final width.
 * Waiting for the body of `tab 1` keeps a test from starting on a window without panes.
 */
async function open(panes: Parameters<typeof sessionPanes>[0], width = 1016) {
  await page.viewport(width, 600);
  const opened = await openSessionWindow({ sessions: { s: sessionPanes(panes, { layout: inOneGroup }) } });
  await render(opened.view);
  await opened.show('s');
  await expect.element(page.getByTestId('body-tab 1')).toBeVisible();
  return opened;
}

/**
 * Without `exact`, `tab 1` would also match `tab 10` and those after it.
 */
const tab = (id: string) => page.getByRole('tab', { name: id, exact: true });
const boxOf = (id: string) => document.querySelector(`[data-pane-tab="${id}"]`)!.getBoundingClientRect();
/**
 * The parent of the list is the element that scrolls and carries the overflow marks. With several
 * groups this finds the first strip in the document.
 */
const strip = () => document.querySelector('[data-slot="tabs-list"]')!.parentElement!;
const tabNames = () =>
  Array.from(document.querySelectorAll<HTMLElement>('[data-pane-tab]'), (one) => one.dataset.paneTab);

// Eight tabs overflow at this width. The new tab comes last, so the strip goes to its very end and
// the mark at the right disappears. Going back to `tab 3` then stops 20 pixels from the left edge,
// and `tab 4`, already in view, must not move the strip again.
test('the strip goes to a new tab, and only as far as needed to a hidden one', async () => {
  const { panes, run } = await open(ids(8));
  expect(strip().dataset).toMatchObject({ overflowRight: 'true' });
  expect(strip().dataset.overflowLeft).toBeUndefined();
  await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', paneId: 'new', placement: 'tab' });
  await vi.waitFor(() => expect(boxOf('new').right).toBeLessThanOrEqual(strip().getBoundingClientRect().right));
  await vi.waitFor(() => expect(strip().dataset.overflowRight).toBeUndefined());
  await run('pane-3');
  // What the button at the end covers stays clear.
  await vi.waitFor(() => expect(boxOf('tab 3').left).toBeCloseTo(strip().getBoundingClientRect().left + 20, 0));
  // Nothing of the tab before it reaches into it.
  const { left, top } = boxOf('tab 3');
  // Takes the whole stack of elements under the point, not just the topmost, so a neighbour lying
  // underneath would show up too. Elements outside a tab give `undefined`, which is why the
  // expected set holds it.
  const tabsAt = () =>
    document
      .elementsFromPoint(left + 2, top + 12)
      .map((one) => one.closest<HTMLElement>('[data-pane-tab]')?.dataset.paneTab);
  await vi.waitFor(() => expect(new Set(tabsAt())).toEqual(new Set(['tab 3', undefined])));
  await run('pane-4');
  // Waiting for the tab to be active comes first: the unchanged offset proves something once the
  // switch has happened.
  await vi.waitFor(() => expect(document.querySelector('[data-active][data-pane-tab="tab 4"]')).not.toBeNull());
  expect(boxOf('tab 3').left).toBeCloseTo(strip().getBoundingClientRect().left + 20, 0);
});

// The name is pushed in by the hidden part of the tab plus the 20 pixels under the button. If a
// tab begins 50 pixels left of the strip, `--cut` becomes 70px, as long as the tab is at least
// that wide.
test('a tab that is cut at the left shows the beginning of its name in what is left of it', async () => {
  const { run } = await open(ids(3), 640);
  await run('pane-3');
  await vi.waitFor(() => expect(strip().dataset.overflowLeft).toBe('true'));
  const name = () => tab('tab 1').getByText('tab 1').element().getBoundingClientRect();
  await vi.waitFor(() => expect(boxOf('tab 1').left).toBeLessThan(strip().getBoundingClientRect().left - 30));
  expect(name().left).toBeGreaterThan(strip().getBoundingClientRect().left + 20);
  expect(name().right).toBeLessThanOrEqual(boxOf('tab 1').right);
});

test('what is left of a cut tab leads to its pane, and has no cross under the pointer', async () => {
  const { run } = await open(ids(3), 480);
  await run('pane-2');
  await expect.element(page.getByTestId('body-tab 2')).toBeVisible();
  // Setting the offset directly gives a known cut. The remaining edge of `tab 1` has to be
  // measured afterwards, and the click lands 12 pixels inside it; hitting a cross there would
  // close the tab instead of showing its body.
  strip().scrollLeft = 170;
  const end = boxOf('tab 1').right - strip().getBoundingClientRect().left;
  await userEvent.click(page.elementLocator(strip()), { position: { x: end - 12, y: 16 } });
  await expect.element(page.getByTestId('body-tab 1')).toBeVisible();
});

test('a double click on a tab shows its pane, wherever its buttons come', async () => {
  const { openedWindows } = await open(ids(3));
  const button = page.getByRole('button', { name: 'Pop out tab 1' }).element().getBoundingClientRect();
  // The spot of the pop-out button within `tab 1`, reused within `tab 2`. The first click can
  // bring buttons under the pointer, and the second must not press one, so no window may have
  // opened.
  const position = { x: button.left + 10 - boxOf('tab 1').left, y: 12 };
  await userEvent.dblClick(document.querySelector('[data-pane-tab="tab 2"]')!, { position, delay: 50 });
  await expect.element(page.getByTestId('body-tab 2')).toBeVisible();
  expect(openedWindows).toEqual([]);
});

test('who hears the page finds the tabs, and nothing else, in the list of tabs', async () => {
  await open(ids(2));
  const list = page.getByRole('tablist', { name: 'Panes' }).element();
  // The tabs are not children of the list element; `aria-owns` ties them to it by id. The
  // comparison covers their order as well.
  const owned = list
    .getAttribute('aria-owns')!
    .split(' ')
    .map((id) => document.getElementById(id));
  expect(owned).toEqual([tab('tab 1').element(), tab('tab 2').element()]);
  expect(list.childElementCount).toBe(0);
});

test('tabs that fit have nothing to scroll, until the window is smaller', async () => {
  await open(ids(3));
  expect(document.querySelector('[aria-label^="Scroll tabs"]')).toBeNull();
  await page.viewport(500, 600);
  await page.getByRole('button', { name: 'Scroll tabs right' }).click();
  await expect.element(page.getByRole('button', { name: 'Scroll tabs left' })).toBeVisible();
});

// The pointer rests on the button after the click, and `measure` counts a hovered button as needed
// even at the end of the scroll range.
test('who clicks on to the last tab closes none: its cross waits until the pointer has left the button', async () => {
  await open(ids(5));
  const button = page.getByRole('button', { name: 'Scroll tabs right' });
  await button.click();
  const { right, top } = strip().getBoundingClientRect();
  await vi.waitFor(() => expect(boxOf('tab 5').right).toBeLessThanOrEqual(right));
  // Leaves time for a late measurement that could remove the button. The point checked next, 10
  // pixels from the right edge, lies within the button's 20.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(document.elementFromPoint(right - 10, top + 16)?.closest('button')?.ariaLabel).toBe('Scroll tabs right');
  await userEvent.hover(page.getByTestId('body-tab 1'));
  await expect.element(button).not.toBeInTheDocument();
});

// All three tabs are there before the window shrinks, so the move comes from the growing hidden
// width and not from a new selection. As the last tab, `tab 3` leads to the very end.
test('the shown tab stays in view when its group gets narrower', async () => {
  const { run } = await open(ids(3));
  await run('pane-3');
  await vi.waitFor(() => expect(document.querySelector('[data-active][data-pane-tab="tab 3"]')).not.toBeNull());
  await page.viewport(500, 600);
  await vi.waitFor(() => expect(strip().dataset.overflowLeft).toBe('true'));
  await vi.waitFor(() => expect(boxOf('tab 3').right).toBeLessThanOrEqual(strip().getBoundingClientRect().right));
});

test('the shown tab stays in view when tabs before it close', async () => {
  const { panes, run } = await open(ids(14));
  await run('pane-6');
  const view = strip().getBoundingClientRect();
  await vi.waitFor(() => expect(boxOf('tab 6').right).toBeLessThanOrEqual(view.right));
  // Closes `tab 1` to `tab 5` one after another, so the strip has to correct its offset
  // repeatedly. What remains starts with `tab 6`, the shown one.
  for (const paneId of ids(5)) await panes.methods.close({ workSessionId: 's', paneId });
  await vi.waitFor(() => expect(tabNames()).toEqual(ids(14).slice(5)));
  await vi.waitFor(() => expect(boxOf('tab 6').left).toBeGreaterThanOrEqual(view.left));
});

test('the shown tab stays in view when its column changes its place', async () => {
  await page.viewport(1016, 600);
  // Keeps the seeded layout for later. `slice(1, -1)` leaves out the last group, so `other` stays
  // in a column of its own beside the joined tabs.
  let beside: Layout | undefined;
  const layout = (made: Layout) =>
    (beside = made.groups
      .slice(1, -1)
      .reduce((joined, { id }) => dropGroupOnGroup(joined, id, 'tab 1', 'inside'), made));
  const opened = await openSessionWindow({ sessions: { s: sessionPanes([...ids(14), 'other'], { layout }) } });
  await render(opened.view);
  await opened.show('s');
  await opened.run('pane-8');
  // Makes sure the strip has really moved; at offset zero a lost scroll position would go
  // unnoticed.
  await vi.waitFor(() => expect(strip().scrollLeft).toBeGreaterThan(100));
  const [first, second] = beside!.groups;
  // `beside` dates from before `pane-8` ran, so the active pane is named again here, or the new
  // layout would not carry that choice.
  const turned = dropGroupOnGroup({ ...beside!, activePaneId: 'tab 8' }, second!.id, first!.id, 'before');
  await opened.panes.methods.setLayout({ workSessionId: 's', layout: serializeLayout(turned) });
  await vi.waitFor(() => expect(tabNames()[0]).toBe('other'));
  // After the swap `other` has the first strip in the document, and the joined tabs have the
  // second.
  const view = () => document.querySelectorAll('[data-slot="tabs-list"]')[1]!.parentElement!.getBoundingClientRect();
  await vi.waitFor(() => expect(boxOf('tab 8').right).toBeLessThanOrEqual(view().right));
});

test('many columns side by side still show the names of their tabs', async () => {
  await page.viewport(1016, 600);
  // A tab under the pointer has its buttons in place of its name.
  await userEvent.hover(document.documentElement);
  const opened = await openSessionWindow({ sessions: { s: sessionPanes(ids(14)) } });
  await render(opened.view);
  await opened.show('s');
  await expect.element(tab('tab 1')).toBeVisible();
  const widths = ids(14).map((id) => tab(id).getByText(id).element().getBoundingClientRect().width);
  expect(Math.min(...widths)).toBeGreaterThan(30);
});

test('held modifiers show the keys of the tabs; a short press shows nothing', async () => {
  await open(ids(12));
  // Maps the id of a tab to its hint text, leaving out hints that are in the DOM but not visible.
  const hints = () =>
    Object.fromEntries(
      Array.from(document.querySelectorAll('[data-pane-tab]'))
        .filter((one) => one.querySelector('[data-slot="shortcut-hint"]')?.checkVisibility())
        .map((one) => [
          one.getAttribute('data-pane-tab'),
          one.querySelector('[data-slot="shortcut-hint"]')?.textContent,
        ]),
    );
  const press = (type: 'keydown' | 'keyup', key: string) =>
    window.dispatchEvent(new KeyboardEvent(type, { key, ctrlKey: type === 'keydown' }));
  const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  press('keydown', 'Control');
  await wait(60);
  press('keyup', 'Control');
  await wait(200);
  expect(hints()).toEqual({});

  press('keydown', 'Control');
  // The first eight tabs get their own number, and 9 belongs to the last one: of twelve, `tab 12`
  // shows `Ctrl+9`, while `tab 9` to `tab 11` show nothing.
  const eight = Object.fromEntries(ids(8).map((id, index) => [id, `Ctrl+${index + 1}`]));
  await vi.waitFor(() => expect(hints()).toEqual({ ...eight, 'tab 12': 'Ctrl+9' }));
  // Using a shortcut hides the hints at once, though Control is still held.
  press('keydown', '3');
  expect(hints()).toEqual({});
  press('keyup', 'Control');
});

test('the menu of a tab closes its neighbours and moves it', async () => {
  await open(ids(4));
  // Several names walk down through submenus, as in `Move` and then `Move down`.
  const choose = async (id: string, ...items: string[]) => {
    await tab(id).click({ button: 'right' });
    for (const name of items) await page.getByRole('menuitem', { name, exact: true }).click();
  };
  await tab('tab 4').click({ button: 'right' });
  await expect
    .element(page.getByRole('menuitem', { name: 'Close to the right' }))
    .toHaveAttribute('aria-disabled', 'true');
  // The open menu has to go before the next right click.
  await userEvent.keyboard('{Escape}');
  await choose('tab 2', 'Close to the right');
  await vi.waitFor(() => expect(tabNames()).toEqual(['tab 1', 'tab 2']));
  await choose('tab 2', 'Move', 'Move down');
  // Moving down splits the group within its column: two groups, still one column. `tab 2` is then
  // alone in its group, so it has no others to close.
  await vi.waitFor(() => expect(document.querySelectorAll('[data-pane-group-id]')).toHaveLength(2));
  expect(document.querySelectorAll('[data-column-id]')).toHaveLength(1);
  await tab('tab 2').click({ button: 'right' });
  await expect.element(page.getByRole('menuitem', { name: 'Close others' })).toHaveAttribute('aria-disabled', 'true');
});

// A locked pane counts as a refusal and raises no toast. Once `traffic.refuse` makes closing fail,
// `tab 1` is the one counted, although two tabs remain.
test('what refuses to close stays quietly; what fails to close is counted', async () => {
  const locked = createPane('locked', { metadata: { locked: 'yes' } });
  const { run, traffic, toasts } = await open(['tab 1', locked, 'tab 3']);
  await run('close-other-panes');
  await vi.waitFor(() => expect(tabNames()).toEqual(['tab 1', 'locked']));
  expect(toasts).toEqual([]);
  traffic.refuse = 'close';
  await run('close-all-panes');
  expect(toasts).toEqual(['Could not close 1 tab: The others closed.']);
  expect(tabNames()).toEqual(['tab 1', 'locked']);
});
