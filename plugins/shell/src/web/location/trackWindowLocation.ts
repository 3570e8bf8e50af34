/*
 * Connects this window's router and UI with `navigationObject`. When that object appears, the code
 * subscribes to the router and to the object's requests, then reports the current location once.
 * When the object goes away or the plugin is disposed, `stop` ends those subscriptions. Requests
 * for other windows are ignored, and the rest are carried out at once or after a pause in typing.
 */
import type { ExtensionPointDefinition, PluginSdk } from '@vorn/kernel';
import { dialogPoint, navigationObject, takeoverPoint } from '@vorn/plugin-shell/contracts';
import { whenPaused } from '@vorn/ui/typing';
import type { NavigateTo, ShellRouter } from '../frame/createShellRouter';
import type { ShellUi } from '../ShellUi';
import { stringParams } from './stringParams';

interface LocationOptions {
  router: ShellRouter;
  ui: ShellUi;
  navigate: NavigateTo;
}

/** Tells the main process where this window is, and goes where it is asked to. */
export function trackWindowLocation(sdk: PluginSdk, { router, ui, navigate }: LocationOptions): void {
  const { domainObjects, extensions, logger, windowId } = sdk;
  const isOffered = (point: ExtensionPointDefinition, key: string) =>
    extensions.list(point).some((contribution) => contribution.key === key);

  /** How many requests of this window are under way. */
  let asking = 0;
  // Counts this window's calls from their start to their answer. Success and failure both end one;
  // otherwise a failed call would leave `asking` above zero, and later requests would no longer
  // wait.
  domainObjects.onCall(navigationObject, ({ answer }) => {
    const end = () => void (asking -= 1);
    asking += 1;
    answer.then(end, end);
  });
  // Replaced whenever the object is added, so that it ends the current subscriptions; before the
  // first time it does nothing.
  let stop = () => {};
  domainObjects.track(navigationObject, {
    added(navigation) {
      const report = () => {
        const { pathname, search } = router.state.location;
        navigation.methods.reportLocation({ path: pathname, search: stringParams(search) }).catch((error: unknown) => {
          logger.warn("Could not report this window's location", error);
        });
      };
      /** Hears only of what this window is asked. What nobody has asked for here waits until the person has paused. */
      const here =
        <Payload extends { windowId: string }>(act: (payload: Payload) => void) =>
        async (payload: Payload) => {
          if (payload.windowId !== windowId) return;
          // Decided when the request arrives: a call that begins during the pause does not cut it
          // short.
          if (asking === 0) await whenPaused();
          act(payload);
        };
      const stops = [
        router.subscribe('onResolved', report),
        navigation.on(
          'navigate-requested',
          here(({ path, search }) => void navigate(path, search)),
        ),
        navigation.on(
          'dialog-requested',
          here(({ dialog, input }) => {
            if (isOffered(dialogPoint, dialog)) ui.openDialog(dialog, input);
            else logger.warn(`No dialog "${dialog}" to open.`);
          }),
        ),
        navigation.on(
          'takeover-requested',
          here(({ takeover, input }) => {
            if (isOffered(takeoverPoint, takeover)) ui.openTakeover(takeover, input);
            else logger.warn(`No take-over "${takeover}" to show.`);
          }),
        ),
        navigation.on(
          'takeover-close-requested',
          here(() => ui.closeTakeover()),
        ),
      ];
      stop = () => {
        for (const end of stops) void end();
      };
      // The subscription hears only of navigations still to come, so the page already open is
      // reported here.
      report();
    },
    removed: () => stop(),
  });
  sdk.onDispose(() => stop());
}
