import { type DomainObjectProvider, KernelError } from '@vorn/kernel';
import type { WorkSession, workSessionsObject } from '../../contracts';
import type { StoreOf } from '../storage/stores';

export interface RemovalFlags {
  removeCopy?: boolean;
  keepCopy?: boolean;
}

/** The work sessions on disk and in the domain object: always the disk first, so that what is shown is saved. */
export class WorkSessionStore {
  readonly #store: StoreOf<'work-sessions'>;
  #records: readonly WorkSession[];
  #chatsToDelete: readonly string[];
  #object?: DomainObjectProvider<typeof workSessionsObject>;

  constructor(store: StoreOf<'work-sessions'>) {
    this.#store = store;
    const { workSessions, chatsToDelete } = store.snapshot();
    this.#records = workSessions;
    this.#chatsToDelete = chatsToDelete;
  }

  /** From now on changes are published here. */
  publishTo(object: DomainObjectProvider<typeof workSessionsObject>): void {
    this.#object = object;
  }

  get list(): readonly WorkSession[] {
    return this.#records;
  }

  /** Chats of deleted sessions that the agent still has. */
  get chatsToDelete(): readonly string[] {
    return this.#chatsToDelete;
  }

  find(id: string): WorkSession | undefined {
    return this.#records.find((record) => record.id === id);
  }

  require(id: string): WorkSession {
    const record = this.find(id);
    if (!record) throw new KernelError('NOT_FOUND', 'Session not found.');
    return record;
  }

  holding(chatId: string): WorkSession | undefined {
    return this.#records.find(({ chatIds }) => chatIds.includes(chatId));
  }

  add(record: WorkSession): void {
    this.#save([...this.#records, record]);
    this.#object?.emit('created', { workSession: record });
  }

  change(id: string, patch: Partial<WorkSession>): WorkSession {
    const before = this.require(id);
    const after = { ...before, ...patch };
    this.#save(this.#records.map((record) => (record === before ? after : record)));
    this.#object?.emit('updated', { before, after });
    return after;
  }

  /** Takes the session out and notes its chats as still to be deleted, in one write. Nothing is announced yet. */
  remove(record: WorkSession): void {
    this.#save(
      this.#records.filter(({ id }) => id !== record.id),
      [...new Set([...this.#chatsToDelete, ...record.chatIds])],
    );
  }

  announceDeleted(workSession: WorkSession, { removeCopy, keepCopy }: RemovalFlags): void {
    this.#object?.emit('deleted', { workSession, ...(removeCopy && { removeCopy }), ...(keepCopy && { keepCopy }) });
  }

  /** Notes a chat that came to be only after its session was deleted. */
  chatLeftBehind(chatId: string): void {
    const chatsToDelete = [...this.#chatsToDelete, chatId];
    this.#store.set({ chatsToDelete });
    this.#chatsToDelete = chatsToDelete;
  }

  /** The agent no longer has the chat. */
  chatDeleted(chatId: string): void {
    if (!this.#chatsToDelete.includes(chatId)) return;
    const chatsToDelete = this.#chatsToDelete.filter((id) => id !== chatId);
    this.#store.set({ chatsToDelete });
    this.#chatsToDelete = chatsToDelete;
  }

  #save(workSessions: WorkSession[], chatsToDelete = this.#chatsToDelete): void {
    this.#store.set({ workSessions, chatsToDelete: [...chatsToDelete] });
    this.#records = workSessions;
    this.#chatsToDelete = chatsToDelete;
    if (!this.#object) return;
    this.#object.setState({ workSessions });
    // Going on with the published records, the next change is compared by identity: the work stays the same for many.
    this.#records = this.#object.state.workSessions;
  }
}
