/*
 * Offers a fixed set of chords in a menu and shows the current one on its trigger. It keeps no
 * choice of its own: the parent passes `value` and hears of a pick through `onChange`.
 */
import type { Platform } from '@vorn/kernel/keys';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
  mergeClasses,
} from '@vorn/ui';
import { ChevronDown } from 'lucide-react';
import { formatChordLabels } from './keybindingHooks';
import { chipClass } from './ShortcutLabels';

interface ShortcutChoiceMenuProps {
  label: string;
  choices: readonly string[];
  /**
   * Undefined when the command has no keys; the trigger then reads `None`.
   */
  value: string | undefined;
  platform: Platform;
  onChange: (chord: string) => void;
}

/** For a command whose keys mean something where it is used: a choice among a few. */
export function ShortcutChoiceMenu({ label, choices, value, platform, onChange }: ShortcutChoiceMenuProps) {
  // Labels depend on the platform and serve only for display. The items carry the chord itself as
  // their value, so `onChange` gets a chord and never a label.
  const labelOf = (chord: string) => formatChordLabels([chord], platform).join('');
  const shown = value === undefined ? 'None' : labelOf(value);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`Change shortcut for ${label}`}
        aria-description={shown}
        className={mergeClasses(
          chipClass,
          'on-tint outline-hidden transition-colors hover:bg-state-selected-strong focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34',
        )}
      >
        {shown}
        <ChevronDown className="-mr-0.5 size-3 text-muted-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup value={value} onValueChange={(chord: string) => onChange(chord)}>
          {choices.map((chord) => (
            <DropdownMenuRadioItem key={chord} value={chord} closeOnClick>
              {labelOf(chord)}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
