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

/** Sends what is left of a draft along with the prompt that takes its words elsewhere. */
export type TakeWords = (draft: DraftText) => Promise<void>;

interface PendingDraft {
  address: DraftAddress;
  text: string;
  /** The composer does not show the words any more. */
  hasLeft: boolean;
  isSettled: boolean;
}

interface SentFromDraft {
  /** What the composer holds now. */
  own: string;
  onTheWay: Set<{ words: string }>;
}

/** The drafts that all windows share, with what this window has written and not yet heard back. */
export class DraftStore {
  readonly #getDrafts: () => Drafts | null;
  readonly #pending = new Map<string, PendingDraft>();
  readonly #unsent = new Map<string, PendingDraft>();
  readonly #sent = new Map<string, SentFromDraft>();

  constructor(getDrafts: () => Drafts | null) {
    this.#getDrafts = getDrafts;
  }

  /** What the composer at this place holds, or should hold. */
  read(address: DraftAddress): string {
    return this.#sent.get(draftKey(address))?.own ?? this.#readKept(address);
  }

  write(address: DraftAddress, text: string, hasLeft = false, take?: TakeWords): void {
    const sent = this.#sent.get(draftKey(address));
    if (sent) sent.own = text;
    const onTheWay = [...(sent?.onTheWay ?? [])].map(({ words }) => words);
    this.#keep(address, [...onTheWay, text].filter((words) => words !== '').join('\n'), hasLeft, take);
  }

  /**
   * Keeps the words of a prompt with the draft. Answers what ends that: they go elsewhere in the same step with `take`, or
   * `text` is what the composer holds from now on.
   */
  keepSent(address: DraftAddress, words: string): (end?: { take?: TakeWords; text?: string }) => void {
    const key = draftKey(address);
    const sent = this.#sent.get(key) ?? { own: this.#readKept(address), onTheWay: new Set() };
    // The composer has just been emptied, and may not have said so yet.
    if (sent.own === words) sent.own = '';
    this.#sent.set(key, sent);
    const prompt = { words };
    sent.onTheWay.add(prompt);
    this.write(address, sent.own, true);
    return ({ take, text = sent.own } = {}) => {
      if (!sent.onTheWay.delete(prompt)) return;
      this.write(address, text, true, take);
      if (sent.onTheWay.size === 0) this.#sent.delete(key);
    };
  }

  #readKept(address: DraftAddress): string {
    const pending = this.#pending.get(draftKey(address));
    if (pending) return pending.text;
    const drafts = this.#getDrafts();
    return drafts ? storedDraft(drafts.getState(), address) : '';
  }

  #keep(address: DraftAddress, text: string, hasLeft: boolean, take?: TakeWords): void {
    const drafts = this.#getDrafts();
    if (!drafts || (!hasLeft && this.#readKept(address) === text)) return;
    const key = draftKey(address);
    const pending: PendingDraft = { address, text, hasLeft, isSettled: false };
    const isAwaited = this.#unsent.has(key);
    this.#pending.set(key, pending);
    this.#unsent.set(key, pending);
    const send = () => {
      const latest = this.#unsent.get(key);
      this.#unsent.delete(key);
      if (latest) this.#send(drafts, latest, take);
    };
    if (take || hasLeft) return send();
    // The window shows the letter first: on a busy machine, sending takes as long as that.
    if (!isAwaited) setTimeout(send, sendingPause(text));
  }

  #send(drafts: Drafts, pending: PendingDraft, take?: TakeWords): void {
    const { address, text, hasLeft } = pending;
    const { workSessionId, paneId } = address;
    const place = workSessionId === null ? {} : { workSessionId, ...(paneId !== undefined && { paneId }) };
    const draft = { ...place, text };
    void (take?.(draft) ?? drafts.methods.setText({ ...draft, ...(hasLeft && { atOnce: true }) }))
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
