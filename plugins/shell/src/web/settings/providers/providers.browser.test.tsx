import { KernelError, type MethodImplementations } from '@vorn/kernel';
import { type AiProviderInfo, type CustomAiProvider, modelsObject } from '@vorn/plugin-core/contracts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openShellWindow } from '../../../testing/openShellWindow';

// Storage and address outlive a test in the same page, so both are reset. The fixed viewport
// matters to the tests that depend on how much of a list fits.
beforeEach(async () => {
  localStorage.clear();
  location.hash = '#/';
  await page.viewport(1200, 900);
});

/**
 * Starts from a provider that is not connected; the given fields go last and override the
 * defaults.
 */
const provider = (id: string, fields: Partial<AiProviderInfo> = {}): AiProviderInfo => ({
  id,
  name: `Provider ${id}`,
  connected: false,
  env: [],
  canDisconnect: false,
  ...fields,
});
const ownKey = { connected: true, source: 'api', canDisconnect: true } as const;

/**
 * The key is masked here, as the editor is not meant to show it. Two headers and a model whose
 * name differs from its id let the tests see whether an edit preserves them.
 */
const stored: CustomAiProvider = {
  aiProviderId: 'mine',
  name: 'Mine',
  baseUrl: 'http://127.0.0.1:9/v1',
  apiKey: '********',
  headers: { A: '1', B: '2' },
  models: [{ modelId: 'm', name: 'Shown as M', contextWindow: 1000 }],
};

/** The page, over a main process that knows these providers and notes what it is asked. */
async function openProviders(
  providers: AiProviderInfo[],
  methods: Partial<MethodImplementations<typeof modelsObject>> = {},
  { ready = true } = {},
) {
  // Does nothing until core has run and put in the function that marks the state as ready. The
  // returned object is made after that, so the caller gets the real one.
  let setReady = () => {};
  const { view, navigation } = await openShellWindow({
    core(sdk) {
      const models = sdk.domainObjects.provide(modelsObject, () => ({
        initialState: {
          ready,
          followingAccount: false,
          aiProviders: Object.fromEntries(providers.map((entry) => [entry.id, entry])),
          models: {},
          defaults: {},
          preferences: { byAgent: {}, variants: {}, recent: [], favorites: [], autoFreeModels: false },
          gatewayCatalog: { details: [], fetchedAt: null },
        },
        methods: { cancelAiProviderOAuth() {}, ...methods } as MethodImplementations<typeof modelsObject>,
      }));
      setReady = () => models.update((state) => ({ ...state, ready: true }));
    },
  });
  await render(view);
  await navigation.openSettings({ section: 'ai-providers' });
  // Waits for the page itself, so a test can begin to click at once.
  await expect.element(addButton).toBeVisible();
  return { setReady };
}

const addButton = page.getByRole('button', { name: 'Add AI Provider' });
const dialog = (name: string | RegExp) => page.getByRole('dialog', { name });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('of hundreds of providers only those in view are drawn, and a search finds the others', async () => {
  await openProviders(Array.from({ length: 300 }, (_, index) => provider(String(index))));
  await addButton.click();
  const entries = dialog('Add AI Provider').getByRole('button', { name: /^Provider/ });
  await expect.element(entries.first()).toBeVisible();
  // All 300 would be buttons if the list were not virtual. The bound is loose, since the exact
  // number depends on the height and the overscan.
  expect(entries.elements().length).toBeLessThan(60);
  const search = page.getByRole('textbox', { name: 'Search providers' });
  await expect.element(search).toHaveFocus();
  // Typed without a click, which works only because the search field has taken the keyboard.
  await userEvent.keyboard('29');
  await expect.element(entries.first()).toHaveTextContent('Provider 129');
  // The names with 29 in them are 29, 129 and 229, and the ten from 290 to 299: 13 in all.
  // Compared as text, 129 comes before 229 and 29.
  expect(entries.elements()).toHaveLength(13);
  // The blank at the end is missing from the expected message, which shows the trimmed query.
  await search.fill('nothing like it ');
  await expect.element(page.getByText('No providers match “nothing like it”.')).toBeVisible();
});

test('Escape closes what is on top alone, and nothing while a key is on its way', async () => {
  // Replaced as soon as a connection is asked for, so the test decides when the refusal comes and
  // can press Escape before it.
  let refuse = () => {};
  const connectAiProvider = () =>
    new Promise<void>((_, reject) => {
      refuse = () => reject(new KernelError('BUSINESS', 'Zeta refused this key: No.'));
    });
  await openProviders([provider('zeta', { name: 'Zeta' }), provider('mine', { connected: true, source: 'custom' })], {
    connectAiProvider,
  });
  await addButton.click();
  await button('Zeta').click();
  await expect.element(page.getByLabelText('API key', { exact: true })).toHaveFocus();
  // Sends the form while it is empty; the complaint comes from the form, and the keyboard stays in
  // the field for the next letters.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('API key is required')).toBeVisible();
  await userEvent.keyboard('k{Enter}');
  await expect.element(button('Connecting…')).toBeDisabled();
  // The call has not been settled yet, so this Escape must leave the dialog standing.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('Add Zeta')).toBeVisible();
  refuse();
  // Said once, in the form, which still holds the key and the keyboard.
  await expect.element(page.getByText('Zeta refused this key: No.')).toBeVisible();
  await expect.element(page.getByLabelText('API key', { exact: true })).toHaveValue('k');
  await expect.element(page.getByLabelText('API key', { exact: true })).toHaveFocus();
  // With the call settled, Escape closes the dialog, and the keyboard goes back to the button that
  // opened it.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('Add Zeta')).not.toBeInTheDocument();
  await expect.element(addButton).toHaveFocus();

  await button('Delete Provider mine').click();
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  // The confirmation lies over the settings, and only the upper of the two may go.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await expect.element(dialog('Settings')).toBeVisible();
});

test('a sign-in that was left cannot close the dialog or move it on', async () => {
  // Collects the resolver of each completion call, so that the first sign-in can be approved after
  // the second has begun.
  const approvals: (() => void)[] = [];
  const cancelled = vi.fn();
  const device = provider('device', { name: 'Device', authMethods: [{ type: 'oauth', label: 'Browser' }] });
  await openProviders([device], {
    authorizeAiProviderOAuth: () => ({ url: '', method: 'auto', instructions: 'Enter code: AB-12 in the browser' }),
    completeAiProviderOAuth: () => new Promise<void>((approve) => approvals.push(approve)),
    cancelAiProviderOAuth: () => cancelled(),
  });
  await addButton.click();
  await button('Device').click();
  await expect.element(page.getByText('AB-12', { exact: true })).toBeVisible();
  // Leaves the first sign-in unfinished; the page is expected to report this through
  // cancelAiProviderOAuth before the second starts.
  await button('Back').click();
  await vi.waitFor(() => expect(cancelled).toHaveBeenCalled());
  await button('Device').click();
  await vi.waitFor(() => expect(approvals).toHaveLength(2));
  // Approves the sign-in that was left, while the second still waits.
  approvals[0]?.();
  // That nothing happens cannot be awaited, so two frames give a wrong reaction the time to show.
  await new Promise((frame) => requestAnimationFrame(() => requestAnimationFrame(frame)));
  await expect.element(page.getByText('Waiting for authorization…')).toBeVisible();
  // The approval of the present sign-in does close the dialog, which shows that the first was
  // ignored for being stale and not because approvals have no effect.
  approvals[1]?.();
  await expect.element(dialog('Add Device')).not.toBeInTheDocument();
});

test('an edit leaves the stored key alone, and takes along what was typed but not added', async () => {
  const saved: CustomAiProvider[] = [];
  await openProviders([provider('mine', { name: 'Mine', connected: true, source: 'custom' })], {
    // The record is returned on each reading, so the check before saving finds no difference and
    // lets the save through.
    customAiProvider: () => stored,
    saveCustomAiProvider: (record) => void saved.push(record),
  });
  // The record holds a mask as its key, yet the field must open empty.
  const open = async () => {
    await page.getByRole('button', { name: 'Toggle Mine settings' }).first().click();
    await expect.element(page.getByLabelText('API key', { exact: true })).toHaveValue('');
  };
  await open();
  // Typed but not added. The save below is expected to take it in as a model, trimmed to "n", with
  // the id as its name too.
  await page.getByRole('textbox', { name: 'Model ID' }).fill(' n ');
  await button('Save changes').click();
  await vi.waitFor(() => expect(saved).toHaveLength(1));
  // A property that is missing means that the key was not touched; after the stored key is
  // removed, the second save does carry one.
  expect(saved[0]).not.toHaveProperty('apiKey');
  expect(saved[0]).toMatchObject({
    aiProviderId: 'mine',
    headers: { A: '1', B: '2' },
    models: [
      { modelId: 'm', name: 'Shown as M', contextWindow: 1000 },
      { modelId: 'n', name: 'n' },
    ],
  });
  await expect.element(button('Save changes')).not.toBeInTheDocument();
  // Saving closes the row, and the keyboard returns to its toggle instead of falling to the body.
  await expect.element(page.getByRole('button', { name: 'Toggle Mine settings' }).first()).toHaveFocus();
  await open();
  await button('Remove stored key').click();
  // A double click may remove only one header. B then moves up to number 1, and the single click
  // after it removes that. Had the double click taken both, there would be no button left for the
  // next line to find.
  await button('Remove header 1').dblClick();
  await button('Remove header 1').click();
  await button('Save changes').click();
  await vi.waitFor(() => expect(saved).toHaveLength(2));
  expect(saved[1]?.apiKey).toBe('');
  // With the last header gone the property is left out, not sent as an empty object.
  expect(saved[1]).not.toHaveProperty('headers');
});

test('what was written into the file while the form was open is not undone', async () => {
  const save = vi.fn();
  // A variable read at each call, so the test can change the record between the opening of the
  // form and its saving.
  let present = stored;
  await openProviders([provider('mine', { name: 'Mine', connected: true, source: 'custom' })], {
    customAiProvider: () => present,
    saveCustomAiProvider: save,
  });
  await page.getByRole('button', { name: 'Toggle Mine settings' }).first().click();
  await page.getByRole('textbox', { name: 'Provider name' }).fill('Ours');
  // Stands for an edit of the file by hand. The added model makes the second reading differ from
  // the first, which must stop the save.
  present = { ...stored, models: [...stored.models, { modelId: 'by-hand', name: 'By hand' }] };
  await button('Save changes').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Mine has been changed elsewhere');
  // Checked after the alert has appeared, when the comparison is over and a save would already
  // have been called.
  expect(save).not.toHaveBeenCalled();
});

test('a form that cannot be sent leads the keyboard to what is wrong', async () => {
  // With no providers to choose from, the button leads straight to the form for a custom one.
  await openProviders([]);
  await addButton.click();
  await page.getByRole('textbox', { name: 'Provider name' }).fill('Mine');
  await userEvent.keyboard('{Enter}');
  const address = page.getByRole('textbox', { name: 'Base URL' });
  // The name is filled in, so the first field at fault is the address, and the keyboard has to
  // land there.
  await expect.element(address).toHaveFocus();
  await expect.element(address).toHaveAccessibleDescription('Base URL must start with http:// or https://');
  // Typed without a click, so the letters reach the field only if it has the keyboard. The
  // complaint must go as the text changes, before another attempt to send.
  await userEvent.keyboard('http://127.0.0.1:9');
  await expect.element(address).toHaveValue('http://127.0.0.1:9');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a long list of models stays where the person has scrolled it', async () => {
  await openProviders([]);
  await addButton.click();
  await page.getByRole('textbox', { name: 'Model ID' }).click();
  // Nine models are more than the table shows at once, so it has something to scroll.
  for (let number = 0; number < 9; number += 1) {
    // The button gives the keyboard back to the field.
    await userEvent.keyboard(`m${number}`);
    await button('Add').click();
  }
  const rows = page.getByRole('table', { name: 'Models' }).getByRole('rowgroup').element();
  // Adding a model moves the table down to it; the test waits for that before it scrolls by hand.
  await vi.waitFor(() => expect(rows.scrollTop).toBeGreaterThan(0));
  rows.scrollTop = 0;
  // Changes a model without adding one. The table must not take this for an addition and run down
  // to its end again.
  await page.getByRole('checkbox', { name: 'Reasoning support for m0' }).click();
  await expect.element(page.getByRole('checkbox', { name: 'Reasoning support for m0' })).toBeChecked();
  expect(rows.scrollTop).toBe(0);
});

test('an error stands in the editor that caused it, and above the list once that is closed', async () => {
  await openProviders([provider('a', { ...ownKey, name: 'Alpha' }), provider('b', { ...ownKey, name: 'Beta' })], {
    connectAiProvider: () => Promise.reject(new KernelError('BUSINESS', 'Refused.')),
  });
  const toggle = (name: string) => page.getByRole('button', { name: `Toggle ${name} settings` }).first();
  await toggle('Alpha').click();
  // Both editors are open at once, so an error shown in the wrong one would be seen.
  await toggle('Beta').click();
  await page.getByRole('region', { name: 'Alpha settings' }).getByLabelText('API key', { exact: true }).fill('k');
  await userEvent.keyboard('{Enter}');
  const alerts = page.getByRole('alert');
  const inEditor = page.getByRole('region', { name: 'Alpha settings' }).getByRole('alert');
  await expect.element(inEditor).toHaveTextContent('Refused.');
  // Counted over the whole page: neither the editor of Beta nor the place above the list may
  // repeat the error.
  expect(alerts.elements()).toHaveLength(1);
  await toggle('Alpha').click();
  await expect.element(inEditor).not.toBeInTheDocument();
  // With its editor closed the error has nowhere else to stand, so it moves above the list instead
  // of vanishing.
  await expect.element(alerts).toHaveTextContent('Refused.');
});

test('a list that could not be read says why, and is there after another try', async () => {
  // The first refresh is the one the page makes by itself and it fails; the second comes from the
  // button and makes the state ready.
  let attempts = 0;
  const { setReady } = await openProviders(
    [provider('a', { ...ownKey, name: 'Alpha' })],
    {
      refresh() {
        attempts += 1;
        if (attempts === 1) throw new KernelError('UNAVAILABLE', 'The server is off.');
        setReady();
      },
    },
    { ready: false },
  );
  await expect.element(page.getByRole('alert')).toHaveTextContent('The server is off.');
  // Without a list there is nothing to add to, so the button waits.
  await expect.element(addButton).toBeDisabled();
  await button('Try again').click();
  await expect.element(page.getByText('Alpha')).toBeVisible();
  // The error of the first try must not outlive the second.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
