import type { DomainObjectHandle } from '@vorn/kernel';
import type { draftsObject, DraftsState } from '@vorn/plugin-chat/contracts';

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

interface PendingDraft {
  address: DraftAddress;
  text: string;
  isSettled: boolean;
}

/** The drafts that all windows share, with what this window has written and not yet heard back. */
export class DraftStore {
  readonly #getDrafts: () => Drafts | null;
  readonly #pending = new Map<string, PendingDraft>();

  constructor(getDrafts: () => Drafts | null) {
    this.#getDrafts = getDrafts;
  }

  read(address: DraftAddress): string {
    const pending = this.#pending.get(draftKey(address));
    if (pending) return pending.text;
    const drafts = this.#getDrafts();
    return drafts ? storedDraft(drafts.getState(), address) : '';
  }

  write(address: DraftAddress, text: string): void {
    const drafts = this.#getDrafts();
    if (!drafts || this.read(address) === text) return;
    const { workSessionId, paneId } = address;
    const pending: PendingDraft = { address, text, isSettled: false };
    this.#pending.set(draftKey(address), pending);
    const place = workSessionId === null ? {} : { workSessionId, ...(paneId !== undefined && { paneId }) };
    void drafts.methods
      .setText({ ...place, text })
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
