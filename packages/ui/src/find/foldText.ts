/** Text as find compares it, and where each of its units comes from in the source. */
interface FoldedText {
  text: string;
  /** The offset in the source of the first unit of `text`. */
  shift: number;
  /** Empty while unit k comes from offset `shift + k`; else the offset of every unit. */
  offsets: readonly number[];
  endsInSpace: boolean;
}

export function isFindWhitespace(codePoint: number): boolean {
  return (
    codePoint === 0x20 ||
    (codePoint >= 0x09 && codePoint <= 0x0d) ||
    codePoint === 0xa0 ||
    codePoint === 0x1680 ||
    (codePoint >= 0x2000 && codePoint <= 0x200a) ||
    codePoint === 0x2028 ||
    codePoint === 0x2029 ||
    codePoint === 0x202f ||
    codePoint === 0x205f ||
    codePoint === 0x3000 ||
    codePoint === 0xfeff
  );
}

/** A lower-case form of another length would move everything behind it, so such a character stays as it is. */
function lowerCase(character: string): string {
  const lowered = character.toLowerCase();
  return lowered.length === character.length ? lowered : character;
}

/**
 * Reads every run of white space as one space and, unless case matters, all letters as small ones. After a space
 * (`afterSpace`) further white space is dropped, so that runs also join across neighbouring pieces of text.
 */
export function foldText(source: string, caseSensitive: boolean, afterSpace: boolean): FoldedText {
  let text = '';
  let shift = 0;
  let offsets: number[] = [];
  let endsInSpace = afterSpace;

  for (let offset = 0; offset < source.length;) {
    const codePoint = source.codePointAt(offset) ?? 0;
    const character = String.fromCodePoint(codePoint);
    const isSpace = isFindWhitespace(codePoint);
    if (!isSpace || !endsInSpace) {
      if (text === '') shift = offset;
      if (offsets.length === 0 && offset !== shift + text.length) {
        offsets = Array.from({ length: text.length }, (_, unit) => shift + unit);
      }
      if (offsets.length > 0) for (let unit = 0; unit < character.length; unit++) offsets.push(offset + unit);
      text += isSpace ? ' ' : caseSensitive ? character : lowerCase(character);
    }
    endsInSpace = isSpace;
    offset += character.length;
  }
  return { text, shift, offsets, endsInSpace };
}

export function foldFindQuery(query: string, caseSensitive: boolean): string {
  return foldText(query, caseSensitive, false).text;
}
