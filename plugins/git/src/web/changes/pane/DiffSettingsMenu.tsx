/*
 * Builds the settings dropdown from two tables: one gives radio groups with a choice of values,
 * the other gives on/off entries. The menu holds no state. It reads the current value of each
 * entry from `options` and reports a click through `onChange` as an object with just the changed
 * key, so the owner has to merge that into its options and pass them back before the menu shows
 * the change.
 */
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  TipButton,
} from '@vorn/ui';
import { Settings2 } from 'lucide-react';
import type { DiffOptions } from './viewSettings';

/**
 * Each key is used to read `options` and to write the change, so it must be a key of
 * `DiffOptions`. The keys under `values` are what gets stored; the texts beside them are only
 * shown.
 */
const CHOICES = {
  diffStyle: { label: 'Layout', values: { unified: 'Unified', split: 'Split' } },
  diffIndicators: { label: 'Indicators', values: { bars: 'Bars', classic: 'Classic', none: 'None' } },
} as const;

const SWITCHES = { wrapLines: 'Wrap long lines', showBackgrounds: 'Backgrounds', showLineNumbers: 'Line numbers' };

/**
 * `Object.keys` is typed as plain strings, and the cast gives the key type back. That holds here
 * because both tables are literals without further keys. Their written order is the order in the
 * menu.
 */
const namesOf = <Table extends object>(table: Table) => Object.keys(table) as (keyof Table)[];

interface DiffSettingsMenuProps {
  options: DiffOptions;
  onChange: (change: Partial<DiffOptions>) => void;
}

/** How the diffs look. */
export function DiffSettingsMenu({ options, onChange }: DiffSettingsMenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<TipButton aria-label="Diff settings" />}>
        <Settings2 />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {namesOf(CHOICES).map((name) => (
          <DropdownMenuRadioGroup
            key={name}
            value={options[name]}
            onValueChange={(value: string) => onChange({ [name]: value })}
          >
            <DropdownMenuLabel>{CHOICES[name].label}</DropdownMenuLabel>
            {Object.entries(CHOICES[name].values).map(([value, label]) => (
              <DropdownMenuRadioItem key={value} value={value}>
                {label}
              </DropdownMenuRadioItem>
            ))}
            <DropdownMenuSeparator />
          </DropdownMenuRadioGroup>
        ))}
        <DropdownMenuGroup>
          {namesOf(SWITCHES).map((name) => (
            <DropdownMenuCheckboxItem
              key={name}
              checked={options[name]}
              onCheckedChange={(isOn: boolean) => onChange({ [name]: isOn })}
            >
              {SWITCHES[name]}
            </DropdownMenuCheckboxItem>
          ))}
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
