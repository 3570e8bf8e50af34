/*
 * Builds the sections of the shortcuts list from commands, and filters and counts them. A command
 * gives at most one row, either a panel row that stands for several commands or one with its own
 * labels. Building and filtering both leave out sections without rows, so an empty result means
 * that there is nothing to show.
 */
import type { CommandMetadata } from '@vorn/kernel';
import type { ShortcutsPanelRow } from '@vorn/plugin-shell/contracts';
import { groupCommandsByCategory } from '../settings/shortcuts/commandGroups';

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

/** The shortcuts in force, as the person finds them again in the settings. */
export function shortcutSections(
  commands: readonly DeclaredCommand[],
  labelsOf: (key: string) => readonly string[],
  panelRows: ReadonlyMap<string, ShortcutsPanelRow>,
): ShortcutSection[] {
  // Lives for one call. If tab-1 and tab-2 share a panel row, the first one met sets its key and
  // place, and the second adds nothing.
  const shown = new Set<ShortcutsPanelRow>();
  const rowOf = ({ key, metadata: { title } }: DeclaredCommand): ShortcutRow[] => {
    // A panel row comes before the command's own labels and is listed even if it has none.
    const panelRow = panelRows.get(key);
    if (panelRow) {
      if (shown.has(panelRow)) return [];
      shown.add(panelRow);
      return [{ key, title: panelRow.title, searchText: panelRow.searchText ?? '', labels: panelRow.labels }];
    }
    const labels = labelsOf(key);
    return labels.length > 0 ? [{ key, title, searchText: '', labels }] : [];
  };
  return groupCommandsByCategory(commands)
    .map(({ name, commands: members }) => ({ name, rows: members.flatMap(rowOf) }))
    .filter(({ rows }) => rows.length > 0);
}

export function filterShortcuts(sections: readonly ShortcutSection[], search: string): ShortcutSection[] {
  // An empty search matches every row. The name of a section is not searched.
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
