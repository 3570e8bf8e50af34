/** Text as find compares it, and where it comes from in the source. */
export interface FoldedText {
  text: string;
  /** From each of these units on, a unit stands so much further in the source than in `text`. */
  shifts: readonly { from: number; by: number }[];
  endsInSpace: boolean;
}

const OTHER_SPACE = '\\t-\\r\\u00a0\\u1680\\u2000-\\u200a\\u2028\\u2029\\u202f\\u205f\\u3000\\ufeff';
/** White space that is not a single blank. */
const UNEVEN_SPACE = new RegExp(`[${OTHER_SPACE}][ ${OTHER_SPACE}]*| [ ${OTHER_SPACE}]+`, 'g');
const LEADING_SPACE = new RegExp(`^[ ${OTHER_SPACE}]*`);
const NOT_ASCII = /[\u0080-\uffff]/;
/** Letters in several parts, as text from a Mac and from some PDFs has them: those with marks, and Korean syllables. */
const IN_PARTS = /[\u1100-\u1112][\u1161-\u1175][\u11a8-\u11c2]?|\P{M}\p{M}+/gu;

/** A lower-case form of another length would move everything behind it, so such a character stays as it is. */
function lowerCase(text: string): string {
  if (!NOT_ASCII.test(text)) return text.toLowerCase();
  return Array.from(text, (character) => {
    const lowered = character.toLowerCase();
    return lowered.length === character.length ? lowered : character;
  }).join('');
}

/**
 * Reads every run of white space as one space, letters in several parts as one and, unless case matters, all letters as
 * small ones. After a space (`afterSpace`) further white space is dropped, so that runs also join across neighbouring
 * pieces of text.
 */
export function foldText(source: string, caseSensitive: boolean, afterSpace: boolean): FoldedText {
  let text = '';
  const shifts: { from: number; by: number }[] = [];
  const add = (piece: string, offset: number) => {
    if (piece === '') return;
    const by = offset - text.length;
    if (shifts.at(-1)?.by !== by) shifts.push({ from: text.length, by });
    text += piece;
  };
  const addWords = (start: number, stop: number) => {
    const words = source.slice(start, stop);
    let done = 0;
    for (const { 0: parts, index } of NOT_ASCII.test(words) ? words.matchAll(IN_PARTS) : []) {
      const letter = parts.normalize();
      if (letter.length === parts.length) continue;
      add(words.slice(done, index), start + done);
      add(letter, start + index);
      done = index + parts.length;
      // A match may end here, and nothing follow.
      shifts.push({ from: text.length, by: start + done - text.length });
    }
    add(words.slice(done), start + done);
  };
  let end = afterSpace ? (LEADING_SPACE.exec(source)?.[0].length ?? 0) : 0;
  UNEVEN_SPACE.lastIndex = end;
  for (let space = UNEVEN_SPACE.exec(source); space; space = UNEVEN_SPACE.exec(source)) {
    addWords(end, space.index);
    add(' ', space.index);
    end = UNEVEN_SPACE.lastIndex;
  }
  addWords(end, source.length);
  const endsInSpace = text === '' ? afterSpace : text.endsWith(' ');
  return { text: caseSensitive ? text : lowerCase(text), shifts, endsInSpace };
}

/** Where a unit of the folded text stands in the source. */
export function offsetOf({ shifts }: FoldedText, unit: number): number {
  let [first, end] = [0, shifts.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if ((shifts[middle]?.from ?? 0) <= unit) first = middle + 1;
    else end = middle;
  }
  return unit + (shifts[first - 1]?.by ?? 0);
}

export function foldFindQuery(query: string, caseSensitive: boolean): string {
  return foldText(query, caseSensitive, false).text;
}
