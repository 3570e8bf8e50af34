import type { CommandMetadata } from '@vorn/kernel';
import { groupBy } from '../groupBy';

interface ShortcutRow {
  key: string;
  title: string;
  searchText: string;
  labels: readonly string[];
}

export interface ShortcutSection {
  name: string;
  rows: readonly ShortcutRow[];
}

interface DeclaredCommand {
  key: string;
  metadata: Pick<CommandMetadata, 'title' | 'category' | 'order' | 'keybinding'>;
}

/** One row that stands for several commands. */
export interface ShortcutSeries {
  title: string;
  labels: readonly string[];
  commands: readonly string[];
  searchText?: string | undefined;
}

const FIRST_CATEGORIES = ['Tabs', 'Sessions', 'Composer', 'Terminal', 'App'];

const rankOf = (category: string) => {
  const index = FIRST_CATEGORIES.indexOf(category);
  return index < 0 ? FIRST_CATEGORIES.length : index;
};

const placeOf = ({ metadata }: DeclaredCommand) => metadata.order ?? Number.MAX_SAFE_INTEGER;

/** The shortcuts in force, as the person finds them again in the settings. */
export function shortcutSections(
  commands: readonly DeclaredCommand[],
  labelsOf: (key: string) => readonly string[],
  series: readonly ShortcutSeries[],
): ShortcutSection[] {
  const bindable = commands
    .filter(({ metadata }) => metadata.keybinding !== undefined)
    .toSorted((one, other) => placeOf(one) - placeOf(other));
  const rowOf = ({ key, metadata: { title } }: DeclaredCommand): ShortcutRow[] => {
    const group = series.find((one) => one.commands.includes(key));
    if (group) {
      const isFirst = bindable.find((command) => group.commands.includes(command.key))?.key === key;
      const { title: groupTitle, searchText = '', labels } = group;
      return isFirst ? [{ key, title: groupTitle, searchText, labels }] : [];
    }
    const labels = labelsOf(key);
    return labels.length > 0 ? [{ key, title, searchText: '', labels }] : [];
  };
  return [...groupBy(bindable, ({ metadata }) => metadata.category ?? 'Other')]
    .map(([name, members]) => ({ name, rows: members.flatMap(rowOf) }))
    .filter(({ rows }) => rows.length > 0)
    .toSorted((one, other) => rankOf(one.name) - rankOf(other.name) || one.name.localeCompare(other.name));
}

export function filterShortcuts(sections: readonly ShortcutSection[], search: string): ShortcutSection[] {
  const wanted = search.trim().toLowerCase();
  return sections
    .map(({ name, rows }) => ({
      name,
      rows: rows.filter(({ title, searchText }) => `${title} ${searchText}`.toLowerCase().includes(wanted)),
    }))
    .filter(({ rows }) => rows.length > 0);
}

export const countRows = (sections: readonly ShortcutSection[]): number =>
  sections.reduce((sum, { rows }) => sum + rows.length, 0);
