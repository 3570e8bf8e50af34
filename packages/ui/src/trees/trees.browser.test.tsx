/*
 * Runs the trees in a real browser, because focus, scrolling, layout and shadow roots decide the
 * outcome. Some tests let a view make its own model; others make the model outside, to change it
 * or ask it while the view stands. Rows are drawn later than the view around them, so the tests
 * wait or poll before they rely on one.
 */
import { Activity, useEffect, useLayoutEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { focusedPlace } from '../keyboard/focusedPlace';
import { FRAME_KEY } from '../keyboard/typing';
import { TooltipProvider } from '../popups/Tooltip';
import {
  createFileTreeModel,
  FileTree,
  FileTreeHeader,
  keepTreePlace,
  offerTreeKeyboard,
  updateTreePaths,
  useFileTreeModel,
} from '.';

/**
 * The folder starts closed, so `a.ts` has a row only after `src` was opened.
 */
function Tree() {
  const model = useFileTreeModel({ paths: ['src/a.ts', 'b.ts'], initialExpansion: 'closed' });
  return <FileTree model={model} aria-label="Files" style={{ height: 200 }} />;
}

test('a tree that was hidden for a while still opens its folders', async () => {
  const view = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Tree />
    </Activity>
  );
  const screen = await render(view('visible'));
  await screen.rerender(view('hidden'));
  // Gives clean-up that the hiding sets off time to run before the tree is shown again.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await screen.rerender(view('visible'));
  await screen.getByRole('tree', { name: 'Files' }).getByRole('treeitem', { name: 'src' }).click();
  await expect.element(screen.getByRole('treeitem', { name: 'a.ts' })).toBeInTheDocument();
});

test('a double click on a folder opens it, and one more closes it', async () => {
  const screen = await render(<Tree />);
  const folder = screen.getByRole('treeitem', { name: 'src' });
  // The first click has a `detail` of 1 and toggles the folder. The second has 2, and `keepFolder`
  // stops it on its way down, so a double click toggles once.
  await folder.dblClick();
  await expect.element(folder).toHaveAttribute('aria-expanded', 'true');
  await folder.dblClick();
  await expect.element(folder).toHaveAttribute('aria-expanded', 'false');
});

test('whoever opens a tree moves in it with the keyboard at once', async () => {
  function OpenedTree() {
    const model = useFileTreeModel({ paths: ['src/a.ts', 'b.ts'], initialExpansion: 'closed' });
    // The clean-up hands over null, hence the `?.`.
    useEffect(() => offerTreeKeyboard(model, (place) => place?.focus()), [model]);
    return <FileTree model={model} aria-label="Files" style={{ height: 200 }} />;
  }
  await render(<OpenedTree />);
  // For the page, the active element is the host of the shadow root; the focused row is one level
  // further in.
  await expect.poll(() => document.activeElement?.shadowRoot?.activeElement?.ariaLabel).toBe('src');
});

test('a sentence that goes on where the tree has the keyboard presses no row, and a key alone does', async () => {
  const opened: string[] = [];
  const model = createFileTreeModel({
    paths: ['a.ts', 'b.ts'],
    onSelectionChange: (paths) => void opened.push(...paths),
  });
  const screen = await render(<FileTree model={model} aria-label="Files" style={{ height: 200 }} />);
  const row = screen.getByRole('treeitem', { name: 'a.ts' });
  await expect.element(row).toBeVisible();
  (row.element() as HTMLElement).focus();
  // Spaces after letters, two spaces in a row and a closing Enter: each would press the focused
  // row if `leaveWord` let it through.
  await userEvent.keyboard('It is old.  Remove it{Enter}');
  expect(opened).toEqual([]);
  await userEvent.keyboard('{Enter}');
  expect(opened).toEqual(['a.ts']);
  // The arrow moves on to `b.ts` and parts the space from the letters. Each change pushes the
  // whole selection, so one new entry means that `b.ts` replaced `a.ts`.
  await userEvent.keyboard('remove{ArrowDown} ');
  expect(opened).toEqual(['a.ts', 'b.ts']);
  // Somebody ends "less" in a terminal by its letter, and comes back to the tree by a chord.
  model.getItem('b.ts')?.deselect();
  // The order matters: the letter counts as writing, and the chord after it has to end that, or
  // the Enter below would be held back.
  dispatchEvent(new KeyboardEvent(FRAME_KEY, { key: 'q' }));
  dispatchEvent(new CustomEvent('desktopshellchord'));
  await userEvent.keyboard('{Enter}');
  // Deselecting leaves an empty selection, which adds no path, so the third entry comes from the
  // Enter.
  expect(opened).toEqual(['a.ts', 'b.ts', 'b.ts']);
});

// In `Logo.png` the last dot is at 4, so only `Logo` is selected and the ending stays. In `.env`
// it is at 0, and `v1.2/` is a folder, so both are written over as a whole.
test.each([
  ['Logo.png', 'mark.png'],
  ['.env', 'mark'],
  ['v1.2/', 'mark'],
])('who renames %s and writes another name gets %s', async (path, renamed) => {
  const names: string[] = [];
  const model = createFileTreeModel({
    paths: [path],
    renaming: { onRename: ({ destinationPath }) => void names.push(destinationPath) },
  });
  const screen = await render(<FileTree model={model} aria-label="Files" style={{ height: 200 }} />);
  await expect.element(screen.getByRole('treeitem')).toBeVisible();
  model.startRenaming(path);
  // Keys sent before the field has the focus would go elsewhere.
  await expect.poll(() => focusedPlace()?.matches('input')).toBe(true);
  await userEvent.keyboard('mark{Enter}');
  await expect.poll(() => names).toEqual([renamed]);
});

test('an Arabic name reads from right to left as a whole', async () => {
  const model = createFileTreeModel({ paths: ['مشروع/a.txt'], initialExpansion: 'closed' });
  const screen = await render(<FileTree model={model} aria-label="Files" style={{ height: 200 }} />);
  const name = screen.getByRole('treeitem', { name: 'مشروع' });
  await expect.element(name).toBeVisible();
  const pieces = [...name.element().querySelectorAll('[data-truncate-content="visible"]')];
  expect(pieces.map(({ textContent }) => textContent).join('')).toBe('مشروع');
  const places = pieces.map((piece) => piece.getBoundingClientRect().left);
  // Read from right to left, each further piece lies further left, so the left edges must already
  // be in falling order.
  expect(places).toEqual(places.toSorted((one, other) => other - one));
});

test('a tree that is shown anew has its folders open and stands where it was, also when it takes the keyboard', async () => {
  const files = Array.from({ length: 100 }, (_, index) => `src/${index}.ts`);
  const model = createFileTreeModel({ paths: files, initialExpansion: 'closed' });
  // Outlives the component: the first unmount writes the position here and the second mount reads
  // it.
  const place = { scrollTop: 0 };
  function KeptTree() {
    // A layout effect is cleaned up while the tree is still in the page. Later the scroller would
    // have no height, and `keepTreePlace` would store nothing.
    useLayoutEffect(() => keepTreePlace(model, place), []);
    // Without `preventScroll` the browser would scroll to the focused row and lose the place.
    useEffect(() => offerTreeKeyboard(model, (target) => target?.focus({ preventScroll: true })), []);
    return <FileTree model={model} aria-label="Files" style={{ height: 200 }} />;
  }
  const scroller = () =>
    model.getFileTreeContainer()?.shadowRoot?.querySelector('[data-file-tree-virtualized-scroll]') ?? undefined;
  const first = await render(<KeptTree />);
  await first.getByRole('treeitem', { name: 'src' }).click();
  await expect.element(first.getByRole('treeitem', { name: '0.ts', exact: true })).toBeInTheDocument();
  // 101 rows of at least 24 pixels are 2424 or more, so a view of 200 can scroll this far.
  scroller()!.scrollTop = 1200;
  await first.unmount();
  await render(<KeptTree />);
  await expect.poll(() => document.activeElement?.shadowRoot?.activeElement).toBeTruthy();
  await expect.poll(() => scroller()?.scrollTop).toBe(1200);
});

test('the rows in view stay where they are when files come and go above them', async () => {
  const paths = Array.from({ length: 100 }, (_, index) => `file ${index + 100}`);
  const model = createFileTreeModel({ paths });
  const screen = await render(<FileTree model={model} aria-label="Files" style={{ height: 200 }} />);
  await expect.element(screen.getByRole('treeitem', { name: 'file 100' })).toBeVisible();
  const scroller = model.getFileTreeContainer()!.shadowRoot!.querySelector('[data-file-tree-virtualized-scroll]')!;
  // With rows of 24 pixels, 1210 lies 10 pixels into `file 150`, so `file 152` is in view. The
  // second value is past the end, and the browser cuts it down to the last position.
  for (const [scrollTop, name] of [
    [1210, 'file 152'],
    [scroller.scrollHeight, 'file 199'],
  ] as const) {
    scroller.scrollTop = scrollTop;
    const row = screen.getByRole('treeitem', { name });
    await expect.element(row).toBeVisible();
    const { top } = row.element().getBoundingClientRect();
    // Three rows come and `file 100` goes, so all others move down by two. At 24 pixels a row,
    // 1210 has to become 1258. At the very end such a position exists only once the longer tree is
    // drawn.
    const more = ['a', 'b', 'c', ...paths.slice(1)];
    updateTreePaths(model, paths, more);
    await expect.poll(() => row.element().getBoundingClientRect().top).toBe(top);
    updateTreePaths(model, more, paths);
    await expect.poll(() => row.element().getBoundingClientRect().top).toBe(top);
  }
});

/**
 * Keeps the search text as the header's owner, so that the header can empty it. Without folders no
 * choice of folder is drawn.
 */
function SearchedTree({ model }: { model: ReturnType<typeof createFileTreeModel> }) {
  const [search, setSearch] = useState('');
  return (
    <TooltipProvider>
      <FileTreeHeader
        {...{
          model,
          search,
          onSearchChange: setSearch,
          folders: [],
          folder: '/',
          onFolderChange() {},
          onRefresh() {},
        }}
        {...{ searchLabel: 'Search', refreshLabel: 'Refresh', refreshDisabled: false, isLoading: false }}
      />
      <FileTree model={model} aria-label="Files" style={{ height: 200 }} />
    </TooltipProvider>
  );
}

test('Enter in the search opens the file whose whole name was typed and that lies highest', async () => {
  const model = createFileTreeModel({
    paths: ['docs/old/README.md', 'docs/README.md.old', 'docs/a.md', 'README.md', 'Gru\u0308n/Bu\u0308cher.md'],
  });
  const screen = await render(<SearchedTree model={model} />);
  // `readme.md` ends two paths, and the one of depth 1 beats that of depth 3; `README.md.old` does
  // not end in it. No path ends in `/docs/a`, so the first match is taken. The last name is typed
  // with a composed letter and stored with a combining mark, which `normalize` makes equal.
  for (const [typed, found] of [
    ['readme.md', 'README.md'],
    ['old/README.md', 'docs/old/README.md'],
    ['docs/a', 'docs/a.md'],
    ['bücher.md', 'Gru\u0308n/Bu\u0308cher.md'],
  ] as const) {
    await screen.getByLabelText('Search').fill(typed);
    // May come before the deferred search has run; the header then searches at once, so the
    // matches belong to this text.
    await userEvent.keyboard('{Enter}');
    expect(model.getSelectedPaths()).toEqual([found]);
  }
});

test('a search without a match says so, and one whose match was opened is over', async () => {
  const model = createFileTreeModel({ paths: ['src/a.ts', 'b.ts'] });
  const screen = await render(<SearchedTree model={model} />);
  const notice = screen.getByText('None of these files matches.');
  await screen.getByLabelText('Search').fill('zzz');
  await expect.element(notice).toBeVisible();
  await screen.getByLabelText('Search').fill('a.ts');
  await expect.element(notice).not.toBeInTheDocument();
  await screen.getByRole('treeitem', { name: 'a.ts' }).click();
  await expect.element(screen.getByRole('treeitem', { name: 'b.ts' })).toBeVisible();
  // The click ended the search inside the tree, and the header emptied its field in answer.
  await expect.element(screen.getByLabelText('Search')).toHaveValue('');
  // Deleting the `a` ends the search too, but by the writer's hand: `asked` is empty then, so the
  // header does not wipe the letters that follow.
  await userEvent.type(screen.getByLabelText('Search'), 'a{Backspace}b.ts');
  await expect.element(screen.getByLabelText('Search')).toHaveValue('b.ts');
  await userEvent.keyboard('{Enter}');
  expect(model.getSelectedPaths()).toEqual(['b.ts']);
  await expect.element(screen.getByLabelText('Search')).toHaveValue('');
  // What is typed next is for the file.
  await expect.element(screen.getByLabelText('Search')).not.toHaveFocus();
});

test('what is typed in the search before any file is there finds the files that come', async () => {
  const model = createFileTreeModel({ paths: [], fileTreeSearchMode: 'hide-non-matches' });
  const screen = await render(<SearchedTree model={model} />);
  await screen.getByLabelText('Search').fill('bücher');
  await expect.element(screen.getByText('None of these files matches.')).toBeVisible();
  // Nobody types again here: the search that found nothing has to hold for the new files, too.
  updateTreePaths(model, [], ['a.md', 'Bücher.md']);
  await expect.element(screen.getByRole('treeitem', { name: 'Bücher.md' })).toBeVisible();
  await expect.element(screen.getByRole('treeitem', { name: 'a.md' })).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Search')).toHaveValue('bücher');
});
