/*
 * Tries the popups in a real browser, since sizes, focus, hovering and what lies under the pointer
 * come from layout and real input. Popups are rendered in portals, so the tests look for them in
 * the whole document by role or `data-slot`, not inside the rendered container. Opening and
 * closing take time, which is why most expectations poll, and a plain `expect` follows where the
 * state is already settled.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
  createTooltipHandle,
  LateTooltip,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
  SharedTooltipTrigger,
  Tooltip,
  TooltipContent,
} from '../index';
import '../styles.css';

// The returned promise makes each test wait until the viewport has its size, on which the room for
// popups depends.
beforeEach(() => page.viewport(800, 600));

// Both limits come from `anchorWidthClass`: the anchor's width, or 11rem if that is more.
test('a select is used by keyboard and its list is as wide as the trigger, but never narrower than 176 px', async () => {
  const models = { small: 'Small model', large: 'Large model' };
  await render(
    <div className="flex gap-4 p-10">
      <Select items={models} defaultValue="small">
        <SelectTrigger aria-label="Wide" className="w-64">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="small">Small model</SelectItem>
          <SelectItem value="large">Large model</SelectItem>
        </SelectContent>
      </Select>
      <Select items={{ a: 'A' }} defaultValue="a">
        <SelectTrigger aria-label="Narrow">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="a">A</SelectItem>
        </SelectContent>
      </Select>
    </div>,
  );
  // A closed list stays in the page, without a size.
  const listWidth = () =>
    Math.max(...[...document.querySelectorAll('[data-slot=select-content]')].map((list) => list.clientWidth), 0);

  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  // `w-64` is 16rem, so 256 px at a root font size of 16 px, which is above the minimum of 176 px.
  await expect.poll(listWidth).toBe(256);
  // The chosen option has to have the focus before the arrow key is pressed, for `ArrowDown` moves
  // on from there to the second one.
  await expect.element(page.getByRole('option', { name: 'Small model' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByRole('combobox', { name: 'Wide' })).toHaveTextContent('Large model');
  await expect.poll(listWidth).toBe(0);

  // Closing gave the focus back to the first trigger, so a single Tab reaches the second.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  // A trigger that only says "A" is narrower than 11rem, so the minimum decides: 11 × 16 = 176 px.
  await expect.poll(listWidth).toBe(176);
});

/**
 * The state initializer makes one handle and keeps it across renders, so triggers and tooltip stay
 * connected. Labels serve as keys, so a new label means a new trigger element and not a changed
 * one.
 */
function TabStrip({ labels }: { labels: string[] }) {
  const [handle] = useState(() => createTooltipHandle<string>());
  return (
    <>
      {labels.map((label) => (
        <SharedTooltipTrigger key={label} handle={handle} payload={label} delay={0} render={<Button />}>
          {label}
        </SharedTooltipTrigger>
      ))}
      <Tooltip handle={handle}>{({ payload }) => <TooltipContent>{payload}</TooltipContent>}</Tooltip>
    </>
  );
}

test('many triggers share one tooltip, which speaks of the one under the pointer and goes with it', async () => {
  const { rerender } = await render(<TabStrip labels={['Close tab', 'Pin tab']} />);
  const shown = () => [...document.querySelectorAll('[data-slot=tooltip-content]')].map((tip) => tip.textContent);
  await page.getByRole('button', { name: 'Close tab' }).hover();
  await expect.poll(shown).toEqual(['Close tab']);
  await page.getByRole('button', { name: 'Pin tab' }).hover();
  await expect.poll(shown).toEqual(['Pin tab']);
  // Too narrow for the pointer to be on one of them.
  await rerender(<TabStrip labels={['A', 'B']} />);
  // With new keys both old triggers unmount while two others mount. The one that still had
  // `data-popup-open` closes the shared tooltip in its layout effect's cleanup.
  await expect.poll(shown).toEqual([]);
});

// One button is first reached by keyboard and the other by pointer, as `LateTooltip` makes its
// tooltip on either event.
test('a tooltip that is made when it is wanted shows for pointer and keyboard, and leaves its button as it is', async () => {
  const clicked: string[] = [];
  await render(
    <div className="flex gap-40 p-20">
      {['Copy', 'Save'].map((name) => (
        <LateTooltip key={name} render={<Button aria-label={name} onClick={() => clicked.push(name)} />}>
          {`${name} it`}
        </LateTooltip>
      ))}
    </div>,
  );
  const shown = () => [...document.querySelectorAll('[data-slot=tooltip-content]')].map((tip) => tip.textContent);
  // Kept for the last line, which compares identity: had making the tooltip mounted the button
  // anew, this would be another element.
  const copy = page.getByRole('button', { name: 'Copy' }).element();

  await userEvent.tab();
  // The focus event that makes the tooltip also has to open it, for no second one follows. That is
  // why `LateTooltip` renders synchronously before it forwards the event.
  await expect.poll(shown).toEqual(['Copy it']);
  expect(document.activeElement).toBe(copy);
  await userEvent.keyboard('{Enter}');
  // The button's own `onClick` is merged with the forwarded one, so it still runs, and runs once.
  expect(clicked).toEqual(['Copy']);
  await userEvent.keyboard('{Escape}');
  await expect.poll(shown).toEqual([]);

  await page.getByRole('button', { name: 'Save' }).hover();
  await expect.poll(shown).toEqual(['Save it']);
  await page.getByRole('button', { name: 'Save' }).click();
  expect(clicked).toEqual(['Copy', 'Save']);
  await expect.poll(shown).toEqual([]);
  expect(page.getByRole('button', { name: 'Copy' }).element()).toBe(copy);
});

test('a combobox narrows its list while one types, says when nothing fits, and can be cleared', async () => {
  await render(
    <Combobox items={['main', 'feature/settings', 'release/4.2']}>
      <ComboboxInput aria-label="Branch" className="m-10 w-64" showClear />
      <ComboboxContent data-qa-id="branches">
        <ComboboxEmpty>No branches</ComboboxEmpty>
        <ComboboxList>
          {(branch: string) => (
            <ComboboxItem key={branch} value={branch}>
              {branch}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>,
  );
  const field = page.getByRole('combobox', { name: 'Branch' });
  const options = () =>
    page
      .getByRole('option')
      .elements()
      .map((option) => option.textContent);

  // None of the three branches contains this, so the list is empty and the notice shows.
  await userEvent.type(field, 'zzz');
  await expect.element(page.getByText('No branches')).toBeVisible();
  await userEvent.clear(field);
  // Found in the middle of `feature/settings`, so the filter does not only look at how a name
  // begins.
  await userEvent.type(field, 'sett');
  await expect.poll(options).toEqual(['feature/settings']);
  await expect.element(page.getByText('No branches')).not.toBeInTheDocument();
  // The popup is as wide as the whole frame with its buttons, `w-64` or 256 px, not as the input
  // in it. The attribute is found on the popup because `floatingPopup` hands it all props that it
  // does not use.
  expect(document.querySelector<HTMLElement>('[data-qa-id=branches]')!.offsetWidth).toBe(256);

  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(field).toHaveValue('feature/settings');
  document.querySelector<HTMLElement>('[data-slot=combobox-clear]')!.click();
  await expect.element(field).toHaveValue('');
});

// The select's trigger and the combobox's input both have the role `combobox`, so one test body
// serves the two.
test.each([
  {
    list: 'select',
    choice: (
      <Select>
        <SelectTrigger>
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="main">main</SelectItem>
        </SelectContent>
      </Select>
    ),
  },
  {
    list: 'combobox',
    choice: (
      <Combobox items={['main']}>
        <ComboboxInput />
        <ComboboxContent>
          <ComboboxItem value="main">main</ComboboxItem>
        </ComboboxContent>
      </Combobox>
    ),
  },
])('the second click on an option of a $list is nothing to what lies below', async ({ choice }) => {
  // Listens for the press as well as the click, since either would mean that the button below was
  // reached.
  const heard = vi.fn();
  await render(
    <>
      <button className="fixed inset-0" onMouseDown={heard} onClick={heard}>
        Below
      </button>
      <div className="relative w-64">{choice}</div>
    </>,
  );
  await page.getByRole('combobox').click();
  // The first click chooses and closes the list; the second falls on the same spot, where the
  // button that fills the viewport now lies uncovered.
  await userEvent.dblClick(page.getByRole('option', { name: 'main' }));
  // Waits until the list is gone, so that the check after it looks at a finished double click.
  await expect.element(page.getByRole('option')).not.toBeInTheDocument();
  expect(heard).not.toHaveBeenCalled();
});
