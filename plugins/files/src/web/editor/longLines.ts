/** A line of more characters is drawn in pieces and no longer wraps: to wrap it, the editor measures all of it for each letter. */
export const LONGEST_WHOLE_LINE = 8000;

const PIECE = 4000;

export function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0, end = 0; start < text.length; start = end) {
    end = text.length - start <= 2 * PIECE ? text.length : start + PIECE;
    // Two halves of one letter stay together.
    if (end < text.length && /[\uD800-\uDBFF]/.test(text.charAt(end - 1))) end--;
    pieces.push(text.slice(start, end));
  }
  return pieces;
}

/** Letters that are as wide as all others. */
const EVEN = /^[ -~\u00A1-\u00AC\u00AE-\u017F]*$/;

let canvas: CanvasRenderingContext2D | null = null;

/** Those of a piece that was measured stay the same, whatever is typed elsewhere in its line. */
const known = new Map<string, number>();
const MOST_KNOWN = 1000;

/** How wide a piece without tabs is, in plain letters. */
export function lettersIn(piece: string): number {
  if (EVEN.test(piece)) return piece.length;
  let letters = known.get(piece);
  if (letters === undefined) {
    canvas ??= document.createElement('canvas').getContext('2d')!;
    // In another size the letters of other typefaces are as wide as these no longer.
    const { fontSize } = getComputedStyle(document.documentElement);
    const typeface = getComputedStyle(document.documentElement).getPropertyValue('--font-mono');
    canvas.font = `${0.75 * Number.parseFloat(fontSize)}px ${typeface}`;
    letters = canvas.measureText(piece).width / canvas.measureText('0').width;
    if (known.size >= MOST_KNOWN) known.clear();
    known.set(piece, letters);
  }
  return letters;
}
