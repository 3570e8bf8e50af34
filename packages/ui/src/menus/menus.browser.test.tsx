import { beforeEach, expect, test } from 'vitest';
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
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '../index';
import '../styles.css';

beforeEach(() => page.viewport(800, 600));

const longName = 'A branch name that is much longer than any menu should ever become';

const boxOf = (name: string) => document.querySelector(`[data-qa-id=${name}]`)!.getBoundingClientRect();

/** Waits until the opening animation is over, then measures. */
async function settledBoxOf(name: string): Promise<DOMRect> {
  await expect.poll(() => document.querySelector(`[data-qa-id=${name}]`)).not.toBe(null);
  await Promise.all(document.getAnimations().map((animation) => animation.finished.catch(() => {})));
  return boxOf(name);
}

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
    const menu = await settledBoxOf('menu');
    const trigger = boxOf('trigger');
    expect([menu.width, menu.top - trigger.bottom, menu.left - trigger.left]).toEqual([px, 8, 0]);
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
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  const submenu = await settledBoxOf('submenu');
  const row = boxOf('row');
  expect([submenu.left - row.right, row.top - submenu.top]).toEqual([0, 3]);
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
  const menu = await settledBoxOf('menu');
  expect(menu.top).toBeGreaterThanOrEqual(0);
  expect(menu.bottom).toBeLessThanOrEqual(innerHeight);
  await userEvent.keyboard('{End}');
  await expect.element(page.getByText('Entry 59')).toBeInViewport();
});
