import { type DiffsHighlighter, getSharedHighlighter } from '@pierre/diffs';
import { changeBetween } from '../document/changeBetween';
import { LONGEST_WHOLE_LINE, lettersIn, piecesOf } from './longLines';

type CreateTokenizer = DiffsHighlighter['createEditorTokenizer'];
type Lines = ReturnType<ReturnType<CreateTokenizer>['tokenize']>;

/** The browser is told how wide a piece is that it does not draw. */
export const PIECE_LOOK = `
  [data-overflow=scroll] [style*='--letters'] {
    display: inline-block;
    vertical-align: top;
    width: calc(var(--letters) * 1ch);
    height: 1lh;
    content-visibility: auto;
  }
`;

interface Piece {
  length: number;
  /** Its width, in letters. A tab leads to the next stop of the whole line: only drawing tells how far. */
  letters: number | undefined;
}

const cut = (text: string): Piece[] =>
  piecesOf(text).map((piece) => ({
    length: piece.length,
    letters: piece.includes('\t') ? undefined : lettersIn(piece),
  }));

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
    let place = 0;
    return pieces.map(({ length, letters }) => {
      const start = place;
      place += length;
      const look = letters === undefined ? 'inherit' : `inherit;--letters:${letters}`;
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
