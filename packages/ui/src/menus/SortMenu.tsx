/*
 * Offers the field and the direction of a sorting as two submenus, followed by checkboxes if there
 * are filters. The menu keeps none of this itself: it shows what the props say, and each choice
 * goes to a callback of the caller, who passes the new values back in. The icon of the trigger
 * tells whether there are filters.
 */
import { ArrowUpDown, ListFilter } from 'lucide-react';
import { Button } from '../button/Button';
import { ChoiceSubmenu } from './ChoiceSubmenu';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from './DropdownMenu';

export interface Sorting<Field extends string> {
  field: Field;
  direction: 'asc' | 'desc';
}

/**
 * The order of the keys is the order of the entries.
 */
const DIRECTIONS = { asc: 'Ascending', desc: 'Descending' } as const;

interface SortMenuProps<Field extends string> {
  /**
   * The trigger shows only an icon, so this is its accessible name.
   */
  label: string;
  /** What each field is called. */
  fields: Readonly<Record<Field, string>>;
  sorting: Sorting<Field>;
  /**
   * Gets a whole sorting, with the other half kept: choosing `desc` while sorted by `name` sends
   * `name` and `desc`.
   */
  onSortingChange: (sorting: Sorting<Field>) => void;
  /**
   * Each label is also the React key of its row, so no two may be the same.
   */
  filters?: readonly { label: string; checked: boolean; onCheckedChange: (isOn: boolean) => void }[];
  'data-qa-id'?: string;
}

/** How a list is sorted, and what of it shows. */
export function SortMenu<Field extends string>({
  label,
  fields,
  sorting,
  onSortingChange,
  filters = [],
  ...props
}: SortMenuProps<Field>) {
  const { field, direction } = sorting;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" size="icon-sm" aria-label={label} {...props} />}>
        {filters.length > 0 ? <ListFilter /> : <ArrowUpDown />}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <ChoiceSubmenu
          title="Sort by"
          choices={fields}
          value={field}
          onChoose={(next) => onSortingChange({ ...sorting, field: next })}
        />
        <ChoiceSubmenu
          title="Order"
          choices={DIRECTIONS}
          value={direction}
          onChoose={(next) => onSortingChange({ ...sorting, direction: next })}
        />
        {filters.length > 0 && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuGroup>
              <DropdownMenuLabel>Show</DropdownMenuLabel>
              {filters.map(({ label: name, ...filter }) => (
                <DropdownMenuCheckboxItem key={name} {...filter}>
                  {name}
                </DropdownMenuCheckboxItem>
              ))}
            </DropdownMenuGroup>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
