/*
 * Provides toasts and notices in one domain object. A toast is resolved to one window and emitted
 * as an event without touching the state, while a notice is kept in the state under the id of its
 * plugin and its own id until it is dismissed.
 */
import type { DomainObjectProvider, PluginSdk } from '@vorn/kernel';
import { navigationObject, notificationsObject } from '../../contracts';
import { resolveTargetWindow } from '../navigation/targetWindow';

/** Toasts, which one window shows and forgets, and notices, which stay until somebody deals with them. */
export function provideNotifications(sdk: PluginSdk): void {
  // Read anew for each toast, since windows come and go; without the navigation object the list is
  // empty.
  const frameWindows = () => Object.keys(sdk.domainObjects.get(navigationObject)?.getState().windows ?? {});

  const notifications: DomainObjectProvider<typeof notificationsObject> = sdk.domainObjects.provide(
    notificationsObject,
    () => ({
      initialState: { notices: {} },
      methods: {
        toast(toast, caller) {
          const windowId = resolveTargetWindow(sdk, toast, caller, frameWindows());
          // windowId and pluginId come after the spread, so the resolved window and the actual
          // caller win over fields of the same name.
          notifications.emit('toast', { ...toast, windowId, pluginId: caller.pluginId });
        },
        // Without an id each post becomes a notice of its own. With one, a second post by the same
        // plugin replaces the first.
        post({ id: ownId = crypto.randomUUID(), ...notice }, { pluginId }) {
          const id = `${pluginId}/${ownId}`;
          const entry = { ...notice, id, pluginId, createdAt: Date.now() };
          notifications.update(({ notices }) => ({ notices: { ...notices, [id]: entry } }));
          return id;
        },
        dismiss({ id }, { pluginId }) {
          const { notices } = notifications.state;
          // Accepts the full id that post returned or the caller's own short one: disk from
          // vorn.guest becomes vorn.guest/disk. An id that matches neither way changes nothing.
          const key = Object.hasOwn(notices, id) ? id : `${pluginId}/${id}`;
          const { [key]: dismissed, ...others } = notices;
          if (dismissed) notifications.setState({ notices: others });
        },
      },
    }),
  );
}
