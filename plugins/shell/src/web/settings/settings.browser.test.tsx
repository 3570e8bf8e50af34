/*
 * Drives the settings window in a real browser: search, keyboard focus, breadcrumbs, key
 * recording, text sizes, themes and refused saves. The tests of search, focus, breadcrumbs and
 * recording open the shell with a guest plugin whose one page holds 200 switches. The appearance
 * tests provide the appearance object themselves instead, so they decide how an update ends. Each
 * test renders the view before it navigates, and then finds things by role and accessible name.
 */
import { KernelError, type PluginSdk, kernelCommandPoint } from '@vorn/kernel';
import { appearanceObject, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { lateView, SettingRow, SettingsList, SettingsSectionHeading, Switch, useSettingsBreadcrumbs } from '@vorn/ui';
import { defaultAppearance } from '@vorn/ui/themes';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openShellWindow } from '../../testing/openShellWindow';

// The tests read the address, the stored last section and the pixel position of a row, so each has
// to start from the same values. The position expected in the search test holds for a window 800
// pixels high.
beforeEach(async () => {
  localStorage.clear();
  location.hash = '#/';
  await page.viewport(1200, 800);
});

/**
 * Far more rows than fit into 800 pixels, so a target such as Option 150 is only reached by
 * scrolling.
 */
const ROWS = Array.from({ length: 200 }, (_, index) => `Option ${index}`);

/**
 * Adds a crumb below that of the section. Choosing the section's crumb calls `back`, which changes
 * the state in GuestPage.
 */
function Details({ back }: { back: () => void }) {
  useSettingsBreadcrumbs([{ label: 'Details' }], { onSectionSelect: back });
  return <p>Within the page</p>;
}

/**
 * Switches between the list and Details by its own state, without navigating. The `setting` of a
 * row is the name that `openSettings` is given later, and `controlId` equals the id of the switch,
 * which is the control expected to get the focus.
 */
function GuestPage() {
  const [isNested, setNested] = useState(false);
  if (isNested) return <Details back={() => setNested(false)} />;
  return (
    <>
      <SettingsSectionHeading actions={<button onClick={() => setNested(true)}>Open details</button>} />
      <SettingsList>
        {ROWS.map((title, index) => (
          <SettingRow key={title} setting={`vorn.guest/option-${index}`} controlId={`option-${index}`} title={title}>
            <Switch id={`option-${index}`} />
          </SettingRow>
        ))}
      </SettingsList>
    </>
  );
}

/**
 * The ids declared here must match those used elsewhere: `guest` and `jump` in the two `implement`
 * calls below, and `option-N` in the rows of GuestPage.
 */
const openGuest = () =>
  openShellWindow({
    contributes: {
      'vorn.shell/settings-section': [{ id: 'guest', title: 'Guest', description: 'What the guest does.' }],
      'vorn.shell/setting': ROWS.map((title, index) => ({ id: `option-${index}`, title, section: 'guest' })),
      'kernel/command': [{ id: 'jump', title: 'Jump', category: 'Guest', keybinding: 'Ctrl+J' }],
    },
    web({ extensions }: PluginSdk) {
      // The page comes from an async loader, so it may appear after the navigation; the tests
      // therefore wait for its content.
      extensions.implement(settingsSectionPoint, 'guest', { component: lateView(async () => GuestPage) });
      // Does nothing when run: the tests only need the command to be there, with its title,
      // category and keys.
      extensions.implement(kernelCommandPoint, 'jump', () => {});
    },
  });

test('a search leads to the row of a plugin, each time anew, and leaves nothing of it in the address', async () => {
  const { view, navigation } = await openGuest();
  await render(view);
  await navigation.openSettings({});
  const search = page.getByRole('textbox', { name: 'Search settings' });
  await expect.element(search).toBeVisible();
  await userEvent.keyboard('/');
  // The ring is gone after two seconds, which a busy machine may need until it is looked for.
  const rings = vi.spyOn(Element.prototype, 'animate');
  // The first round goes to the hit with the arrow key, the second presses Enter in the field
  // itself. The second also starts with the guest page already open, so the focus, the ring and
  // the scrolling must happen again on a page that stays.
  for (const [number, keys] of [
    [150, '{ArrowDown}{Enter}'],
    [20, '{Enter}'],
  ] as const) {
    await search.fill(`option ${number}`);
    await userEvent.keyboard(keys);
    const control = page.getByRole('switch', { name: `Option ${number}`, exact: true });
    await expect.element(control).toHaveFocus();
    const row = control.element().closest('[data-setting]')!;
    // `contexts` holds the element that each `animate` call was made on. Other elements may be
    // animated too, so only the calls on this row count, and there must be exactly one.
    await vi.waitFor(() => expect(rings.mock.contexts.filter((ringed) => ringed === row)).toHaveLength(1));
    // Accepts a top edge between 380 and 500 pixels, which is well inside the window, and waits
    // because the scrolling may still be going on.
    await vi.waitFor(() => expect(Math.abs(row.getBoundingClientRect().top - 440)).toBeLessThan(60));
    // The address names the section alone. A target left in it would lead back to the row whenever
    // the address is read again.
    await vi.waitFor(() => expect(location.hash).toBe('#/settings/guest'));
  }
  rings.mockRestore();
  // The same way without a search: the setting is named directly.
  await navigation.openSettings({ setting: 'vorn.guest/option-70' });
  await expect.element(page.getByRole('switch', { name: 'Option 70', exact: true })).toHaveFocus();
  // As a German keyboard has it.
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: '/', shiftKey: true, bubbles: true }));
  await expect.element(search).toHaveFocus();
  // The first Escape empties the field and leaves the settings open, the second closes them and
  // leads back to where the test began.
  await userEvent.keyboard('{Escape}');
  await expect.element(search).toHaveValue('');
  await userEvent.keyboard('{Escape}');
  await expect.element(search).not.toBeInTheDocument();
  expect(location.hash).toBe('#/');
});

test('a screen reader says which page of the settings is open, and not all that stands there', async () => {
  const { view, navigation } = await openGuest();
  await render(view);
  // The focus goes to an element whose whole text is the section's title. On a container around
  // the page, the text would include all 200 rows.
  await navigation.openSettings({ section: 'guest' });
  // It reads the text of what has the keyboard.
  await expect.poll(() => document.activeElement?.textContent).toBe('Guest');
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('textbox', { name: 'Search settings' })).toHaveFocus();
});

test('an arrow key that is quicker than the list of hits leads into the new one', async () => {
  const { view, navigation } = await openGuest();
  await render(view);
  await navigation.openSettings({});
  const search = page.getByRole('textbox', { name: 'Search settings' });
  await search.fill('option 20');
  // The old hits have to be on screen first, or there would be no outdated list for the arrow key
  // to meet.
  await expect.element(page.getByRole('link', { name: 'Option 20 Guest' })).toBeVisible();
  const field = search.element() as HTMLInputElement;
  // In `option 20` the digits stand at 7 and 8, so replacing the range from 7 to 9 gives `option
  // 150`. `setRangeText` fires no event of its own, hence the input event after it.
  field.setRangeText('150', 7, 9);
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // React shows the letters now, and the hits in a task of their own.
  await Promise.resolve();
  // Dispatched directly, since a key sent through `userEvent` would take time in which the new
  // hits could appear.
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  // Checked at once, without polling: the focus must be right as soon as the key is handled. The
  // text is the hit's title and its section, with nothing between them.
  expect(document.activeElement?.textContent).toBe('Option 150Guest');
});

test('a page that shows something within itself is the way back in the breadcrumbs', async () => {
  const { view, navigation } = await openGuest();
  await render(view);
  await navigation.openSettings({ section: 'guest' });
  await expect.element(page.getByText('What the guest does.')).toBeVisible();
  await page.getByRole('button', { name: 'Open details' }).click();
  const crumbs = page.getByRole('navigation', { name: 'breadcrumb' });
  await expect.element(crumbs).toHaveTextContent('Settings/Guest/Details');
  // Leads to `onSectionSelect` in Details, so the list replaces the nested view although the
  // section stays the same.
  await crumbs.getByRole('button', { name: 'Guest' }).click();
  await expect.element(page.getByRole('heading', { name: 'Guest', level: 1 })).toBeVisible();
  await navigation.openSettings({ section: 'nowhere' });
  await expect.element(page.getByRole('heading', { name: 'Section not found' })).toBeVisible();
  // A section that does not exist shows its message but is not remembered as the last one.
  expect(localStorage.getItem('shell:settings-last-section')).toBe('guest');
});

test('while keys are recorded no shortcut answers, also when the recording ends by itself', async () => {
  const { view, navigation, kernel } = await openGuest();
  await render(view);
  await navigation.openSettings({ section: 'keyboard-shortcuts' });
  // The pattern fits both names of the button, `Change shortcut for Jump` and `Recording a new
  // shortcut for Jump`, so the locator finds it in either state.
  const chip = page.getByRole('button', { name: /shortcut for Jump/ });
  await chip.click();
  expect(kernel.keyboard.isRecording()).toBe(true);
  // A reserved chord is turned down with a message and the recording goes on, so Escape is needed
  // to end it. The old keys then show again.
  await userEvent.keyboard('{Control>}c{/Control}');
  await expect.element(chip).toHaveTextContent('Ctrl+C is reserved for Copy.');
  await userEvent.keyboard('{Escape}');
  await expect.element(chip).toHaveTextContent('Ctrl+J');
  expect(kernel.keyboard.isRecording()).toBe(false);
  // Records once more and leaves the page in the middle of it, so the recorder has to end the
  // recording as it is removed.
  await chip.click();
  await navigation.openSettings({ section: 'guest' });
  await vi.waitFor(() => expect(kernel.keyboard.isRecording()).toBe(false));
  // The search finds it by its category, and leads to the keys, not to what turns them off.
  await page.getByRole('textbox', { name: 'Search settings' }).fill('guest jump');
  await page.getByRole('link', { name: 'Jump' }).click();
  await expect.element(chip).toHaveFocus();
  // Tab goes from the keys to the button that turns them off, and Enter presses it. The focus must
  // come back to the keys, because that button is hidden once there are none.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(chip).toHaveFocus();
});

test('quick changes of the text sizes build on each other, also before the first one is saved', async () => {
  // Never settles, so no save is finished during the test and the provided state stays at the
  // defaults.
  const update = vi.fn(() => new Promise<typeof defaultAppearance>(() => {}));
  const { view, navigation } = await openShellWindow({
    main(sdk) {
      const provided = { initialState: defaultAppearance, methods: { update } };
      sdk.domainObjects.provide(appearanceObject, () => provided);
    },
  });
  await render(view);
  await navigation.openSettings({ section: 'appearance' });
  const press = async (slider: string, keys: string) => {
    (page.getByRole('slider', { name: slider }).element() as HTMLElement).focus();
    await userEvent.keyboard(keys);
  };
  // `press` takes the element at once without waiting for it, so the page has to be there before
  // the first call.
  await expect.element(page.getByRole('slider', { name: 'Chat text size' })).toBeInTheDocument();
  await press('Chat text size', '{ArrowRight}{ArrowRight}');
  await press('Interface text size', '{ArrowRight}');
  await vi.waitFor(() => expect(update).toHaveBeenCalledTimes(3));
  // Three key presses make three updates, and the last one carries the sum: two steps for the chat
  // and one for the interface. Had each change been counted from the saved state, the earlier
  // steps would be missing.
  expect(update).toHaveBeenLastCalledWith({ textSizes: { ui: 14, chat: 16 } }, expect.anything());
});

test('a theme is chosen by the first letters of its name', async () => {
  // Stays pending, so the name expected at the end must show before anything is saved.
  const update = vi.fn(() => new Promise<typeof defaultAppearance>(() => {}));
  const { view, navigation } = await openShellWindow({
    main(sdk) {
      const provided = { initialState: defaultAppearance, methods: { update } };
      sdk.domainObjects.provide(appearanceObject, () => provided);
    },
  });
  await render(view);
  await navigation.openSettings({ section: 'appearance' });
  const themes = page.getByRole('combobox', { name: 'Color theme' });
  await themes.click();
  await expect.element(page.getByRole('option', { name: 'Vorn' })).toHaveFocus();
  // The letters move the focus within the open list, and Enter takes the option they lead to.
  await userEvent.keyboard('gru{Enter}');
  await expect.element(themes).toHaveTextContent('Gruvbox');
});

test('a change that is not saved springs back, and says why', async () => {
  // Fails with a message of its own, which the page is expected to show word for word.
  const refuse = () => {
    throw new KernelError('BUSINESS', 'The disk is full.');
  };
  const { view, navigation } = await openShellWindow({
    main(sdk) {
      sdk.domainObjects.provide(appearanceObject, () => ({
        initialState: defaultAppearance,
        methods: { update: refuse },
      }));
    },
  });
  await render(view);
  await navigation.openSettings({ section: 'appearance' });
  const vibrancy = page.getByRole('switch', { name: 'Sidebar vibrancy' });
  await vibrancy.click();
  await expect.element(page.getByText('The disk is full.')).toBeVisible();
  // The click turned the switch off; being checked again, it shows the provided state and not the
  // refused one.
  await expect.element(vibrancy).toBeChecked();
});
