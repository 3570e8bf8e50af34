import type { ChatRecord, ChatsState } from '@vorn/plugin-core/contracts';
import {
  findTabGroup,
  type Pane,
  type PaneStatus,
  paneWindows,
  parseStoredLayout,
  type SessionPanes,
  visiblePaneIds,
} from '@vorn/plugin-work-sessions/contracts';
import { AGENT_PANE_KIND, paneChatId, SUBAGENT_PANE_KIND, subagentChatId } from '../../contracts';

const chatIdReaders: Readonly<Record<string, (pane: Pane) => string | null>> = {
  [AGENT_PANE_KIND]: (pane) => paneChatId(pane),
  [SUBAGENT_PANE_KIND]: subagentChatId,
};

/** The chat whose state the pane's badge tells: null when none is known, undefined for panes that show no chat. */
export function badgeChatId(pane: Pane): string | null | undefined {
  return chatIdReaders[pane.kind]?.(pane);
}

/** The chats as they stand, each with its subagents. */
export class ChatTree {
  readonly #chats: ChatsState['chats'];
  readonly #children = new Map<string | null, ChatRecord[]>();

  constructor({ ready, chats }: Pick<ChatsState, 'ready' | 'chats'>) {
    this.#chats = ready ? chats : {};
    for (const chat of Object.values(this.#chats)) {
      const siblings = this.#children.get(chat.parentId);
      if (siblings) siblings.push(chat);
      else this.#children.set(chat.parentId, [chat]);
    }
  }

  has(chatId: string | null): boolean {
    return chatId !== null && Object.hasOwn(this.#chats, chatId);
  }

  /** Empty while the chat has no title. */
  titleOf(chatId: string | null): string {
    return (chatId !== null && this.#chats[chatId]?.title.trim()) || '';
  }

  withSubagents(chatIds: readonly string[]): ChatRecord[] {
    const found = new Set(chatIds.flatMap((id) => this.#chats[id] ?? []));
    // A set tells of what is added while it is walked.
    for (const chat of found) for (const child of this.#children.get(chat.id) ?? []) found.add(child);
    return [...found];
  }

  /** What a chat and its subagents ask of the person, or else whether it works. */
  chatAttentionState(chatId: string | null, uncounted: ReadonlySet<string>): PaneStatus | undefined {
    const [chat, ...subagents] = chatId === null ? [] : this.withSubagents([chatId]);
    if (!chat) return undefined;
    const asks = [chat, ...subagents].some(
      ({ activity }) =>
        activity.pendingQuestionIds.length > 0 || activity.pendingPermissionIds.some((id) => !uncounted.has(id)),
    );
    if (asks) return 'attention';
    return chat.activity.status === 'idle' ? undefined : 'busy';
  }
}

/** Until somebody moves the panes of a session, windows show one that its layout does not know in a group of its own. */
export function isInSight(
  workSessionId: string,
  session: Pick<SessionPanes, 'activePaneId' | 'layout'>,
  paneId: string,
  windows: Parameters<typeof paneWindows>[0] = { windows: {} },
): boolean {
  if (visiblePaneIds(workSessionId, session, windows).has(paneId)) return true;
  // That window is hidden.
  if (paneWindows(windows).some((entry) => entry.workSessionId === workSessionId && entry.paneId === paneId))
    return false;
  const layout = parseStoredLayout(session.layout);
  return session.activePaneId !== null && !(layout && findTabGroup(layout, paneId));
}

interface PaneSituation {
  chat: PaneStatus | undefined;
  current: PaneStatus | undefined;
  isVisible: () => boolean;
  hasChat: boolean;
}

/** A chat that finished out of sight leaves its pane unread until the person looks at it. */
export function chatUnreadState({ chat, current, isVisible, hasChat }: PaneSituation): PaneStatus | undefined {
  const isNews = !chat && (current === 'unread' || (current === 'busy' && hasChat));
  return isNews && !isVisible() ? 'unread' : chat;
}
