/*
 * Gives the kernel's operating system objects an implementation made of web APIs. What a page
 * cannot do either throws `UNAVAILABLE` when called or quietly does nothing, so plugins find the
 * objects in both cases. The theme is the one object here whose state changes: it follows the
 * chosen source and, while that is `system`, the media query.
 */
import { kernelDataCollectionObject } from '../../builtin/identity';
import {
  kernelClipboardObject,
  kernelNativeThemeObject,
  kernelNotificationsObject,
  kernelOsObject,
  type ThemeSource,
} from '../../builtin/operatingSystem';
import { KernelError } from '../../errors';
import type { PluginSdk } from '../../sdk/types';

/**
 * Throws when the method is called, not when the object is provided.
 */
const unavailable = (feature: string) => () => {
  throw new KernelError('UNAVAILABLE', `${feature} isn't available in the browser.`);
};

/** Provides what a page can do of the objects that belong to the operating system. */
export function provideBrowserObjects({ domainObjects }: PluginSdk, darkScheme: MediaQueryList): void {
  domainObjects.provide(kernelOsObject, () => ({
    initialState: {},
    methods: {
      openExternal: ({ url }) => openLink(url),
      showItemInFolder: unavailable('Showing files'),
      showLogs: unavailable('Application logs'),
      logFilePath: unavailable('Application logs'),
    },
  }));

  domainObjects.provide(kernelDataCollectionObject, () => ({
    initialState: { choice: false, allowed: false, installationId: 'browser', environment: 'development' },
    methods: {
      setChoice() {
        throw new KernelError('UNAVAILABLE', 'Privacy settings are available in the desktop app.');
      },
    },
  }));

  domainObjects.provide(kernelClipboardObject, () => ({
    initialState: {},
    methods: { writeText: ({ text }) => navigator.clipboard.writeText(text) },
  }));

  domainObjects.provide(kernelNotificationsObject, () => ({
    initialState: {},
    methods: {
      show({ title, body }) {
        // The `in` test comes first because reading `Notification.permission` would throw where
        // the API is absent. Permission is not asked for here; until it is granted, `show` answers
        // `delivered: false`.
        const delivered = 'Notification' in window && Notification.permission === 'granted';
        if (delivered) new Notification(title, { body });
        return { delivered };
      },
      setBadge: () => {},
    },
  }));

  // Under a dark system scheme, `system` gives true and `light` gives false; a fixed source
  // ignores the query.
  const themeFrom = (source: ThemeSource) => ({
    source,
    shouldUseDarkColors: source === 'system' ? darkScheme.matches : source === 'dark',
  });
  const theme = domainObjects.provide(kernelNativeThemeObject, () => ({
    initialState: themeFrom('system'),
    methods: {
      setSource({ source }) {
        theme.setState(themeFrom(source));
      },
      setChrome: () => {},
    },
  }));
  darkScheme.addEventListener('change', () => {
    // Under a fixed source the system's change would make no difference, so the state is left
    // alone.
    if (theme.state.source === 'system') theme.setState(themeFrom('system'));
  });
}

/** Answers whether the page was opened: browsers do that while the person has just acted, and tell nobody. */
function openLink(url: string): boolean {
  // Read before `window.open`, which may use up the activation. The call's own result would not
  // help, since with `noopener` it is null even when the page opens.
  const mayOpen = navigator.userActivation.isActive;
  window.open(url, '_blank', 'noopener,noreferrer');
  return mayOpen;
}
