// A page that shows a terminal again writes its history into a fresh emulator. Queries in there would be answered once
// more, into the shell's input: they stay out of the history, and so do the answers that a shell echoes.

/** An unfinished sequence longer than this is ordinary text: a stray escape must not hold back all that follows. */
const UNFINISHED_LIMIT = 64 * 1024;

const CONTROL_SEQUENCE = /[\x40-\x7e]/g;
/** Also the beginning of the next sequence ends a string, as in the emulator. */
// oxlint-disable-next-line no-control-regex -- terminals speak in control characters
const STRING_END = /\x07|\x9c|\x1b\\|(?=\x1b[^\\])/g;

const STRING_INTRODUCERS: Readonly<Record<string, string>> = {
  ']': 'OSC',
  '\x9d': 'OSC',
  P: 'DCS',
  '\x90': 'DCS',
  '^': 'PM',
  '\x9e': 'PM',
  _: 'APC',
  '\x9f': 'APC',
};

/** By the final character: the parameters with which the sequence asks or answers. */
const CONTROL_QUERIES: Readonly<Record<string, RegExp>> = {
  n: /^/,
  R: /^[\d;?]*$/,
  c: /^[>\d;?]*$/,
  p: /^[\d;?]*\$$/,
  y: /^[\d;?]*\$$/,
  q: /^>[\d;]*$/,
  u: /^\?/,
};

const STRING_QUERIES: Readonly<Record<string, RegExp>> = {
  OSC: /^1[012];(?:\?|rgb:)/,
  DCS: /^[01]?[$+][qr]/,
};

export interface EscapeSequence {
  kind: 'control' | 'string' | 'other';
  /** Where what follows the sequence begins; the text's length when the sequence is unfinished. */
  end: number;
  finished: boolean;
  /** What stands between the introducer and the end. */
  content: string;
  /** A control sequence's last character, or the kind of a string. */
  type: string;
}

/** Finds the next match from a place on, and looks at no stretch of the text twice. */
function createSearch(text: string, pattern: RegExp) {
  let found: { index: number; length: number } | undefined;
  let searched = false;
  return (from: number) => {
    if (!searched || (found && found.index < from)) {
      pattern.lastIndex = from;
      const match = pattern.exec(text);
      found = match ? { index: match.index, length: match[0].length } : undefined;
      searched = true;
    }
    return found;
  };
}

/** Reads the escape sequence that begins at a place, if one does. Places are asked for from left to right. */
export function createSequenceReader(text: string): (start: number) => EscapeSequence | undefined {
  const findFinal = createSearch(text, new RegExp(CONTROL_SEQUENCE));
  const findEnd = createSearch(text, new RegExp(STRING_END));

  return (start) => {
    const first = text[start] ?? '';
    const isEscape = first === '\x1b';
    if (!isEscape && (first < '\x80' || first > '\x9f')) return undefined;
    const introducer = isEscape ? (text[start + 1] ?? '') : first;
    const contentStart = start + (isEscape ? 2 : 1);
    const type = STRING_INTRODUCERS[introducer];
    const isControl = introducer === (isEscape ? '[' : '\x9b');
    // An 8-bit introducer behind an escape, or a letter without one, begins nothing.
    if (!isControl && (!type || isEscape === introducer >= '\x80')) {
      if (!isEscape) return undefined;
      return { kind: 'other', end: contentStart, finished: introducer !== '', content: '', type: introducer };
    }
    const found = isControl ? findFinal(contentStart) : findEnd(contentStart);
    return {
      kind: isControl ? 'control' : 'string',
      end: found ? found.index + found.length : text.length,
      finished: found !== undefined,
      content: text.slice(contentStart, found?.index),
      type: isControl ? (found ? text[found.index]! : '') : type!,
    };
  };
}

const isQuery = ({ kind, type, content }: EscapeSequence) =>
  (kind === 'control' ? CONTROL_QUERIES : STRING_QUERIES)[type]?.test(content) === true;

// oxlint-disable-next-line no-control-regex -- terminals speak in control characters
const INTRODUCER = /[\x1b\x90\x9b\x9d-\x9f]/g;

/** The part of a chunk that belongs into the history, and an unfinished sequence to put before the next chunk. */
export function filterTerminalReplies(pending: string, chunk: string): { text: string; pending: string } {
  const input = pending + chunk;
  const sequenceAt = createSequenceReader(input);
  const kept: string[] = [];
  let copied = 0;
  const introducers = new RegExp(INTRODUCER);
  for (let match = introducers.exec(input); match; match = introducers.exec(input)) {
    const start = match.index;
    const sequence = sequenceAt(start);
    if (!sequence || sequence.kind === 'other') {
      if (sequence?.finished === false) return { text: kept.join('') + input.slice(copied, start), pending: '\x1b' };
      continue;
    }
    if (!sequence.finished) {
      if (input.length - start > UNFINISHED_LIMIT) continue;
      return { text: kept.join('') + input.slice(copied, start), pending: input.slice(start) };
    }
    if (isQuery(sequence)) {
      kept.push(input.slice(copied, start));
      copied = sequence.end;
    }
    introducers.lastIndex = sequence.end;
  }
  return { text: kept.join('') + input.slice(copied), pending: '' };
}
