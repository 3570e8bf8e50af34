/*
 * Sets toggles side by side or in a column and gives them a common look. The group puts variant,
 * size and spacing into a context for its items, and also writes spacing and orientation as data
 * attributes, which the item classes read through `group/toggle-group`. Which toggles are pressed
 * is left to the Base UI group.
 */
import { Toggle as TogglePrimitive } from '@base-ui/react/toggle';
import { ToggleGroup as ToggleGroupPrimitive } from '@base-ui/react/toggle-group';
import { createContext, useContext, useMemo } from 'react';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { toggleStyles } from './Toggle';
import type { ToggleVariants } from './Toggle';

interface GroupLook extends ToggleVariants {
  spacing: number;
  orientation: 'horizontal' | 'vertical';
}

/**
 * Null marks the absence of a group, which lets `ToggleGroupItem` tell it from a group with no
 * variant or size set.
 */
const GroupLookContext = createContext<GroupLook | null>(null);

/** Toggles that stand together. `value` is the list of those that are pressed; `spacing` counts steps of 4 px. */
export function ToggleGroup<Value extends string>({
  variant,
  size,
  spacing = 2,
  orientation = 'horizontal',
  className,
  style,
  ...props
}: Omit<ComponentProps<typeof ToggleGroupPrimitive<Value>>, 'className' | 'style'> &
  Pick<ComponentProps<'div'>, 'style'> &
  ToggleVariants & { spacing?: number; className?: string | undefined }) {
  // Keeps the same object while its four parts are unchanged, so a render of the group alone does
  // not render the context's readers again.
  const look = useMemo(() => ({ variant, size, spacing, orientation }), [variant, size, spacing, orientation]);
  // A spacing of 2 gives a gap of 8 px. `style` is spread after it, so a caller's own `gap` wins.
  return (
    <GroupLookContext value={look}>
      <ToggleGroupPrimitive
        data-slot="toggle-group"
        data-variant={variant}
        data-size={size}
        data-spacing={spacing}
        data-orientation={orientation}
        orientation={orientation}
        {...props}
        style={{ gap: spacing * 4, ...style }}
        className={mergeClasses(
          'group/toggle-group flex w-fit items-center data-[orientation=vertical]:flex-col data-[orientation=vertical]:items-stretch',
          className,
        )}
      />
    </GroupLookContext>
  );
}

/**
 * At spacing 0 the items join into one bar: only the outer corners stay round, and outlined items
 * after the first drop the border towards their neighbour, which would otherwise be drawn double.
 */
const joinedItemClass = [
  'group-data-[spacing=0]/toggle-group:rounded-none group-data-[spacing=0]/toggle-group:px-2',
  'group-data-[orientation=horizontal]/toggle-group:group-data-[spacing=0]/toggle-group:first:rounded-l-md',
  'group-data-[orientation=horizontal]/toggle-group:group-data-[spacing=0]/toggle-group:last:rounded-r-md',
  'group-data-[orientation=vertical]/toggle-group:group-data-[spacing=0]/toggle-group:first:rounded-t-md',
  'group-data-[orientation=vertical]/toggle-group:group-data-[spacing=0]/toggle-group:last:rounded-b-md',
  'group-data-[orientation=horizontal]/toggle-group:group-data-[spacing=0]/toggle-group:data-[variant=outline]:not-first:border-l-0',
  'group-data-[orientation=vertical]/toggle-group:group-data-[spacing=0]/toggle-group:data-[variant=outline]:not-first:border-t-0',
].join(' ');

export function ToggleGroupItem({
  variant,
  size,
  className,
  ...props
}: PartProps<typeof TogglePrimitive> & ToggleVariants) {
  const group = useContext(GroupLookContext);
  if (!group) throw new Error('A ToggleGroupItem stands inside a ToggleGroup.');
  // The group's choice beats the item's: an item of size `lg` in a group of size `sm` becomes
  // `sm`. Its own counts only where the group sets none.
  const look = { variant: group.variant ?? variant ?? 'default', size: group.size ?? size ?? 'default' } as const;
  return (
    <TogglePrimitive
      data-slot="toggle-group-item"
      data-variant={look.variant}
      data-size={look.size}
      data-spacing={group.spacing}
      {...props}
      className={toggleStyles({
        ...look,
        className: mergeClasses('focus-visible:relative focus-visible:z-10', joinedItemClass, className),
      })}
    />
  );
}
