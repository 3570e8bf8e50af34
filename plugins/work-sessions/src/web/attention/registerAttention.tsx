/*
 * Connects the attention notifier to the running program and adds its settings page. The page is
 * registered in every window, the notifier only where the window is not a secondary one. It lives
 * as long as the chats object does: created when that appears, ended when it goes or the plugin is
 * disposed. Its questions about focus, mode and viewed session are answered from live state at the
 * moment of each event.
 */
import { kernelNotificationsObject, kernelWindowsObject, logFailure, type PluginSdk } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { TAKEOVER_SHOWN_CONTEXT_KEY } from '@vorn/plugin-shell/contracts';
import { workSessionsObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { lateView } from '@vorn/ui';
import { Bell } from 'lucide-react';
import { viewedWorkSessionId } from '../activity/activityTracking';
import { currentPermissionReveal } from '../activity/permissionReveal';
import { workSessionOfChat } from '../activity/sessionActivity';
import { createAttentionNotifier, type NotificationKind } from './createAttentionNotifier';
import { notificationSettings } from './notificationSettings';
import { playCueSound } from './playCueSound';

const NotificationCueSettings = lateView(
  async () => (await import('./NotificationCueSettings')).NotificationCueSettings,
);

const TITLES: Record<NotificationKind, string> = {
  done: 'Vorn finished',
  permission: 'Vorn needs your approval',
  question: 'Vorn has a question',
  error: 'Vorn stopped with an error',
};

/** A sound and a notification of the system, for what needs the person. Only the main window makes them. */
export function registerAttention(sdk: PluginSdk): void {
  sdk.extensions.implement(workSessionsPlugin.settingsSections.notifications, {
    component: NotificationCueSettings,
    icon: Bell,
  });
  // Stands after the settings section, so that secondary windows still get the page.
  if (sdk.context.get('kernel/secondaryWindow')) return;

  const { domainObjects, windowId = 'main' } = sdk;
  const chats = () => domainObjects.get(chatsObject)?.getState().chats ?? {};
  const windows = () => domainObjects.get(kernelWindowsObject)?.getState().windows;
  const isAppFocused = () => {
    const all = windows();
    // Focus in any window of the program counts; without a record of windows, this document
    // answers for itself.
    return all ? Object.values(all).some(({ focused }) => focused) : document.hasFocus();
  };
  // Does nothing until a notifier exists, so that disposal can call it at any time.
  let end = () => {};
  domainObjects.track(chatsObject, {
    added(handle) {
      end = createAttentionNotifier(handle, {
        chats,
        getMode: (cue) => notificationSettings.get()[cue],
        isAppFocused,
        isViewingChat(chatId) {
          // Here only this window's own focus counts, unlike above: a session open in an unfocused
          // window is not being looked at.
          if (!(windows()?.[windowId]?.focused ?? document.hasFocus())) return false;
          // Who reads in Focus has the whole window full of it.
          if (sdk.context.get(TAKEOVER_SHOWN_CONTEXT_KEY)) return false;
          const sessions = domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
          const session = workSessionOfChat(sessions, chats(), chatId);
          // A chat without a session must not match when no session is viewed either, hence the
          // first check.
          return session !== undefined && session.id === viewedWorkSessionId(sdk);
        },
        playSound: playCueSound,
        // Silent, because the sound is played separately under its own rule. Without a
        // notifications object the whole chain, its catch included, is skipped.
        showNotification: (kind) =>
          void domainObjects
            .get(kernelNotificationsObject)
            ?.methods.show({ title: TITLES[kind], body: 'Open Vorn to continue.', silent: true })
            .catch(logFailure(sdk, 'Could not show a notification')),
        permissions: currentPermissionReveal(),
      });
    },
    removed: () => end(),
  });
  sdk.onDispose(() => end());
}
