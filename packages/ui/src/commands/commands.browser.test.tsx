/*
 * Renders the command menu in a real browser and checks what a person would meet: names and
 * descriptions for assistive technology, keyboard use, the order of results, scrolling and
 * computed styles. The tests go through roles, text and measured boxes, and the stylesheet is
 * imported because several of them depend on real layout and colours.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandPalette,
  CommandShortcut,
  Popover,
  PopoverContent,
  PopoverTrigger,
} from '../index';
import '../styles.css';

test('the palette has a name for assistive technology, finds a command and runs it by keyboard', async () => {
  const run = vi.fn();
  // Neither title nor description is passed, so the assertions below see the palette's defaults.
  await render(
    <CommandPalette open>
      <Command label="Commands">
        <CommandInput placeholder="Type a command…" autoFocus />
        <CommandList>
          <CommandEmpty>No commands</CommandEmpty>
          <CommandItem onSelect={run}>New session</CommandItem>
          <CommandItem onSelect={run}>Toggle carousel</CommandItem>
        </CommandList>
      </Command>
    </CommandPalette>,
  );
  const palette = page.getByRole('dialog', { name: 'Command Palette' });
  await expect.element(palette).toHaveAccessibleDescription('Search for a command to run...');
  // The close button is left out by default, and the palette adds no other button.
  expect(page.getByRole('button').elements()).toEqual([]);

  await userEvent.type(page.getByRole('combobox', { name: 'Commands' }), 'carou');
  // Waits until the search has taken effect, so that Enter does not act on the unfiltered list.
  await expect.element(page.getByText('New session')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  // The handler receives the text of the item, as no value was given to it.
  expect(run.mock.calls).toEqual([['Toggle carousel']]);
  // Goes on in the same field, which now holds "carouxyz" and matches nothing. That also shows
  // that the focus stayed there after Enter.
  await userEvent.keyboard('xyz');
  await expect.element(page.getByText('No commands')).toBeVisible();
});

test('a list that goes on below ends between two rows, however many headings are above', async () => {
  // Three headings and 22 rows make the list taller than its box, which the check below needs.
  const row = (name: string) => <CommandItem key={name}>{name}</CommandItem>;
  await render(
    <CommandPalette open>
      <Command label="Commands">
        <CommandList>
          <CommandGroup heading="App">{row('Settings')}</CommandGroup>
          <CommandGroup heading="Vorn">{row('Restart')}</CommandGroup>
          <CommandGroup heading="Sessions">
            {Array.from({ length: 20 }, (_, index) => row(`Session ${index}`))}
          </CommandGroup>
        </CommandList>
      </Command>
    </CommandPalette>,
  );
  const list = page.getByRole('listbox').element();
  const boxes = page
    .getByRole('option')
    .elements()
    .map((option) => option.getBoundingClientRect());
  const { bottom } = list.getBoundingClientRect();
  // The row that straddles the lower edge of the list. There has to be one, or reading its top
  // fails the test.
  const cut = boxes.find((box) => box.top < bottom && box.bottom > bottom)!;
  // Only what is blank above its words is in view.
  expect(bottom - cut.top).toBeLessThanOrEqual(6);
});

// All of "Nova", "New on variant" and "No variant" contain n, o, v and a in that order, so only
// the ranking tells them apart.
test('Enter takes the best match of all groups, and after the search everything is in its own order again', async () => {
  const choose = vi.fn();
  await render(
    <Command label="Models">
      <CommandInput placeholder="Search models" />
      <CommandList>
        <CommandGroup heading="Gateway">
          <CommandItem onSelect={choose}>No variant</CommandItem>
          <CommandItem onSelect={choose}>Small</CommandItem>
        </CommandGroup>
        <CommandGroup heading="Own">
          <CommandItem onSelect={choose}>Basic</CommandItem>
          <CommandItem onSelect={choose}>New on variant</CommandItem>
          <CommandItem onSelect={choose}>Nova</CommandItem>
        </CommandGroup>
      </CommandList>
    </Command>,
  );
  // Reads the page anew at each call, in document order, which is the order a person sees.
  const entries = () =>
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => textContent);
  const search = page.getByPlaceholder('Search models');
  // Taken before the search, to compare with the order after it is cleared.
  const all = entries();

  await userEvent.type(search, 'nova');
  await userEvent.keyboard('{Enter}');
  // The group "Own" has moved above "Gateway" because it holds the best match, and within it
  // "Nova" has moved above "New on variant".
  expect(entries()).toEqual(['Nova', 'New on variant', 'No variant']);
  await userEvent.clear(search);
  expect(entries()).toEqual(all);
  await userEvent.keyboard('{Enter}');
  // The second Enter takes "No variant", the first entry of the original order, so the highlight
  // has gone back to the top as well.
  expect(choose.mock.calls).toEqual([['Nova'], ['No variant']]);
});

test('a check mark shows on the current choice, but never beside a key chord', async () => {
  await render(
    <Command label="Branches">
      <CommandList>
        <CommandItem data-checked="true">main</CommandItem>
        <CommandItem>feature</CommandItem>
        <CommandItem data-checked="true">
          release<CommandShortcut>Ctrl+R</CommandShortcut>
        </CommandItem>
      </CommandList>
    </Command>,
  );
  // Tells apart a mark that takes no room at all from one that is merely transparent and still
  // keeps its place in the row.
  const marks = [...document.querySelectorAll('[data-slot=command-item-check]')].map((mark) => {
    const { display, opacity } = getComputedStyle(mark);
    return display === 'none' ? 'left out' : opacity === '1' ? 'shown' : 'kept free';
  });
  // In the order of the items: checked, unchecked, and checked with a key chord.
  expect(marks).toEqual(['shown', 'kept free', 'left out']);
});

test('inside a popover the menu lets the surface of the popover show', async () => {
  await render(
    <>
      <Command label="Alone" data-qa-id="alone" />
      <Popover open>
        <PopoverTrigger render={<Button />}>Branch</PopoverTrigger>
        <PopoverContent>
          <Command label="Inside" data-qa-id="inside" />
        </PopoverContent>
      </Popover>
    </>,
  );
  // A colour that is easy to recognise, so that a match can only come from this variable.
  document.documentElement.style.setProperty('--popover', 'rgb(1, 2, 3)');
  const background = (name: string) =>
    getComputedStyle(document.querySelector(`[data-qa-id=${name}]`)!).backgroundColor;
  // The menu on its own paints the popover colour. The one inside has a fully transparent
  // background, so the popover's own surface is seen.
  expect([background('alone'), background('inside')]).toEqual(['rgb(1, 2, 3)', 'rgba(0, 0, 0, 0)']);
});

test('a search shows its best group from the top, also when it stood far below', async () => {
  // Gives "Session 1" to "Session 20", and likewise for the other name.
  const rows = (name: string) => Array.from({ length: 20 }, (_, index) => `${name} ${index + 1}`);
  await render(
    <Command label="Commands">
      <CommandInput />
      <CommandList>
        {[rows('Reset the layout'), rows('Session')].map((names) => (
          <CommandGroup key={names[0]} heading={names[0]}>
            {names.map((name) => (
              <CommandItem key={name}>{name}</CommandItem>
            ))}
          </CommandGroup>
        ))}
      </CommandList>
    </Command>,
  );
  // "se" also occurs within "Reset", so both groups can match. "Session" begins with it and should
  // rank higher, though its group starts out below 20 other rows.
  await userEvent.type(page.getByRole('combobox', { name: 'Commands' }), 'se');
  const first = page.getByRole('option').first();
  await expect.element(first).toHaveTextContent('Session 1');
  await expect.element(first).toHaveAttribute('aria-selected', 'true');
  // Scrolling may settle a little after the highlight, hence the wait.
  await vi.waitFor(() => expect(page.getByRole('listbox').element().scrollTop).toBe(0));
});
