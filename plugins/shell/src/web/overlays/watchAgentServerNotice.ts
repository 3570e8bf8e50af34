/*
 * Turns the states of the agent server into a single sidebar notice. The state at hand and each
 * later one go through `follow`, which posts on `error` and dismisses on `ready`; other states
 * leave the notice alone. The calls share `isPosted`, so a `ready` without a notice dismisses
 * nothing.
 */
import type { PluginSdk, StateOf } from '@vorn/kernel';
import { serverObject } from '@vorn/plugin-core/contracts';
import { notificationsObject } from '@vorn/plugin-shell/contracts';

const NOTICE_ID = 'server-failure';

/** Says in the sidebar that the agent server has failed, until it runs again. */
export function watchAgentServerNotice({ domainObjects, logger }: Pick<PluginSdk, 'domainObjects' | 'logger'>): void {
  // It may be there from before the window was loaded anew.
  let isPosted = Boolean(domainObjects.get(notificationsObject)?.lookup(`vorn.shell/${NOTICE_ID}`));
  const follow = ({ status, message, detail }: StateOf<typeof serverObject>) => {
    const notifications = domainObjects.get(notificationsObject)?.methods;
    const warn = (error: unknown) => logger.warn('Could not update the Vorn notice', error);
    if (status === 'error' && notifications) {
      // Set before the post settles, so that a `ready` right behind it still dismisses.
      isPosted = true;
      notifications
        .post({
          id: NOTICE_ID,
          level: 'error',
          title: "Vorn isn't running",
          ...(message && { description: message }),
          ...(detail && { detail }),
          action: { label: 'Restart', command: 'vorn.shell/restart-server' },
        })
        .catch(warn);
    } else if (status === 'ready' && isPosted) {
      isPosted = false;
      notifications?.dismiss({ id: NOTICE_ID }).catch(warn);
    }
  };
  domainObjects.track(serverObject, {
    added(server) {
      // Read first, because the server may have failed before anyone subscribed.
      follow(server.getState());
      server.subscribe(follow);
    },
  });
}
