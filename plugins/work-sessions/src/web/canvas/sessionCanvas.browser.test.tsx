/*
 * Opens a session window in a real browser and checks what the canvas draws, keeps and sends. Most
 * tests start with `open`, act through commands, the pointer, or service methods called as another
 * window would, and then read the page, the stored session or the recorded `traffic`. Tests about
 * the order or number of calls hold the time once the first pane is visible. From then on they
 * wait by frames with `drawn` and let delayed saving happen with `passSaving`.
 */
import {
  createLayout,
  dropGroupOnGroup,
  type Layout,
  paneKindPoint,
  parseStoredLayout,
  serializeLayout,
  type SessionPanes,
} from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { createPane, sessionPanes } from '../../testing/sessionPanes';

/**
 * Shows the first session unless told otherwise. The viewport is set each time because some tests
 * change it; 1224 px leaves 1208 px for the canvas inside its frame.
 */
async function open(sessions: Record<string, SessionPanes>, shown = Object.keys(sessions)[0] ?? null) {
  await page.viewport(1224, 760);
  const opened = await openSessionWindow({ sessions });
  await render(opened.view);
  await opened.show(shown);
  return opened;
}

/**
 * Despite its type this answers null when nothing matches, and several tests compare the result
 * with null to show that something is gone.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const body = (id: string) => page.getByTestId(`body-${id}`);
const tab = (id: string) => page.getByRole('tab', { name: id, exact: true });
/**
 * Two panes share a group when this answers the same element for both. The tab has to be on the
 * page already, or the lookup throws.
 */
const groupOf = (id: string) => find(`[data-pane-tab="${id}"]`).closest<HTMLElement>('[data-pane-group-id]')!;
/** Empty while the frame is not there, or has no page yet. */
const frameText = (id: string) =>
  document.querySelector<HTMLIFrameElement>(`iframe[title="Frame of ${id}"]`)?.contentDocument?.body?.innerText ?? '';

/** Lets the time of timers stand still until a test lets it go on, so that quick changes are quick on any machine. */
function holdTime() {
  // Frames and promises go on as usual, which `drawn` depends on. A timer that was started before
  // this call still runs by the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Runs after a failed test too, so the held clock does not leak into the next one.
  onTestFinished(() => void vi.useRealTimers());
}

/** Waits for what the canvas draws, while the time is held. */
async function drawn(isDrawn: () => boolean) {
  // Looks before it waits, so a state that is already there costs no frame. It has no limit of its
  // own: a condition that never comes true ends with the timeout of the test.
  while (!isDrawn()) await new Promise(requestAnimationFrame);
}

/** By then every waiting layout has been stored. */
async function passSaving() {
  // Timers fire synchronously here, but the promises that follow them do not settle until later.
  // The frame afterwards gives them their turn before a test counts calls.
  vi.advanceTimersByTime(300);
  await new Promise(requestAnimationFrame);
}

/** Drags with the real pointer, in steps as a hand does. */
async function drag(element: HTMLElement, by: { x?: number; y?: number }) {
  // The start is measured once, so the path stays the same although the dragged boundary moves
  // along. With `x: 100` the moves lie 25, 50, 75 and 100 px from the middle of the element.
  const { left, top, width, height } = element.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2];
  const fire = (type: string, step: number) =>
    element.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        cancelable: true,
        pointerId: 1,
        button: type === 'pointermove' ? -1 : 0,
        clientX: x + (by.x ?? 0) * step,
        clientY: y + (by.y ?? 0) * step,
      }),
    );
  // Dispatched events do not make an active pointer, and the browser's own method throws for a
  // pointer that is not active.
  element.setPointerCapture = () => {};
  fire('pointerdown', 0);
  for (const step of [0.25, 0.5, 0.75, 1]) {
    fire('pointermove', step);
    await new Promise(requestAnimationFrame);
  }
  // With capture replaced, the browser has none to lose and would not send this event, so the drag
  // is ended by hand.
  fire('lostpointercapture', 1);
}

// The three sessions take the three ways out of `restoreCopy`: `here` is answered at once, `gone`
// reports a missing copy and waits for `finish`, and `lost` fails.
test('a session whose copy has to be made again shows its panes once they can use it', async () => {
  let finish = (_restored: boolean) => {};
  const making = new Promise<boolean>((resolve) => (finish = resolve));
  const panes = { here: sessionPanes(['a']), gone: sessionPanes(['b']), lost: sessionPanes(['c']) };
  const { view, show, toasts } = await openSessionWindow({
    sessions: panes,
    async restoreCopy(id, tellMissing) {
      if (id === 'lost') throw new Error('The branch is gone.');
      if (id === 'gone') tellMissing();
      return id === 'gone' ? making : false;
    },
  });
  await render(view);
  await show('here');
  await expect.element(body('a')).toBeVisible();
  await show('gone');
  await expect.element(page.getByText('Opening the worktree…')).toBeVisible();
  // The pane is not merely covered by the message: its body is not mounted at all before the copy
  // exists.
  expect(body('b').elements()).toEqual([]);
  finish(true);
  await expect.element(body('b')).toBeVisible();
  await show('lost');
  await expect.element(body('c')).toBeVisible();
  // A failed restore does not keep the panes away; it is told in a single toast beside them.
  await expect.poll(() => toasts).toHaveLength(1);
});

test('a session shows however long it takes to learn of its copy, at once if it is drawn, and gives way if that is gone', async () => {
  const answers: ((restored: boolean) => void)[] = [];
  let tell = () => {};
  const { view, show } = await openSessionWindow({
    sessions: { one: sessionPanes(['a']), two: sessionPanes(['b']) },
    // No call is answered by itself. `tell` belongs to the latest call, and so does the last entry
    // of `answers`, which is why the answer further down is taken with `pop`.
    restoreCopy(_id, tellMissing) {
      tell = tellMissing;
      return new Promise((resolve) => answers.push(resolve));
    },
  });
  await render(view);
  for (const id of ['one', 'two']) {
    await show(id);
    await expect.element(body(id === 'one' ? 'a' : 'b')).toBeVisible();
  }
  holdTime();
  void show('one');
  await drawn(() => body('a').element().checkVisibility());
  // Ten seconds without an answer must not bring up the message, because a slow answer alone does
  // not mean that the copy is missing. Only `tell` does that.
  vi.advanceTimersByTime(10_000);
  await new Promise(requestAnimationFrame);
  expect(document.body.textContent).not.toContain('Opening the worktree…');
  vi.useRealTimers();
  tell();
  await expect.element(page.getByText('Opening the worktree…')).toBeVisible();
  answers.pop()!(true);
  await expect.element(body('a')).toBeVisible();
});

// The pane is marked as `drawing` until the test calls `draw`. `whenWhole` sets no time limit for
// that mark, so the session cannot count as seen merely because time has passed.
test('the New Session page keeps its sheet until the session that was opened is seen', async () => {
  let draw = () => {};
  const Slow = () => {
    const [isDrawn, setDrawn] = useState(false);
    draw = () => setDrawn(true);
    return <p data-awaited={isDrawn ? undefined : 'drawing'}>Slow</p>;
  };
  const panes = sessionPanes(['a']);
  // The kind is the plugin id and the id of the contribution joined by a slash, matching the
  // `slow` pane kind that is added to `vorn.trial` below.
  const ofKind = panes.panes.map((pane) => ({ ...pane, kind: 'vorn.trial/slow' }));
  const { view, show, kernel } = await openSessionWindow({ sessions: { s: { ...panes, panes: ofKind } } });
  const { extensions } = kernel.sdkFor('vorn.trial');
  extensions.add(paneKindPoint, { id: 'slow', title: 'Slow' }, { component: Slow, icon: () => null });
  await render(view);
  await show('s');
  await expect.element(page.getByText('Slow', { exact: true }).last()).toBeInTheDocument();
  // The pane is already in the document at this point, so being mounted is not enough for the
  // canvas to take over.
  expect(find('[data-shell-canvas]')).toBeNull();
  draw();
  await expect.poll(() => find('[data-shell-canvas]')).not.toBeNull();
});

// The pane goes through a group, the pinned column and a stack in turn. Frames reload when their
// element is taken out of the document and put back, so the same checks are repeated after every
// move.
test('a pane keeps its frame, its text, its scroll position and its caret wherever it is moved', async () => {
  const { run, panes, stored } = await open({ s: sessionPanes(['a', 'b', 'c'], { arrangement: 'carousel' }) });
  await expect.element(body('a')).toBeVisible();
  await vi.waitFor(() => expect(frameText('a')).toMatch(/\d/));
  const loaded = frameText('a');
  // By then the pane has got the keyboard, which it would take from its draft otherwise.
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  await userEvent.fill(page.getByLabelText('Text of a'), 'half a thought');
  find('[data-testid="body-a"]').scrollTop = 700;
  const draft = find('[aria-label="Draft of a"]');
  // Focusing normally scrolls the element into view, which would spoil the scroll position of 700
  // set just before.
  draft.focus({ preventScroll: true });
  getSelection()!.collapse(draft.firstChild, 4);
  // The draft and its text node are compared by identity. A pane that was built again with the
  // same words would still fail.
  const expectSame = () => {
    expect(frameText('a')).toBe(loaded);
    expect(find('[aria-label="Text of a"]')).toHaveValue('half a thought');
    expect(find('[data-testid="body-a"]').scrollTop).toBe(700);
    expect(document.activeElement).toBe(draft);
    expect([getSelection()!.anchorNode, getSelection()!.anchorOffset]).toEqual([draft.firstChild, 4]);
  };

  await run('move-pane-right', { paneId: 'a' });
  await vi.waitFor(() => expect(groupOf('a')).toBe(groupOf('b')));
  expectSame();

  find('[aria-label="Pin column"]').click();
  await vi.waitFor(() => expect(find('[data-qa-id="chat-pane-pinned"]').contains(groupOf('a'))).toBe(true));
  expectSame();

  // Another window drops the group onto its neighbour, which makes a stack of both.
  await vi.waitFor(() => expect(stored('s').layout).toContain('"pinned":true'));
  // Builds on the stored layout, which contains the pin by now, so that the layout sent as if from
  // another window differs by the drop alone.
  const layout = parseStoredLayout(stored('s').layout)!;
  const stacked = dropGroupOnGroup(layout, 'a', 'c', 'above');
  await panes.methods.setLayout({ workSessionId: 's', layout: serializeLayout(stacked) });
  await vi.waitFor(() => expect(find('[data-column-id^="stack:"]').contains(groupOf('a'))).toBe(true));
  expectSame();
});

// In both rows 8 px are left over for the two boundaries: 480 + 360 + 360 is 1200 of 1208, and 396
// + 298 + 298 is 992 of 1000. The columns shrink in proportion, in whole pixels.
test.each([
  [1208, [480, 360, 360]],
  [1000, [396, 298, 298]],
])('columns that were 480, 360 and 360 wide share %i px', async (width, widths) => {
  // Only the group of `a` is given a size; the other two columns get their 360 px without one.
  const wide = (layout: Layout) => ({ ...layout, sizes: { 'group:a': 480 } });
  await open({ s: sessionPanes(['a', 'b', 'c'], { layout: wide }) });
  await expect.element(body('a')).toBeVisible();
  // The frame around the canvas takes 16 px.
  await page.viewport(width + 16, 700);
  await vi.waitFor(() => {
    const columns = Array.from(document.querySelectorAll('[data-column-id]'));
    expect(columns.map((column) => column.getBoundingClientRect().width)).toEqual(widths);
  });
});

test('the boundary between columns moves until the next one is as narrow as it may be', async () => {
  const { traffic } = await open({ s: sessionPanes(['a', 'b']) });
  await expect.element(body('a')).toBeVisible();
  const width = (id: string) => groupOf(id).getBoundingClientRect().width;
  const [before, together] = [width('a'), width('a') + width('b')];
  // Five pixels of tolerance leave room for rounding and for the boundary itself.
  const hasWidth = (id: string, wanted: number) => drawn(() => Math.abs(width(id) - wanted) < 5);
  holdTime();
  await drag(find('[data-qa-id="chat-pane-resize"]'), { x: 100 });
  await hasWidth('a', before + 100);
  await drag(find('[data-qa-id="chat-pane-resize"]'), { x: 900 });
  // The drag asks for far more than there is, and `b` stops at a third of the shared width: 400 px
  // if both together had 1200.
  await hasWidth('b', (together * 240) / 720);
  await passSaving();
  // Both drags happened while the time was held, so they end in one stored layout.
  expect(traffic.calls.map(({ method }) => method)).toEqual(['setLayout']);
});

test('what a drag has changed is stored as soon as it is seen, without a pause', async () => {
  const { traffic } = await open({ s: sessionPanes(['a', 'b']) });
  await expect.element(body('a')).toBeVisible();
  holdTime();
  await drag(find('[data-qa-id="chat-pane-resize"]'), { x: 100 });
  await new Promise(requestAnimationFrame);
  // One millisecond is far below the 300 that `passSaving` lets go by, so a save that waited for
  // the usual pause would not be seen here.
  vi.advanceTimersByTime(1);
  await drawn(() => traffic.calls.some(({ method }) => method === 'setLayout'));
});

test('two stacked groups share their height within limits, by pointer and by key', async () => {
  await open({ s: sessionPanes(['a', 'b'], { layout: (layout) => dropGroupOnGroup(layout, 'b', 'a', 'below') }) });
  await expect.element(body('a')).toBeVisible();
  // The strip above and the space below take 44 px.
  await page.viewport(1000, 600 + 44);
  const separator = find('[data-qa-id="chat-pane-stack-resize"]');
  const height = () => Math.round(groupOf('a').getBoundingClientRect().height);
  // Of the 600 px, two groups of 298 leave 4 for the separator between them.
  await vi.waitFor(() => expect(height()).toBe(298));
  expect(separator.ariaLabel).toBe('Resize a and b');
  separator.focus();
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  // The arrow key with Shift moves the boundary by 40 px, from 298 to 338.
  await vi.waitFor(() => expect(height()).toBe(338));
  await drag(separator, { y: 500 });
  // The pointer asks for 838 px, but the group below keeps 120 of the 596 that both share, which
  // leaves 476. The drag back meets the same limit of 120 from the other side.
  await vi.waitFor(() => expect(height()).toBe(476));
  await drag(separator, { y: -500 });
  await vi.waitFor(() => expect(height()).toBe(120));
});

// The typed text shows whether a pane was kept or built again, since it lives only in the page.
test('the last three sessions keep their panes as they were; closing one forgets that one only', async () => {
  const ids = ['a', 'b', 'c', 'd'];
  const { show } = await open(Object.fromEntries(ids.map((id) => [id, sessionPanes([`pane-${id}`])])));
  await userEvent.fill(page.getByLabelText('Text of pane-a'), 'lost');
  for (const id of ids.slice(1)) {
    await show(id);
    await expect.element(body(`pane-${id}`)).toBeVisible();
    await userEvent.fill(page.getByLabelText(`Text of pane-${id}`), `kept ${id}`);
  }
  const mounted = () =>
    Array.from(document.querySelectorAll<HTMLElement>('[data-session-id]'), ({ dataset }) => dataset.sessionId);
  // When `d` is shown, the hidden sessions from most to least recent are `c`, `b` and `a`.
  // `HIDDEN_FRAMED_LIMIT` leaves room for two with frames, so `a` goes.
  await expect.poll(mounted).toEqual(['b', 'c', 'd']);
  await show('b');
  await expect.element(page.getByLabelText('Text of pane-b')).toHaveValue('kept b');
  // Coming back changes which session is the most recent but not the order on the page, because
  // moving an element would reload its frames.
  expect(mounted()).toEqual(['b', 'c', 'd']);
  // Going from a session straight to no session counts as closing it, so `b` goes while the hidden
  // `c` and `d` stay.
  await show(null);
  await vi.waitFor(() => expect(mounted()).toEqual(['c', 'd']));
});

test('who goes to another session hears its title, as others see it', async () => {
  const { show, sessions } = await open({ first: sessionPanes(['a']), second: sessionPanes(['x']) });
  await show('second');
  await expect.element(page.getByLabelText('Text of x')).toHaveFocus();
  // The focused field lies inside a region named after the session, so a screen reader can
  // announce the title when the focus arrives.
  await expect.element(page.getByRole('region', { name: 'second' })).toContainElement(page.getByLabelText('Text of x'));
  // An empty title has to be replaced by the name that is shown for it, or the region would have
  // no name.
  const { id } = await sessions.methods.create({ title: '' });
  await show(id);
  await expect.element(page.getByRole('region', { name: 'New session' })).toBeVisible();
});

test('a hidden session is out of reach but stays drawn, so that it is back in the next frame', async () => {
  const { show } = await open({ s: sessionPanes(['a']), other: sessionPanes(['x']) });
  await expect.element(body('a')).toBeVisible();
  const width = find('[data-testid="body-a"]').clientWidth;
  await show('other');
  await expect.element(body('x')).toBeVisible();
  // By then it sleeps.
  await new Promise((resolve) => setTimeout(resolve, 300));
  const pane = find('[data-testid="body-a"]');
  // The unchanged width shows that the pane is still laid out; with `display: none` it would be 0.
  expect([pane.checkVisibility(), pane.clientWidth]).toEqual([false, width]);
  // A real click, which only what lies on top receives.
  await page.getByLabelText('Text of x').click();
  // Not awaited, because the two frames that follow are all the time the session gets to come
  // back.
  void show('s');
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(pane.checkVisibility()).toBe(true);
});

test('the words selected in a session are selected again when it is back, and meanwhile nothing hidden holds the browser', async () => {
  const { show } = await open({ s: sessionPanes(['a']), other: sessionPanes(['x']) });
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  const words = find('[data-testid="body-a"]').lastElementChild as HTMLElement;
  // Selects the content of the last element in the body, whose text `Long` is what the selection
  // has to give again at the end.
  getSelection()?.selectAllChildren(words);
  await show('other');
  // Until the other one is whole, this one stays in view.
  await expect.poll(() => words.checkVisibility()).toBe(false);
  // Both are checked because a collapsed selection has no text but could still be anchored in the
  // hidden pane.
  await vi.waitFor(() =>
    expect([getSelection()?.toString(), words.contains(getSelection()?.anchorNode ?? null)]).toEqual(['', false]),
  );
  await show('s');
  await vi.waitFor(() => expect(getSelection()?.toString()).toBe('Long'));
});

test('a session that changes while it is hidden comes back with its frames loaded', async () => {
  const { show, panes, stored } = await open({ s: sessionPanes(['a', 'b']), other: sessionPanes(['x']) });
  await vi.waitFor(() => expect(frameText('a')).toMatch(/\d/));
  const loaded = frameText('a');
  find('[data-testid="body-a"]').scrollTop = 500;
  await show('other');
  await expect.element(body('x')).toBeVisible();
  await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', paneId: 'new' });
  const tabs = stored('s').panes.map(({ id, title }) => ({ id, title, kind: 'tool' as const }));
  // `a` is dropped onto the new pane and not the other way round, so the pane with the loaded
  // frame is the one that changes its place while hidden.
  const moved = dropGroupOnGroup(createLayout(tabs), 'a', 'new', 'below');
  await panes.methods.setLayout({ workSessionId: 's', layout: serializeLayout(moved) });
  await show('s');
  await expect.element(body('new')).toBeVisible();
  expect(groupOf('a').closest('[data-column-id]')).toBe(groupOf('new').closest('[data-column-id]'));
  // The same text means that the frame was not loaded again on the way.
  expect(frameText('a')).toBe(loaded);
  expect(find('[data-testid="body-a"]').scrollTop).toBe(500);
});

test('quick changes of the layout are stored once; when that fails the panes go back', async () => {
  const { run, traffic, toasts, stored } = await open({ s: sessionPanes(['a', 'b', 'c']) });
  await expect.element(body('a')).toBeVisible();
  const layoutCalls = () => traffic.calls.filter(({ method }) => method === 'setLayout').length;
  holdTime();
  // The first move takes `a` into the group of `b`, the second on into that of `c`. No timer fires
  // between them, so a single call stores the end result: `b` alone and `c` with `a`.
  await run('move-pane-right', { paneId: 'a' });
  await drawn(() => groupOf('a') === groupOf('b'));
  await run('move-pane-right', { paneId: 'a' });
  await drawn(() => groupOf('a') === groupOf('c'));
  expect(layoutCalls()).toBe(0);
  await passSaving();
  expect(layoutCalls()).toBe(1);
  expect(parseStoredLayout(stored('s').layout)!.groups).toHaveLength(2);

  traffic.refuse = 'setLayout';
  await run('move-pane-left', { paneId: 'a' });
  await drawn(() => groupOf('a') === groupOf('b'));
  // Under a held clock `vi.waitFor` moves the timers on with each check, so the delayed save runs
  // and is refused without `passSaving`.
  await vi.waitFor(() => expect(toasts).toEqual([expect.stringMatching(/^Could not save the layout: /)]));
  // The canvas falls back to what was stored last, where `a` is with `c`.
  await drawn(() => groupOf('a') === groupOf('c'));
});

test('a pane that is opened elsewhere while a layout waits is shown, and the waiting layout is not stored', async () => {
  const { run, panes, traffic, stored } = await open({ s: sessionPanes(['a', 'b']) });
  await expect.element(body('a')).toBeVisible();
  holdTime();
  await run('move-pane-right', { paneId: 'a' });
  await drawn(() => groupOf('a') === groupOf('b'));
  await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', paneId: 'by the agent' });
  await drawn(() => body('by the agent').query() !== null);
  // The waiting layout was made before the new pane existed. Its time is let pass only once that
  // pane is drawn, so a layout that had not been dropped would be sent now.
  await passSaving();
  expect(traffic.calls.filter(({ method }) => method === 'setLayout')).toEqual([]);
  expect(stored('s').panes.map(({ id }) => id)).toContain('by the agent');
});

test('going to another pane sends no layout, which could come after what is opened next', async () => {
  const { traffic, stored } = await open({ s: sessionPanes(['a', 'b']) });
  await expect.element(body('b')).toBeVisible();
  holdTime();
  find('[data-pane-tab="b"] [role=tab]').click();
  // Waits for both sides, the stored session and the page, as either may be ahead of the other.
  await drawn(() => stored('s').activePaneId === 'b' && find('[data-pane-tab="b"][data-active]') !== null);
  await new Promise(requestAnimationFrame);
  await passSaving();
  expect(traffic.calls.map(({ method }) => method)).toEqual(['activate']);

  // Nor while the main process is too busy to answer, and who has come back meanwhile stays there.
  const isActive = (id: string) => groupOf(id).querySelector(':scope > [data-active]') !== null;
  let answer = () => {};
  // Holds back the answers until `answer` is called, so both clicks below are made while nothing
  // has been confirmed.
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  for (const id of ['a', 'b']) {
    find(`[data-pane-tab="${id}"] [role=tab]`).click();
    await drawn(() => isActive(id));
    await passSaving();
  }
  answer();
  // The answer for `a` is still to come although the person is back at `b`; it must not pull the
  // canvas to `a`.
  await drawn(() => stored('s').activePaneId === 'b' && isActive('b'));
  // One call from the first part and two from the loop, with no layout among them.
  expect(traffic.calls.map(({ method }) => method)).toEqual(['activate', 'activate', 'activate']);
});

// The first row begins without a stored layout. The second passes the layout through unchanged,
// which is enough to have one stored from the start.
test.each([
  { start: 'first', layout: {} },
  { start: 'stored', layout: { layout: (layout: Layout) => layout } },
])('a pane that is activated elsewhere while a $start layout waits does not undo it', async ({ layout: options }) => {
  const { run, panes, stored } = await open({ s: sessionPanes(['a', 'b', 'c'], options) });
  await expect.element(body('a')).toBeVisible();
  holdTime();
  await run('move-pane-right', { paneId: 'a' });
  await drawn(() => groupOf('a') === groupOf('b'));
  await panes.methods.activate({ workSessionId: 's', paneId: 'c' });
  const storedLayout = () => parseStoredLayout(stored('s').layout);
  // Each check also moves the held timers on, which lets the waiting layout be stored.
  await vi.waitFor(() => expect(storedLayout()?.groups).toHaveLength(2));
  const layout = storedLayout()!;
  expect(layout.groups.map(({ tabs }) => tabs.map(({ id }) => id))).toEqual([['b', 'a'], ['c']]);
  // The active pane is recorded both in the layout and in the session, and the late save has to
  // leave both at `c`.
  expect([layout.activePaneId, stored('s').activePaneId]).toEqual(['c', 'c']);
});

test('deleting the open session stores nothing for it and reports nothing', async () => {
  const { run, sessions, traffic, toasts, lines } = await open({ s: sessionPanes(['a', 'b']) });
  await expect.element(body('a')).toBeVisible();
  holdTime();
  await run('move-pane-right', { paneId: 'a' });
  await drawn(() => groupOf('a') === groupOf('b'));
  // The layout of the move is still waiting when its session disappears. Sent afterwards, it would
  // be for a session that no longer exists.
  await sessions.methods.remove({ id: 's' });
  await drawn(() => find('[data-session-id]') === null);
  await passSaving();
  expect(traffic.calls.filter(({ method }) => method === 'setLayout')).toEqual([]);
  expect([toasts, lines]).toEqual([[], []]);
});

test('hidden tabs of an ordinary kind are unmounted, those that live on stay', async () => {
  // Drops `b` and then `player` into the group of `a`, giving one group with three tabs of which
  // `a` is in front.
  const together = (layout: Layout) =>
    dropGroupOnGroup(dropGroupOnGroup(layout, 'b', 'a', 'inside'), 'player', 'a', 'inside');
  await open({
    s: sessionPanes(['a', 'b', createPane('player', { kind: 'vorn.trial/player' })], { layout: together }),
  });
  await expect.element(body('a')).toBeVisible();
  expect(find('[data-testid="body-b"]')).toBeNull();
  // The player's body stays in the document and is told that it is not visible, whereas that of
  // `b` is absent.
  expect(find('[data-testid="body-player"]').dataset.visible).toBe('false');
  await tab('b').click();
  await expect.element(body('b')).toBeVisible();
  expect(find('[data-testid="body-a"]')).toBeNull();
});

test('a pane whose plugin is missing says so, and the rest works', async () => {
  const missing = createPane('Chart', { kind: 'vorn.gone/chart' });
  const { run } = await open({ s: sessionPanes(['a', missing]) });
  await expect.element(page.getByRole('heading', { name: "Chart isn't available" })).toBeVisible();
  await tab('Chart').click();
  await expect.element(tab('Chart')).toHaveAttribute('aria-selected', 'true');
  // The command gets no pane id and so closes the active pane, which is why the tab is chosen and
  // checked first.
  await run('close-pane');
  await vi.waitFor(() => expect(find('[data-pane-tab="Chart"]')).toBeNull());
  await expect.element(body('a')).toBeVisible();
});

test('the pane that the person goes into becomes the active one, also when that is a frame', async () => {
  await open({ s: sessionPanes(['a', 'b', 'c']) });
  await expect.element(body('b')).toBeVisible();
  const isActive = (id: string) => groupOf(id).dataset.groupActive;
  await page.getByLabelText('Text of b').click();
  await vi.waitFor(() => expect(isActive('b')).toBe('true'));
  // Focus given to the frame element sends the page no pointer event, so activation has to follow
  // the focus as well as clicks.
  find('iframe[title="Frame of c"]').focus();
  await vi.waitFor(() => expect(isActive('c')).toBe('true'));
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('');
});

test('an expanded group fills the canvas and follows the active pane', async () => {
  const { run } = await open({ s: sessionPanes(['a', 'b']) });
  await expect.element(body('a')).toBeVisible();
  const canvas = find('[data-qa-id="vorn-chat-pane-canvas"]');
  await page.getByRole('button', { name: 'Expand b' }).click();
  await vi.waitFor(() => expect(groupOf('b').clientWidth).toBe(canvas.clientWidth));
  expect(groupOf('a').checkVisibility()).toBe(false);
  // A single group fills the canvas, so there is no boundary to drag.
  expect(find('[data-qa-id="chat-pane-resize"]')).toBeNull();
  // From `b`, the last pane, the next one is `a` again. The expansion moves along with it, and so
  // the button to restore is then named after `a`.
  await run('next-pane');
  await vi.waitFor(() => expect(groupOf('a').checkVisibility()).toBe(true));
  expect(groupOf('b').checkVisibility()).toBe(false);
  await page.getByRole('button', { name: 'Restore a' }).click();
  await vi.waitFor(() => expect(groupOf('b').checkVisibility()).toBe(true));
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
});

test('a tab is dragged into a group, within its strip and beside a column, and its pane keeps what it holds', async () => {
  await open({ s: sessionPanes(['a', 'b', 'c']) });
  await expect.element(body('a')).toBeVisible();
  await userEvent.fill(page.getByLabelText('Text of a'), 'half a thought');
  // Lists the tab ids column by column in the order of the page, so one comparison covers the
  // columns, their order and the order within a strip.
  const columns = () =>
    Array.from(document.querySelectorAll('[data-column-id]'), (column) =>
      Array.from(column.querySelectorAll<HTMLElement>('[data-pane-tab]'), ({ dataset }) => dataset.paneTab),
    );
  // `x` and `y` are fractions of the target's size: 0.5 and 0.5 is its middle, which drops into
  // the group, and 0.95 across is near its right edge, which makes a column beside it.
  const dragTab = (id: string, target: HTMLElement, x: number, y: number) =>
    userEvent.dragAndDrop(tab(id), target, {
      // The tab has the pointer until it is let go.
      force: true,
      sourcePosition: { x: 8, y: 8 },
      targetPosition: { x: target.clientWidth * x, y: target.clientHeight * y },
    });

  await dragTab('a', groupOf('a'), 0.5, 0.5);
  // Nothing has moved, and the person writes on.
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  expect(columns()).toEqual([['a'], ['b'], ['c']]);

  await dragTab('a', groupOf('b'), 0.5, 0.5);
  await vi.waitFor(() => expect(columns()).toEqual([['b', 'a'], ['c']]));
  await expect.element(tab('a')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('half a thought');

  await vi.waitFor(() =>
    expect(find('[role=tabpanel]:has([data-pane-slot="a"])')).toContainElement(document.activeElement as HTMLElement),
  );

  // The click that ends a drag chooses no other tab.
  await dragTab('b', find('[data-pane-tab="a"]'), 0.9, 0.5);
  await vi.waitFor(() => expect(columns()).toEqual([['a', 'b'], ['c']]));
  await expect.element(tab('b')).toHaveAttribute('aria-selected', 'true');
  // A hand that shakes while it clicks.
  for (const id of ['a', 'b']) {
    const [sourcePosition, targetPosition] = [
      { x: 8, y: 8 },
      { x: 16, y: 12 },
    ];
    // The pointer travels 8 px across and 4 down between press and release, which still has to
    // count as a click on the tab.
    await userEvent.dragAndDrop(tab(id), tab(id), { sourcePosition, targetPosition });
    await expect.element(tab(id)).toHaveAttribute('aria-selected', 'true');
  }

  await dragTab('b', groupOf('c'), 0.95, 0.5);
  await vi.waitFor(() => expect(columns()).toEqual([['a'], ['c'], ['b']]));
  // The preview that follows the pointer has to be gone after the drop.
  expect(find('[data-qa-id="chat-pane-drag-preview"]')).toBeNull();
});

test('a session without panes says how to open one', async () => {
  await open({ s: sessionPanes([]) });
  await expect.element(page.getByText('Nothing open in this session')).toBeVisible();
  await expect.element(page.getByText('Open a pane with + in the header.')).toBeVisible();
});
