import { type DiffsHighlighter, getSharedHighlighter } from '@pierre/diffs';

type CreateTokenizer = DiffsHighlighter['createEditorTokenizer'];
type Lines = ReturnType<ReturnType<CreateTokenizer>['tokenize']>;

/** A line of more characters is drawn in pieces and no longer wraps: to wrap it, the editor measures all of it for each letter. */
export const LONGEST_WHOLE_LINE = 8000;

const PIECE = 4000;

/** Only letters that are as wide as all others: the browser is told how wide a piece is that it does not draw. */
const EVEN = /^[ -~\u00A1-\u00AC\u00AE-\u017F]*$/;

/** By their colour, which no theme has, the look knows the pieces. The editor reckons with rounded letters to find its caret. */
export const PIECE_LOOK = `
  [data-overflow=scroll] [style='color:inherit;'] {
    display: inline-block;
    vertical-align: top;
    width: calc(${PIECE} * round(1ch, 0.001px));
    height: 1lh;
    content-visibility: auto;
  }
`;

function cutLine(text: string): [number, string, string][] {
  return Array.from({ length: Math.ceil(text.length / PIECE) }, (_, index) => {
    const piece = text.slice(index * PIECE, (index + 1) * PIECE);
    const isEven = piece.length === PIECE && EVEN.test(piece);
    return [index * PIECE, isEven ? 'inherit' : 'currentcolor', piece];
  });
}

function cutLines(lines: Lines): Lines {
  for (const [line, tokens] of lines) {
    // What is too long for colours is one token.
    const text = tokens.length === 1 ? tokens[0]![2] : '';
    if (text.length > LONGEST_WHOLE_LINE) lines.set(line, cutLine(text));
  }
  return lines;
}

/**
 * Has editors draw long lines in pieces, of which the browser measures and draws only those in view. A letter in a line of
 * 400,000 characters took half a second.
 */
function cutLongLines(highlighter: DiffsHighlighter): void {
  const create: CreateTokenizer = highlighter.createEditorTokenizer.bind(highlighter);
  highlighter.createEditorTokenizer = (options) => {
    const { textDocument, onDeferTokenize } = options;
    const tokenizer = create({ ...options, onDeferTokenize: (lines) => onDeferTokenize(cutLines(lines)) });
    const tokenize = tokenizer.tokenize.bind(tokenizer);
    const flush = tokenizer.flush.bind(tokenizer);
    const prepare = tokenizer.prebuildStateStack.bind(tokenizer);
    tokenizer.tokenize = (...input) => cutLines(tokenize(...input));
    tokenizer.flush = (...input) => cutLines(flush(...input));
    tokenizer.prebuildStateStack = (range, ...rest) => {
      prepare(range, ...rest);
      const { startingLine = 0, totalLines = Infinity } = range ?? {};
      const end = Math.min(startingLine + totalLines, textDocument.lineCount);
      const shown = Array.from({ length: end - startingLine }, (_, index) => startingLine + index);
      const long = shown.filter((line) => textDocument.getLineText(line).length > LONGEST_WHOLE_LINE);
      // What the editor finds there is still whole.
      const pieces = new Map(long.map((line) => [line, cutLine(textDocument.getLineText(line))]));
      if (pieces.size > 0) queueMicrotask(() => onDeferTokenize(pieces));
    };
    return tokenizer;
  };
}

void getSharedHighlighter({ themes: [], langs: [], preferredHighlighter: 'shiki-js' }).then(cutLongLines);
