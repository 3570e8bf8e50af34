/*
 * Checks the ranking of settings searches against the titles the shell's manifest declares, plus
 * one made-up secondary entry.
 */
import { expect, test } from 'vitest';
import { shellPlugin } from '../../../contracts';
import { rankSettingMatches, type SearchEntry } from './settingsQuery';

interface Declared {
  title: string;
  section: string;
  keywords?: string[];
}

const declared = (shellPlugin.manifest.contributes?.extensions?.['vorn.shell/setting'] ?? []) as unknown as Declared[];
/**
 * Its title matches "theme" exactly and it stands first, yet it must come out last because it is
 * secondary.
 */
const entries: SearchEntry[] = [
  {
    setting: { metadata: { title: 'Theme', keywords: ['keys'], secondary: true } },
    section: { metadata: { title: 'Shortcuts' } },
  },
  ...declared.map(({ title, section, keywords = [] }) => ({
    setting: { metadata: { title, keywords, secondary: false } },
    section: { metadata: { title: section } },
  })),
];

// "size chat" is no substring of "chat text size", but both words occur there; "--" normalizes to
// nothing and finds nothing.
test.each([
  ['Thème', ['Theme', 'Color theme', 'Theme (Shortcuts)']],
  ['text size', ['Interface text size', 'Chat text size']],
  ['size chat', ['Chat text size']],
  ['dark mode', ['Theme']],
  ['appearance dark', ['Theme']],
  ['--', []],
])('%j finds %j', (query, titles) => {
  const found = rankSettingMatches(query, entries).map(
    ({ setting, section }) =>
      setting.metadata.title + (setting.metadata.secondary ? ` (${section.metadata.title})` : ''),
  );
  expect(found).toEqual(titles);
});
