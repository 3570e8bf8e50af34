/*
 * Tests the board in a real browser, with real layout, pointer, focus and drag and drop.
 * `showBoard` provides a list of sessions from a main kernel, joins a renderer kernel to it and
 * renders the board over a test store. The tests then act through the page, the store, the list or
 * the actions, and check what is shown or stored. Many checks poll or wait, since a change reaches
 * the page only after a render. The test of the preferred width does without all this and measures
 * plain elements.
 */
import { createValue, type PluginSdk } from '@vorn/kernel';
import { createJoinedKernels, register } from '@vorn/kernel/testing';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { type WorkSession, workSessionsObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { expect, onTestFinished, test } from 'vitest';
import '@vorn/ui/styles.css';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createSession } from '../../testing/createSession';
import { column, createTestStore } from '../../testing/createTestStore';
import { createBoardActions } from '../boardActions';
import { type BoardServices, BoardServicesContext } from '../services';
import { boardPreferredWidth } from './boardPreferredWidth';
import { WorkspaceBoard } from './WorkspaceBoard';

/**
 * Belongs to no workspace unless one is given, so it is hidden as soon as a test focuses on one.
 */
const session = (id: string, workspaceId: string | null = null) => createSession(id, { workspaceId });

interface ShowOptions {
  columns: ReturnType<typeof column>[];
  sessions?: WorkSession[];
  focus?: string | null;
}

/** The board in a window, over a list of sessions. Answers how often each card's status was drawn. */
async function showBoard({ columns, sessions = [], focus = null }: ShowOptions) {
  // The tests show at most two columns. With a root font of 16px these take 2 × 288 + 12 + 24 =
  // 612px of the 700px wide box, so both are in view.
  await page.viewport(800, 600);
  // Keeps the definitions of the sessions plugin but drops what it requires and contributes, so
  // that it can be registered alone.
  const sessionsPlugin = {
    manifest: { ...workSessionsPlugin.manifest, requires: {}, contributes: {} },
    definitions: workSessionsPlugin.definitions,
  };
  // Filled while the main kernel activates, so the list can be provided only after that.
  let provideSessions: PluginSdk | undefined;
  const { main, transport } = createJoinedKernels([{ ...sessionsPlugin, main: (sdk) => void (provideSessions = sdk) }]);
  await main.activate();
  const list = provideSessions!.domainObjects.provide(workSessionsObject, () => ({
    initialState: { workSessions: sessions },
    methods: {} as never,
  }));
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register([sessionsPlugin], 'web'),
  });
  await kernel.activate();

  const store = createTestStore({ columns });
  const drawn: string[] = [];
  const opened: string[] = [];
  const track = () => {};
  const pendingColumnNaming = createValue<string | null>(null);
  const clearDialogOpen = createValue(false);
  const actions = createBoardActions({
    store,
    track,
    editLabel: pendingColumnNaming.set,
    // Only sets the value; the dialog appears because the board is rendered as `detached`, which
    // makes it show its own.
    openClearDialog: () => clearDialogOpen.set(true),
    tell: () => {},
  });
  const services: BoardServices = { store, track, tell: () => {}, actions, pendingColumnNaming, clearDialogOpen };
  // Serves both as a component that draws nothing and as a ref callback that ignores its element.
  const nothing = () => null;
  const renderers = {
    Glyph: nothing,
    Decorations: nothing,
    // Has a width, unlike the other parts, so that it can take room from a card's title.
    Menu: () => <span className="w-6" />,
    // Records each render of a card's status, which shows which cards were drawn.
    Status({ workSession }: { workSession: WorkSession }) {
      drawn.push(workSession.id);
      return <span>Idle</span>;
    },
  };
  await render(
    <KernelProvider kernel={kernel} as="vorn.work-sessions">
      <BoardServicesContext value={services}>
        <div style={{ width: 700, height: 500 }}>
          <WorkspaceBoard
            detached
            {...{ focus, renderers, keyboardRef: nothing }}
            openWorkSession={(id) => void opened.push(id)}
          />
        </div>
      </BoardServicesContext>
    </KernelProvider>,
  );
  return { store, list, drawn, opened, actions };
}

test('a card that changes is the only one that is drawn again, and a click on it opens its session', async () => {
  const ids = Array.from({ length: 60 }, (_, index) => `s${index}`);
  const { list, drawn, opened } = await showBoard({
    columns: [column('a', ...ids)],
    sessions: ids.map((id) => session(id)),
  });
  // A card is drawn again when the pointer comes to it, which lay somewhere after the last test.
  await page.getByRole('button', { name: 'Open Session s7', exact: true }).hover();
  // Forgets the first draw and the one from the hover. The array is emptied in place, since the
  // renderer keeps pushing to this same one.
  drawn.length = 0;
  // Only s7 becomes a new object; the other 59 keep theirs, so any of them in `drawn` would be a
  // needless draw.
  list.update(({ workSessions }) => ({
    workSessions: workSessions.map((one) => (one.id === 's7' ? { ...one, title: 'News' } : one)),
  }));
  await page.getByRole('button', { name: 'Open News' }).click();
  // A set, because s7 may be drawn more than once, for its title and for the pointer.
  expect([new Set(drawn), opened]).toEqual([new Set(['s7']), ['s7']]);
});

test('a card that the pointer has left shows as much of its title as before', async () => {
  await showBoard({ columns: [column('a', 'x', 'y')], sessions: [session('x'), session('y')] });
  const widthOf = (name: string) => page.getByRole('heading', { name }).element().clientWidth;
  const whole = widthOf('Session y');
  await page.getByRole('button', { name: 'Open Session y' }).hover();
  // Makes sure that the hover does narrow the title; otherwise the last check would pass without
  // proving anything.
  expect(widthOf('Session y')).toBeLessThan(whole);
  await page.getByRole('button', { name: 'Open Session x' }).hover();
  expect(widthOf('Session y')).toBe(whole);
});

// The pointer is 3px below the top of x and so above its middle, which gives position 0. That maps
// to index 0 of all sessions, before `hidden`, and not to the place right before x.
test('a card dropped above those of the workspace in focus stands above the hidden ones too', async () => {
  const { store } = await showBoard({
    columns: [column('a', 'hidden', 'x'), column('b', 'y')],
    sessions: [session('hidden', 'other'), session('x', 'w'), session('y', 'w')],
    focus: 'w',
  });
  const cardX = page.getByRole('article').filter({ hasText: 'Session x' });
  await page
    .getByRole('article')
    .filter({ hasText: 'Session y' })
    .dropTo(cardX, { targetPosition: { x: 20, y: 3 } });
  await expect.poll(() => store.snapshot().columns).toEqual([column('a', 'y', 'hidden', 'x'), column('b')]);
});

test('a new column asks for its name, and one with sessions is deleted only after a question that counts them all', async () => {
  const { store, actions } = await showBoard({
    columns: [column('a', 'x', 'hidden')],
    sessions: [session('x', 'w'), session('hidden')],
    focus: 'w',
  });
  // Sets the pending name through `editLabel`, so the field opens without a click on the header.
  actions.addColumnFromView();
  const field = page.getByRole('textbox', { name: 'Rename column New column' });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('Later{Enter}');
  await expect.element(page.getByRole('heading', { name: 'Later' })).toBeVisible();
  // The button was not mounted during the naming, so this also checks that the focus waits for it.
  await expect.element(page.getByRole('button', { name: 'Column actions for Later' })).toHaveFocus();

  await page.getByRole('button', { name: 'Column actions for A' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  // Column a has two ids but one card, as `hidden` has no workspace and the focus is on w: 2 − 1 =
  // 1 not shown.
  await expect
    .element(page.getByRole('alertdialog', { name: 'Delete A?' }))
    .toHaveTextContent('This moves its 2 sessions (1 not shown) to “Later”. The sessions themselves are not deleted.');
  await page.getByRole('button', { name: 'Delete column' }).click();
  // The hidden session moves along with the shown one, and their order is kept.
  expect(store.snapshot().columns).toEqual([{ id: 'new', label: 'Later', sessionIds: ['x', 'hidden'] }]);
});

test('a board in a window of its own is cleared once the user has agreed', async () => {
  const { store, actions } = await showBoard({ columns: [column('a', 'x', 'y'), column('b', 'z')] });
  actions.requestClearBoard();
  const dialog = page.getByRole('alertdialog', { name: 'Clear the board?' });
  await expect
    .element(dialog)
    .toHaveTextContent('This takes all 3 sessions off the board. Your columns and the sessions themselves are kept.');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Cancelling leaves the board as it was; only the second round, which agrees, empties it.
  expect(store.snapshot().columns[1]?.sessionIds).toEqual(['z']);
  actions.requestClearBoard();
  await dialog.getByRole('button', { name: 'Clear board' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(store.snapshot()).toEqual({ columns: [column('a'), column('b')] });
});

test('a window of its own becomes as wide as all columns, also while they are scrolled', () => {
  // Without a strip in the document there is nothing to measure.
  expect(boardPreferredWidth()).toBeUndefined();
  const board = document.createElement('div');
  // The button is the last child but no column, so the measure must find the last column by its
  // attribute. Being absolute, it takes no room in the row.
  board.innerHTML = `<div data-board-columns style="display: flex; gap: 8px; padding: 0 12.5px; width: 300px; overflow: auto">
    ${'<div data-board-column style="flex: none; width: 200px; height: 10px"></div>'.repeat(3)}
    <button style="position: absolute">Add column</button>
  </div>`;
  document.body.append(board);
  onTestFinished(() => board.remove());
  // Half pixels on both sides add up to 641. The last column ends 628.5px from the strip's left
  // edge, and the right padding brings the other 12.5px.
  const width = Math.ceil(12.5 + 200 * 3 + 8 * 2 + 12.5);
  expect(boardPreferredWidth()).toBe(width);
  // Scrolling moves the last column's edge 150px to the left, to 478.5px; adding `scrollLeft`
  // makes up for it.
  board.firstElementChild?.scrollTo({ left: 150 });
  expect(boardPreferredWidth()).toBe(width);
});

test('a card that comes back, as its move could not be saved, is not shown as dragged', async () => {
  const { store } = await showBoard({
    columns: [column('a', 'x'), column('b', 'y')],
    sessions: [session('x'), session('y')],
  });
  // Looks the element up at each call, because a card that changes columns gets a new one.
  const card = (id: string) => page.elementLocator(document.querySelector(`[data-board-card="${id}"]`)!);
  await card('x').dropTo(card('y'));
  await expect.poll(() => store.snapshot().columns[1]?.sessionIds).toContain('x');
  // Puts the card back as a failed save would. Column a never heard the drag end, so without its
  // reset the card would still be drawn as dragged.
  store.place('x', 'a');
  await expect.poll(() => store.snapshot().columns[0]?.sessionIds).toEqual(['x']);
  await expect.element(card('x')).toHaveStyle({ opacity: '1' });
});

// React can't carry an element over to another parent: the card is mounted anew in column b, and
// the focus would be lost with the old element if nothing restored it.
test('a card that is moved to another column keeps the keyboard', async () => {
  const { store } = await showBoard({
    columns: [column('a', 'x'), column('b', 'y')],
    sessions: [session('x'), session('y')],
  });
  const card = page.getByRole('button', { name: 'Open Session x' });
  card.element().focus();
  store.place('x', 'b');
  // Waits until the card stands in column b, as before that the old element would still have the
  // focus.
  await expect.poll(() => card.element().closest('[data-board-column]')?.getAttribute('data-board-column')).toBe('b');
  await expect.element(card).toHaveFocus();
});
