import type { PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';

export function toastError(
  { domainObjects }: { domainObjects: Pick<PluginSdk['domainObjects'], 'get'> },
  title: string,
  description?: string,
): void {
  void domainObjects
    .get(notificationsObject)
    ?.methods.toast({ level: 'error', title, ...(description !== undefined && { description }) })
    .catch(() => {});
}
