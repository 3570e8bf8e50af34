/*
 * Runs the whole page in a browser against a main kernel and a renderer kernel that are joined in
 * memory. openPage builds both, with default answers that a test can replace, and hands back ways
 * to close the page and to change the access to the catalog. The tests then work through roles and
 * labels as a user would, and look at what reached the mocked methods. Kernels and query cache are
 * made anew for each call, so tests do not share data.
 */
import '@vorn/ui/styles.css';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { KernelError, kernelFlagsObject, type MethodImplementations } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { Toaster, TooltipProvider } from '@vorn/ui';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  type CatalogDescriptor,
  CatalogModel,
  type HardwareProfile,
  type LocalModel,
  localInferencePlugin,
  localModelsObject,
  MODEL_CATALOG_FLAG,
  modelServerObject,
  type ModelSettings,
  type ServerSettings,
} from '../../contracts';
import { LocalModelServerPage } from './LocalModelServerPage';

/**
 * Bytes in one gibibyte, so 16 * GIB is 17179869184.
 */
const GIB = 2 ** 30;

const hardware: HardwareProfile = {
  name: 'Laptop',
  kind: 'unified-memory',
  accelerator: 'metal',
  memoryTotalBytes: 16 * GIB,
  systemMemoryTotalBytes: 16 * GIB,
  memoryBandwidthGBps: 100,
};

/**
 * Parsing with the schema makes a fixture that does not fit the contract fail right here. The
 * parameter count goes round in forties: index 39 gives 40 billion, index 40 gives 1 billion
 * again.
 */
const catalogModel = (index: number) =>
  CatalogModel.parse({
    id: `model-${index}`,
    name: `Model ${index}`,
    description: '',
    numParameters: (1 + (index % 40)) * 1e9,
    modelType: 'Text generation',
    publisher: 'qwen',
    libraryName: '',
    license: '',
    contextWindowSize: 4096,
    quantizations: [{ id: 'q4', method: 'Q4_K_M', sizeBytes: GIB, sha256: 'a'.repeat(64) }],
    capabilities: { chat: true, embedding: false, vision: false, toolCalling: false },
  });

/**
 * It names no catalog, so the page does not wait for a catalog list before it shows this model.
 */
const model: LocalModel = { id: 'tiny', name: 'Tiny', path: '/tiny.gguf', available: true, addedAt: 0 };

interface PageOptions {
  models?: LocalModel[];
  access?: CatalogDescriptor['access'];
  /**
   * Methods of both objects go into one bag, which is spread into both providers below.
   */
  methods?: Partial<MethodImplementations<typeof modelServerObject> & MethodImplementations<typeof localModelsObject>>;
}

/** The page over a main process that answers with these models and methods. */
async function openPage({ models = [], access = { status: 'signed-out' }, methods = {} }: PageOptions = {}) {
  const { definitions, manifest } = localInferencePlugin;
  const plugin = { manifest: { ...manifest, requires: {}, contributes: {} }, definitions };
  // Does nothing until the main kernel is activated, when the real function takes its place. The
  // return at the end comes after that, so callers get the real one.
  let setAccess = (_access: CatalogDescriptor['access']) => {};
  const { main, transport } = createJoinedKernels([
    {
      ...plugin,
      main({ domainObjects }) {
        const catalogs = [{ source: 'catalog', title: 'Sample', access }];
        const server = domainObjects.provide(modelServerObject, () => ({
          initialState: { status: { status: 'idle' as const }, downloads: [], catalogs },
          methods: {
            // The defaults stand before the methods of the test, so a test replaces by name just
            // those it cares about.
            status: () => ({ status: 'idle' }),
            settings: () => ({}),
            listDownloads: () => [],
            hardwareProfile: () => hardware,
            resolveCatalogAccess() {},
            // Usage fails unless a test supplies it, so the other tests run without a reading.
            usage: () => Promise.reject(new Error('none')),
            ...methods,
          } as MethodImplementations<typeof modelServerObject>,
        }));
        // Status and downloads are carried over and the source stays the same, so the access is
        // all that changes for the page.
        setAccess = (next) =>
          server.update((state) => ({ ...state, catalogs: [{ source: 'catalog', title: 'Sample', access: next }] }));
        // State and listing give the same models, so the page sees one list whichever it reads.
        domainObjects.provide(localModelsObject, () => ({
          initialState: { models },
          methods: { listModels: () => models, ...methods } as MethodImplementations<typeof localModelsObject>,
        }));
      },
    },
  ]);
  // The objects are provided and setAccess is filled in during activation, so this has to come
  // before the renderer connects.
  await main.activate();
  const flag = {
    pluginId: manifest.id,
    description: 'A flag.',
    default: true,
    value: true,
    origin: 'default' as const,
  };
  // With the flag off the page gets an empty list of catalogs, and openCatalog would find no entry
  // to click.
  main.kernelSdk.domainObjects.provide(kernelFlagsObject, () => ({
    initialState: { ready: true, flags: { [MODEL_CATALOG_FLAG]: flag } },
    methods: {},
  }));
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register([plugin], 'web'),
  });
  await kernel.activate();
  // Lives outside the rendered tree, so the cache outlasts a page that is closed and opened again.
  const queries = new QueryClient();
  // Only the page comes and goes, while the providers and the toaster stay mounted. Inside
  // openPage this name hides the global window.
  const window = (isOpen: boolean) => (
    <KernelProvider kernel={kernel} as="vorn.local-inference">
      <QueryClientProvider client={queries}>
        <TooltipProvider>
          {isOpen && <LocalModelServerPage />}
          <Toaster />
        </TooltipProvider>
      </QueryClientProvider>
    </KernelProvider>
  );
  const view = await render(window(true));
  return { show: (isOpen: boolean) => view.rerender(window(isOpen)), setAccess };
}

const button = (name: string | RegExp) => page.getByRole('button', { name });

async function openCatalog() {
  await button('Add model').click();
  await page.getByRole('menuitem', { name: 'Sample' }).click();
}

// The number of rows that fit depends on the height, so the size is fixed for the test that counts
// them.
beforeEach(() => page.viewport(1200, 900));

test('of a thousand models those in view are drawn, and a search finds the others', async () => {
  const models = Array.from({ length: 1000 }, (_, index) => catalogModel(index));
  await openPage({ methods: { listCatalog: () => ({ models, total: models.length }) } });
  await openCatalog();
  const rows = page.getByRole('row', { name: /^View Model/ });
  await expect.element(rows.first()).toBeVisible();
  // Far below the thousand there are, yet with room for some rows beyond the visible ones.
  expect(rows.elements().length).toBeLessThan(40);
  await page.getByLabelText('Search model catalog').fill('987');
  // Of the names from Model 0 to Model 999 only one contains 987, so the locator finds a single
  // row.
  await expect.element(rows).toHaveAccessibleName('View Model 987 details');
  await page.getByLabelText('Search model catalog').fill('nothing like it');
  await expect.element(page.getByText('No matching models')).toBeVisible();
  // What is recommended has nothing to do with the search.
  await expect.element(button(/^View Model/).first()).toBeVisible();

  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(button('Add model')).toHaveFocus();
});

test('a catalog asks for a sign-in, and shows each account its own models', async () => {
  const names = { ada: 'Of Ada', ben: 'Of Ben' };
  // Read at each call of listCatalog, so it decides what the next listing answers.
  let account: keyof typeof names | undefined;
  let answerBen = () => {};
  // Holds back the list for Ben until the test lets it go, which makes the loading state last long
  // enough to be seen. A promise runs its callback at once, so answerBen is the real resolver from
  // here on.
  const isBenAnswered = new Promise<void>((answer) => (answerBen = answer));
  const { setAccess } = await openPage({
    methods: {
      async listCatalog() {
        if (!account) throw new KernelError('BUSINESS', 'Signed out.');
        // Built before the wait, so the answer belongs to the account that was set when the
        // question came.
        const models = [{ ...catalogModel(1), name: names[account] }];
        if (account === 'ben') await isBenAnswered;
        return { models, total: 1 };
      },
      signInToCatalog: () => ({ ok: false, reason: 'The browser is gone.' }),
    },
  });
  await openCatalog();
  await button('Sign in to Sample').click();
  await expect.element(page.getByText('The browser is gone.')).toBeVisible();
  // The account is set before the access changes, since the page may ask for the list as soon as
  // it hears of the change.
  account = 'ada';
  setAccess({ status: 'signed-in', accountKey: account });
  await expect.element(page.getByRole('row', { name: 'View Of Ada details' })).toBeVisible();
  account = 'ben';
  setAccess({ status: 'signed-in', accountKey: account });
  await expect.element(page.getByRole('status', { name: 'Loading model catalog' })).toBeInTheDocument();
  // Read once without retrying, while the answer for Ben is still held back: the models of the
  // previous account must already be gone.
  expect(page.getByText('Of Ada').elements()).toEqual([]);
  answerBen();
  await expect.element(page.getByRole('row', { name: 'View Of Ben details' })).toBeVisible();
});

test('a choice is saved at once', async () => {
  const updateSettings = vi.fn((settings: ServerSettings) => settings);
  await openPage({ methods: { updateSettings } });
  // Taken before the spy is in place. The mock needs the real function, as calling
  // window.setTimeout from inside it would call the mock again.
  const { setTimeout } = window;
  // Nobody pauses long enough for what is typed.
  const timers = vi.spyOn(window, 'setTimeout');
  // A delay of 399 still runs, while one of 400 schedules nothing and answers 0. A save that waits
  // that long for a pause can therefore not be what passes this test.
  timers.mockImplementation(((run: () => void, delay = 0) => (delay < 400 ? setTimeout(run, delay) : 0)) as never);
  await page.getByRole('switch', { name: 'Serve on local network' }).click();
  await vi.waitFor(() => expect(updateSettings).toHaveBeenCalledWith({ serveOnLocalNetwork: true }, expect.anything()));
  timers.mockRestore();
});

test('what was typed last is saved when the page closes, and stands there when it opens again', async () => {
  const updateSettings = vi.fn((settings: ServerSettings) => settings);
  const { show } = await openPage({ methods: { updateSettings } });
  const port = page.getByLabelText('Server port');
  await port.fill('8081');
  await show(false);
  // Comparing the whole list of calls shows that there was exactly one save, with nothing but the
  // port in it.
  await vi.waitFor(() => expect(updateSettings.mock.calls.map(([settings]) => settings)).toEqual([{ port: 8081 }]));
  await show(true);
  // The settings method still answers with an empty object, so the 8081 does not come from there
  // but from what the page kept in the cache.
  await expect.element(port).toHaveValue(8081);
});

test('a flag that was refused takes no later change with it, and stays to be mended', async () => {
  const saved: ModelSettings[] = [];
  await openPage({
    models: [model],
    methods: {
      updateModel({ settings }) {
        // Refuses every change that carries flags, so only changes without them get into saved.
        if (settings.llamaFlags) throw new KernelError('BUSINESS', 'llama.cpp has no flag "thread".');
        saved.push(settings);
        return { ...model, settings };
      },
    },
  });
  await button('Toggle Tiny settings').first().click();
  await page.getByRole('tab', { name: 'Advanced' }).click();
  const flags = page.getByLabelText('Extra Arguments');
  await flags.fill('--thread 2');
  await userEvent.tab();
  await expect.element(page.getByText('llama.cpp has no flag "thread".')).toBeVisible();
  await page.getByRole('tab', { name: 'General' }).click();
  await page.getByLabelText(/^Temperature value/).fill('0.5');
  await userEvent.keyboard('{Enter}');
  // Had the refused flags gone along with the temperature, the mock would have thrown again and
  // the list would have stayed empty.
  await vi.waitFor(() => expect(saved).toEqual([{ temperature: 0.5 }]));
  await page.getByRole('tab', { name: 'Advanced' }).click();
  // The other tab was open in between, so the refused text has outlived the switch.
  await expect.element(flags).toHaveValue('--thread 2');
});

test('a removal that failed says why', async () => {
  // This way of removing asks no question first, so the reason appears on the page and not in the
  // delete dialog.
  const removeModel = () => Promise.reject(new KernelError('BUSINESS', 'The server still reads this file.'));
  await openPage({ models: [model], methods: { removeModel } });
  await button('More actions for Tiny').click();
  await page.getByRole('menuitem', { name: 'Remove from model server' }).click();
  await expect.element(page.getByText('The server still reads this file.')).toBeVisible();
});

test('nobody asks how busy the computer is while the window is hidden', async () => {
  // The expected texts follow from these numbers: 7.46 is rounded to 7.5%, and half of the memory
  // reads 8.0 GB / 16 GB.
  const system = {
    cpuPercent: 7.46,
    cpuSpeedGHz: null,
    gpuMemoryUsedBytes: null,
    gpuMemoryTotalBytes: null,
    memoryUsedBytes: 8 * GIB,
    memoryTotalBytes: 16 * GIB,
  };
  const usage = vi.fn(() => ({ system }));
  await openPage({ methods: { usage } });
  await expect.element(page.getByText('7.5%')).toBeVisible();
  await expect.element(page.getByText('8.0 GB / 16 GB')).toBeVisible();
  // Faking the getter tells nobody, so the event is sent by hand. It has to bubble, because the
  // query library listens on the window and not on the document.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  usage.mockClear();
  // Longer than two intervals of one second, so polling that went on would show up as two calls.
  await new Promise((done) => setTimeout(done, 2200));
  // One question may have been on its way.
  expect(usage.mock.calls.length).toBeLessThan(2);
  usage.mockClear();
  // The real state has to be back before the event, since listeners read it when the event
  // arrives.
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  await vi.waitFor(() => expect(usage).toHaveBeenCalled());
});
