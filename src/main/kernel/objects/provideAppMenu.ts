/*
 * Lets a plugin set the menu of the window it calls from and hands the model to the menu
 * controller under that window's id. Once started, changed commands or key bindings make the
 * controller refresh.
 */
import {
  KernelError,
  kernelAppMenuObject,
  kernelCommandPoint,
  kernelKeybindingsObject,
  type PluginSdk,
} from '@vorn/kernel';
import type { AppMenuController } from '../appMenu';

/** Windows set their menus; titles, available commands and key bindings keep them up to date. */
export function provideAppMenu({ domainObjects, extensions }: PluginSdk, menus: AppMenuController): void {
  domainObjects.provide(kernelAppMenuObject, (context) => ({
    initialState: {},
    methods: {
      setMenu: ({ menus: model }, { windowId }) => {
        // Compared with undefined, so that a window id of 0 would still count.
        if (windowId === undefined) {
          throw new KernelError('VALIDATION', 'An app menu is set from the window it belongs to.');
        }
        menus.set(windowId, model);
      },
    },
    start: () => {
      const refresh = () => menus.refresh();
      context.onDispose(extensions.subscribe(kernelCommandPoint, refresh));
      context.domainObjects.track(kernelKeybindingsObject, { added: (handle) => void handle.subscribe(refresh) });
    },
  }));
}
