/*
 * Runs the sidebar in a real browser and checks where things come to rest: the left edge of the
 * panel and the left edge of the main area. The two numbers together tell the states apart, at the
 * default width of 256: open is 0 and 256, closed is -256 and 0, a peek is 0 and 0. Drags are sent
 * as pointer events made by hand, clicks and hovers through the browser's own input. The tests
 * also watch localStorage, for what is written and how often.
 */
import '@vorn/ui/styles.css';
import {
  Sidebar,
  SidebarContent,
  SidebarInset,
  SidebarMenu,
  SidebarMenuBadge,
  SidebarMenuButton,
  SidebarMenuItem,
  SidebarProvider,
  SidebarTrigger,
  useSheetLeaves,
} from '@vorn/ui';
import { Inbox } from 'lucide-react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';

beforeEach(async () => {
  // The provider remembers open state and width, so one test would otherwise decide how the next
  // begins.
  localStorage.clear();
  // Wide enough for a docked sidebar, which needs 768. The test of the right side also counts from
  // this 1000.
  await page.viewport(1000, 600);
});

/**
 * The trigger is fixed, so it takes no room in the row and stays in place when the sidebar closes.
 * The empty block at the top keeps the first entry from lying under it.
 */
const view = (
  <SidebarProvider hoverReveal className="h-dvh">
    <Sidebar>
      <div className="h-12" />
      <button type="button" data-sidebar-select>
        First
      </button>
    </Sidebar>
    <SidebarTrigger className="fixed top-1 left-3 z-40" />
    <main className="flex-1">Page</main>
  </SidebarProvider>
);

const trigger = page.getByRole('button', { name: 'Toggle Sidebar' });
const panelLeft = () => document.querySelector('[data-slot=sidebar-container]')!.getBoundingClientRect().left;
const pageLeft = () => page.getByRole('main').element().getBoundingClientRect().left;
/**
 * Tries again until both edges fit, because folding is animated.
 */
const comesToRest = (panel: number, main: number) =>
  vi.waitFor(() => expect([panelLeft(), pageLeft()]).toEqual([panel, main]));

function pressRail(button = 0) {
  const rail = page.getByRole('separator', { name: 'Resize sidebar' }).element();
  const pointer = (type: string, clientX: number, target: EventTarget) =>
    target.dispatchEvent(new PointerEvent(type, { clientX, button, bubbles: true, cancelable: true }));
  // 256 is the edge of a sidebar of default width, but the rail reads only the distance from this
  // point, so it serves at the right side too.
  pointer('pointerdown', 256, rail);
  return {
    // Sent to the window, where the rail listens from the press until the release.
    move: (distance: number) => pointer('pointermove', 256 + distance, window),
    // The rail does not read the position of a release, so 0 does not count as a move.
    release: () => pointer('pointerup', 0, window),
  };
}

test('a press on the edge that hardly moves opens a closed sidebar and leaves an open one alone', async () => {
  await render(view);
  const store = vi.spyOn(Storage.prototype, 'setItem');
  const click = pressRail();
  // Below the threshold of 3 pixels, so the press remains a click, and a click leaves an open
  // sidebar as it is.
  click.move(2);
  click.release();
  expect(store).not.toHaveBeenCalled();
  store.mockRestore();
  await comesToRest(0, 256);

  await trigger.click();
  await comesToRest(-256, 0);
  // Button 2 is the secondary one, which the rail ignores.
  pressRail(2).release();
  await comesToRest(-256, 0);
  pressRail().release();
  await comesToRest(0, 256);
});

test('a drag of the edge changes the width and stores it once, at its end', async () => {
  await render(view);
  const store = vi.spyOn(Storage.prototype, 'setItem');
  const drag = pressRail();
  // Distances count from the press and do not add up: the last gives 256 + 44 = 300.
  for (const distance of [10, 40, 44]) drag.move(distance);
  await comesToRest(0, 300);
  expect(store).not.toHaveBeenCalled();
  // 256 - 900 is far below zero and is limited to the minimum of 208.
  drag.move(-900);
  drag.release();
  // The release has removed the listeners, so this late move must change nothing.
  drag.move(50);
  await comesToRest(0, 208);
  expect(store.mock.calls).toEqual([['vorn.sidebar-width', '208']]);
  store.mockRestore();
});

test('the arrow keys change the width of an open sidebar, and it is stored', async () => {
  await render(view);
  const rail = page.getByRole('separator', { name: 'Resize sidebar' }).element();
  rail.focus();
  await userEvent.keyboard('{ArrowRight}{Shift>}{ArrowRight}{/Shift}{ArrowLeft}');
  // The three steps together make 40 pixels: 256 becomes 296.
  await comesToRest(0, 296);
  expect(localStorage.getItem('vorn.sidebar-width')).toBe('296');
  await trigger.click();
  await comesToRest(-296, 0);
  // A closed sidebar's edge is no stop for the Tab key.
  expect(rail).not.toHaveAttribute('tabindex');
});

test('a closed sidebar shows over the page while the pointer is on its button, until something was chosen', async () => {
  await render(view);
  await trigger.click();
  // The click left the pointer on the trigger. It has to go away first, so that the next hover
  // enters the button anew.
  await page.getByText('Page').hover();
  await comesToRest(-256, 0);
  await trigger.hover();
  await comesToRest(0, 0);
  const first = page.getByRole('button', { name: 'First' });
  await first.hover();
  // Longer than the 300 ms after which a peek closes, so resting on the panel must have kept it.
  await new Promise((done) => setTimeout(done, 400));
  expect(panelLeft()).toBe(0);
  await first.click();
  await comesToRest(-256, 0);
  expect(document.querySelector('[data-slot=sidebar-inner]')?.hasAttribute('inert')).toBe(true);

  // The pointer leaves over the edge, as a hand does.
  await trigger.hover();
  await comesToRest(0, 0);
  await first.hover();
  // The rail is among the elements that keep a peek; closing is scheduled when the pointer goes on
  // from it to the page.
  await page.getByRole('separator', { name: 'Resize sidebar' }).hover();
  await page.getByText('Page').hover({ position: { x: 600, y: 300 } });
  await comesToRest(-256, 0);
});

test('in a narrow window it is a sheet that goes when something was chosen', async () => {
  await page.viewport(720, 520);
  await render(view);
  await expect.element(page.getByText('First')).not.toBeInTheDocument();
  await trigger.click();
  await page.getByRole('button', { name: 'First' }).click();
  await expect.element(page.getByText('First')).not.toBeInTheDocument();
  // Opening and closing the sheet did not touch the docked sidebar's own state, so that one is
  // still open.
  await page.viewport(1000, 600);
  await expect.element(page.getByText('First')).toBeVisible();
});

test('in a narrow window the sheet also goes when a shortcut has led to another page', async () => {
  await page.viewport(720, 520);
  const Pages = ({ shown }: { shown: string }) => {
    useSheetLeaves(shown);
    return `Shows ${shown}`;
  };
  const at = (shown: string) => (
    <SidebarProvider>
      <Sidebar>
        <Pages shown={shown} />
      </Sidebar>
      <SidebarTrigger />
    </SidebarProvider>
  );
  const { rerender } = await render(at('one'));
  await trigger.click();
  await expect.element(page.getByText('Shows one')).toBeVisible();
  // Nothing is clicked here: the changed page alone has to close the sheet, through
  // `useSheetLeaves`.
  await rerender(at('two'));
  await expect.element(page.getByText(/Shows/)).not.toBeInTheDocument();
});

test('closed to its icons a sidebar leaves a strip, in which the rows say their names when asked', async () => {
  await render(
    <SidebarProvider>
      <Sidebar collapsible="icon">
        <SidebarContent>
          <SidebarMenu>
            <SidebarMenuItem>
              <SidebarMenuButton tooltip="All sessions">
                <Inbox />
                <span>Sessions</span>
              </SidebarMenuButton>
              <SidebarMenuBadge>3</SidebarMenuBadge>
            </SidebarMenuItem>
          </SidebarMenu>
        </SidebarContent>
      </Sidebar>
      <SidebarInset>
        <SidebarTrigger />
      </SidebarInset>
    </SidebarProvider>,
  );
  const row = page.getByRole('button', { name: 'Sessions' });
  const tips = () => document.querySelectorAll('[data-slot=tooltip-content]').length;
  await row.hover();
  await expect.element(page.getByText('3')).toBeVisible();
  await trigger.click();
  // 48 is the icon strip: the panel stays at the window's edge and the page begins beside it.
  await comesToRest(0, 48);
  await expect.element(page.getByText('3')).not.toBeVisible();
  // The hover over the open sidebar's row has left no tooltip behind.
  expect(tips()).toBe(0);
  const size = () => {
    const { width, height } = row.element().getBoundingClientRect();
    return [width, height];
  };
  await expect.poll(size).toEqual([32, 32]);
  await row.hover();
  await expect.element(page.getByText('All sessions')).toBeVisible();
});

test('beside an inset sidebar the main area is a card, also while the sidebar is closed', async () => {
  await render(
    <SidebarProvider keyboardShortcut className="h-dvh">
      <Sidebar variant="inset" />
      <SidebarInset>Page</SidebarInset>
    </SidebarProvider>,
  );
  const margins = () => getComputedStyle(page.getByRole('main').element()).margin;
  // Top, right, bottom, left: no gap on the side of the open sidebar.
  expect(margins()).toBe('8px 8px 8px 0px');
  await userEvent.keyboard('{Control>}b{/Control}');
  // The sidebar takes no room now, so the 8 is the card's own left margin.
  await comesToRest(-256, 8);
  expect(margins()).toBe('8px');
});

test('a sidebar at the right grows to the left', async () => {
  await render(
    <SidebarProvider>
      <main className="flex-1">Page</main>
      <Sidebar side="right" />
    </SidebarProvider>,
  );
  const drag = pressRail();
  // At the right side a move to the left widens: -40 times -1 adds 40 to 256, and the panel begins
  // at 1000 - 296 = 704.
  drag.move(-40);
  drag.release();
  await comesToRest(1000 - 296, 0);
});
