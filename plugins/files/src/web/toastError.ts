import { messageOf, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';

/** Says in a toast what did not work, and why when the error tells. */
export function toastError({ domainObjects }: Pick<PluginSdk, 'domainObjects'>, title: string, error: unknown): void {
  const toast = { level: 'error', title, description: messageOf(error, 'Something went wrong.') } as const;
  void domainObjects
    .get(notificationsObject)
    ?.methods.toast(toast)
    .catch(() => {});
}
