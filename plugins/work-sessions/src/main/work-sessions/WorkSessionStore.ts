import { setImmediate } from 'node:timers/promises';
import { type DomainObjectProvider, KernelError } from '@vorn/kernel';
import { afterMove, type WorkSession, type workSessionsObject } from '../../contracts';
import type { MovedFolder, StoreOf, UnfinishedRemoval } from '../storage/stores';

interface Stored {
  workSessions: WorkSession[];
  chatsToDelete: string[];
  deletedSessions: string[];
  unfinishedRemovals: UnfinishedRemoval[];
  movedFolders: MovedFolder[];
}

/** The work sessions on disk and in the domain object: always the disk first, so that what is shown is saved. */
export class WorkSessionStore {
  readonly #store: StoreOf<'work-sessions'>;
  #stored: Readonly<Stored>;
  #object?: DomainObjectProvider<typeof workSessionsObject>;
  /** Events of changes that are still to be written. */
  #unannounced?: (() => void)[] | undefined;

  constructor(store: StoreOf<'work-sessions'>) {
    this.#store = store;
    this.#stored = store.snapshot();
  }

  /** From now on changes are published here. */
  publishTo(object: DomainObjectProvider<typeof workSessionsObject>): void {
    this.#object = object;
  }

  get list(): readonly WorkSession[] {
    return this.#stored.workSessions;
  }

  /** Chats of deleted sessions that the agent still has. */
  get chatsToDelete(): readonly string[] {
    return this.#stored.chatsToDelete;
  }

  /** The sessions that were deleted in this run or the one before. */
  get deletedSessions(): readonly string[] {
    return this.#stored.deletedSessions;
  }

  get unfinishedRemovals(): readonly UnfinishedRemoval[] {
    return this.#stored.unfinishedRemovals;
  }

  get movedFolders(): readonly MovedFolder[] {
    return this.#stored.movedFolders;
  }

  /** Has the sessions of a workspace work where a folder is by now, and notes that their chats are still to follow. */
  followFolder(move: MovedFolder): void {
    const follow = (record: WorkSession): WorkSession => {
      if (!record.directory || record.workspaceId !== move.workspaceId) return record;
      const directory = afterMove(record.directory, move);
      return directory === record.directory ? record : { ...record, directory };
    };
    this.#save({ movedFolders: [...this.movedFolders, move], workSessions: this.list.map(follow) });
  }

  foldersFollowed(followed: readonly MovedFolder[]): void {
    this.#save({ movedFolders: this.movedFolders.filter((move) => !followed.includes(move)) });
  }

  find(id: string): WorkSession | undefined {
    return this.list.find((record) => record.id === id);
  }

  require(id: string): WorkSession {
    const record = this.find(id);
    if (!record) throw new KernelError('NOT_FOUND', 'Session not found.');
    return record;
  }

  holding(chatId: string): WorkSession | undefined {
    return this.list.find(({ chatIds }) => chatIds.includes(chatId));
  }

  add(record: WorkSession): void {
    this.#save({ workSessions: [...this.list, record] });
    this.#announce(() => {
      // When its turn comes, somebody may have deleted it already.
      if (this.find(record.id)) this.#object?.emit('created', { workSession: record });
    });
  }

  /**
   * Writes all that the work changes at once. The events follow one by one, and others have their turn in between:
   * there may be hundreds.
   */
  async inOneWrite(work: () => void): Promise<void> {
    const before = this.#stored;
    let after = before;
    const events: (() => void)[] = [];
    this.#unannounced = events;
    try {
      work();
      after = this.#stored;
    } finally {
      this.#unannounced = undefined;
      this.#stored = before;
    }
    if (after !== before) this.#save(after);
    for (const announce of events) {
      announce();
      await setImmediate();
    }
  }

  change(id: string, patch: Partial<WorkSession>): WorkSession {
    const before = this.require(id);
    const after = { ...before, ...patch };
    this.#replace(new Map([[before, after]]));
    return after;
  }

  /** In one write, however many they are. */
  changeAll(isMeant: (record: WorkSession) => boolean, patch: Partial<WorkSession>): void {
    this.#replace(new Map(this.list.filter(isMeant).map((before) => [before, { ...before, ...patch }])));
  }

  /** Takes the session out and notes, in the same write, what is left to do. Nothing is announced yet. */
  remove(removal: UnfinishedRemoval): void {
    const { id: removedId, chatIds } = removal.workSession;
    this.#save({
      workSessions: this.list.filter(({ id }) => id !== removedId),
      chatsToDelete: [...new Set([...this.chatsToDelete, ...chatIds])],
      deletedSessions: [...this.deletedSessions, removedId],
      unfinishedRemovals: [...this.unfinishedRemovals, removal],
    });
  }

  announceDeleted({ workSession, removeCopy, keepCopy }: UnfinishedRemoval): void {
    this.#object?.emit('deleted', { workSession, ...(removeCopy && { removeCopy }), ...(keepCopy && { keepCopy }) });
  }

  removalFinished(finished: UnfinishedRemoval): void {
    this.#save({ unfinishedRemovals: this.unfinishedRemovals.filter((removal) => removal !== finished) });
  }

  /** The agent has no chat any more that could bring the sessions back. */
  forgetDeleted(sessionIds: readonly string[]): void {
    if (sessionIds.length === 0) return;
    this.#save({ deletedSessions: this.deletedSessions.filter((id) => !sessionIds.includes(id)) });
  }

  /** Notes a chat that came to be only after its session was deleted. */
  chatLeftBehind(chatId: string): void {
    this.#save({ chatsToDelete: [...this.chatsToDelete, chatId] });
  }

  /** The agent no longer has the chat. */
  chatDeleted(chatId: string): void {
    if (!this.chatsToDelete.includes(chatId)) return;
    this.#save({ chatsToDelete: this.chatsToDelete.filter((id) => id !== chatId) });
  }

  #replace(changes: ReadonlyMap<WorkSession, WorkSession>): void {
    if (changes.size === 0) return;
    this.#save({ workSessions: this.list.map((record) => changes.get(record) ?? record) });
    for (const [before, after] of changes) this.#announce(() => this.#object?.emit('updated', { before, after }));
  }

  #announce(event: () => void): void {
    if (this.#unannounced) this.#unannounced.push(event);
    else event();
  }

  #save(change: Partial<Stored>): void {
    if (!this.#unannounced) this.#store.set(change);
    this.#stored = { ...this.#stored, ...change };
    if (this.#unannounced || !change.workSessions || !this.#object) return;
    this.#object.setState({ workSessions: change.workSessions });
    // Going on with the published records, the next change is compared by identity: the work stays the same for many.
    this.#stored = { ...this.#stored, workSessions: this.#object.state.workSessions };
  }
}
