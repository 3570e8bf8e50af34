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

function bestMatches(commands: readonly PaletteCommand[], search: string): PaletteCommand[] {
  return commands
    .map((command) => ({ command, score: scoreCommand(`${categoryOf(command)} ${command.metadata.title}`, search) }))
    .filter(({ score }) => score > 0)
    .toSorted((one, other) => other.score - one.score)
    .map(({ command }) => command);
}

/** The first rows, in their groups. */
export function firstRows(groups: readonly PaletteGroup[], count: number): PaletteGroup[] {
  let left = count;
  return groups.flatMap(({ category, commands }) => {
    const shown = commands.slice(0, Math.max(0, left));
    left -= shown.length;
    return shown.length > 0 ? [{ category, commands: shown }] : [];
  });
}
