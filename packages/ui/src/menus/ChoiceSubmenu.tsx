/*
 * Builds a submenu from a record of values and their names, with the name of the current value on
 * the row and one radio entry per key of the record. It keeps no state: a choice goes out through
 * `onChoose`, and the mark moves when the new `value` comes back in.
 */
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from './DropdownMenu';

interface ChoiceSubmenuProps<Value extends string> {
  title: string;
  /** What each value is called. */
  choices: Readonly<Record<Value, string>>;
  value: Value;
  /**
   * Not called for an empty value.
   */
  onChoose: (value: Value) => void;
}

/** A row that says what is chosen and leads to the other choices. */
export const ChoiceSubmenu = <Value extends string>({ title, choices, value, onChoose }: ChoiceSubmenuProps<Value>) => (
  <DropdownMenuSub>
    <DropdownMenuSubTrigger>
      {title}
      <span className="flex-1 pl-4 text-right text-xs text-muted-foreground">{choices[value]}</span>
    </DropdownMenuSubTrigger>
    <DropdownMenuSubContent>
      <DropdownMenuRadioGroup value={value} onValueChange={(next: Value) => next && onChoose(next)}>
        {Object.entries<string>(choices).map(([id, label]) => (
          <DropdownMenuRadioItem key={id} value={id}>
            {label}
          </DropdownMenuRadioItem>
        ))}
      </DropdownMenuRadioGroup>
    </DropdownMenuSubContent>
  </DropdownMenuSub>
);
