import type { DraftAddress, DraftStore } from './DraftStore';
import { isTextKey } from './textKey';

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
  /** What was written there before. */
  #draft: string;

  constructor(keys: TypeAheadKeys, drafts: DraftStore, address: DraftAddress) {
    this.#keys = keys;
    this.#drafts = drafts;
    this.#address = address;
    this.#draft = drafts.read(address);
    document.addEventListener('keydown', this.#onKeyDown, true);
  }

  /** The words are for another composer. */
  moveTo(address: DraftAddress): void {
    const [place, draft] = [this.#address, this.#draft];
    this.#address = address;
    this.#draft = this.#drafts.read(address);
    this.#keep();
    this.#drafts.write(place, draft);
  }

  /** Listens no more. The words stay in the draft. */
  end(): void {
    document.removeEventListener('keydown', this.#onKeyDown, true);
  }

  /** The composer is there: it gets the prompts that were sent off, and last the words after them. */
  handOver(): string[] {
    this.#drafts.write(this.#address, this.#draft);
    return this.#lines;
  }

  #keep(): void {
    this.#drafts.write(this.#address, this.#draft + this.#lines.join('\n'));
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
}
