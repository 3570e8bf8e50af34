import { isTextKey } from './textKey';

/** Keeps what is typed for a composer that takes no words yet, because its chat is still being created or loaded. */
export class TypeAhead {
  #text = '';
  readonly #isMeant: (focused: Element | null) => boolean;

  constructor(isMeant: (focused: Element | null) => boolean) {
    this.#isMeant = isMeant;
    document.addEventListener('keydown', this.#onKeyDown, true);
  }

  /** Answers what was typed, and listens no more. */
  end(): string {
    document.removeEventListener('keydown', this.#onKeyDown, true);
    return this.#text;
  }

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    if (event.defaultPrevented || event.isComposing || !isTextKey(event)) return;
    if (!this.#isMeant(document.activeElement)) return;
    event.preventDefault();
    this.#text = event.key === 'Backspace' ? this.#text.replace(/.$/su, '') : this.#text + event.key;
  };
}
