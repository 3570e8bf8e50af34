import type { chatsObject } from '@vorn/plugin-core/contracts';
import type { DomainObjectHandle } from '@vorn/kernel';
import { rootChatOf } from '@vorn/plugin-work-sessions/contracts';
import { type Chats, isWorkingStatus } from '../activity/sessionActivity';
import type { PermissionReveal } from '../activity/permissionReveal';
import type { Cue, CueMode } from './notificationSettings';

export type NotificationKind = 'done' | 'permission' | 'question' | 'error';

/** Between two queued prompts the agent rests for a moment. */
const REST_MS = 1000;

interface AttentionEnvironment {
  chats: () => Chats;
  getMode: (cue: Cue) => CueMode;
  isAppFocused: () => boolean;
  isViewingChat: (chatId: string) => boolean;
  playSound: (cue: Cue) => void;
  showNotification: (kind: NotificationKind) => void;
  /** Which requests the person has to answer; the others are answered in their place. */
  permissions: Pick<PermissionReveal, 'shown' | 'subscribe'>;
}

/** Makes the window heard when the agent is done or needs somebody. Answers what ends it. */
export function createAttentionNotifier(
  { on }: Pick<DomainObjectHandle<typeof chatsObject>, 'on'>,
  { permissions, ...environment }: AttentionEnvironment,
): () => void {
  /** Of the chats that have come to rest a moment ago. */
  const resting = new Map<string, ReturnType<typeof setTimeout>>();
  /** Requests of which it is not clear yet who answers them, by their chat. */
  const awaited = new Map<string, string>();

  function notify(cue: Cue, kind: NotificationKind, chatId: string): void {
    const mode = environment.getMode(cue);
    if (mode === 'off') return;
    if (mode === 'always' || !environment.isViewingChat(chatId)) environment.playSound(cue);
    if (!environment.isAppFocused()) environment.showNotification(kind);
  }
  const rootOf = (chatId: string) => rootChatOf(environment.chats(), chatId);
  const isRoot = (chatId: string) => environment.chats()[chatId]?.parentId === null;

  function tellPermissions(): void {
    for (const [id, chatId] of awaited) {
      if (!permissions.shown.has(id)) continue;
      awaited.delete(id);
      notify('needsYou', 'permission', rootOf(chatId));
    }
  }

  const ends = [
    on('work-completed', ({ chatId }) => {
      if (!isRoot(chatId)) return;
      clearTimeout(resting.get(chatId));
      const tell = () => {
        resting.delete(chatId);
        if (environment.chats()[chatId]?.activity.status === 'idle') notify('done', 'done', chatId);
      };
      resting.set(chatId, setTimeout(tell, REST_MS));
    }),
    // A short turn may be over before its end would be told.
    on('turn-started', ({ chatId }) => clearTimeout(resting.get(chatId))),
    on('turn-ended', ({ chatId, error }) => {
      if (error && isRoot(chatId)) notify('needsYou', 'error', chatId);
    }),
    on('permission-requested', ({ chatId, permissionId }) => {
      awaited.set(permissionId, chatId);
      tellPermissions();
    }),
    on('permission-resolved', ({ permissionId }) => void awaited.delete(permissionId)),
    on('question-requested', ({ chatId }) => notify('needsYou', 'question', rootOf(chatId))),
    on('updated', ({ before, after }) => {
      const [known, error] = [before.activity.lastError, after.activity.lastError];
      const isWorking = [before, after].some(({ activity }) => isWorkingStatus(activity.status));
      const isNew = error && (error.name !== known?.name || error.message !== known.message);
      // The end of a turn tells of its own error.
      if (isNew && !isWorking && after.parentId === null) notify('needsYou', 'error', after.id);
    }),
    permissions.subscribe(tellPermissions),
  ];
  return () => {
    for (const timer of resting.values()) clearTimeout(timer);
    for (const end of ends) void end();
  };
}
