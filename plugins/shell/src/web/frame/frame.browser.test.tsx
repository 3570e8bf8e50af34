/*
 * Runs the whole shell window in a real browser with a small guest plugin and checks what a person
 * would see, type and click. A test declares contributions, implements them in its `web` hook,
 * renders the returned view, and then drives it through the navigation methods, the mouse or the
 * keyboard. Expectations on elements retry by themselves, while values read from the kernel, from
 * navigation state or from a measured box are polled with `vi.waitFor` where they settle late.
 * Storage and the address outlive a rendered view, so they are reset before each test.
 */
import { kernelCommandPoint, type PluginSdk } from '@vorn/kernel';
import { accountObject, initialAccountState } from '@vorn/plugin-core/contracts';
import {
  dialogPoint,
  mainPoint,
  navigationObject,
  type OverlayProps,
  rightSidebarPanelPoint,
  statusBarItemPoint,
  takeoverPoint,
} from '@vorn/plugin-shell/contracts';
import { Dialog, DialogContent, DialogTitle } from '@vorn/ui';
import { useState, createRef } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openShellWindow } from '../../testing/openShellWindow';

// The viewport is set as well because some tests measure pixels: in a narrower window the panel
// test could not reach its 500.
beforeEach(async () => {
  localStorage.clear();
  location.hash = '#/';
  await page.viewport(1200, 800);
});

/**
 * The input becomes part of the title, so a test can find a dialog by name and see which input it
 * got: `GuestDialog('A')` opened with 3 is called "A 3". It is rendered open at all times, and
 * only `close` takes it away.
 */
const GuestDialog =
  (title: string) =>
  ({ close, input }: OverlayProps) => (
    <Dialog open onOpenChange={(isOpen) => !isOpen && close()}>
      <DialogContent>
        <DialogTitle>{`${title} ${String(input)}`}</DialogTitle>
      </DialogContent>
    </Dialog>
  );

/**
 * The count lives in the component alone. It is a marker: "Home 1" still being there later shows
 * that the view was not mounted anew in between.
 */
const Home = () => {
  const [count, setCount] = useState(0);
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {`Home ${count}`}
    </button>
  );
};

/**
 * Opens a window whose guest has a main view called "Start". The test's own contributions are
 * spread last, so they are added to it and could also replace it.
 */
const openGuest = (options: Parameters<typeof openShellWindow>[0] = {}) =>
  openShellWindow({
    ...options,
    contributes: { 'vorn.shell/main': [{ id: 'home', title: 'Start' }], ...options.contributes },
    // This takes the place of the `web` that came with the spread options, so it has to call that
    // one itself, or the test's own views would never be implemented.
    web(sdk: PluginSdk) {
      sdk.extensions.implement(mainPoint, 'home', { component: Home });
      options.web?.(sdk);
    },
  });

test('a dialog that is asked for again comes to the top with what was given last', async () => {
  const { view, navigation } = await openGuest({
    contributes: {
      'vorn.shell/dialog': [
        { id: 'a', title: 'A' },
        { id: 'b', title: 'B' },
      ],
    },
    web({ extensions }) {
      extensions.implement(dialogPoint, 'a', GuestDialog('A'));
      extensions.implement(dialogPoint, 'b', GuestDialog('B'));
    },
  });
  await render(view);
  // A is opened with 1, B over it with 2, then A once more with 3. The last step must move the
  // open A up and replace its input.
  for (const [dialog, input] of [
    ['a', 1],
    ['b', 2],
    ['a', 3],
  ] as const) {
    await navigation.openDialog({ dialog: `vorn.guest/${dialog}`, input });
  }
  await expect.element(page.getByRole('dialog', { name: 'A 3' })).toBeVisible();
  // The dialog beneath carries the `data-modal-behind` mark, so this looks at the order of the two
  // and not only at their presence.
  expect(document.querySelector('[data-modal-behind][role=dialog]')?.textContent).toContain('B 2');
  // Escape must reach the top dialog alone: "A 3" goes, and B comes up with the input it was given
  // at first.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog', { name: 'B 2' })).toBeVisible();
  await expect.element(page.getByText('A 3')).not.toBeInTheDocument();
});

test('a take-over keeps the keyboard, lies under dialogs and goes with its condition', async () => {
  // The condition holds as long as the guest's own key `off` is not set, so the take-over may be
  // shown from the start.
  const { view, navigation, kernel } = await openGuest({
    contextKeys: [{ id: 'off', scope: 'window' }],
    contributes: {
      'vorn.shell/dialog': [{ id: 'a', title: 'A' }],
      'vorn.shell/takeover': [{ id: 'focus', title: 'Focus', when: { none: ['vorn.guest/off'] } }],
    },
    web({ extensions }) {
      extensions.implement(dialogPoint, 'a', GuestDialog('A'));
      extensions.implement(takeoverPoint, 'focus', ({ input }) => (
        <button type="button">{`Read ${String(input)}`}</button>
      ));
    },
  });
  await render(view);
  await navigation.openTakeover({ takeover: 'vorn.guest/focus', input: 'this' });
  await expect.element(page.getByRole('region', { name: 'Focus' })).toBeVisible();
  expect(kernel.contextKeys.get('vorn.shell/takeoverShown')).toBe(true);
  // Tabbing goes on for longer than the take-over has controls, so the focus would get to the page
  // beneath if it could. "Home 0" would then be in the set. Steps that end on the body are left
  // out, as no control has the focus there.
  const reached = new Set<string | null>();
  for (let step = 0; step < 12; step += 1) {
    await userEvent.tab();
    if (document.activeElement !== document.body) reached.add(document.activeElement!.textContent);
  }
  expect([...reached]).toEqual(['Read this']);

  await navigation.openDialog({ dialog: 'vorn.guest/a', input: 1 });
  const dialog = page.getByRole('dialog', { name: 'A 1' });
  await expect.element(dialog).toBeVisible();
  const { left, top, width, height } = dialog.element().getBoundingClientRect();
  // An element can count as visible while another one covers it. Asking the browser what lies at
  // the dialog's centre shows that the dialog really is painted above the take-over.
  expect(dialog.element().contains(document.elementFromPoint(left + width / 2, top + height / 2))).toBe(true);
  await userEvent.keyboard('{Escape}');

  // Nobody closes the take-over here. Setting the key makes its condition false, and that alone
  // must bring the page back and reset `takeoverShown`.
  kernel.sdkFor('vorn.guest').context.set('off', true);
  await vi.waitFor(() => expect(kernel.contextKeys.get('vorn.shell/takeoverShown')).toBe(false));
  await expect.element(page.getByRole('button', { name: 'Home 0' })).toBeVisible();
});

test('what crashes over the page closes and says so, and can be opened anew', async () => {
  // One component serves as both dialog and take-over. It throws while rendering until this flag
  // is turned, so the same contribution can first crash and later work.
  let isBroken = true;
  const Guest = () => {
    if (isBroken) throw new Error('broken');
    return <p>It works</p>;
  };
  const { view, navigation, kernel } = await openGuest({
    contributes: {
      'vorn.shell/dialog': [{ id: 'a', title: 'A' }],
      'vorn.shell/takeover': [{ id: 'focus', title: 'Focus' }],
    },
    web({ extensions }) {
      extensions.implement(dialogPoint, 'a', Guest);
      extensions.implement(takeoverPoint, 'focus', Guest);
    },
  });
  await render(view);
  await navigation.openDialog({ dialog: 'vorn.guest/a' });
  await expect.element(page.getByText('“A” stopped working')).toBeVisible();
  await navigation.openTakeover({ takeover: 'vorn.guest/focus' });
  await expect.element(page.getByText('“Focus” stopped working')).toBeVisible();
  // `elements()` reads the page at once and does not wait, so this check is only worth something
  // after both messages have appeared.
  expect(page.getByText('Try again').elements()).toEqual([]);
  // A take-over that has crashed must not count as shown, or whatever depends on this key would
  // act as if the window were still covered.
  expect(kernel.contextKeys.get('vorn.shell/takeoverShown')).toBe(false);
  isBroken = false;
  // After a crash it is opening it again that renders the component anew, now with the flag
  // turned.
  await navigation.openTakeover({ takeover: 'vorn.guest/focus' });
  await expect.element(page.getByText('It works')).toBeVisible();
});

test('the settings lie over the home view, which stays as it was', async () => {
  const { view, navigation } = await openGuest();
  await render(view);
  // Raises the count to 1, so that a home view mounted anew would give itself away as "Home 0"
  // after the settings close.
  await page.getByRole('button', { name: 'Home 0' }).click();
  await expect.element(page.getByRole('heading', { name: 'Start' })).toBeVisible();
  await navigation.openSettings({ section: 'vorn.shell/about' });
  await expect.element(page.getByRole('heading', { name: 'About' })).toBeVisible();
  // The section is asked for by its full key `vorn.shell/about`, while the address has only
  // `about`.
  expect(location.hash).toBe('#/settings/about');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Home 1' })).toBeVisible();
  // No route matches this path, so the router's not-found component shows the home view. The top
  // bar does not count the path as home and leaves out the title. The pattern leaves the count
  // open, since this is another place in the tree.
  await navigation.navigate({ path: '/nowhere' });
  await expect.element(page.getByRole('heading', { name: 'Start' })).not.toBeInTheDocument();
  await expect.element(page.getByText(/^Home/)).toBeVisible();
});

test('the settings that the agent opens wait until nobody writes', async () => {
  const { view, navigation } = await openGuest();
  await render(view);
  // The field is put straight into the body, outside the rendered view, so unmounting would not
  // remove it. The cleanup is registered at once and therefore also runs when the test fails.
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  field.focus();
  await userEvent.keyboard('one');
  await navigation.openSettings({ section: 'vorn.shell/about' });
  // The request has already been made at this point, yet the second word must still land in the
  // field. Settings that opened at once would take the focus and leave only "one".
  await userEvent.keyboard(' two');
  expect(field.value).toBe('one two');
  // Nothing asks for the settings a second time: they have to come by themselves once the typing
  // has paused.
  await expect.element(page.getByRole('heading', { name: 'About' })).toBeVisible();
});

test('Back leads to the whole address, whatever the page has before its “#”', async () => {
  // A precondition, not a result: if the test page had no search of its own, the test could not
  // show that it stays out of the path.
  expect(location.search).not.toBe('');
  const { view, navigation, guest } = await openGuest();
  await render(view);
  // The space, `?` and `#` in the value would cut the address short or split it wrongly if they
  // were not escaped on the way out and read back on the way in.
  const place = { path: '/settings/about', search: { from: 'here', to: '/a b?c#d' } };
  const current = () => guest.get(navigationObject)!.getState().windows.main;
  await navigation.navigate(place);
  await vi.waitFor(() => expect(current()).toEqual(place));
  await navigation.navigate({ path: '/' });
  await vi.waitFor(() => expect(current()).toEqual({ path: '/', search: {} }));
  history.back();
  await vi.waitFor(() => expect(current()).toEqual(place));
  // An address set by hand makes a history entry without the router's state, so this goes through
  // the fallback in `parseLocation`. The search of the earlier place must not linger.
  location.hash = '#/settings/appearance';
  await vi.waitFor(() => expect(current()).toEqual({ path: '/settings/appearance', search: {} }));
});

test('after settings that were opened by mouse, what is typed goes into the page', async () => {
  // Opens the window without `openGuest`, because this main view needs a `takeKeyboard` of its
  // own.
  const { view } = await openShellWindow({
    contributes: { 'vorn.shell/main': [{ id: 'home', title: 'Start' }] },
    web({ extensions }) {
      const task = createRef<HTMLInputElement>();
      extensions.implement(mainPoint, 'home', {
        component: () => <input ref={task} aria-label="Task" />,
        // The ref is shared with the component above, so the focus goes to the input that is
        // mounted now, and nothing happens when there is none.
        takeKeyboard: () => task.current?.focus(),
      });
    },
  });
  await render(view);
  // The click goes to a button outside the page. After Escape the focus must be in the page's
  // input and not stay with that button.
  await page.getByRole('button', { name: 'Settings' }).click();
  await expect.element(page.getByRole('heading', { name: 'About' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('textbox', { name: 'Task' })).toHaveFocus();
});

test('a panel starts as wide as it wants, and stays as the person left it', async () => {
  // Both windows are opened from the same options, so a different starting width in the second one
  // can only come from what was stored.
  const options = {
    contributes: { 'vorn.shell/right-sidebar-panel': [{ id: 'notes', title: 'Notes', width: 500 }] },
    web({ extensions }: PluginSdk) {
      extensions.implement(rightSidebarPanelPoint, 'notes', { component: () => <p>My notes</p> });
    },
  };
  const first = await render((await openGuest(options)).view);
  const panel = page.getByRole('complementary', { name: 'Notes' });
  // The panel folds in with an animation, so its width is polled until it settles.
  const widthIs = (width: number) =>
    vi.waitFor(() => expect(panel.element().getBoundingClientRect().width).toBe(width));
  await page.getByRole('button', { name: 'Notes' }).click();
  await widthIs(500);
  const handle = page.getByRole('separator', { name: 'Resize right sidebar' });
  (handle.element() as HTMLElement).focus();
  // The handle is at the panel's left edge, so the right arrow makes the panel narrower. Twenty
  // large steps are more than it takes, and the panel stops at its minimum of 280.
  await userEvent.keyboard('{Shift>}{ArrowRight>20/}{/Shift}');
  await widthIs(280);
  // However wide it is made, the page stays wide enough to be read.
  await userEvent.keyboard('{Shift>}{ArrowLeft>60/}{/Shift}');
  // Here it is the page that is measured: the panel may grow only until the page is down to 320.
  await vi.waitFor(() => expect(page.getByRole('main').element().getBoundingClientRect().width).toBe(320));
  await userEvent.keyboard('{Shift>}{ArrowRight>60/}{/Shift}');
  await widthIs(280);
  await first.unmount();

  await render((await openGuest(options)).view);
  await page.getByRole('button', { name: 'Notes' }).click();
  // The panel declares 500, but the width left in the first window wins.
  await widthIs(280);
  await page.getByRole('button', { name: 'Close Notes' }).click();
  await expect.element(page.getByText('My notes')).not.toBeInTheDocument();
});

test('the status bar shows its items, and none that is not what it says it is', async () => {
  // The warning is expected, so it is kept out of the console and recorded for the check at the
  // end.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const run = vi.fn();
  const { view } = await openGuest({
    contributes: {
      'kernel/command': [{ id: 'run', title: 'Run' }],
      'vorn.shell/status-bar-item': [
        { id: 'branch', title: 'Branch', kind: 'action', align: 'start' },
        { id: 'model', title: 'Model', kind: 'popover' },
        { id: 'wrong', title: 'Wrong', kind: 'popover' },
        { id: 'bare', title: 'Bare', command: 'vorn.guest/run' },
        { id: 'silent', title: 'Silent' },
      ],
    },
    web({ extensions }) {
      extensions.implement(kernelCommandPoint, 'run', run);
      extensions.implement(statusBarItemPoint, 'branch', {
        kind: 'action',
        // A trigger draws nothing itself. It hands its label, tone and visibility to `children`,
        // and the bar makes the button from them.
        Trigger: ({ children }) => children({ label: 'main', tone: 'warning', hidden: false }),
      });
      extensions.implement(statusBarItemPoint, 'model', {
        kind: 'popover',
        Content: ({ close }) => (
          <button type="button" onClick={close}>
            Choose
          </button>
        ),
      });
      // Declared a popover but implemented as a view: the bar must leave it out and warn.
      extensions.implement(statusBarItemPoint, 'wrong', { kind: 'view', Component: () => <b>Wrong</b> });
    },
  });
  await render(view);
  await expect.element(page.getByRole('button', { name: 'Branch' })).toHaveAttribute('data-tone', 'warning');
  // This item has no implementation, only a command in its declaration, and a click must run that
  // command.
  await page.getByRole('button', { name: 'Bare' }).click();
  expect(run).toHaveBeenCalledOnce();
  await page.getByRole('button', { name: 'Model' }).click();
  await page.getByRole('button', { name: 'Choose' }).click();
  await expect.element(page.getByRole('button', { name: 'Choose' })).not.toBeInTheDocument();
  await expect.element(page.getByText('Wrong')).not.toBeInTheDocument();
  expect(warn).toHaveBeenCalledWith(
    '[vorn.shell] vorn.guest/wrong is declared a popover status item but implemented as a view.',
  );
  warn.mockRestore();
});

test("the window's first picture waits until it is known who is signed in, but not for the network", async () => {
  // Gets its real body once the core provides the account, so it may only be called after the
  // window has been opened.
  let signIn = () => {};
  const { view } = await openGuest({
    core({ domainObjects }) {
      const methods = {} as never;
      // The account starts in its initial state, in which nothing is known yet. The methods can
      // stay empty, as the test changes the state directly.
      const account = domainObjects.provide(accountObject, () => ({ initialState: initialAccountState, methods }));
      signIn = () => account.update((state) => ({ ...state, connection: 'connected', signedIn: true }));
    },
  });
  await render(view);
  const loading = page.getByRole('status', { name: 'Loading account' });
  await expect.element(loading).toHaveAttribute('data-awaited');
  signIn();
  // The status must still be on the page for this to pass: it goes on loading, but the first
  // picture no longer waits for it.
  await expect.element(loading).not.toHaveAttribute('data-awaited');
});
