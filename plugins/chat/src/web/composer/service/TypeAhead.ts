import type { DraftAddress, DraftStore } from './DraftStore';
import { isTextKey } from '../textKey';

const EARLY = { capture: true };

export interface TypeAheadKeys {
  isMeant: (focused: Element | null) => boolean;
  isSubmit: (event: KeyboardEvent) => boolean;
}

/**
 * Takes what is typed for a composer that takes no words yet, because its chat is still being created or loaded. Until it
 * does, they stand in its draft.
 */
export class TypeAhead {
  /** The prompts that were sent off, blank ones too, and last the words after them. */
  readonly #lines = [''];
  readonly #keys: TypeAheadKeys;
  readonly #drafts: DraftStore;
  #address: DraftAddress;
  /** What the draft holds of them. */
  #kept = '';

  constructor(keys: TypeAheadKeys, drafts: DraftStore, address: DraftAddress) {
    this.#keys = keys;
    this.#drafts = drafts;
    this.#address = address;
    document.addEventListener('keydown', this.#onKeyDown, EARLY);
    document.addEventListener('paste', this.#onPaste, EARLY);
  }

  /** The words are for another composer. */
  moveTo(address: DraftAddress): void {
    const [place, others] = [this.#address, this.#others];
    this.#address = address;
    this.#kept = '';
    this.#keep();
    this.#drafts.write(place, others);
  }

  /** Listens no more. The words stay in the draft. */
  end(): void {
    document.removeEventListener('keydown', this.#onKeyDown, EARLY);
    document.removeEventListener('paste', this.#onPaste, EARLY);
  }

  /** The composer is there: it gets the prompts that were sent off, and last the words after them. */
  handOver(): string[] {
    this.#drafts.write(this.#address, this.#others);
    return this.#lines;
  }

  /** What else the draft holds. Some of it may have come since: a prompt that was not sent, or words from another view. */
  get #others(): string {
    const draft = this.#drafts.read(this.#address);
    const start = draft.lastIndexOf(this.#kept);
    return start < 0 ? draft : draft.slice(0, start) + draft.slice(start + this.#kept.length);
  }

  #keep(): void {
    const others = this.#others;
    this.#kept = this.#lines.join('\n');
    this.#drafts.write(this.#address, others + this.#kept);
  }

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    if (event.defaultPrevented || event.isComposing || !this.#keys.isMeant(document.activeElement)) return;
    const isEnter = event.key === 'Enter';
    if (!isEnter && !isTextKey(event)) return;
    const text = this.#lines.pop() ?? '';
    if (isEnter) this.#lines.push(...(this.#keys.isSubmit(event) ? [text, ''] : [`${text}\n`]));
    else this.#lines.push(event.key === 'Backspace' ? text.replace(/.$/su, '') : text + event.key);
    event.preventDefault();
    event.stopPropagation();
    this.#keep();
  };

  readonly #onPaste = (event: ClipboardEvent): void => {
    const text = event.clipboardData?.getData('text/plain');
    if (!text || event.defaultPrevented || !this.#keys.isMeant(document.activeElement)) return;
    this.#lines.push((this.#lines.pop() ?? '') + text);
    event.preventDefault();
    event.stopPropagation();
    this.#keep();
  };
}
