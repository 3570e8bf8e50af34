/*
 * Shows a group of toggles of which several can be on, with an extra one that stands for an empty
 * selection. The caller holds the selection and gets a new set on each change. The value of the
 * extra toggle stays inside the group and is filtered out of what the caller receives.
 */
import { mergeClasses, ToggleGroup, ToggleGroupItem } from '@vorn/ui';
import type { ReactNode } from 'react';

/**
 * Reserved: an option with this value would clash with the extra toggle.
 */
const ALL = 'all';

interface FilterTogglesProps<Value extends string> {
  label: string;
  /** Stands for no filter. */
  all: ReactNode;
  options: readonly { value: Value; content: ReactNode }[];
  selected: ReadonlySet<Value>;
  onSelectedChange: (selected: ReadonlySet<Value>) => void;
  className?: string;
  itemClassName?: string;
  'data-qa-id'?: string;
}

/** Narrows a list down to some kinds. While none is chosen, "all" is. */
export function FilterToggles<Value extends string>(props: FilterTogglesProps<Value>) {
  const { label, all, options, selected, onSelectedChange, className, itemClassName, ...rest } = props;
  const choose = (pressed: readonly string[]) => {
    // From {a}, pressing "all" reports both values, and since something was selected before, that
    // clears the set. From an empty set the group already holds "all", so pressing a reports both
    // values too. The size test tells the two apart, and the next line leaves {a}.
    const isCleared = selected.size > 0 && pressed.includes(ALL);
    // Turning off the last option gives an empty set, which makes "all" the pressed one again.
    onSelectedChange(new Set(isCleared ? [] : (pressed.filter((value) => value !== ALL) as Value[])));
  };
  return (
    <ToggleGroup
      {...rest}
      multiple
      size="sm"
      spacing={0.5}
      aria-label={label}
      value={selected.size === 0 ? [ALL] : [...selected]}
      onValueChange={choose}
      className={className}
    >
      {[{ value: ALL, content: all }, ...options].map(({ value, content }) => (
        <ToggleGroupItem
          key={value}
          value={value}
          className={mergeClasses(
            'text-sm font-normal data-pressed:bg-state-selected data-pressed:font-medium',
            itemClassName,
          )}
        >
          {content}
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
}
