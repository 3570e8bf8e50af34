/*
 * Drives the first run in a real browser window, with two small steps in place of real ones and a
 * stand-alone `onboardingObject` that only notes which of its methods were called. `openFirstRun`
 * opens the window and waits until the first step has the keyboard, so each test starts from
 * there. The tests then follow the focus, the list of outcomes and the address to see how the run
 * goes on, ends, and holds back other dialogs.
 */
import type { PluginSdk } from '@vorn/kernel';
import { dispatchUnlessModal } from '@vorn/kernel/window';
import { mainPoint, onboardingObject, onboardingStepPoint } from '@vorn/plugin-shell/contracts';
import { createRef, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openShellWindow } from '../../testing/openShellWindow';
import { LateSettings } from '../settings/LateSettings';

beforeEach(async () => {
  // The address outlives a test, and the last test leaves it at the settings.
  location.hash = '#/';
  await page.viewport(1000, 700);
});

/** A first run of two steps, of which the second shows something else after a click. */
async function openFirstRun() {
  const outcomes: string[] = [];
  const { view, kernel, navigation } = await openShellWindow({
    contributes: {
      'vorn.shell/main': [{ id: 'home' }],
      'vorn.shell/onboarding-step': [
        { id: 'name', label: 'Name', priority: 2 },
        { id: 'place', label: 'Place', priority: 1 },
      ],
    },
    // These methods leave the state as it is, so the run closes because the host remembers that it
    // is done, not because the state says so.
    main: (sdk) =>
      void sdk.domainObjects.provide(onboardingObject, () => ({
        initialState: { outcome: null, version: null },
        methods: {
          complete: () => void outcomes.push('completed'),
          skip: () => void outcomes.push('skipped'),
          markShown: () => void outcomes.push('shown'),
        },
      })),
    web({ extensions }: PluginSdk) {
      const task = createRef<HTMLInputElement>();
      extensions.implement(mainPoint, 'home', {
        component: () => <input ref={task} aria-label="First task" />,
        takeKeyboard: () => task.current?.focus(),
      });
      extensions.implement(onboardingStepPoint, 'name', {
        Step: ({ children: show }) => show({ title: 'Your name', body: <input aria-label="Name" /> }),
      });
      extensions.implement(onboardingStepPoint, 'place', {
        // The choice is kept inside the step: a click calls `show` again with another body under
        // the same title, so the dialog stays and only its content changes.
        Step({ children: show }) {
          const [isChosen, setChosen] = useState(false);
          const choices = (
            <button type="button" onClick={() => setChosen(true)}>
              Here
            </button>
          );
          return show({ title: 'Your place', body: isChosen ? <input aria-label="Street" /> : choices });
        },
      });
    },
  });
  await render(view);
  await expect.element(page.getByRole('dialog', { name: 'Your name' })).toHaveFocus();
  return { outcomes, kernel, navigation };
}

const pressUntil = async (key: string, name: string) => {
  // Gives up after 12 presses without failing by itself; the expectations that follow then show
  // that the wrong element was reached.
  for (let step = 0; step < 12 && document.activeElement?.textContent !== name; step += 1) {
    await userEvent.keyboard(`{${key}}`);
  }
};

test('the first run needs only the keyboard, which goes on in the page afterwards', async () => {
  const { outcomes } = await openFirstRun();
  await pressUntil('Tab', 'Continue');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('dialog', { name: 'Your place' })).toHaveFocus();
  await pressUntil('Tab', 'Here');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Street')).toBeVisible();
  // The pressed button is gone, and the focus with it. `StepContent` takes the focus in that case,
  // so a single Tab has to reach the new field.
  await userEvent.tab();
  await expect.element(page.getByLabelText('Street')).toHaveFocus();
  await pressUntil('Tab', 'Exit setup');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('First task')).toHaveFocus();
  // Leaving from the last step counts as completed, because `onExit` calls `next` there and no
  // step follows. 'shown' must come first and only once, although the host rendered many times.
  await vi.waitFor(() => expect(outcomes).toEqual(['shown', 'completed']));
});

test('leaving before the last step skips the rest', async () => {
  const { outcomes } = await openFirstRun();
  // Nothing comes before the first step, so there is nowhere to go back to.
  expect(page.getByRole('button', { name: 'Back' }).elements()).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByLabelText('First task')).toHaveFocus();
  await vi.waitFor(() => expect(outcomes).toEqual(['shown', 'skipped']));
});

test('nothing opens over the first run; what a link leads to is there afterwards', async () => {
  const { kernel, navigation } = await openFirstRun();
  await LateSettings.preload();
  dispatchUnlessModal(kernel, 'Ctrl+Comma');
  await kernel.commands.execute('vorn.shell/open-settings');
  // Neither the shortcut nor the command may have moved the address while the first run is open.
  expect(location.hash).toBe('#/');
  await navigation.navigate({ path: '/settings' });
  await vi.waitFor(() => expect(location.hash).toBe('#/settings'));
  const settings = page.getByRole('dialog', { name: 'Settings' });
  // The address has changed, yet the dialog must wait; it appears only after Escape has ended the
  // run.
  expect(settings.elements()).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(settings).toBeVisible();
});
