import type { Keychain } from '@vorn/desktop-shell';
import { kernelKeychainObject, type PluginSdk } from '@vorn/kernel';

/** Secrets of plugins. Each entry carries the id of the plugin that calls, so none reaches another's. */
export function provideKeychain({ domainObjects }: PluginSdk, keychain: Keychain): void {
  domainObjects.provide(kernelKeychainObject, () => ({
    initialState: {},
    methods: {
      get: async ({ key }, { pluginId }) => (await keychain.get(`${pluginId}:${key}`)) ?? null,
      set: ({ key, value }, { pluginId }) => keychain.set(`${pluginId}:${key}`, value),
      delete: async ({ key }, { pluginId }) => {
        await keychain.delete(`${pluginId}:${key}`);
      },
    },
  }));
}
