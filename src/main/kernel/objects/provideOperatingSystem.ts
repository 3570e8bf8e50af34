/*
 * Passes calls of plugins on to the desktop: dialogs, clipboard, links, file manager, trash and
 * notifications. The providers translate between the kernel's objects and the services in
 * `OperatingSystem`, and the objects keep no state. A failure is either thrown as a `BUSINESS`
 * error with a sentence for the person or returned as a flag, depending on the method.
 */
import type { DesktopShell } from '@vorn/desktop-shell';
import {
  KernelError,
  kernelClipboardObject,
  kernelDialogsObject,
  kernelNotificationsObject,
  kernelOsObject,
  kernelTrashObject,
  type PluginSdk,
} from '@vorn/kernel';
import type { ZudovuzNotifications } from '../../platform/ZudovuzNotifications';
import type { ZudovuzShell } from '../../platform/ZudovuzShell';

interface OperatingSystem {
  /** Dialogs belong to the focused window, and to the shell's choice when none is focused. */
  shell: Pick<DesktopShell, 'dialogs' | 'focusedWindow'>;
  links: ZudovuzShell;
  notifications: ZudovuzNotifications;
  /**
   * A function, so the path is asked for at each call.
   */
  logFilePath: () => string;
}

export function provideDialogs({ domainObjects }: PluginSdk, { shell }: OperatingSystem): void {
  domainObjects.provide(kernelDialogsObject, () => ({
    initialState: {},
    methods: {
      // The focused window is read when the call arrives, not when the object is provided.
      open: async (options) => ({ paths: await shell.dialogs.open(options, shell.focusedWindow) }),
      // If the shell gives no path, the plugin gets null.
      save: async (options) => ({ path: (await shell.dialogs.save(options, shell.focusedWindow)) ?? null }),
      message: async (options) => ({ response: await shell.dialogs.message(options, shell.focusedWindow) }),
    },
  }));
}

export function provideHandOffs({ domainObjects }: PluginSdk, system: OperatingSystem): void {
  const { links, logFilePath } = system;
  domainObjects.provide(kernelClipboardObject, () => ({
    initialState: {},
    methods: { writeText: ({ text }) => links.copyText(text) },
  }));
  domainObjects.provide(kernelOsObject, () => ({
    initialState: {},
    methods: {
      openExternal: ({ url }) => links.openExternal(url),
      showItemInFolder: async ({ path }) => {
        // False becomes an error here, while `showLogs` reports the same answer as `revealed`.
        if (await links.showItemInFolder(path)) return;
        throw new KernelError('BUSINESS', 'The file could not be shown in the file manager.');
      },
      showLogs: async () => ({ revealed: await links.showItemInFolder(logFilePath()) }),
      logFilePath: () => logFilePath(),
    },
  }));
  domainObjects.provide(kernelTrashObject, () => ({
    initialState: {},
    methods: {
      moveToTrash: async ({ path }) => {
        // The person reads this one sentence whether the path was relative or the disk has no
        // trash.
        if (await links.trashItem(path)) return;
        throw new KernelError('BUSINESS', 'The item could not be moved to the trash.');
      },
    },
  }));
}

export function provideNotifications({ domainObjects }: PluginSdk, { notifications }: OperatingSystem): void {
  domainObjects.provide(kernelNotificationsObject, () => ({
    initialState: {},
    methods: {
      show: async ({ title, body = '', silent }) => {
        const { delivered } = await notifications.show({ title, message: body, silent });
        return { delivered };
      },
      setBadge: async ({ count }) => {
        await notifications.setBadge(count);
      },
    },
  }));
}
