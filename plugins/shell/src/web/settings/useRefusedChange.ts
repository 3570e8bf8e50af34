import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { notificationsObject } from '@vorn/plugin-shell/contracts';

/** Tells why a change was not saved. The page itself goes on showing what is. */
export function useRefusedChange(): (error: unknown) => void {
  const notifications = useDomainObject(notificationsObject);
  return (error) => {
    const toast = { level: 'error', title: 'Could not save the change', description: messageOf(error) } as const;
    notifications?.methods.toast(toast).catch(() => {});
  };
}
