/**
 * Supplies the rows and the typing script for the pictured model picker. An empty query gives one
 * row for each lab, and any other text gives the models whose names begin with it, whatever the
 * case. The script is built once, when the module loads, as a flat list of texts with the time
 * each stays in view, and is meant to be played in a loop.
 */
interface ShowcaseRow {
  provider: string;
  name: string;
  lab: string;
}

/** Shown while nothing is typed. */
const showcaseLabs: readonly ShowcaseRow[] = [
  { provider: 'anthropic', name: 'Claude', lab: 'Anthropic' },
  { provider: 'openai', name: 'GPT', lab: 'OpenAI' },
  { provider: 'gemini', name: 'Gemini', lab: 'Google' },
  { provider: 'xai', name: 'Grok', lab: 'xAI' },
  { provider: 'mistral', name: 'Mistral', lab: 'Mistral AI' },
  { provider: 'deepseek', name: 'DeepSeek', lab: 'DeepSeek' },
];

const showcaseModels: readonly ShowcaseRow[] = [
  { provider: 'anthropic', name: 'Claude Sonnet', lab: 'Anthropic' },
  { provider: 'anthropic', name: 'Claude Opus', lab: 'Anthropic' },
  { provider: 'anthropic', name: 'Claude Haiku', lab: 'Anthropic' },
  { provider: 'openai', name: 'GPT', lab: 'OpenAI' },
  { provider: 'openai', name: 'GPT mini', lab: 'OpenAI' },
  { provider: 'openai', name: 'GPT Codex', lab: 'OpenAI' },
  { provider: 'gemini', name: 'Gemini Pro', lab: 'Google' },
  { provider: 'gemini', name: 'Gemini Flash', lab: 'Google' },
];

export const filterShowcaseModels = (query: string): readonly ShowcaseRow[] =>
  query === '' ? showcaseLabs : showcaseModels.filter(({ name }) => name.toLowerCase().startsWith(query.toLowerCase()));

interface TypingFrame {
  text: string;
  holdMs: number;
}

/** Types each word, lets it stand, and takes it back. */
export const buildTypingScript = (words: readonly string[]): TypingFrame[] =>
  words.flatMap((word) => {
    // For 'gpt' this gives 'g', 'gp' and 'gpt'.
    const prefixes = Array.from(word, (_letter, index) => word.slice(0, index + 1));
    // The way back leaves out the full word, which has just been shown, and stops at one letter,
    // since the next word opens with the empty frame. A word of n letters thus takes 2n frames.
    return [
      { text: '', holdMs: 1200 },
      ...prefixes.map((text) => ({ text, holdMs: text === word ? 1800 : 110 })),
      ...prefixes
        .slice(0, -1)
        .toReversed()
        .map((text) => ({ text, holdMs: 45 })),
    ];
  });

/**
 * Each query must match some model, or the picture would show an empty list: these end on 3, 3 and
 * 2 rows.
 */
const showcaseQueries = ['cl', 'gpt', 'gem'];

export const TYPING_SCRIPT = buildTypingScript(showcaseQueries);
