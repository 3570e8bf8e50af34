import type { Command } from '@vorn/kernel';
import { scoreCommand } from '@vorn/ui';
import { groupBy } from '../groupBy';

export type PaletteCommand = Pick<Command, 'key' | 'metadata'>;

interface PaletteGroup {
  category: string;
  commands: readonly PaletteCommand[];
}

const categoryOf = ({ metadata }: PaletteCommand) => metadata.category ?? 'Other';

/** The commands that match a search by category, what fits best first; without a search all in their own order. */
export function paletteGroups(commands: readonly PaletteCommand[], search: string): PaletteGroup[] {
  const wanted = search.trim();
  const listed = commands.filter(({ metadata }) => metadata.palette);
  const matches = wanted === '' ? listed : bestMatches(listed, wanted);
  return [...groupBy(matches, categoryOf)].map(([category, members]) => ({ category, commands: members }));
}

/** Below it, more than two letters lie apart within words. */
const LEAST_SCORE = 0.01;
/** Between two letters lie others of the same word, or the next one begins another: "font" is not "focus input". */
const BETWEEN_LETTERS = '(?:\\S*|.*\\s)';
const escaped = (letter: string) => letter.replace(/[\\^$.*+?()[\]{}|/-]/, '\\$&');
const lettersOf = (search: string) =>
  new RegExp(Array.from(search.replace(/\s+/g, ''), escaped).join(BETWEEN_LETTERS), 'i');
/** Nobody searches for these, and letters found in them mislead: "theme" is not "the message". */
const SMALL_WORDS = /\b(?:an?|in|of|the|to) /gi;

function bestMatches(commands: readonly PaletteCommand[], search: string): PaletteCommand[] {
  const letters = lettersOf(search);
  const rated = commands.map((command) => {
    const text = `${categoryOf(command)} ${command.metadata.title}`;
    const told = text.replace(SMALL_WORDS, '');
    const score = letters.test(told) ? scoreCommand(told, search) : 0;
    return { command, score, hasWords: hasWords(text, search) };
  });
  // Letters that lie apart count only where no command has the words themselves.
  const withWords = rated.filter((one) => one.hasWords);
  return (withWords.length > 0 ? withWords : rated.filter(({ score }) => score > LEAST_SCORE))
    .toSorted((one, other) => other.score - one.score)
    .map(({ command }) => command);
}

const wordsOf = (text: string) => text.toLowerCase().split(/\s+/);

/** Whether each word that is searched for begins a word of the text. */
const hasWords = (text: string, search: string) =>
  wordsOf(search).every((wanted) => wordsOf(text).some((word) => word.startsWith(wanted)));

/** The first rows, in their groups. */
export function firstRows(groups: readonly PaletteGroup[], count: number): PaletteGroup[] {
  let left = count;
  return groups.flatMap(({ category, commands }) => {
    const shown = commands.slice(0, Math.max(0, left));
    left -= shown.length;
    return shown.length > 0 ? [{ category, commands: shown }] : [];
  });
}
