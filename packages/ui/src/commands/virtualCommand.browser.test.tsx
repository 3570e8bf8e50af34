/*
 * Puts the virtual command list and the branch menu through real keys, clicks and layout, since
 * scrolling and row positions need a browser that lays things out. A fixture with 3000 entries
 * serves four of the tests: typed text becomes its search state, the state is filtered into two
 * groups, and the list draws a part of them. The tests find the highlighted row by its selected
 * state and compare its box with that of the list. The two branch menu tests use their own mocks
 * and a single branch.
 */
import { useMemo, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BranchMenu, VirtualCommand, VirtualCommandInput, VirtualCommandList } from '../index';
import '../styles.css';

/**
 * The index ends the id and has at most four digits, so a search for "1500" finds branch-1500
 * alone.
 */
const branches = Array.from({ length: 3000 }, (_, index) => ({ id: `branch-${index}` }));
/**
 * One mock for the whole module, and nothing clears it: the first test compares its entire call
 * list, so a pick in a test before it would show up there.
 */
const choose = vi.fn();

function Branches({ current }: { current?: string }) {
  const [search, setSearch] = useState('');
  // The first two hits are Local and the others Remote. Without a search Remote therefore begins
  // at branch-2; with one hit it is an empty group that is still passed on. The memo keeps the
  // same arrays until the search changes.
  const groups = useMemo(() => {
    const found = branches.filter(({ id }) => id.includes(search));
    return [
      { heading: 'Local', entries: found.slice(0, 2) },
      { heading: 'Remote', entries: found.slice(2) },
    ];
  }, [search]);
  return (
    <VirtualCommand
      label="Search branches"
      {...{ groups, search, current }}
      onSelect={({ id }) => choose(id)}
      renderEntry={({ id }) => id}
    >
      <VirtualCommandInput value={search} onValueChange={setSearch}>
        <button type="button">Reload</button>
      </VirtualCommandInput>
      <VirtualCommandList empty="No branches found." className="max-h-60" />
    </VirtualCommand>
  );
}

const highlighted = () => page.getByRole('option', { selected: true });
/**
 * The default is worked out at each call, so a poll measures the row that is highlighted then, not
 * the one from its first try. A row that is cut off at either edge doesn't count.
 */
const isInView = (element = highlighted().element()) => {
  const row = element.getBoundingClientRect();
  const list = document.querySelector('[data-slot=command-list]')!.getBoundingClientRect();
  return row.top >= list.top && row.bottom <= list.bottom;
};

test('the keys reach entries that are not drawn, and a search begins at its first', async () => {
  await render(<Branches current="branch-1500" />);
  const field = page.getByRole('combobox', { name: 'Search branches' });
  await expect.element(highlighted()).toHaveTextContent('branch-1500');
  await expect.poll(() => isInView()).toBe(true);
  expect(page.getByRole('option').elements().length).toBeLessThan(60);

  await field.click();
  await userEvent.keyboard('{End}');
  await expect.element(highlighted()).toHaveTextContent('branch-2999');
  await expect.poll(() => isInView()).toBe(true);
  // Down on the last entry has to stay there: 2999, 2999, 2998. If it went round to the first, Up
  // would come back to 2999.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}');
  await expect.element(highlighted()).toHaveTextContent('branch-2998');
  await userEvent.keyboard('{Home}');
  await expect.element(page.getByText('Local')).toBeVisible();
  // Focus stays in the field while the highlight moves, so this attribute is what ties the field
  // to the highlighted row.
  expect(field.element().getAttribute('aria-activedescendant')).toBe(highlighted().element().id);

  await userEvent.keyboard('1500{Home}');
  await expect.element(highlighted()).toHaveTextContent('branch-1500');
  await userEvent.keyboard('{Enter}');
  expect(choose.mock.calls).toEqual([['branch-1500']]);
  // The field now holds "1500x", which no id contains, so both groups are empty.
  await userEvent.keyboard('x');
  await expect.element(page.getByText('No branches found.')).toBeVisible();
});

test('who goes up to the first entry of a group also sees its heading', async () => {
  await render(<Branches current="branch-20" />);
  await page.getByRole('combobox', { name: 'Search branches' }).click();
  // Eighteen steps up from branch-20 end at branch-2, the first entry of Remote. The row alone
  // could be in view with its heading still cut off above it.
  await userEvent.keyboard('{ArrowUp>18/}');
  await expect.element(highlighted()).toHaveTextContent('branch-2');
  await expect.poll(() => isInView(page.getByText('Remote').element())).toBe(true);
});

test('what scrolls past a resting pointer is not highlighted', async () => {
  await render(<Branches />);
  const move = (x: number) =>
    document
      .querySelectorAll('[role=option]')
      [x < 0 ? 3 : 4]!.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, clientX: x, clientY: 5 }));
  // Two events at the same place are what a resting pointer gives while rows move below it, so
  // branch-0 keeps the highlight. One pixel further, at 6, it counts as a move and the row under
  // the event takes over.
  move(5);
  move(5);
  await expect.element(highlighted()).toHaveTextContent('branch-0');
  move(6);
  await expect.element(highlighted()).toHaveTextContent('branch-4');
});

test('Enter after the name of a branch that is not there offers to create it', async () => {
  const onSelect = vi.fn();
  const onCreate = vi.fn();
  const main = { name: 'main', kind: 'local' as const, ref: 'refs/heads/main' };
  const choices = { branches: [main], recentBranches: [], defaultBranch: 'main', current: 'main' };
  await render(<BranchMenu {...choices} onSelect={onSelect} onCreate={onCreate} />);
  await userEvent.type(page.getByRole('combobox', { name: 'Search branches' }), 'New one{Enter}');
  expect(onCreate).toHaveBeenCalledExactlyOnceWith('New one');
  expect(onSelect).not.toHaveBeenCalled();
});

test('the second click on an entry is nothing to what lies below', async () => {
  const heard = vi.fn();
  const chosen = vi.fn();
  const choices = { branches: [{ name: 'main', ref: 'refs/heads/main', kind: 'local' as const }], current: null };
  await render(
    <div onClick={heard}>
      <BranchMenu {...choices} defaultBranch={null} recentBranches={[]} onSelect={chosen} />
    </div>,
  );
  // The first click chooses and also bubbles to the outer div; the second may do neither, so both
  // mocks stand at one.
  await userEvent.dblClick(page.getByRole('option', { name: 'main' }));
  expect(chosen).toHaveBeenCalledOnce();
  expect(heard).toHaveBeenCalledOnce();
});

test('whoever presses something beside the search field writes on in it', async () => {
  await render(<Branches />);
  const field = page.getByRole('combobox', { name: 'Search branches' });
  await field.click();
  await page.getByRole('button', { name: 'Reload' }).click();
  // The two halves make "1500" only if the field still has the keyboard and its caret after the
  // button and after the heading were pressed.
  await userEvent.keyboard('15');
  await page.getByText('Local').click();
  await userEvent.keyboard('00');
  await expect.element(field).toHaveValue('1500');
});
