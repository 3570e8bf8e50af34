import {
  type DiffsHighlighter,
  getFiletypeFromFileName,
  getHighlighterIfLoaded,
  getSharedHighlighter,
} from '@pierre/diffs';
import { grammarOf } from '@vorn/ui/diffs/insides';

const SHORT_TASK_MS = 6;
const MOST_LINES = 500;
const LONGEST_LINE = 1000;

/** Language → the text that waits for its colours. */
const texts = new Map<string, string>();

/** Tells which text is shown next. */
export function announceText(name: string, text: string): void {
  const lang = getFiletypeFromFileName(name);
  if (!getHighlighterIfLoaded({ lang })) texts.set(lang, text);
}

const PAUSE = new Error('The window has to answer first.');

/** A single line may need hundreds of patterns: when they take too long, it is begun anew later. */
async function goThrough(highlighter: DiffsHighlighter, language: string): Promise<void> {
  const text = texts.get(language);
  const grammar = text && grammarOf(highlighter, language);
  if (!grammar) return;
  let began = performance.now();
  const isLate = () => performance.now() - began > SHORT_TASK_MS;
  const create = grammar.createOnigScanner.bind(grammar);
  const known = new Set<string>();
  /** Answers how the line ends, unless it takes too long. Each attempt comes further by a pattern at least. */
  const tryLine = (line: string, state: unknown) => {
    const before = known.size;
    grammar.createOnigScanner = (patterns) => {
      for (const pattern of patterns) {
        if (known.has(pattern)) continue;
        if (known.size > before && isLate()) throw PAUSE;
        known.add(pattern);
        const matcher = create([pattern]);
        // The browser compiles a pattern when it is first used, and once more, for speed, when it is used again.
        for (let use = 0; use < 2; use++) matcher.findNextMatchSync(' ', 0, 0);
      }
      return create(patterns);
    };
    try {
      return grammar.tokenizeLine2(line, state, 0);
    } catch (error) {
      if (error !== PAUSE) throw error;
      return null;
    } finally {
      // Others colour their texts meanwhile.
      grammar.createOnigScanner = create;
    }
  };
  let state: unknown = null;
  for (const line of text.split(/\r?\n/, MOST_LINES)) {
    if (line.length > LONGEST_LINE) continue;
    for (let end = null; !end;) {
      end = tryLine(line, state);
      state = end?.ruleStack ?? state;
      if (!isLate()) continue;
      await new Promise((resolve) => setTimeout(resolve));
      began = performance.now();
    }
  }
}

/**
 * Has a text shown without colours until its language is warm. The first look at a language translates hundreds of patterns:
 * for a whole text at once, the window stood still for up to a second.
 */
function warmLanguages(highlighter: DiffsHighlighter): void {
  const has = highlighter.hasLoadedLanguages.bind(highlighter);
  const load = highlighter.loadLanguages.bind(highlighter);
  const warm = new Set(['text', 'ansi']);
  const warming = new Map<string, Promise<void>>();
  const prepare = async (name: string) => {
    await load([name]);
    // What goes wrong here does so again, and is told, when the text gets its colours.
    await goThrough(highlighter, name).catch(() => {});
    warm.add(name);
  };
  // One that another language has brought along is loaded, and still cold.
  highlighter.hasLoadedLanguages = (languages) => languages.every((name) => warm.has(name)) && has(languages);
  highlighter.loadLanguages = async (languages) => {
    const cold = languages.filter((name) => !warm.has(name));
    for (const name of cold) {
      if (warming.has(name)) continue;
      const preparation = prepare(name).finally(() => {
        warming.delete(name);
        texts.delete(name);
      });
      warming.set(name, preparation);
    }
    await Promise.all(cold.map((name) => warming.get(name)!));
  };
}

void getSharedHighlighter({ themes: [], langs: [], preferredHighlighter: 'shiki-js' }).then(warmLanguages);
