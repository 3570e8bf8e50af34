import { createValue } from '@vorn/kernel';

interface ChatCreation {
  isCreating: boolean;
  /** The chat that the pane created or went to by itself. */
  chatId?: string;
  /** Counts what was reported, so that what is older than a mount can be told from what is newer. */
  reports: number;
}

/** What a pane knows of its chat before its own record does. */
export class ChatCreationTracker {
  readonly #state = createValue<ChatCreation>({ isCreating: false, reports: 0 });
  readonly getState = this.#state.get;
  readonly subscribe = this.#state.subscribe;

  startCreating(): void {
    this.#change({ isCreating: true });
  }

  stopCreating(): void {
    this.#change({ isCreating: false });
  }

  created(chatId: string): void {
    this.#change({ isCreating: false, chatId, reports: this.getState().reports + 1 });
  }

  show(chatId: string | undefined): void {
    if (chatId) this.#change({ chatId, reports: this.getState().reports + 1 });
  }

  #change(change: Partial<ChatCreation>): void {
    this.#state.set((before) => ({ ...before, ...change }));
  }
}

interface MountedChat {
  /** Grows with each runtime that the pane has had. */
  generation: number;
  chatId: string | null;
  reports: number;
}

/**
 * The chat for which the pane's runtime stands. A pane that learns the chat it created itself keeps its runtime; one
 * that is pointed at another chat gets a new one.
 */
export function nextMountedChat(mounted: MountedChat, chatId: string | null, creation: ChatCreation): MountedChat {
  const reported = creation.reports === mounted.reports ? mounted.chatId : (creation.chatId ?? null);
  if (creation.isCreating || chatId === mounted.chatId || chatId === reported) return mounted;
  return { generation: mounted.generation + 1, chatId, reports: creation.reports };
}
