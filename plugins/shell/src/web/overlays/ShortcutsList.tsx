import { kernelKeybindingsObject } from '@vorn/kernel';
import { chordLabel } from '@vorn/kernel/keys';
import { useCommandChords, useContributions, useDomainState, useKernel } from '@vorn/kernel/react';
import { shortcutsPanelPoint } from '@vorn/plugin-shell/contracts';
import { InputGroup, InputGroupAddon, InputGroupInput, Kbd } from '@vorn/ui';
import { Search } from 'lucide-react';
import { Fragment, useState } from 'react';
import {
  countRows,
  filterShortcuts,
  type ShortcutSection,
  shortcutSections,
  type ShortcutSeries,
} from './shortcutSections';

const NO_OVERRIDES = {};

/** The rows that plugins draw together. One that fails leaves its commands on their own. */
function useShortcutSeries(): ShortcutSeries[] {
  const { keyboard, kernelSdk } = useKernel();
  const panels = useContributions(shortcutsPanelPoint);
  const overrides = useDomainState(kernelKeybindingsObject, (state) => state.overrides) ?? NO_OVERRIDES;
  return panels.flatMap(({ key, metadata, implementation }) => {
    try {
      const rows = implementation?.listRows?.({ platform: keyboard.platform, overrides }) ?? [];
      return rows.filter(({ commands }) => commands.every((command) => metadata.commands.includes(command)));
    } catch (error) {
      kernelSdk.logger.error(`Shortcuts panel "${key}" could not list its rows`, error);
      return [];
    }
  });
}

function useShortcutSections(): ShortcutSection[] {
  const { commands, keyboard } = useKernel();
  const chords = useCommandChords();
  const series = useShortcutSeries();
  const labelsOf = (key: string) => (chords[key] ?? []).flatMap((chord) => chordLabel(chord, keyboard.platform) ?? []);
  return shortcutSections(commands.declared(), labelsOf, series);
}

const ShortcutLabels = ({ labels }: { labels: readonly string[] }) => (
  <span className="flex items-center gap-1.5 text-muted-foreground">
    {labels.map((label, index) => (
      <Fragment key={label}>
        {index > 0 && 'or'}
        <Kbd>{label}</Kbd>
      </Fragment>
    ))}
  </span>
);

interface ShortcutsListProps {
  /** The search takes the keyboard when the list appears. */
  autoFocus?: boolean;
}

/** The shortcuts in force, with a search. */
export function ShortcutsList({ autoFocus = false }: ShortcutsListProps) {
  const [search, setSearch] = useState('');
  const all = useShortcutSections();
  const shown = filterShortcuts(all, search);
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
                <ShortcutLabels labels={labels} />
              </div>
            ))}
          </section>
        ))}
        {shown.length === 0 && <p className="py-8 text-center text-muted-foreground">No shortcuts match “{wanted}”.</p>}
      </div>
    </>
  );
}
