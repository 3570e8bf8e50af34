/*
 * Posts or takes back one notice about unsaved chats, depending on whether there is a reason.
 */
import type { PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';

/**
 * Posting and dismissing must use the same id, or the notice would stay.
 */
const NOTICE = 'unsaved-chats';

/** Says why chats are not being saved, until they are. */
export function showSaveProblem({ domainObjects, logger }: PluginSdk, reason: string | null): void {
  const notifications = domainObjects.get(notificationsObject)?.methods;
  const shown =
    reason === null
      ? notifications?.dismiss({ id: NOTICE })
      : notifications?.post({
          id: NOTICE,
          level: 'warning',
          title: "Chats aren't being saved",
          description: 'What is said is kept while Vorn is open, and saved as soon as that works again.',
          detail: reason,
        });
  // Without a notifications object there is no promise and nothing happens; a failed call is only
  // logged.
  shown?.catch((error: unknown) => logger.warn('Could not update the notice of unsaved chats', error));
}
