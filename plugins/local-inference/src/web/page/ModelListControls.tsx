/*
 * Draws a search field next to a menu of model sources. Both are controlled: the values come in as
 * props and each change goes straight out through a callback, so no state is kept here.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
} from '@vorn/ui';
import { ListFilter, Search } from 'lucide-react';
import { modelSourceFilters, type ModelSourceFilter } from '../models/filterLocalModels';

interface ModelListControlsProps {
  search: string;
  /**
   * Has to be a key of modelSourceFilters, which supplies the label of the button. With "all" the
   * button is outlined; another choice draws it as secondary, so an active filter can be seen
   * while the menu is closed.
   */
  filter: ModelSourceFilter;
  onSearchChange: (search: string) => void;
  onFilterChange: (filter: ModelSourceFilter) => void;
}

/** Which of the models are listed. */
export const ModelListControls = ({ search, filter, onSearchChange, onFilterChange }: ModelListControlsProps) => (
  <div className="flex items-center gap-2">
    <InputGroup size="sm">
      <InputGroupAddon>
        <Search />
      </InputGroupAddon>
      <InputGroupInput
        aria-label="Search models"
        placeholder="Search models"
        value={search}
        onChange={({ target }) => onSearchChange(target.value)}
      />
    </InputGroup>
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant={filter === 'all' ? 'outline' : 'secondary'}
            size="icon-sm"
            aria-label={`Filter models: ${modelSourceFilters[filter]}`}
          />
        }
      >
        <ListFilter />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuGroup>
          <DropdownMenuLabel>Model source</DropdownMenuLabel>
          <DropdownMenuRadioGroup
            value={filter}
            onValueChange={(value: string) => {
              // The menu hands back a plain string, so it is checked before the cast. Only own
              // keys count: "toString" is found on the prototype by the in operator, but is turned
              // away here.
              if (Object.hasOwn(modelSourceFilters, value)) onFilterChange(value as ModelSourceFilter);
            }}
          >
            {Object.entries(modelSourceFilters).map(([value, label]) => (
              <DropdownMenuRadioItem key={value} value={value} closeOnClick>
                {label}
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  </div>
);
