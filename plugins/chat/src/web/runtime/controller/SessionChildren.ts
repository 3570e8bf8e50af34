import type { AgentSessionState, SessionEvent } from '../state/AgentSessionState';
import { isSameList } from '../state/isSameList';
import type { AgentSessionController } from './AgentSessionController';
import { childSessionOf, childSessionsOf } from './childSessions';

interface ParentSession {
  getState(): AgentSessionState;
  /** Takes the children's states into the parent's own. */
  keep(childSessionsById: AgentSessionState['childSessionsById']): void;
  /** Tells the parent's listeners. */
  notify(): void;
  isWatched(): boolean;
  /** Undefined for a session that cannot be a child of this one. */
  create(sessionId: string): AgentSessionController | undefined;
}

/** The sessions that a session has started for subagents. They are followed while somebody watches their parent. */
export class SessionChildren {
  readonly #parent: ParentSession;
  readonly #controllersById = new Map<string, { controller: AgentSessionController; unsubscribe?: () => void }>();
  #sessionIdByPartId = new Map<string, string>();

  constructor(parent: ParentSession) {
    this.#parent = parent;
  }

  /** Looks for children that the event has brought or taken. The parent's state is to hold it already. */
  onEvent(event: SessionEvent): void {
    if (event.type === 'part.updated') {
      const child = childSessionOf(event.part);
      if (this.#sessionIdByPartId.get(event.part.id) === child) return;
      if (child) this.#sessionIdByPartId.set(event.part.id, child);
      else this.#sessionIdByPartId.delete(event.part.id);
    } else if (event.type === 'part.removed') {
      if (!this.#sessionIdByPartId.delete(event.partId)) return;
    } else if (['history.loaded', 'history.prepended', 'message.removed'].includes(event.type)) {
      this.#sessionIdByPartId = childSessionsOf(this.#parent.getState());
    } else {
      return;
    }
    this.#sync();
  }

  #sync(): void {
    const wanted = new Set(this.#sessionIdByPartId.values());
    const childSessionsById = { ...this.#parent.getState().childSessionsById };
    for (const [id, { controller, unsubscribe }] of this.#controllersById) {
      if (wanted.has(id)) continue;
      unsubscribe?.();
      controller.discard();
      this.#controllersById.delete(id);
      delete childSessionsById[id];
    }
    const added: string[] = [];
    for (const id of wanted) {
      const controller = this.#controllersById.has(id) ? undefined : this.#parent.create(id);
      if (!controller) continue;
      this.#controllersById.set(id, { controller });
      childSessionsById[id] = controller.getState();
      added.push(id);
    }
    const { childSessionsById: before } = this.#parent.getState();
    // As long as they are the same, nothing that shows them is made anew.
    if (!isSameList(Object.keys(before), Object.keys(childSessionsById))) this.#parent.keep(childSessionsById);
    if (this.#parent.isWatched()) for (const id of added) this.#follow(id);
  }

  follow(): void {
    for (const id of this.#controllersById.keys()) this.#follow(id);
  }

  #follow(id: string): void {
    const child = this.#controllersById.get(id);
    if (!child || child.unsubscribe) return;
    const { controller } = child;
    const copyState = () => {
      const state = controller.getState();
      const { childSessionsById } = this.#parent.getState();
      if (childSessionsById[id] === state) return;
      this.#parent.keep({ ...childSessionsById, [id]: state });
      this.#parent.notify();
    };
    child.unsubscribe = controller.subscribe(copyState);
    copyState();
    // What went wrong stands in the child's own state, which is shown.
    if (controller.getState().loadState.type !== 'ready') controller.load().catch(() => {});
  }

  /** Reads one of them anew, or of those below them. */
  async refresh(sessionId: string): Promise<void> {
    await Promise.all([...this.#controllersById.values()].map(({ controller }) => controller.refresh(sessionId)));
  }

  stopFollowing(): void {
    for (const child of this.#controllersById.values()) {
      child.unsubscribe?.();
      child.unsubscribe = undefined;
    }
  }

  discard(): void {
    for (const { controller } of this.#controllersById.values()) controller.discard();
    this.#controllersById.clear();
    this.#sessionIdByPartId.clear();
  }
}
