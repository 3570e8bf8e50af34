/*
 * Tests how asset paths become files and how a manifest decides which services a plugin receives.
 * The asset cases call the resolver directly. The last test builds services on a host whose two
 * register functions are spies, so a refused call can be told from one that was passed on.
 */
import { join } from 'node:path';
import { KernelError, type PluginManifest } from '@vorn/kernel';
import { expect, test, vi } from 'vitest';
import { ScopedFsService } from '../platform/stores/ScopedFsService';
import { resolvePluginAsset } from './resolvePluginAsset';
import { createHostServices, type HostServicesHost } from './hostServices';

// Backslashes and inner `..` are resolved before the prefix is checked:
// `resources/a/../icons/app.png` becomes `resources/icons/app.png`, loses `resources/` and is
// joined to the folder.
test.each(['resources/icons/app.png', 'resources\\icons\\app.png', 'resources/a/../icons/app.png'])(
  'the asset %s is found among those of all plugins',
  (path) => {
    expect(resolvePluginAsset('/opt/vorn/resources', path)).toBe('/opt/vorn/resources/icons/app.png');
  },
);

// `resources/../app.png` begins with the right prefix but normalises to `app.png`, so it is
// refused like the others.
test.each(['icons/app.png', 'resources/../app.png', '/resources/app.png'])('the asset %s is refused', (path) => {
  expect(() => resolvePluginAsset('/opt/vorn/resources', path)).toThrow(
    `Plugin assets live under "resources/"; got "${path}".`,
  );
});

test('a plugin gets what its manifest declares, and nothing more', () => {
  const registerScheme = vi.fn(() => () => {});
  const registerEmbeddedHost = vi.fn(() => () => {});
  const host: HostServicesHost = {
    pluginsFolder: '/data/plugins',
    warn: () => {},
    warnOfFolder: () => {},
    files: new ScopedFsService((id) => join('/data/plugins', id, 'fs')),
    fetch,
    environmentReady: async () => {},
    registerScheme,
    registerEmbeddedHost,
    resourcesFolder: '/opt/vorn/resources',
  };
  const servicesOf = (permissions?: PluginManifest['permissions']) =>
    createHostServices(host, 'vorn.git', { permissions } as PluginManifest);
  expect(servicesOf()).not.toHaveProperty('protocol');
  expect(servicesOf()).not.toHaveProperty('embeddedHosts');
  expect(servicesOf().storage.dir).toBe('/data/plugins/vorn.git');

  const { protocol, embeddedHosts } = servicesOf({ protocols: ['vorn-git'], embeddedHosts: ['mcp-app'] });
  protocol?.handle('vorn-git', () => new Response());
  embeddedHosts?.register({ host: 'mcp-app' });
  expect(() => protocol?.handle('https', () => new Response())).toThrow(
    new KernelError('PERMISSION_DENIED', '"vorn.git" did not declare the "https" protocol.'),
  );
  expect(() => embeddedHosts?.register({ host: 'terminal' })).toThrow(
    '"vorn.git" did not declare the "terminal" embedded host.',
  );
  // One call each: the refused `https` and `terminal` threw before the host was reached.
  expect([registerScheme, registerEmbeddedHost].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
