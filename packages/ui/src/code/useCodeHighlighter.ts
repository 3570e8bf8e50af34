import { useEffect, useState } from 'react';
import { isLanguagePrepared, prepareLanguage } from './prepareLanguage';
import type { Highlighting } from './StreamingHighlighter';

type Library = typeof import('@pierre/diffs');

const plainLanguages = new Set(['', 'text', 'txt', 'plain', 'plaintext']);

let library: Library | undefined;

async function loadLibrary(): Promise<Library> {
  const [loaded] = await Promise.all([import('@pierre/diffs'), import('./codeColors')]);
  return (library ??= loaded);
}

/** The highlighter when it has the theme and the language already. */
function loadedHighlighting(language: string, theme: string): Highlighting | undefined {
  if (!isLanguagePrepared(language)) return undefined;
  const highlighter = library?.getHighlighterIfLoaded({ theme: theme as never, lang: language as never });
  return highlighter && library ? { highlighter, declarationsOf: library.tokenStyle } : undefined;
}

/** Undefined until the language is loaded, and for good when the highlighter does not know it. */
export function useCodeHighlighter(language: string, theme: string): Highlighting | undefined {
  const key = `${theme}\n${language}`;
  const [loaded, setLoaded] = useState<{ key: string; highlighting: Highlighting }>();
  const isPlain = plainLanguages.has(language);
  const highlighting = isPlain
    ? undefined
    : loaded?.key === key
      ? loaded.highlighting
      : loadedHighlighting(language, theme);
  const isMissing = !isPlain && highlighting === undefined;

  useEffect(() => {
    if (!isMissing) return undefined;
    let isCurrent = true;
    // Code that cannot be coloured shows as plain text.
    const load = async () => {
      const loadedLibrary = await loadLibrary();
      const highlighter = await loadedLibrary.getSharedHighlighter({
        themes: [theme as never],
        langs: [language as never],
        preferredHighlighter: 'shiki-js',
      });
      await prepareLanguage(loadedLibrary, highlighter, language);
      // Not asked for anew: an editor that opened meanwhile says that the language is not loaded until it is used there.
      if (isCurrent) setLoaded({ key, highlighting: { highlighter, declarationsOf: loadedLibrary.tokenStyle } });
    };
    void load().catch(() => {});
    return () => void (isCurrent = false);
  }, [isMissing, key, language, theme]);

  return highlighting;
}
