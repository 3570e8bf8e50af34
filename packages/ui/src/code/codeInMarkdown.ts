import { registerCustomLanguage, resolveLanguages } from '@pierre/diffs';

/** What people put into Markdown most. Those that the library loads for each of its 60 languages would be megabytes. */
const LANGUAGES = [
  'css',
  'diff',
  'go',
  'html',
  'java',
  'javascript',
  'json',
  'python',
  'rust',
  'shellscript',
  'sql',
  'tsx',
  'typescript',
  'yaml',
] as const;

// By itself the library colours code in Markdown only where its language happens to be loaded already. Its own Markdown is
// also known as "md".
registerCustomLanguage('markdown', async () => {
  const loaded = await resolveLanguages([...LANGUAGES, 'md']);
  const names = new Set<string>(LANGUAGES);
  const grammars = loaded
    .flatMap(({ data }) => data)
    // The library would make Markdown anew after each of the languages.
    .map((grammar) => ({
      ...grammar,
      embeddedLangsLazy: grammar.embeddedLangsLazy?.filter((name) => !names.has(name)),
    }));
  return { default: grammars };
});
