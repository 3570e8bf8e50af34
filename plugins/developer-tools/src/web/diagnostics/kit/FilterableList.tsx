/*
 * Holds a filter text and shows the items that match it, or a sentence quoting the text when none
 * do. What counts as a match is left to matchesFilter, and how an item looks to the caller's row.
 */
import { InputGroup, InputGroupAddon, InputGroupInput } from '@vorn/ui';
import { Search } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { matchesFilter } from '../describe/lists';
import { DiagnosticsSection } from './DiagnosticsSection';

interface FilterableListProps<Item> {
  /** What the list holds, such as "flags". */
  noun: string;
  /** Part of the names for automation. */
  stem: string;
  items: readonly Item[];
  /** What the filter looks at. */
  listed?: (item: Item) => Parameters<typeof matchesFilter>[0];
  /**
   * Handed to map as it is, so the element it answers must carry its own key.
   */
  row: (item: Item) => ReactNode;
}

/**
 * Without listed, the item itself goes to matchesFilter through a cast. The compiler then can't
 * tell when an item lacks the fields the filter reads; such a list has to pass listed.
 */
export function FilterableList<Item extends { id: string }>({
  noun,
  stem,
  items,
  listed = (item) => item as unknown as Parameters<typeof matchesFilter>[0],
  row,
}: FilterableListProps<Item>) {
  const [query, setQuery] = useState('');
  const rows = items.filter((item) => matchesFilter(listed(item), query));
  return (
    <div className="flex flex-col gap-2">
      <InputGroup>
        <InputGroupAddon>
          <Search />
        </InputGroupAddon>
        <InputGroupInput
          type="search"
          aria-label={`Filter ${noun}`}
          placeholder={`Filter ${noun} by id, owner or description`}
          data-qa-id={`diagnostics-filter-${stem}`}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
      </InputGroup>
      {rows.length > 0 ? (
        <DiagnosticsSection qaId={`diagnostics-${stem}`}>{rows.map(row)}</DiagnosticsSection>
      ) : (
        <p data-qa-id={`diagnostics-no-${stem}`} className="py-2 text-muted-foreground">
          No {noun} match “{query}”.
        </p>
      )}
    </div>
  );
}
