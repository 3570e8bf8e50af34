/*
 * Turns the chats in memory into the records that are published, and the difference between two
 * publications into events. A record stays the same object while its chat and its root are
 * unchanged, and the event comparison uses that identity as a shortcut before it compares
 * contents. What a chat's own metadata lacks is taken from its topmost ancestor, so a subchat
 * shares its root's work session and workspace.
 */
import {
  type ChatRecord,
  hasZudovuzMetadata,
  metadataWorkSessionId,
  metadataWorkspaceFolders,
  metadataWorkspaceId,
  metadataWorktreeBranch,
} from '../../../contracts';
import { type ChatEntries, type ChatEntry, IDLE, isWorking } from './chatActivity';
import type { ChatInfo } from './chatInfo';
import { ancestorChain } from './ChatStore';

type ChatSummaries = Readonly<Record<string, ChatRecord>>;

function chatSummary(info: ChatInfo, root: ChatInfo, { activity }: ChatEntry): ChatRecord {
  // The chat's own value wins, then the root's; if neither has one, the record says null instead
  // of undefined.
  const fromMetadata = (read: (metadata: unknown) => string | undefined) =>
    read(info.metadata) ?? read(root.metadata) ?? null;
  // An empty list counts as missing here, so the root's folders step in.
  const folders = metadataWorkspaceFolders(info.metadata);
  return {
    id: info.id,
    title: info.title,
    directory: info.directory,
    parentId: info.parentId,
    workSessionId: fromMetadata(metadataWorkSessionId),
    workspaceId: fromMetadata(metadataWorkspaceId),
    worktreeBranch: fromMetadata(metadataWorktreeBranch),
    workspaceFolders: folders.length > 0 ? folders : metadataWorkspaceFolders(root.metadata),
    createdAt: info.createdAt,
    updatedAt: info.updatedAt,
    ...(info.archivedAt !== undefined && { archivedAt: info.archivedAt }),
    activity,
  };
}

/** Builds the records of the program's own chats. Of those that did not change, the published ones are taken. */
export function createChatSummaries() {
  // Keyed by the entry object: a changed chat must come as a new entry, because one altered in
  // place would keep its old record. The weak keys let dropped entries be collected.
  const rootOf = new WeakMap<ChatEntry, ChatInfo>();
  return (visible: ChatEntries, all: ChatEntries, published: ChatSummaries): ChatSummaries => {
    const summaries: Record<string, ChatRecord> = {};
    for (const [id, entry] of visible) {
      if (!entry.info) continue;
      // Ancestors are looked up among all chats, since a parent may itself be hidden. Without
      // ancestors the chat is its own root. A root that still names a parent is not the real top,
      // and its chats are skipped.
      const root = all.get(ancestorChain(all, id).at(-1) ?? id)?.info;
      if (!root || root.parentId !== null || !hasZudovuzMetadata(root.metadata)) continue;
      // The root is compared as well, because its metadata may have filled gaps in the record.
      const unchanged = rootOf.get(entry) === root ? published[id] : undefined;
      rootOf.set(entry, root);
      summaries[id] = unchanged ?? chatSummary(entry.info, root, entry);
    }
    return summaries;
  };
}

type Pending = { chatId: string; permissionId: string } | { chatId: string; questionId: string };

/** An event of `vorn.core/chats`, to be emitted as it stands. */
type ChatChange =
  | ['created', { chat: ChatRecord }]
  | ['updated', { before: ChatRecord; after: ChatRecord }]
  | ['turn-started', { chatId: string }]
  | ['turn-ended', { chatId: string; error?: ChatRecord['activity']['lastError'] }]
  | ['permission-requested' | 'permission-resolved' | 'question-requested' | 'question-resolved', Pending];

function chatActivityEvents(
  chatId: string,
  before: ChatRecord['activity'],
  after: ChatRecord['activity'],
): ChatChange[] {
  const turn: ChatChange[] = [];
  if (!isWorking(before) && isWorking(after)) turn.push(['turn-started', { chatId }]);
  if (isWorking(before) && !isWorking(after)) {
    turn.push(['turn-ended', { chatId, ...(after.lastError && { error: after.lastError }) }]);
  }
  // Gives the ids that only the second list has; swapping the arguments gives those that went.
  // From [p1, p2] to [p2, p3], p3 is requested and p1 resolved.
  const added = (one: readonly string[], other: readonly string[]) => other.filter((id) => !one.includes(id));
  const [permissionsBefore, permissionsAfter] = [before.pendingPermissionIds, after.pendingPermissionIds];
  const [questionsBefore, questionsAfter] = [before.pendingQuestionIds, after.pendingQuestionIds];
  const permission =
    (name: 'permission-requested' | 'permission-resolved') =>
    (permissionId: string): ChatChange => [name, { chatId, permissionId }];
  const question =
    (name: 'question-requested' | 'question-resolved') =>
    (questionId: string): ChatChange => [name, { chatId, questionId }];
  return [
    ...turn,
    ...added(permissionsBefore, permissionsAfter).map(permission('permission-requested')),
    ...added(permissionsAfter, permissionsBefore).map(permission('permission-resolved')),
    ...added(questionsBefore, questionsAfter).map(question('question-requested')),
    ...added(questionsAfter, questionsBefore).map(question('question-resolved')),
  ];
}

/** What happened between two publications, in the order of the chats. */
export function chatChangeEvents(before: ChatSummaries, after: ChatSummaries, withActivity: boolean): ChatChange[] {
  // Only chats in `after` are visited, so one that has disappeared yields no event here.
  return Object.values(after).flatMap((chat): ChatChange[] => {
    const earlier = before[chat.id];
    if (earlier && (earlier === chat || JSON.stringify(earlier) === JSON.stringify(chat))) return [];
    // A chat seen for the first time is compared with IDLE: if it already works, 'turn-started'
    // follows 'created'.
    return [
      earlier ? ['updated', { before: earlier, after: chat }] : ['created', { chat }],
      ...(withActivity ? chatActivityEvents(chat.id, earlier?.activity ?? IDLE, chat.activity) : []),
    ];
  });
}
