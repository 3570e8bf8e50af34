import { collectLlamaFlags, type FlagsResult, type LlamaFlags } from './llamaFlags';

export type WordsResult = { ok: true; tokens: string[] } | { ok: false; error: string };

const BLANKS = /\s+/y;
const COMMENT = /#[^\n]*/y;
const WORD = /(?:\\[\s\S]|"(?:\\[\s\S]|[^"\\])*"|'[^']*'|[^\s"'\\])+/y;
/** The escaped and quoted parts of a word. */
const QUOTED_PARTS = /\\([\s\S])|"((?:\\[\s\S]|[^"\\])*)"|'([^']*)'/g;

function unquote(word: string): string {
  return word.replace(QUOTED_PARTS, (_part, escaped?: string, double?: string, single?: string) => {
    return escaped ?? single ?? double?.replace(/\\([\s\S])/g, '$1') ?? '';
  });
}

/** Splits a command line into its words. A line that begins with `#` is a comment. */
export function splitExtraArguments(text: string): WordsResult {
  const tokens: string[] = [];
  let position = 0;
  const take = (pattern: RegExp): string | undefined => {
    pattern.lastIndex = position;
    const [piece] = pattern.exec(text) ?? [];
    position += piece?.length ?? 0;
    return piece;
  };
  let isLineStart = true;
  while (position < text.length) {
    if (take(BLANKS)?.includes('\n')) isLineStart = true;
    if (position === text.length || (isLineStart && take(COMMENT))) continue;
    const word = take(WORD);
    if (word === undefined) {
      const isEscape = text[position] === '\\';
      const error = isEscape
        ? 'Extra arguments end with an incomplete escape.'
        : 'Extra arguments contain an unterminated quote.';
      return { ok: false, error };
    }
    tokens.push(unquote(word));
    isLineStart = false;
  }
  return { ok: true, tokens };
}

/** Reads flags as they are given to a program: `--name value`, `--name=value`, or `--name` alone. */
export function parseFlagArguments(text: string): FlagsResult {
  const words = splitExtraArguments(text);
  if (!words.ok) return words;
  const pairs: { key: string; value: string }[] = [];
  const waiting = [...words.tokens];
  for (let word = waiting.shift(); word !== undefined; word = waiting.shift()) {
    if (!word.startsWith('--') || word === '--') {
      return { ok: false, error: `Expected a llama.cpp flag, but found "${word}".` };
    }
    const [, key = '', value] = /^--([^=]*)(?:=([\s\S]*))?$/.exec(word) ?? [];
    const isAlone = waiting[0] === undefined || waiting[0].startsWith('--');
    pairs.push({ key, value: value ?? (isAlone ? 'true' : (waiting.shift() ?? '')) });
  }
  return collectLlamaFlags(pairs);
}

/** Reads flags as people write them: in the form of a command line, or a `name = value` on each line. */
export function parseLlamaFlags(text: string): FlagsResult {
  const lines = text
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '' && !line.startsWith('#'));
  if (lines[0]?.startsWith('--')) return parseFlagArguments(text);
  const pairs: { key: string; value: string }[] = [];
  for (const line of lines) {
    const [, key, value] = /^([a-z][\w-]*)\s*=\s*(.+)$/i.exec(line) ?? [];
    if (!key || !value) return { ok: false, error: 'Each llama.cpp flag must be in the form "name = value".' };
    pairs.push({ key, value });
  }
  return collectLlamaFlags(pairs);
}

const byName = ([one]: [string, string], [other]: [string, string]) => (one < other ? -1 : 1);

export function sortedFlags(flags: LlamaFlags): [string, string][] {
  return Object.entries(flags).toSorted(byName);
}

/** Writes flags so that `parseLlamaFlags` reads the same ones. */
export function formatLlamaFlags(flags: LlamaFlags): string {
  return sortedFlags(flags)
    .map(([name, value]) => {
      if (value === 'true') return `--${name}`;
      const word = /^[\w./:@%+,=-]+$/.test(value) ? value : `"${value.replace(/["\\]/g, '\\$&')}"`;
      // A word of its own that begins with two hyphens would be another flag.
      return `--${name}${value.startsWith('--') ? '=' : ' '}${word}`;
    })
    .join('\n');
}
