/*
 * Draws the menu that narrows the installed items by origin and by workspace. The menu keeps no
 * copy of the filter: it comes in as a prop, a click builds a new object and hands it to
 * onFilterChange, and the ticks move once the owner passes that object back. One test for a
 * departure from the default decides both the look of the trigger and whether the reset entry is
 * there.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '@vorn/ui';
import { ListFilter } from 'lucide-react';
import type { MarketplaceTarget } from '../../contracts';
import type { InstalledFilter } from '../model/rows';
import { WorkspaceIcon } from '../PlaceIcon';

/**
 * The state that a reset goes back to: user items on, built-in items off, no workspace left out.
 * It is one shared object, so its Set must not be changed in place.
 */
export const NO_FILTER: InstalledFilter = { showUser: true, showBuiltIn: false, excludedWorkspaceIds: new Set() };

/**
 * Tells whether the filter differs from NO_FILTER, not whether something is hidden: showing
 * built-in items widens the list and still counts. The defaults are spelled out here a second
 * time, so a change to NO_FILTER needs the same change here.
 */
export const isFiltering = ({ showUser, showBuiltIn, excludedWorkspaceIds }: InstalledFilter): boolean =>
  !showUser || showBuiltIn || excludedWorkspaceIds.size > 0;

interface MarketplaceFilterMenuProps {
  filter: InstalledFilter;
  onFilterChange: (filter: InstalledFilter) => void;
  targets: readonly MarketplaceTarget[];
}

export function MarketplaceFilterMenu({ filter, onFilterChange, targets }: MarketplaceFilterMenuProps) {
  const { showUser, showBuiltIn, excludedWorkspaceIds } = filter;
  const isActive = isFiltering(filter);
  // Merges into the filter of this render, so the fields that are not named keep their values.
  const change = (changes: Partial<InstalledFilter>) => onFilterChange({ ...filter, ...changes });
  // Workspaces are stored by exclusion, so one that is added later starts out ticked. With a and b
  // excluded, showing a leaves b, and hiding c gives a, b and c. A new Set is built each time,
  // which leaves the one in the prop untouched.
  const showWorkspace = (id: string, isShown: boolean) => {
    const others = [...excludedWorkspaceIds].filter((excluded) => excluded !== id);
    change({ excludedWorkspaceIds: new Set(isShown ? others : [...others, id]) });
  };
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant={isActive ? 'secondary' : 'outline'}
            size="icon-sm"
            aria-label="Filter installed items"
            data-active={isActive || undefined}
            data-qa-id="marketplace-filter-menu"
          />
        }
      >
        <ListFilter />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>Show</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            <DropdownMenuCheckboxItem
              closeOnClick={false}
              checked={showUser}
              onCheckedChange={(isShown) => change({ showUser: isShown })}
            >
              User
            </DropdownMenuCheckboxItem>
            <DropdownMenuCheckboxItem
              closeOnClick={false}
              checked={showBuiltIn}
              onCheckedChange={(isShown) => change({ showBuiltIn: isShown })}
            >
              Built-in
            </DropdownMenuCheckboxItem>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        {targets.length > 0 && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuGroup>
              <DropdownMenuLabel>Workspaces</DropdownMenuLabel>
              {targets.map((target) => (
                <DropdownMenuCheckboxItem
                  key={target.id}
                  closeOnClick={false}
                  checked={!excludedWorkspaceIds.has(target.id)}
                  onCheckedChange={(isShown) => showWorkspace(target.id, isShown)}
                >
                  <WorkspaceIcon target={target} />
                  <span className="truncate">{target.name}</span>
                </DropdownMenuCheckboxItem>
              ))}
            </DropdownMenuGroup>
          </>
        )}
        {isActive && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem onClick={() => onFilterChange(NO_FILTER)}>Reset filters</DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
