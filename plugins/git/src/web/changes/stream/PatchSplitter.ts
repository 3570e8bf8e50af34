const NEXT_HEADER = '\ndiff --git ';

/**
 * Cuts a patch that comes in piece by piece into one text for each file. That is in pieces, too: a long one would take
 * long to put together.
 */
export class PatchSplitter {
  /** Of the file that is coming in: what holds no further header for sure. */
  #searched: string[] = [];
  /** Begins with a line end, so that a header at the very beginning follows one like all others. */
  #rest = '\n';
  #isFirstFile = true;
  #hasHeader = false;

  push(text: string): void {
    this.#rest += text;
  }

  /** The next file that is there whole. What stands before the first header belongs to the first file. */
  takeAvailableFile(): string[] | undefined {
    for (let found = this.#rest.indexOf(NEXT_HEADER); found !== -1; found = this.#rest.indexOf(NEXT_HEADER)) {
      this.#settle(found + 1);
      if (this.#hasHeader) return this.#takeSearched();
      this.#hasHeader = true;
    }
    // The end may hold the first half of a header.
    this.#settle(this.#rest.length - NEXT_HEADER.length + 1);
    return undefined;
  }

  /** After the last piece: the last file, or a text that holds no file at all. */
  finish(): { fileText?: string[]; fallbackPatchContent?: string } {
    this.#settle(this.#rest.length);
    const text = this.#takeSearched();
    if (text.every((piece) => piece.trim() === '')) return {};
    return this.#hasHeader ? { fileText: text } : { fallbackPatchContent: text.join('') };
  }

  #settle(length: number): void {
    if (length <= 0) return;
    this.#searched.push(this.#rest.slice(0, length));
    this.#rest = this.#rest.slice(length);
  }

  #takeSearched(): string[] {
    const text = this.#searched;
    this.#searched = [];
    if (!this.#isFirstFile) return text;
    this.#isFirstFile = false;
    return text.map((piece, index) => (index === 0 ? piece.slice(1) : piece));
  }
}
