/*
 * Checks the menus in a real browser, since much of what they promise is measured places, focus
 * and the events that reach other elements. Each test renders a small menu, opens it by pointer or
 * key, and waits for the result. Where keys follow a click, the test first waits until the menu
 * has the focus, as they would otherwise go to the trigger.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '../index';
import '../styles.css';

// One fixed window size keeps the measured places and the need to scroll the same in every run.
beforeEach(() => page.viewport(800, 600));

const longName = 'A branch name that is much longer than any menu should ever become';

/**
 * Throws while the element is missing. Inside `expect.poll` that only leads to another try.
 */
const boxOf = (name: string) => document.querySelector(`[data-qa-id=${name}]`)!.getBoundingClientRect();

// The short entry shows the least width of a default menu, the long one its greatest, and `rich`
// moves that limit from 288 to 384 px.
test.each([
  ['default', 'Pin', 176],
  ['default', longName, 288],
  ['rich', longName, 384],
] as const)(
  'a %s menu with the entry "%s" is %i px wide and stands 8 px below its trigger',
  async (width, entry, px) => {
    await render(
      <DropdownMenu>
        <DropdownMenuTrigger data-qa-id="trigger" render={<Button className="m-10" />}>
          Open
        </DropdownMenuTrigger>
        <DropdownMenuContent data-qa-id="menu" width={width}>
          <DropdownMenuItem>{entry}</DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>,
    );
    await page.getByRole('button', { name: 'Open' }).click();
    const trigger = boxOf('trigger');
    const place = () => {
      const menu = boxOf('menu');
      return [menu.width, menu.top - trigger.bottom, menu.left - trigger.left];
    };
    // Asked repeatedly, because the popup may not have reached its final place at the first
    // measurement.
    await expect.poll(place).toEqual([px, 8, 0]);
  },
);

test('a submenu opens by keyboard, touches its row and stands 3 px higher', async () => {
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger>Open</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger data-qa-id="row">Move</DropdownMenuSubTrigger>
          <DropdownMenuSubContent data-qa-id="submenu">
            <DropdownMenuItem>Move up</DropdownMenuItem>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  await page.getByRole('button', { name: 'Open' }).click();
  await expect.element(page.getByRole('menu')).toHaveFocus();
  // The first key goes from the menu to its row, the second opens the submenu.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  const place = () => {
    const [row, submenu] = [boxOf('row'), boxOf('submenu')];
    return [submenu.left - row.right, row.top - submenu.top];
  };
  // These are the `sideOffset` of 0 and the `alignOffset` of -3 from `DropdownMenuSubContent`. The
  // second difference is row minus submenu, so a higher submenu gives a positive number.
  await expect.poll(place).toEqual([0, 3]);
});

test('who types a sentence beside an open menu presses no entry', async () => {
  const push = vi.fn();
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger>Open</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuItem onClick={push}>Push</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  await page.getByRole('button', { name: 'Open' }).click();
  await expect.element(page.getByRole('menu')).toHaveFocus();
  await userEvent.keyboard('please go on');
  // The letter `p` finds the entry Push. With the focus there, the blanks of the sentence would
  // press it if `passSentence` did not hold them back.
  await expect.element(page.getByRole('menuitem')).toHaveFocus();
  expect(push).not.toHaveBeenCalled();
  // Enter still presses the entry, so only blanks are held back.
  await userEvent.keyboard('{Enter}');
  expect(push).toHaveBeenCalledOnce();
});

test('a search in a menu takes blanks', async () => {
  await render(
    <DropdownMenu open>
      <DropdownMenuContent>
        <input aria-label="Search" onKeyDown={(event) => event.stopPropagation()} />
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  // The input stops its keys from bubbling to the menu, but `passSentence` hears them before, in
  // the capture phase. The blank arrives because the input has no menu role.
  const search = page.getByRole('textbox', { name: 'Search' });
  await search.click();
  await userEvent.keyboard('fix login');
  await expect.element(search).toHaveValue('fix login');
});

test('a menu that does not fit scrolls inside the window', async () => {
  await render(
    <ContextMenu>
      <ContextMenuTrigger>Region</ContextMenuTrigger>
      <ContextMenuContent data-qa-id="menu">
        {Array.from({ length: 60 }, (_, index) => (
          <DropdownMenuItem key={index}>Entry {index}</DropdownMenuItem>
        ))}
      </ContextMenuContent>
    </ContextMenu>,
  );
  await page.getByText('Region').click({ button: 'right' });
  // Sixty entries are higher than the window of 600 px, so both edges are inside only if the
  // height is limited.
  await expect.poll(() => boxOf('menu').top >= 0 && boxOf('menu').bottom <= innerHeight).toBe(true);
  await expect.element(page.getByRole('menu')).toHaveFocus();
  // The entries count from 0, so the last of the 60 is Entry 59.
  await userEvent.keyboard('{End}');
  await expect.element(page.getByText('Entry 59')).toBeInViewport();
});

test('who opens the menu of a place by key begins at its first entry', async () => {
  await render(
    <ContextMenu>
      <ContextMenuTrigger render={<button type="button" />}>Region</ContextMenuTrigger>
      <ContextMenuContent>
        <DropdownMenuItem disabled>Reload</DropdownMenuItem>
        <DropdownMenuItem>Rename</DropdownMenuItem>
      </ContextMenuContent>
    </ContextMenu>,
  );
  // Locators look for their element at each use, so they can be made before the menu is open.
  const [menu, first] = [page.getByRole('menu'), page.getByRole('menuitem', { name: 'Rename' })];
  // Tab reaches the trigger because it is rendered as a button, and Shift+F10 is the key for its
  // menu. The first entry is disabled, so the focus belongs on the second.
  await userEvent.keyboard('{Tab}{Shift>}{F10}{/Shift}');
  await expect.element(first).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  // Opened by pointer, the same menu keeps the focus on itself, which also shows that nothing is
  // left over from the opening by key.
  await page.getByText('Region').click({ button: 'right' });
  await expect.element(menu).toHaveFocus();
});

test('an entry that cannot be used says why, to the keyboard and under the pointer', async () => {
  const onClick = vi.fn();
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger>Open</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuItem>Commit</DropdownMenuItem>
        <DropdownMenuItem disabledReason="Nothing to push." onClick={onClick}>
          Push
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  await page.getByRole('button', { name: 'Open' }).click();
  const reason = page.getByText('Nothing to push.');
  await expect.element(page.getByRole('menu')).toHaveFocus();
  // The second press reaches Push although it is disabled; otherwise the keyboard would never
  // learn the reason.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(reason).toBeVisible();
  // Enter must neither run the handler nor close the menu, and ArrowUp then leaves the entry and
  // takes the reason away.
  await userEvent.keyboard('{Enter}{ArrowUp}');
  await expect.element(reason).not.toBeInTheDocument();
  await page.getByRole('menuitem', { name: 'Push' }).hover();
  await expect.element(reason).toBeVisible();
  // `force` clicks without waiting for the entry to be enabled, which it never is.
  await page.getByRole('menuitem', { name: 'Push' }).click({ force: true });
  expect(onClick).not.toHaveBeenCalled();
});

// The radio entry needs `closeOnClick`, because `choiceItem` adds its guard only then.
test.each([
  { role: 'menuitem', entry: <DropdownMenuItem>Rename</DropdownMenuItem> },
  {
    role: 'menuitemradio',
    entry: (
      <DropdownMenuRadioGroup>
        <DropdownMenuRadioItem value="plan" closeOnClick>
          Plan
        </DropdownMenuRadioItem>
      </DropdownMenuRadioGroup>
    ),
  },
])('the second click on a $role is nothing to what lies below the menu', async ({ role, entry }) => {
  const heard = vi.fn();
  await render(
    <>
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button className="m-10" />}>Open</DropdownMenuTrigger>
        <DropdownMenuContent>{entry}</DropdownMenuContent>
      </DropdownMenu>
      <button onMouseDown={heard} onClick={heard} onDoubleClick={heard}>
        Below
      </button>
    </>,
  );
  const below = page.getByRole('button', { name: 'Below' });
  await page.getByRole('button', { name: 'Open' }).click();
  await page.getByRole(role).click();
  // With the menu gone, it can't be the popup that keeps the events from the button.
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // Sent straight to the button, with a `detail` of 2 to mark them as belonging to a second click.
  for (const type of ['mousedown', 'click', 'dblclick'])
    below.element().dispatchEvent(new MouseEvent(type, { detail: 2, bubbles: true, cancelable: true }));
  expect(heard).not.toHaveBeenCalled();
  await userEvent.dblClick(below);
  // A real double click is heard in full: two presses, two clicks and one `dblclick` make 5, so
  // the guard does not outlast the click it was meant for.
  expect(heard).toHaveBeenCalledTimes(5);
});
