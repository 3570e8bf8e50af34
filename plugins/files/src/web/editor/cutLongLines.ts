import { type DiffsHighlighter, getSharedHighlighter } from '@pierre/diffs';
import { changeBetween } from '../document/changeBetween';

type CreateTokenizer = DiffsHighlighter['createEditorTokenizer'];
type Lines = ReturnType<ReturnType<CreateTokenizer>['tokenize']>;

/** A line of more characters is drawn in pieces and no longer wraps: to wrap it, the editor measures all of it for each letter. */
export const LONGEST_WHOLE_LINE = 8000;

const PIECE = 4000;

/** Letters that are as wide as all others. */
const EVEN = /^[ -~\u00A1-\u00AC\u00AE-\u017F]*$/;

/**
 * The browser is told how wide a piece is that it does not draw. To find its caret, the editor counts the letters of a line
 * that has only plain ones, and their width is rounded then.
 */
export const PIECE_LOOK = `
  [data-overflow=scroll] [style*='--letters'] {
    display: inline-block;
    vertical-align: top;
    width: calc(var(--letters) * 1ch);
    height: 1lh;
    content-visibility: auto;
  }
  [data-overflow=scroll] [style*='--plain'] { width: calc(var(--letters) * round(1ch, 0.001px)); }
`;

interface Piece {
  length: number;
  /** Its width, in letters. A tab leads to the next stop of the whole line: only drawing tells how far. */
  letters: number | undefined;
}

let measuring: CanvasRenderingContext2D | null = null;

function lettersIn(text: string): number | undefined {
  if (EVEN.test(text)) return text.length;
  if (text.includes('\t')) return undefined;
  measuring ??= document.createElement('canvas').getContext('2d');
  if (!measuring) return undefined;
  measuring.font = `100px ${getComputedStyle(document.documentElement).getPropertyValue('--font-mono')}`;
  return measuring.measureText(text).width / measuring.measureText('0').width;
}

function cut(text: string): Piece[] {
  const pieces: Piece[] = [];
  for (let start = 0, end = 0; start < text.length; start = end) {
    end = text.length - start <= 2 * PIECE ? text.length : start + PIECE;
    // Two halves of one letter stay together.
    if (end < text.length && /[\uD800-\uDBFF]/.test(text.charAt(end - 1))) end--;
    pieces.push({ length: end - start, letters: lettersIn(text.slice(start, end)) });
  }
  return pieces;
}

/** Measures only what has changed. */
function cutAgain(before: { text: string; pieces: readonly Piece[] }, text: string): Piece[] {
  const { start, end } = changeBetween(before.text, text);
  let place = 0;
  const placed = before.pieces.map((piece) => ({ piece, from: place, to: (place += piece.length) }));
  const head = placed.filter(({ to }) => to <= start);
  const tail = placed.filter(({ from }) => from >= end && from >= (head.at(-1)?.to ?? 0));
  const changed = text.slice(head.at(-1)?.to ?? 0, text.length - (place - (tail[0]?.from ?? place)));
  return [...head.map(({ piece }) => piece), ...cut(changed), ...tail.map(({ piece }) => piece)];
}

/** The long lines of an editor. */
class LongLines {
  readonly #known = new Map<number, { text: string; pieces: readonly Piece[] }>();

  /** Takes the place of a line's one token: what is too long for colours has no more. */
  tokensOf(line: number, text: string): [number, string, string][] {
    const before = this.#known.get(line);
    const pieces = before ? cutAgain(before, text) : cut(text);
    this.#known.set(line, { text, pieces });
    const plain = /[^\0-\x7F]/.test(text) ? '' : ';--plain:1';
    let place = 0;
    return pieces.map(({ length, letters }) => {
      const start = place;
      place += length;
      const look = letters === undefined ? 'inherit' : `inherit;--letters:${letters}${plain}`;
      return [start, look, text.slice(start, place)];
    });
  }

  cutIn(lines: Lines): Lines {
    for (const [line, tokens] of lines) {
      const text = tokens.length === 1 ? tokens[0]![2] : '';
      if (text.length > LONGEST_WHOLE_LINE) lines.set(line, this.tokensOf(line, text));
    }
    return lines;
  }
}

/**
 * Has editors draw long lines in pieces, of which the browser measures and draws only those in view. A letter in a line of
 * 400,000 characters took half a second.
 */
function cutLongLines(highlighter: DiffsHighlighter): void {
  const create: CreateTokenizer = highlighter.createEditorTokenizer.bind(highlighter);
  highlighter.createEditorTokenizer = (options) => {
    const { textDocument, onDeferTokenize } = options;
    const long = new LongLines();
    const tokenizer = create({ ...options, onDeferTokenize: (lines) => onDeferTokenize(long.cutIn(lines)) });
    const tokenize = tokenizer.tokenize.bind(tokenizer);
    const flush = tokenizer.flush.bind(tokenizer);
    const prepare = tokenizer.prebuildStateStack.bind(tokenizer);
    tokenizer.tokenize = (...input) => long.cutIn(tokenize(...input));
    tokenizer.flush = (...input) => long.cutIn(flush(...input));
    tokenizer.prebuildStateStack = (range, ...rest) => {
      prepare(range, ...rest);
      // What the editor finds there is still whole.
      const whole: Lines = new Map();
      const { startingLine = 0, totalLines = Infinity } = range ?? {};
      for (let line = startingLine; line < Math.min(startingLine + totalLines, textDocument.lineCount); line++) {
        const text = textDocument.getLineText(line);
        if (text.length > LONGEST_WHOLE_LINE) whole.set(line, long.tokensOf(line, text));
      }
      if (whole.size > 0) queueMicrotask(() => onDeferTokenize(whole));
    };
    return tokenizer;
  };
}

void getSharedHighlighter({ themes: [], langs: [], preferredHighlighter: 'shiki-js' }).then(cutLongLines);
