/*
 * Draws a filter button with a dropdown in which models are narrowed by cost and by publisher. It
 * holds no state: what is ticked comes in through `filters`, and each tick goes out through
 * `onChange` as a whole new filter object, which the caller must feed back in for the box to
 * change. Both submenus come from one loop over a small table, so they differ only in name, label
 * and options. Clearing is left to the caller through `onClear`.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
  mergeClasses,
} from '@vorn/ui';
import { ListFilter } from 'lucide-react';
import { costFilterOptions, type GatewayFilters, type Publisher } from './modelList';

/**
 * Builds a new set each time and leaves the old one alone, since React compares state by reference
 * and a set changed in place would look the same. From {low}, ticking `high` gives {low, high},
 * and unticking `low` after that gives {high}.
 */
const toggled = (chosen: ReadonlySet<string>, id: string, isChosen: boolean): ReadonlySet<string> =>
  isChosen ? new Set([...chosen, id]) : new Set([...chosen].filter((other) => other !== id));

interface ModelFilterMenuProps {
  filters: GatewayFilters;
  publishers: readonly Publisher[];
  onChange: (filters: GatewayFilters) => void;
  onClear: () => void;
}

/** Narrows the gateway's models by what they cost and who makes them. */
export function ModelFilterMenu({ filters, publishers, onChange, onClear }: ModelFilterMenuProps) {
  const costs = Object.entries(costFilterOptions).map(([id, label]) => ({ id, label }));
  // Sum over both kinds: two costs and one publisher give 3, read out as `Filter models, 3
  // active`. At 0 the button loses its tint and the clear entry is left out.
  const count = filters.costs.size + filters.publishers.size;
  // `kind` must be a key of `GatewayFilters`, as it both reads the ticked set and names the field
  // that `onChange` replaces; `as const` keeps it a literal type for that. A kind without options
  // gets no submenu.
  const kinds = [
    { kind: 'costs', name: 'cost', label: 'Cost', options: costs },
    { kind: 'publishers', name: 'publisher', label: 'Publisher', options: publishers },
  ] as const;
  return (
    <DropdownMenu modal={false}>
      <DropdownMenuTrigger
        render={<Button variant="ghost" size="icon-xs" />}
        aria-label={count > 0 ? `Filter models, ${count} active` : 'Filter models'}
        data-qa-id="vorn-model-filter-trigger"
        data-active={count > 0 || undefined}
        className={mergeClasses('-mr-1.5 data-popup-open:bg-state-selected', count > 0 && 'bg-state-selected')}
        // Its keys are not the list's. Escape still closes the selector.
        onKeyDown={(event) => event.key !== 'Escape' && event.stopPropagation()}
      >
        <ListFilter />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" data-qa-id="vorn-model-filter-content">
        {kinds.map(({ kind, name, label, options }) =>
          options.length === 0 ? null : (
            <DropdownMenuSub key={kind}>
              <DropdownMenuSubTrigger data-qa-id={`vorn-model-filter-${name}-trigger`}>
                {label}
                {filters[kind].size > 0 && (
                  <span className="flex-1 text-right text-xs text-muted-foreground">{filters[kind].size}</span>
                )}
              </DropdownMenuSubTrigger>
              <DropdownMenuSubContent
                data-qa-id={`vorn-model-filter-${name}-content`}
                className={mergeClasses('max-h-72', options.length > 10 && 'overflow-y-scroll')}
              >
                {options.map(({ id, label: option }) => (
                  <DropdownMenuCheckboxItem
                    key={id}
                    checked={filters[kind].has(id)}
                    data-qa-id={`vorn-model-filter-${name}-${id}`}
                    onCheckedChange={(isChosen: boolean) =>
                      onChange({ ...filters, [kind]: toggled(filters[kind], id, isChosen) })
                    }
                  >
                    {option}
                  </DropdownMenuCheckboxItem>
                ))}
              </DropdownMenuSubContent>
            </DropdownMenuSub>
          ),
        )}
        {count > 0 && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem data-qa-id="vorn-model-filter-clear" onClick={onClear}>
              Clear all
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
