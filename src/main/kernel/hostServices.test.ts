import { join } from 'node:path';
import { KernelError, type PluginManifest } from '@vorn/kernel';
import { expect, test, vi } from 'vitest';
import { ScopedFsService } from '../platform/ScopedFsService';
import { type AssetFolders, resolvePluginAsset } from './resolvePluginAsset';
import { createHostServices, type HostServicesHost } from './hostServices';

const development: AssetFolders = { pluginRoot: (id) => (id === 'vorn.terminal' ? '/source/terminal' : undefined) };
const packaged: AssetFolders = { ...development, packagedResources: '/opt/vorn/resources' };

test.each([
  ['packaged', packaged, 'vorn.git', 'resources/icons/app.png', '/opt/vorn/resources/icons/app.png'],
  [
    'packaged, in another notation',
    packaged,
    'vorn.git',
    'resources\\icons\\app.png',
    '/opt/vorn/resources/icons/app.png',
  ],
  ['in development', development, 'vorn.terminal', 'resources/a/../b.js', '/source/terminal/resources/b.js'],
])('an asset is found %s', (_where, folders, pluginId, path, file) => {
  expect(resolvePluginAsset(folders, pluginId, path)).toBe(file);
});

test.each([
  ['icons/app.png', 'Plugin assets live under "resources/"; got "icons/app.png".'],
  ['resources/../app.png', 'Plugin assets live under "resources/"; got "resources/../app.png".'],
  ['/resources/app.png', 'Plugin assets live under "resources/"; got "/resources/app.png".'],
  ['resources/app.png', '"vorn.git" has no asset folder.'],
])('the asset %s is refused', (path, message) => {
  expect(() => resolvePluginAsset(development, 'vorn.git', path)).toThrow(message);
});

test('a plugin gets what its manifest declares, and nothing more', () => {
  const registerScheme = vi.fn(() => () => {});
  const registerEmbeddedHost = vi.fn(() => () => {});
  const host: HostServicesHost = {
    pluginsFolder: '/data/plugins',
    warn: () => {},
    files: new ScopedFsService((id) => join('/data/plugins', id, 'fs')),
    fetch,
    environmentReady: async () => {},
    registerScheme,
    registerEmbeddedHost,
    assets: development,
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
  expect([registerScheme, registerEmbeddedHost].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
