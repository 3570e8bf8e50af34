/*
 * Rebuilds the menu when the contributed items, the commands or the context change, and sends it
 * only if its JSON text differs from the one last sent. Changes are gathered in a microtask, while
 * a newly added menu object gets its menu at once.
 */
import { kernelAppMenuObject, kernelCommandPoint, type PluginSdk } from '@vorn/kernel';
import { menuItemPoint } from '@vorn/plugin-shell/contracts';
import { buildAppMenu } from './buildAppMenu';

/** Keeps the application menu of this window up to date. */
export function syncAppMenu(sdk: PluginSdk): void {
  const { extensions, domainObjects, context, logger } = sdk;
  let sent: string | undefined;

  const sync = () => {
    const appMenu = domainObjects.get(kernelAppMenuObject);
    if (!appMenu) return;
    const available = new Set(extensions.list(kernelCommandPoint).map(({ key }) => key));
    const items = extensions.list(menuItemPoint).map(({ metadata }) => metadata);
    const menus = buildAppMenu(items, (command) => available.has(command), context.get('kernel/mac'));
    const text = JSON.stringify(menus);
    if (text === sent) return;
    // Set before the answer, so that a change in the meantime is compared with the menu under way.
    // A refusal clears it; the next change then sends even an unchanged menu.
    sent = text;
    appMenu.methods.setMenu({ menus }).catch((error: unknown) => {
      sent = undefined;
      logger.warn('Could not set the app menu', error);
    });
  };

  let isQueued = false;
  /** A plugin registers its commands one after the other; the menu is built after the last one. */
  const syncSoon = () => {
    if (isQueued) return;
    isQueued = true;
    queueMicrotask(() => {
      isQueued = false;
      sync();
    });
  };

  // What one menu object was sent says nothing about the next, which needs the menu even if it is
  // the same.
  const forget = () => void (sent = undefined);
  domainObjects.track(kernelAppMenuObject, {
    added() {
      forget();
      sync();
    },
    removed: forget,
  });
  for (const point of [menuItemPoint, kernelCommandPoint]) sdk.onDispose(extensions.subscribe(point, syncSoon));
  sdk.onDispose(context.subscribe(syncSoon));
}
