import type { DiffsHighlighter } from '@pierre/diffs';
import { grammarOf } from '../diffs/libraryInsides';

type Library = typeof import('@pierre/diffs');

const PATTERN_KEYS = ['match', 'begin', 'end', 'while'];
const SHORT_TASK_MS = 6;

function patternsOf(grammar: unknown): Set<string> {
  const patterns = new Set<string>();
  const seen = new Set<unknown>();
  const visit = (value: unknown) => {
    if (typeof value !== 'object' || value === null || seen.has(value)) return;
    seen.add(value);
    for (const [key, inner] of Object.entries(value)) {
      if (typeof inner === 'string' && PATTERN_KEYS.includes(key)) patterns.add(inner);
      else visit(inner);
    }
  };
  visit(grammar);
  return patterns;
}

const preparations = new Map<string, Promise<void>>();
const prepared = new Set<string>();

export const isLanguagePrepared = (language: string): boolean => prepared.has(language);

/**
 * The patterns of a language are translated when its first line is coloured, hundreds at once: the window would stand
 * still for a moment in the middle of an answer. Here they are translated beforehand, a few at a time.
 */
export function prepareLanguage(library: Library, highlighter: DiffsHighlighter, language: string): Promise<void> {
  const known = preparations.get(language);
  if (known) return known;
  const preparation = translatePatterns(library, highlighter, language)
    // What could not be translated beforehand is when it is needed.
    .catch(() => {})
    .then(() => void prepared.add(language));
  preparations.set(language, preparation);
  return preparation;
}

async function translatePatterns(library: Library, highlighter: DiffsHighlighter, language: string): Promise<void> {
  const grammar = grammarOf(highlighter, language);
  if (!grammar) return;
  const grammars = library.getResolvedLanguages([language as never]).flatMap(({ data }) => data);
  let began = performance.now();
  const pause = async () => {
    if (performance.now() - began <= SHORT_TASK_MS) return;
    await new Promise((resolve) => setTimeout(resolve));
    began = performance.now();
  };
  for (const pattern of patternsOf(grammars)) {
    await pause();
    try {
      const matcher = grammar.createOnigScanner([pattern]);
      // The browser compiles a pattern when it is first used, and once more, for speed, when it is used again.
      for (let use = 0; use < 2; use++) {
        await pause();
        matcher.findNextMatchSync(' ', 0, 0);
      }
    } catch {
      // A pattern with references to others is no pattern by itself.
    }
  }
}
