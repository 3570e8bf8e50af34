import { hasZudovuzMetadata, metadataWorkSessionId } from '../../../../contracts';
import type { ChatEntries, ChatEntry } from '../chatActivity';
import type { ChatInfo } from '../chatInfo';

export interface ForkHold {
  /** From now on only this chat is hidden. */
  narrow(id: string): void;
  release(): void;
}

interface HoldState {
  workSessionId: string | null;
  known: Set<string>;
  id?: string;
}

/** Whether the chat itself, not one of its parents, was stamped for the work session. */
export const isStampedFor = ({ metadata }: ChatInfo, workSessionId: string | null): boolean =>
  hasZudovuzMetadata(metadata) && (metadataWorkSessionId(metadata) ?? null) === workSessionId;

/** Keeps a fork out of sight until it is ready. While its id is unknown, every new chat beside its parent waits. */
export class ForkHolds {
  readonly #holds = new Set<HoldState>();
  /** Every chat that was ever known as a fork in progress. */
  readonly #named = new Set<string>();

  begin(workSessionId: string | null, known: Set<string>): ForkHold {
    const hold: HoldState = { workSessionId, known };
    this.#holds.add(hold);
    return {
      narrow: (id) => {
        hold.id = id;
        this.#named.add(id);
      },
      release: () => void this.#holds.delete(hold),
    };
  }

  /** Says that the chat is no fork, however much it looks like one. */
  spare(id: string): void {
    for (const { known } of this.#holds) known.add(id);
  }

  hasNamed(id: string): boolean {
    return this.#named.has(id);
  }

  /** Whether a fork in progress is this chat. */
  holds(id: string): boolean {
    return [...this.#holds].some((hold) => hold.id === id);
  }

  visible(chats: ChatEntries): ChatEntries {
    for (const id of this.#named) if (!chats.has(id) && !this.holds(id)) this.#named.delete(id);
    if (this.#holds.size === 0) return chats;
    return new Map([...chats].filter(([id, entry]) => ![...this.#holds].some((hold) => this.#hides(hold, id, entry))));
  }

  #hides(hold: HoldState, id: string, { info }: ChatEntry): boolean {
    if (hold.id !== undefined) return hold.id === id;
    if (hold.known.has(id) || this.#named.has(id) || info?.parentId !== null) return false;
    return isStampedFor(info, hold.workSessionId);
  }
}
