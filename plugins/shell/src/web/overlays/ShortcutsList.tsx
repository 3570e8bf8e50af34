/*
 * Draws the shortcuts as sections of rows, with a search that narrows them while the person types.
 * The hook gathers commands, resolved chords and panel rows and passes them to shortcutSections;
 * the component filters the result on each render and takes both the rows and the counter from it.
 * The search text is the only state kept here, so it is gone once the list unmounts.
 */
import { InputGroup, InputGroupAddon, InputGroupInput } from '@vorn/ui';
import { Search } from 'lucide-react';
import { useState } from 'react';
import {
  formatChordLabels,
  useKeybindingResolution,
  useShortcutPanelRows,
} from '../settings/shortcuts/keybindingHooks';
import { ShortcutLabelChip } from '../settings/shortcuts/ShortcutLabels';
import { countRows, filterShortcuts, type ShortcutSection, shortcutSections } from './shortcutSections';

function useShortcutSections(): ShortcutSection[] {
  const { commands, overrides, resolution, platform } = useKeybindingResolution();
  const panelRows = useShortcutPanelRows(overrides);
  // A command missing from byCommand counts as one with no chords.
  const labelsOf = (key: string) => formatChordLabels(resolution.byCommand[key] ?? [], platform);
  return shortcutSections(commands, labelsOf, panelRows);
}

interface ShortcutsListProps {
  /** The search takes the keyboard when the list appears. */
  autoFocus?: boolean;
}

/** The shortcuts in force, with a search. */
export function ShortcutsList({ autoFocus = false }: ShortcutsListProps) {
  const [search, setSearch] = useState('');
  const all = useShortcutSections();
  // Both lists are needed, because the counter compares them: one match among 40 rows reads “1 of
  // 40”. The counter looks at the untrimmed text, so a search of nothing but spaces shows it with
  // two equal numbers.
  const shown = filterShortcuts(all, search);
  // Only for the message below; filterShortcuts trims for itself.
  const wanted = search.trim();
  return (
    <>
      <InputGroup>
        <InputGroupAddon>
          <Search />
        </InputGroupAddon>
        <InputGroupInput
          autoFocus={autoFocus}
          placeholder="Search shortcuts"
          aria-label="Search shortcuts"
          value={search}
          onChange={(event) => setSearch(event.currentTarget.value)}
        />
        {search !== '' && (
          <InputGroupAddon align="inline-end" className="text-xs tabular-nums">
            {`${countRows(shown)} of ${countRows(all)}`}
          </InputGroupAddon>
        )}
      </InputGroup>
      <div className="-mx-4 min-h-0 flex-1 overflow-y-auto px-4">
        {shown.map(({ name, rows }) => (
          <section key={name} className="mb-4 last:mb-0">
            <h3 className="mb-1 text-xs font-medium text-muted-foreground">{name}</h3>
            {rows.map(({ key, title, labels }) => (
              <div
                key={key}
                className="flex min-h-8 items-center justify-between gap-4 border-border-subtle not-last:border-b"
              >
                <span className="truncate">{title}</span>
                <ShortcutLabelChip labels={labels} />
              </div>
            ))}
          </section>
        ))}
        {shown.length === 0 && <p className="py-8 text-center text-muted-foreground">No shortcuts match “{wanted}”.</p>}
      </div>
    </>
  );
}
