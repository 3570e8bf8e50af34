import { isTextKey } from './textKey';

export interface TypeAheadKeys {
  isMeant: (focused: Element | null) => boolean;
  isSubmit: (event: KeyboardEvent) => boolean;
}

/** Keeps what is typed for a composer that takes no words yet, because its chat is still being created or loaded. */
export class TypeAhead {
  readonly #prompts: string[] = [];
  /** What follows the prompts. */
  #text = '';
  readonly #keys: TypeAheadKeys;

  constructor(keys: TypeAheadKeys) {
    this.#keys = keys;
    document.addEventListener('keydown', this.#onKeyDown, true);
  }

  /** Listens no more. Answers the prompts that were sent off, blank ones too, and last the words after them. */
  end(): string[] {
    document.removeEventListener('keydown', this.#onKeyDown, true);
    return [...this.#prompts, this.#text];
  }

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    if (event.defaultPrevented || event.isComposing || !this.#keys.isMeant(document.activeElement)) return;
    if (event.key === 'Enter') this.#endLine(event);
    else if (isTextKey(event)) {
      this.#text = event.key === 'Backspace' ? this.#text.replace(/.$/su, '') : this.#text + event.key;
    } else return;
    event.preventDefault();
    event.stopPropagation();
  };

  #endLine(event: KeyboardEvent): void {
    if (!this.#keys.isSubmit(event)) {
      this.#text += '\n';
      return;
    }
    this.#prompts.push(this.#text);
    this.#text = '';
  }
}
