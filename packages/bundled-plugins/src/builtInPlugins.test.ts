/*
 * Checks the built-in plugins as a whole against the kernel that loads them. The first tests read
 * the manifests or the result of discovery, without starting a kernel. The last two start a main
 * kernel in which `vorn.core` gets a small entry of the test's own, then change a context key or a
 * flag while it runs and wait for the effect.
 */
import {
  builtInKernelDefinitions,
  buildRegistrations,
  discoverPlugins,
  kernelCommandPoint,
  kernelContextKeys,
  kernelFlagsObject,
  kernelFlagSourcePoint,
  kernelPluginsObject,
  kernelServicePoint,
  kernelServicesObject,
  silentLogger,
  type FlagValue,
  type PluginEntry,
} from '@vorn/kernel';
import { parseChord, platforms } from '@vorn/kernel/keys';
import { createMainKernel } from '@vorn/kernel/main';
import { testHost } from '@vorn/kernel/testing';
import { settingPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { expect, test, vi } from 'vitest';
import { builtInPlugins, pluginProtocolSchemes, webPluginIds } from './index';

const discovered = () =>
  discoverPlugins(buildRegistrations({}, builtInPlugins), {
    kernelDefinitions: builtInKernelDefinitions,
    kernelContextKeys,
  });

test('all plugins register without an issue, each after those that it needs', () => {
  const { issues, plugins } = discovered();
  expect(issues).toEqual([]);
  expect(plugins.filter(({ status }) => status !== 'resolved')).toEqual([]);
  const ids = plugins.map(({ manifest }) => manifest.id);
  // Directly after, not just later: a plugin that lands between the two fails this as well.
  expect(ids.indexOf('vorn.environments')).toBe(ids.indexOf('vorn.fernhold') + 1);
});

test('windows may call in the name of the plugins that have a window part', () => {
  const ids = builtInPlugins.map(({ manifest }) => manifest.id);
  // The exact list of plugins without a window part: a new plugin must either be in `webPluginIds`
  // or be named here.
  expect(ids.filter((id) => !webPluginIds.includes(id))).toEqual(['vorn.core', 'vorn.nvidia']);
  expect(pluginProtocolSchemes).toEqual(['vorn-git']);
});

test('every key binding can be pressed on the platforms that it is for', () => {
  const commands = discovered().contributions.filter(({ pointId }) => pointId === kernelCommandPoint.id);
  // Collects a text for each binding and platform that fails, so that the test names the command
  // and where it cannot be read.
  const unreadable = commands.flatMap(({ entry }) => {
    const { keybinding = [], keybindingChoices = [] } = kernelCommandPoint.metadata.parse(entry.metadata);
    // `flat` lets `keybinding` be one binding or a list. A plain string is tried on every
    // platform, an object only on those that it names, or on all if it has a `default`.
    return [keybinding, keybindingChoices].flat().flatMap((spec) =>
      platforms
        .filter((platform) => typeof spec === 'string' || spec[platform] || spec.default)
        .filter((platform) => !parseChord(spec, platform))
        .map((platform) => `${entry.id} on ${platform}`),
    );
  });
  expect(unreadable).toEqual([]);
});

test('the search of the settings leads to every page', () => {
  const { contributions } = discovered();
  const found = contributions.flatMap(({ pointId, pluginId, entry }) => {
    if (pointId !== settingPoint.id) return [];
    const { section } = settingPoint.metadata.parse(entry.metadata);
    // A section with a slash already names its plugin. Without one it belongs to the contributing
    // plugin: `general` from `vorn.shell` would become `vorn.shell/general`.
    return section.includes('/') ? section : `${pluginId}/${section}`;
  });
  const pages = contributions.flatMap(({ pointId, pluginId, entry }) =>
    pointId === settingsSectionPoint.id ? `${pluginId}/${entry.id}` : [],
  );
  // Each shortcut is found by itself, as soon as there are commands.
  expect(pages.filter((page) => !found.includes(page))).toEqual(['vorn.shell/keyboard-shortcuts']);
  // The other direction: no setting may point to a page that no plugin contributes.
  expect(found.filter((page) => !pages.includes(page))).toEqual([]);
});

/**
 * Whoever calls this must stop the kernel at the end of the test.
 */
async function startKernel(entries: Record<string, PluginEntry>) {
  const kernel = createMainKernel({
    registrations: buildRegistrations(entries, builtInPlugins),
    logger: silentLogger,
    host: testHost,
  });
  await kernel.start();
  return kernel;
}

test('the agent server waits until the terms are accepted', async () => {
  // `register` puts the working function here. Before that a call does nothing, and the wait for
  // `ready` would fail.
  let acceptTerms = () => {};
  const kernel = await startKernel({
    'vorn.core': {
      register({ context, extensions }) {
        acceptTerms = () => context.set('termsAccepted', true);
        extensions.implement(kernelServicePoint, 'server', { start() {} });
      },
    },
  });
  const status = () =>
    kernel.kernelSdk.domainObjects.get(kernelServicesObject)?.getState().services['vorn.core/server']?.status;
  // The `start` of this server does nothing, so the accepted terms are all that the test changes
  // between `idle` and `ready`.
  expect(status()).toBe('idle');
  acceptTerms();
  await vi.waitFor(() => expect(status()).toBe('ready'));
  await kernel.stop();
});

test('a flag turns the developer tools on without a restart', async () => {
  // The flag source reads this variable at each call, so a new object takes effect without
  // registering again.
  let values: Record<string, FlagValue> = {};
  let announceFlags = () => {};
  const kernel = await startKernel({
    'vorn.core': {
      register({ extensions }) {
        extensions.implement(kernelFlagSourcePoint, 'feature-flag-service', {
          values: () => values,
          subscribe(listener) {
            announceFlags = listener;
            return () => {};
          },
          identify() {},
        });
      },
    },
  });
  const { domainObjects } = kernel.kernelSdk;
  const states = () => {
    const { plugins } = domainObjects.get(kernelPluginsObject)?.getState() ?? {};
    // An unknown plugin gives `undefined`, so expecting `inactive` also proves that both are
    // there.
    return ['vorn.developer', 'vorn.domain-map'].map((id) => plugins?.[id]?.state);
  };
  expect(states()).toEqual(['inactive', 'inactive']);
  // The source has supplied no value so far, yet the flag is already listed.
  expect(domainObjects.get(kernelFlagsObject)?.getState().flags).toHaveProperty('force-onboarding');
  // First the values, then the announcement: a listener that asks at once must find the new ones.
  values = { developer: true };
  announceFlags();
  await vi.waitFor(() => expect(states()).toEqual(['active', 'active']));
  await kernel.stop();
});
