/*
 * Drives the marketplace page in a browser against a provider in memory, to check installing,
 * partial failure, closing and signing in. openMarketplace joins a main and a renderer kernel,
 * provides the marketplace object over a list of installations in its closure, and renders the
 * page. It then walks to the install dialog and fills in the key, so the tests begin there. They
 * steer the provider through the callbacks they pass in, which can throw, stay pending or reject
 * later.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { KernelError, type PluginSdk } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createJoinedKernels, register } from '@vorn/kernel/testing';
import { createRendererKernel } from '@vorn/kernel/window';
import { TooltipProvider } from '@vorn/ui';
import '@vorn/ui/styles.css';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  type InstalledItem,
  type MarketplaceInstallRequest,
  type MarketplaceItem,
  marketplaceObject,
  marketplacePlugin,
} from '../contracts';
import { MarketplacePage } from './page/MarketplacePage';

/**
 * API_KEY is both the placeholder in the content and the key of the parameter, which the dialog
 * asks for under the label "Key".
 */
const items: MarketplaceItem[] = [
  {
    type: 'mcp',
    id: 'memory',
    name: 'Memory',
    description: 'Remembers.',
    category: 'data',
    url: 'https://a.example',
    content: '{"command":"npx","args":["-y","memory"],"env":{"API_KEY":"{{API_KEY}}"}}',
    parameters: [{ name: 'Key', key: 'API_KEY' }],
  },
];

/**
 * Two workspaces, so that an install can fail in one and succeed in the other. The id serves as
 * the name too: the first is "one" in "/one".
 */
const targets = ['one', 'two'].map((id) => ({ id, name: id, directory: `/${id}` }));

/** The page over a marketplace in memory, whose installs can be made to wait and to fail. */
async function openMarketplace(
  onInstall: (request: MarketplaceInstallRequest) => Promise<void> | void,
  /** With it, what is installed wants one. */
  onSignIn?: () => Promise<void>,
  /** How long the list takes once something is installed. */
  readingAgain?: Promise<void>,
) {
  await page.viewport(1100, 800);
  // Keeps the real definitions but empties what the manifest requires and contributes, since no
  // other plugin is registered here.
  const plugin = {
    manifest: { ...marketplacePlugin.manifest, requires: {}, contributes: {} },
    definitions: marketplacePlugin.definitions,
  };
  // Filled in by the plugin's main function, so it must not be used before the main kernel is
  // activated.
  let provider: PluginSdk | undefined;
  const { main, transport } = createJoinedKernels([{ ...plugin, main: (sdk) => void (provider = sdk) }]);
  await main.activate();
  // Replaced and not mutated by installs and removals, so a listing that was handed out earlier
  // does not change afterwards.
  let installed: InstalledItem[] = [];
  // Built anew for each call from what is installed at that moment. The status keys have the form
  // that mcpStatusAt looks up: "memory:two" for a workspace, "memory:global" without one.
  const list = () => ({
    items,
    targets,
    installed,
    included: [],
    mcpStatuses: {},
    mcpInstallationStatuses: Object.fromEntries(
      installed.map(({ id, workspaceId }) => [
        `${id}:${workspaceId ?? 'global'}`,
        { status: onSignIn ? ('needs_auth' as const) : ('connected' as const) },
      ]),
    ),
    errors: [],
    stale: false,
    fetchedAt: 0,
  });
  // Compares the place and not the item, which is enough while there is only one item.
  const isAt =
    ({ scope, workspaceId }: Pick<InstalledItem, 'scope' | 'workspaceId'>) =>
    (one: InstalledItem) =>
      one.scope === scope && one.workspaceId === workspaceId;
  provider!.domainObjects.provide(marketplaceObject, () => ({
    initialState: {},
    methods: {
      async list() {
        // The first read happens with nothing installed and returns at once; only reads after an
        // install wait.
        if (installed.length > 0) await readingAgain;
        return list();
      },
      refresh: list,
      async install(request) {
        // Comes before the list is changed, so an install that throws or stays pending leaves
        // nothing behind.
        await onInstall(request);
        const { item, scope, workspaceId } = request;
        installed = [...installed, { ...item, scope, ...(workspaceId && { workspaceId }) }];
        return { ok: true as const };
      },
      remove(request) {
        installed = installed.filter((one) => !isAt(request)(one));
        return { ok: true as const };
      },
      // Success does not change the status, which stays needs_auth in a test that passes a
      // sign-in.
      async authenticateMcp() {
        await onSignIn?.();
        return { ok: true as const };
      },
      checkCommands: () => ({ missing: [] }),
    },
  }));
  // The page reaches the provider through this second kernel and the joined transport, not by a
  // direct call.
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: register([plugin], 'web'),
  });
  await kernel.activate();
  await render(
    <KernelProvider kernel={kernel} as="vorn.marketplace">
      <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
        <TooltipProvider>
          <MarketplacePage />
        </TooltipProvider>
      </QueryClientProvider>
    </KernelProvider>,
  );
  // Memory does not match this text, yet the tests expect its row after the install, so a search
  // left behind must not hide it.
  await page.getByRole('textbox', { name: 'Search installed items' }).fill('other');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByRole('textbox', { name: 'Search Vorn Marketplace' }).fill('mem');
  await page.getByRole('button', { name: 'Install Memory' }).click();
  // The quote would break the JSON of the content if it were pasted in without escaping.
  await page.getByLabelText('Key').fill('a"b');
}

/**
 * The button that picks the places begins with "Install in" as well, so the last match is taken.
 */
const installButton = () => page.getByRole('button', { name: /^Install in/ }).last();

test('what failed in one place is installed there with the next press, and nowhere else again', async () => {
  const requests: MarketplaceInstallRequest[] = [];
  await openMarketplace((request) => {
    // Recorded before the throw, so that the failed request counts too.
    requests.push(request);
    if (requests.length === 1) throw new KernelError('BUSINESS', 'The disk is full.');
  });
  await page.getByRole('button', { name: /^Install in: / }).click();
  for (const name of ['two', 'one']) await page.getByRole('option', { name }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(installButton()).toHaveTextContent('Install in 2 workspaces');
  await installButton().click();
  await expect.element(page.getByText('Could not install in two: The disk is full.')).toBeVisible();
  await expect.element(page.getByText('Installed in one.')).toBeVisible();
  await installButton().click();

  // Both dialogs go, and the item's row is open.
  await expect.element(page.getByRole('button', { name: 'Remove Memory from two' })).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The first press asks for "two" and "one", in the order they were picked. Only "two" fails, so
  // the second press asks for "two" alone.
  expect(requests.map(({ workspaceId }) => workspaceId)).toEqual(['two', 'one', 'two']);
  // The value travels beside the content and is not filled into it: the content in the request
  // still has its placeholder.
  const [{ content }] = items as [MarketplaceItem & { content: string }];
  expect(requests[0]).toMatchObject({ parameters: { API_KEY: 'a"b' }, reviewedContent: content });
});

test('what was installed is there at once, also while the list is slow to be read anew', async () => {
  // The promise never settles, so the row cannot come from a second call of list.
  await openMarketplace(() => {}, undefined, new Promise(() => {}));
  await installButton().click();
  await expect.element(page.getByRole('button', { name: 'Remove Memory from All workspaces' })).toBeVisible();
});

test('an install is not left half-way, and its dialog closes alone', async () => {
  let finish = () => {};
  // Keeps the install pending until the test calls finish, which then rejects it.
  await openMarketplace(() => new Promise<void>((_, fail) => (finish = () => fail(new Error('Too late.')))));
  await expect.element(page.getByText('API_KEY=••••••')).toBeVisible();
  await installButton().click();
  await expect.element(page.getByRole('button', { name: /Installing…/ })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Gives the dialog time to close if Escape had an effect. A check right after the key could pass
  // while it was still closing.
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(page.getByRole('heading', { name: 'Install Memory' })).toBeVisible();
  finish();
  await expect.element(page.getByText(/^Could not install in All workspaces/)).toBeVisible();
  // Nothing is pending any more, so Escape closes the install dialog, and the catalog behind it
  // must stay.
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(page.getByRole('heading', { name: 'Install Memory' }).query()).toBeNull());
  await expect.element(page.getByRole('heading', { name: 'Vorn Marketplace' })).toBeVisible();
});

test('a sign-in that was cancelled can begin again, and its late failure is not told', async () => {
  // Holds one function for each attempt, so that the test can fail the first and the second
  // separately.
  const failures: (() => void)[] = [];
  const signIn = () => new Promise<void>((_, fail) => failures.push(() => fail(new KernelError('BUSINESS', 'Late.'))));
  await openMarketplace(() => {}, signIn);
  await installButton().click();
  // Matches "Sign in" and "Signing in", so the same locator follows the button through both
  // states.
  const button = page.getByRole('button', { name: /Sign(ing)? in$/ });
  await button.click();
  await page.getByRole('button', { name: 'Cancel sign-in' }).click();
  await expect.element(button).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The second attempt must have reached the provider before the first one fails, or the late
  // failure would not meet a running sign-in.
  await vi.waitFor(() => expect(failures).toHaveLength(2));
  failures[0]!();
  await new Promise((resolve) => setTimeout(resolve, 200));
  await expect.element(button).toHaveTextContent('Signing in');
  expect(page.getByText('MCP sign-in failed').query()).toBeNull();
  // The attempt that was not cancelled does report its failure, so the silence before was due to
  // the cancelling.
  failures[1]!();
  await expect.element(page.getByText('MCP sign-in failed')).toBeVisible();
});
