import type { PluginSdk } from '@vorn/kernel';
import { notificationsObject, type Toast } from '@vorn/plugin-shell/contracts';

let sdk: PluginSdk | undefined;

/** Toasts are sent in the name of the plugin, until it ends. */
export function bindToasts(next: PluginSdk): void {
  sdk = next;
  next.onDispose(() => {
    if (sdk === next) sdk = undefined;
  });
}

/** Shows a toast, also from a window that has no place for toasts of its own. */
export function postToast(toast: Pick<Toast, 'level' | 'title' | 'description'>): void {
  const { logger, domainObjects } = sdk ?? {};
  const warn = (error?: unknown) => logger?.warn([toast.title, toast.description].filter(Boolean).join(': '), error);
  const notifications = domainObjects?.get(notificationsObject);
  if (notifications) notifications.methods.toast(toast).catch(warn);
  else warn();
}
