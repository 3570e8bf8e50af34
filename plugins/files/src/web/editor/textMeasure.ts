// The editor measures texts with this module, in place of its own: that reads a whole line for each letter, and what it
// adds up for a long one is off by hundreds of pixels.
import * as library from 'virtual:text-measure';
import { LONGEST_WHOLE_LINE, lettersIn, piecesOf } from './longLines';

export { getExpandedAsciiTextColumns, getUnicodeMeasurementOffsets } from 'virtual:text-measure';

const MANY = 1000;

export class Metrics extends library.Metrics {
  override init(root: HTMLElement): void {
    super.init(root);
    this.#measureLetter();
    // By then the text may be indented otherwise.
    const measureTab = () => void (this.tabSize = Number(getComputedStyle(root).tabSize));
    root.addEventListener('keydown', measureTab, { capture: true });
  }

  override remeasureCharacterWidth(): boolean {
    super.remeasureCharacterWidth();
    this.#measureLetter();
    return true;
  }

  /** Rounded, it would be off by a pixel after some thousand letters. */
  #measureLetter(): void {
    this.ch = this.canvasMeasureTextWidth('0'.repeat(MANY)) / MANY;
  }

  override measureTextWidth(text: string): number {
    if (text.length <= LONGEST_WHOLE_LINE || text.includes('\t')) return super.measureTextWidth(text);
    return piecesOf(text).reduce((width, piece) => width + lettersIn(piece) * this.ch, 0);
  }
}

/** Longer than any letter with all its marks. */
const NEARBY = 100;

export function snapTextOffsetToUnicodeBoundary(text: string, offset: number): number {
  const start = Math.max(0, offset - NEARBY);
  return start + library.snapTextOffsetToUnicodeBoundary(text.slice(start, offset + NEARBY), offset - start);
}
