/** A passage of a text, with what stands around it. */
export interface TextQuote {
  exact: string;
  /** Up to 32 characters before and after the passage. */
  prefix: string;
  suffix: string;
  /** Where the passage began when it was saved. */
  startHint: number;
}

const CONTEXT_CHARS = 32;
const CONTEXT_WEIGHT = 1000;
const DISTANCE_STEP = 10;

/** The words between two places, without the blanks around them. Null when there are none. */
export function quoteText(text: string, from: number, to: number): TextQuote | null {
  const selected = text.slice(from, to);
  const exact = selected.trim();
  if (exact === '') return null;
  const start = from + selected.indexOf(exact);
  return { exact, ...contextOf(text, start, start + exact.length), startHint: start };
}

const contextOf = (text: string, start: number, end: number) => ({
  prefix: text.slice(Math.max(0, start - CONTEXT_CHARS), start),
  suffix: text.slice(end, end + CONTEXT_CHARS),
});

export function commonPrefixLength(one: string, other: string): number {
  let length = 0;
  while (length < one.length && length < other.length && one[length] === other[length]) length++;
  return length;
}

export function commonSuffixLength(one: string, other: string): number {
  let length = 0;
  while (length < one.length && length < other.length && one.at(-1 - length) === other.at(-1 - length)) length++;
  return length;
}

/**
 * Where the passage stands in a text that may have changed since. Of several places the one with the most of its old
 * surroundings is taken, and only among equals the one nearest to where it was.
 */
export function locateTextQuote(text: string, quote: TextQuote): { start: number; end: number } | null {
  const { exact, startHint } = quote;
  if (exact === '') return null;
  let best: { start: number; score: number } | undefined;
  for (let start = text.indexOf(exact); start >= 0; start = text.indexOf(exact, start + 1)) {
    const { prefix, suffix } = contextOf(text, start, start + exact.length);
    const agreement = commonSuffixLength(prefix, quote.prefix) + commonPrefixLength(suffix, quote.suffix);
    const distance = Math.min(CONTEXT_WEIGHT - 1, Math.abs(start - startHint) / DISTANCE_STEP);
    const score = agreement * CONTEXT_WEIGHT - distance;
    if (!best || score > best.score) best = { start, score };
  }
  return best ? { start: best.start, end: best.start + exact.length } : null;
}
