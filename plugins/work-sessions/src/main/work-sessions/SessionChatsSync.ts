/*
 * Turns what the agent reports about its chats into changes of the stored work sessions, and
 * carries deletions and folder moves the other way. News of chats goes through one promise queue,
 * where a chat updates the session that holds it, joins the session it names, or gets a new one.
 * Chats of deleted sessions are kept out by ids held in memory and by notes in the store, which
 * also let failed deletions and moves be tried again.
 */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { type DomainObjectHandle, messageOf, type PluginSdk } from '@vorn/kernel';
import { type ChatRecord, chatsObject } from '@vorn/plugin-core/contracts';
import { afterMove, type WorkSession, workspacesObject } from '../../contracts';
import { hasVcs, isCopyAwaitingFirstChat, latestCopyChats, linkCopyChat } from './isolation';
import type { WorkSessionStore } from './WorkSessionStore';

type Chats = DomainObjectHandle<typeof chatsObject>;

/** Keeps work sessions and the agent's chats in step, and is the sessions' only way to write to the agent. */
export class SessionChatsSync {
  readonly #sdk: PluginSdk;
  readonly #store: WorkSessionStore;
  readonly #createId: () => string;
  /** Deleted here, while late news of them may still be on the way. */
  readonly #forgottenSessions: Set<string>;
  /**
   * Ids that were on disk when this was created. Sessions deleted later are not among them, so
   * their notes outlast this run.
   */
  #deletedEarlier: readonly string[];
  readonly #forgottenChats = new Set<string>();
  /** Applies chats one after another, in the order in which they were heard of. */
  #applyQueue: Promise<void> = Promise.resolve();
  #chats?: Chats;
  #areCopiesLinked = false;

  constructor(sdk: PluginSdk, store: WorkSessionStore, createId = () => `wses_${randomUUID()}`) {
    this.#sdk = sdk;
    this.#store = store;
    this.#createId = createId;
    this.#deletedEarlier = store.deletedSessions;
    this.#forgottenSessions = new Set(this.#deletedEarlier);
  }

  get current(): Chats | undefined {
    return this.#chats;
  }

  start(): void {
    this.#sdk.domainObjects.track(chatsObject, {
      added: (chats) => this.#follow(chats),
      removed: () => {
        this.#chats = undefined;
        this.#forgottenSessions.clear();
        this.#forgottenChats.clear();
      },
    });
  }

  apply(chat: ChatRecord): void {
    this.#enqueue(() => this.#applyChat(chat));
  }

  /** The session is deleted: its chats must not bring it back. */
  forget({ id, chatIds }: WorkSession): void {
    // Works at once and not through the queue, so that steps already waiting there find the chats
    // forgotten.
    this.#forgottenSessions.add(id);
    for (const chatId of chatIds) this.#forgottenChats.add(chatId);
  }

  async write(label: string, action: (chats: Chats) => Promise<unknown>): Promise<void> {
    // Without an agent this does nothing, and a failure is only logged: the promise resolves
    // either way, so callers cannot tell from it whether the write arrived.
    if (!this.#chats) return;
    try {
      await action(this.#chats);
    } catch (error) {
      this.#sdk.logger.warn(`Could not ${label} on the Vorn server: ${messageOf(error)}`);
    }
  }

  /** Deletes chats whose session is gone. What fails, or finds no agent, is tried again when the chats are ready. */
  async deleteChats(chatIds: readonly string[]): Promise<void> {
    const remove = (id: string) =>
      this.write('delete chat', async (chats) => {
        // Before the list is ready, a missing chat proves nothing, and its note must not be
        // dropped for that.
        if (!chats.getState().ready) return;
        if (chats.lookup(id)) await chats.methods.delete({ id });
        // Reached only if the chat was missing or its deletion went through. When the deletion
        // throws, the id stays noted for the next #applyAll.
        this.#store.chatDeleted(id);
      });
    await Promise.all(chatIds.map(remove));
  }

  #follow(chats: Chats): void {
    this.#chats = chats;
    let wasReady = false;
    const onState = ({ ready }: { ready: boolean }) => {
      // Only the step from not ready to ready applies the whole list, so it happens again after
      // the agent was away, but not at each change of state.
      if (ready && !wasReady) this.#enqueue(() => this.#applyAll(chats));
      if (ready) this.followFolders();
      wasReady = ready;
    };
    onState(chats.getState());
    chats.subscribe(onState);
    chats.on('created', ({ chat }) => this.apply(chat));
    chats.on('updated', ({ after }) => this.apply(after));
    chats.on('deleted', ({ chat }) => this.#enqueue(() => this.#releaseChat(chat.id)));
  }

  #enqueue(step: () => void | Promise<void>): void {
    // Catching here keeps the queue usable: after a rejected step, the later ones would otherwise
    // never run.
    this.#applyQueue = this.#applyQueue.then(step).catch(this.#warn);
  }

  readonly #warn = (error: unknown) => this.#sdk.logger.warn(`Could not apply a Vorn chat: ${messageOf(error)}`);

  async #applyAll(chats: Chats): Promise<void> {
    await this.deleteChats(this.#store.chatsToDelete);
    const records = Object.values(chats.getState().chats);
    // Not awaited, because the work and its write are done by the time the call returns. Only the
    // events still follow, and the queue need not wait for them.
    this.#store.inOneWrite(() => records.forEach((chat) => this.#applyChat(chat))).catch(this.#warn);
    // Drops the notes on disk only now that the whole list has been checked against them. The ids
    // in #forgottenSessions stay and still stop late chats.
    this.#store.forgetDeleted(this.#deletedEarlier);
    this.#deletedEarlier = [];
    if (this.#areCopiesLinked || !hasVcs(this.#sdk)) return;
    // Linking is done once per instance. Without version control the flag stays unset, and the
    // next time the chats become ready it is tried again.
    this.#areCopiesLinked = true;
    let linked = 0;
    for (const link of latestCopyChats(records)) if (await linkCopyChat(this.#sdk, link)) linked++;
    if (linked > 0) this.#sdk.logger.info(`Linked ${linked} chats to the copies they work in.`);
  }

  /** Has chats follow moved folders. One that works does so at its end: each change of a chat leads here again. */
  followFolders(): void {
    if (this.#store.movedFolders.length > 0) this.#enqueue(() => this.#moveChats());
  }

  async #moveChats(): Promise<void> {
    const chats = this.#chats;
    if (!chats?.getState().ready) return;
    const moves = this.#store.movedFolders;
    let isOver = true;
    for (const { id, directory, workspaceFolders, activity, ...chat } of Object.values(chats.getState().chats)) {
      // The session's workspace counts before the chat's own, which may differ.
      const workspaceId = this.#store.holding(id)?.workspaceId ?? chat.workspaceId;
      const before = [directory ?? '', ...workspaceFolders.map(({ path }) => path)];
      const steps = moves.filter((move) => move.workspaceId === workspaceId);
      // Applies the moves in their order, each to the result of the one before: with a to b and
      // then b to c, a chat in a ends up in c.
      const after = before.map((path) => steps.reduce(afterMove, path));
      // Where a folder was moved back, too, there is nothing to do.
      if (isDeepStrictEqual(after, before)) continue;
      // Also set when the move is sent right below. The notes go only after a later pass finds no
      // chat left to move.
      isOver = false;
      if (activity.status !== 'idle') continue;
      for (const { from, to } of steps) {
        await this.write('move chat', ({ methods }) => methods.move({ id, from, to }));
      }
    }
    // Passes on the list read at the start, so a move noted during the awaits is kept.
    if (isOver) this.#store.foldersFollowed(moves);
  }

  #applyChat(chat: ChatRecord): void {
    // Chats with a parent get no session of their own.
    if (chat.parentId !== null || this.#forgottenChats.has(chat.id)) return;
    if (this.#store.chatsToDelete.includes(chat.id)) return;
    const held = this.#store.holding(chat.id);
    // Comes before the look at workSessionId, so a chat that is already in a session stays there
    // whatever id it names.
    if (held) return this.#followChat(held, chat);
    if (chat.workSessionId && this.#forgottenSessions.has(chat.workSessionId)) {
      // It was being made while the session was deleted, and would bring it back at the next start.
      this.#store.chatLeftBehind(chat.id);
      // The note just written outlives a failed deletion, and it makes repeated news of this chat
      // end at the check above.
      void this.deleteChats([chat.id]);
      return;
    }
    const named = chat.workSessionId ? this.#store.find(chat.workSessionId) : undefined;
    // #followChat needs the record that #join returns: for a session without chats, only that one
    // has this chat as its first, which lets it give the title.
    if (named) this.#followChat(this.#join(named, chat), chat);
    else this.#store.add(this.#sessionOf(chat));
  }

  #join(session: WorkSession, chat: ChatRecord): WorkSession {
    if (isCopyAwaitingFirstChat(session) && session.directory) {
      const { directory, baseRef } = session;
      void linkCopyChat(this.#sdk, { directory, chatId: chat.id, ...(baseRef !== undefined && { baseRef }) });
    }
    return this.#store.change(session.id, { chatIds: [...session.chatIds, chat.id] });
  }

  #followChat(session: WorkSession, chat: ChatRecord): void {
    const patch: Partial<WorkSession> = {};
    const isRoot = session.chatIds[0] === chat.id;
    // Only the first chat names the session, and never over a title the user chose.
    if (isRoot && session.titleSource !== 'user' && chat.title !== '' && chat.title !== session.title) {
      Object.assign(patch, { title: chat.title, titleSource: 'chat' });
    }
    // An isolated session keeps its own directory and branch. For others, a chat without a
    // directory does not clear the one they have.
    if (!session.isolation) {
      if (chat.directory !== null && chat.directory !== session.directory) patch.directory = chat.directory;
      if (chat.worktreeBranch !== session.branch) patch.branch = chat.worktreeBranch;
    }
    const workspaceId = this.#workspaceOf(chat);
    // Fills in a missing workspace but never replaces one.
    if (!session.workspaceId && workspaceId) patch.workspaceId = workspaceId;
    // The later decision wins. If the session was reopened at 200, a chat archived at 100 leaves
    // it open, while one archived at 300 archives it. A chat that is not archived never reopens a
    // session.
    if (chat.archivedAt !== undefined && !session.archived && chat.archivedAt > session.archiveChangedAt) {
      Object.assign(patch, { archived: true, archiveChangedAt: chat.archivedAt });
    }
    if (chat.updatedAt > session.updatedAt) patch.updatedAt = chat.updatedAt;
    // An empty patch would still cost a write and an 'updated' event.
    if (Object.keys(patch).length > 0) this.#store.change(session.id, patch);
  }

  #sessionOf(chat: ChatRecord): WorkSession {
    // Takes over the id that the chat names even though no such session is stored, so that the
    // next chat with that id joins this one.
    return {
      id: chat.workSessionId ?? this.#createId(),
      title: chat.title || 'New session',
      titleSource: chat.title ? 'chat' : 'default',
      pinned: false,
      archived: chat.archivedAt !== undefined,
      archiveChangedAt: chat.archivedAt ?? chat.createdAt,
      workspaceId: this.#workspaceOf(chat),
      branch: chat.worktreeBranch,
      directory: chat.directory,
      chatIds: [chat.id],
      createdAt: chat.createdAt,
      updatedAt: chat.updatedAt,
    };
  }

  /** The chat's workspace, when it is still there. */
  #workspaceOf({ workspaceId }: ChatRecord): string | null {
    // Also null while the workspaces object is not there; #followChat can fill it in later.
    return workspaceId && this.#sdk.domainObjects.get(workspacesObject)?.lookup(workspaceId) ? workspaceId : null;
  }

  #releaseChat(chatId: string): void {
    this.#forgottenChats.delete(chatId);
    this.#store.chatDeleted(chatId);
    const session = this.#store.holding(chatId);
    // The session stays even with no chats left. Once the first of two chats goes, the second
    // becomes the one that gives the title.
    if (session) this.#store.change(session.id, { chatIds: session.chatIds.filter((id) => id !== chatId) });
  }
}
