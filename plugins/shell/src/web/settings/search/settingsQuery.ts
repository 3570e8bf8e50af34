/** How settings and what is searched for are compared: without accents, case and punctuation. */
export const normalizeSettingsQuery = (text: string): string =>
  text
    .normalize('NFKD')
    .replaceAll(/\p{M}/gu, '')
    .toLowerCase()
    .replaceAll(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** A setting with the page on which it stands. */
export interface SearchEntry {
  setting: { metadata: { title: string; keywords: readonly string[]; secondary: boolean } };
  section: { metadata: { title: string } };
}

/** How well an entry fits, 5 for its very title; undefined when a word is found nowhere. */
function rankOf(query: string, words: readonly string[], { setting, section }: SearchEntry): number | undefined {
  const title = normalizeSettingsQuery(setting.metadata.title);
  const others = [section.metadata.title, ...setting.metadata.keywords].map(normalizeSettingsQuery);
  const isFound = (word: string) => title.includes(word) || others.some((text) => text.includes(word));
  if (!words.every(isFound)) return undefined;
  if (title === query) return 5;
  if (title.startsWith(query)) return 4;
  if (title.includes(query)) return 3;
  if (words.every((word) => title.includes(word))) return 2;
  return others.some((text) => text.includes(query)) ? 1 : 0;
}

/** The entries that a search finds, what fits best first. Secondary settings come last, however well they fit. */
export function rankSettingMatches<Entry extends SearchEntry>(search: string, entries: readonly Entry[]): Entry[] {
  const query = normalizeSettingsQuery(search);
  if (query === '') return [];
  const words = query.split(' ');
  return entries
    .flatMap((entry) => {
      const rank = rankOf(query, words, entry);
      return rank === undefined ? [] : [{ entry, rank, isLast: entry.setting.metadata.secondary }];
    })
    .toSorted((one, other) => Number(one.isLast) - Number(other.isLast) || other.rank - one.rank)
    .map(({ entry }) => entry);
}
