import type { DomainObjectHandle } from '@vorn/kernel';
import type { draftsObject, DraftsState, DraftText } from '@vorn/plugin-chat/contracts';

type Drafts = DomainObjectHandle<typeof draftsObject>;

/** Without a work session it is the New Session page's, whatever the pane. */
export interface DraftAddress {
  workSessionId: string | null;
  paneId?: string | undefined;
}

export const draftKey = ({ workSessionId, paneId }: DraftAddress): string => {
  if (workSessionId === null) return '';
  return paneId === undefined ? workSessionId : `${workSessionId}\n${paneId}`;
};

function storedDraft({ drafts, newSession }: DraftsState, { workSessionId, paneId }: DraftAddress): string {
  if (workSessionId === null) return newSession ?? '';
  const draft = drafts[workSessionId];
  return (paneId === undefined ? draft?.text : draft?.panes?.[paneId]) ?? '';
}

/** The longer a text, the longer it takes to be sent, which would be felt at each key. */
const sendingPause = ({ length }: string): number => (length < 20_000 ? 0 : Math.min(length / 500, 200));

/** Changes a draft together with something else, and at once. */
export type ChangeDraft = (draft: DraftText) => Promise<void>;

interface PendingDraft {
  address: DraftAddress;
  text: string;
  isSettled: boolean;
}

/** The drafts that all windows share, with what this window has written and not yet heard back. */
export class DraftStore {
  readonly #getDrafts: () => Drafts | null;
  readonly #pending = new Map<string, PendingDraft>();
  readonly #unsent = new Map<string, PendingDraft>();

  constructor(getDrafts: () => Drafts | null) {
    this.#getDrafts = getDrafts;
  }

  /** What the composer at this place holds, or should hold. */
  read(address: DraftAddress): string {
    const pending = this.#pending.get(draftKey(address));
    if (pending) return pending.text;
    const drafts = this.#getDrafts();
    return drafts ? storedDraft(drafts.getState(), address) : '';
  }

  write(address: DraftAddress, text: string, change?: ChangeDraft): void {
    const drafts = this.#getDrafts();
    if (!drafts || (!change && this.read(address) === text)) return;
    const key = draftKey(address);
    const pending: PendingDraft = { address, text, isSettled: false };
    const isAwaited = this.#unsent.has(key);
    this.#pending.set(key, pending);
    this.#unsent.set(key, pending);
    if (change) return this.#send(drafts, key, change);
    // The window shows the letter first: on a busy machine, sending takes as long as that.
    if (!isAwaited) setTimeout(() => this.#send(drafts, key), sendingPause(text));
  }

  /** Sends what waits for that. */
  flush(): void {
    const drafts = this.#getDrafts();
    if (drafts) for (const key of this.#unsent.keys()) this.#send(drafts, key);
  }

  #send(drafts: Drafts, key: string, change: ChangeDraft = drafts.methods.setText): void {
    const pending = this.#unsent.get(key);
    if (!pending) return;
    this.#unsent.delete(key);
    const { address, text } = pending;
    const { workSessionId, paneId } = address;
    const place = workSessionId === null ? {} : { workSessionId, ...(paneId !== undefined && { paneId }) };
    void change({ ...place, text })
      .catch((error: unknown) => console.warn('[vorn.chat] Could not keep the draft', error))
      .then(() => {
        pending.isSettled = true;
        if (storedDraft(drafts.getState(), address) === text) this.#forget(pending);
      });
  }

  /** Something changed in what all windows share. */
  prune(state: DraftsState): void {
    for (const pending of this.#pending.values()) {
      if (pending.isSettled || storedDraft(state, pending.address) === pending.text) this.#forget(pending);
    }
  }

  /** Unless something newer has been written meanwhile. */
  #forget(pending: PendingDraft): void {
    const key = draftKey(pending.address);
    if (this.#pending.get(key) === pending) this.#pending.delete(key);
  }
}
