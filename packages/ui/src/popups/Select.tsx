/*
 * Builds a list from which one value is chosen, out of Base UI's select parts with this package's
 * look. The root holds the value and whether the list is open, and trigger and content reach both
 * by context. The content passes through `floatingPopup` into a portal, where the list stands
 * between two scroll buttons. `LabelledSelect` puts all of this together from a record of labels,
 * for callers that need no rows of their own.
 */
import { Select as SelectPrimitive } from '@base-ui/react/select';
import { Check, ChevronDown, ChevronUp } from 'lucide-react';
import type { ComponentProps } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { focusRing, invalidRing } from '../styling/sharedClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { belowTrigger, floatingPopup } from './floatingPopup';
import type { FloatingPopupProps, Placement } from './floatingPopup';
import { anchorWidthClass, menuIndicatorClass, optionRowClass, popupSurfaceClass } from './popupClasses';
import { skipSecondClick } from './skipSecondClick';

/**
 * Give it `items`, a record from value to label, so that the closed trigger can show "Large model"
 * where the value is `large`.
 */
export const Select = SelectPrimitive.Root;

/**
 * Brings its own padding: the list in `SelectContent` drops its `p-1` when it finds this slot name
 * inside, or the two would add up.
 */
export const SelectGroup = styledPart(SelectPrimitive.Group, 'select-group', 'p-1');

/**
 * Takes the room that is left and cuts a long label short, so that the arrow keeps its place in
 * the trigger.
 */
export const SelectValue = styledPart(SelectPrimitive.Value, 'select-value', 'flex-1 truncate text-left');

/**
 * `size` does not reach Base UI as a prop. It is written to `data-size`, from which the classes
 * choose the lower height and the narrower padding of `sm`.
 */
export function SelectTrigger({
  size = 'default',
  className,
  children,
  ...props
}: PartProps<typeof SelectPrimitive.Trigger> & { size?: 'default' | 'sm' }) {
  return (
    <SelectPrimitive.Trigger
      data-slot="select-trigger"
      data-size={size}
      {...props}
      className={mergeClasses(
        'flex h-control w-fit items-center justify-between gap-2 rounded-md border border-input bg-input-fill px-2.5 text-sm whitespace-nowrap select-none',
        'transition-[border-color,box-shadow] data-placeholder:text-muted-foreground data-[size=sm]:h-control-sm data-[size=sm]:px-2',
        'disabled:cursor-not-allowed disabled:opacity-50 data-disabled:cursor-not-allowed data-disabled:opacity-50',
        focusRing,
        'data-popup-open:border-ring data-popup-open:ring-3 data-popup-open:ring-ring/34',
        invalidRing,
        className,
      )}
    >
      {children}
      <SelectPrimitive.Icon
        render={<ChevronDown className="pointer-events-none -mr-0.5 size-3.5 text-muted-foreground" />}
      />
    </SelectPrimitive.Trigger>
  );
}

/**
 * The popup itself scrolls here, unlike that of the combobox, and the sticky scroll buttons rely
 * on it. With `data-align-trigger` true the opening motion is switched off, so the list appears at
 * once in its full size over the trigger.
 */
const SelectPopup = floatingPopup(SelectPrimitive, {
  slot: 'select-content',
  classes: mergeClasses(
    'popup-motion relative isolate z-50 max-h-(--available-height) overflow-x-hidden overflow-y-auto outline-hidden',
    'data-[align-trigger=true]:transition-none data-[align-trigger=true]:data-starting-style:translate-none data-[align-trigger=true]:data-starting-style:scale-100 data-[align-trigger=true]:data-starting-style:opacity-100',
    popupSurfaceClass,
    anchorWidthClass,
  ),
  ...belowTrigger,
});

/** Opens below its trigger like a menu, or with `alignItemWithTrigger` so that the chosen item lies over the trigger. */
export const SelectContent = ({
  alignItemWithTrigger = false,
  children,
  ...props
}: FloatingPopupProps<typeof SelectPrimitive.Popup> & { alignItemWithTrigger?: boolean }) => (
  <SelectPopup positioner={{ alignItemWithTrigger }} data-align-trigger={alignItemWithTrigger} {...props}>
    <SelectScrollUpButton />
    <SelectPrimitive.List className="p-1 has-data-[slot=select-group]:p-0">{children}</SelectPrimitive.List>
    <SelectScrollDownButton />
  </SelectPopup>
);

/**
 * The first click closes the list, so the second of a double click would land on whatever lies
 * below. `skipSecondClick` is called in the capture phase, before the handlers that choose. An
 * `onClickCapture` among the props would replace it.
 */
export function SelectItem({ className, children, ...props }: PartProps<typeof SelectPrimitive.Item>) {
  return (
    <SelectPrimitive.Item
      data-slot="select-item"
      onClickCapture={() => skipSecondClick(window)}
      {...props}
      className={mergeClasses(optionRowClass, className)}
    >
      <SelectPrimitive.ItemText className="flex min-w-0 flex-1 items-center gap-2">{children}</SelectPrimitive.ItemText>
      <SelectPrimitive.ItemIndicator render={<span className={menuIndicatorClass} />}>
        <Check />
      </SelectPrimitive.ItemIndicator>
    </SelectPrimitive.Item>
  );
}

/**
 * The trigger's `value` and `children` are left out because `LabelledSelect` sets the value on the
 * root and fills the trigger itself. `align` goes to the popup and `disabled` to the root. Rows
 * follow `Object.entries`, which puts whole-number keys first and ascending: `b`, `10`, `2` are
 * listed as `2`, `10`, `b`.
 */
interface LabelledSelectProps<Value extends string>
  extends Omit<ComponentProps<typeof SelectTrigger>, 'value' | 'children'>, Pick<Placement, 'align'> {
  /** What each value is called, in the order of the list. */
  labels: Readonly<Record<Value, string>>;
  /**
   * The caller owns the choice: the trigger goes on showing this value until another one is passed
   * in.
   */
  value: Value;
  /**
   * Is not called for null, which Base UI's root can report for an empty choice: `LabelledSelect`
   * holds that back.
   */
  onValueChange: (value: Value) => void;
}

/** Chooses one of a few values that have fixed names. All else that it gets is for the trigger. */
export const LabelledSelect = <Value extends string>({
  labels,
  value,
  disabled,
  onValueChange,
  align,
  ...trigger
}: LabelledSelectProps<Value>) => (
  <Select
    items={labels}
    value={value}
    disabled={disabled}
    onValueChange={(chosen) => chosen !== null && onValueChange(chosen)}
  >
    <SelectTrigger {...trigger}>
      <SelectValue />
    </SelectTrigger>
    <SelectContent align={align}>
      {Object.entries<string>(labels).map(([one, label]) => (
        <SelectItem key={one} value={one}>
          {label}
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
);

/**
 * `sticky` only fixes a button together with an edge, so each of the two adds its own, `top-0` or
 * `bottom-0`.
 */
const scrollButtonClass = 'sticky z-10 flex w-full cursor-default items-center justify-center bg-popover/70 py-1';

/**
 * Base UI shows it while there is more of the list above, so a short list has no arrows.
 */
export function SelectScrollUpButton({ className, ...props }: PartProps<typeof SelectPrimitive.ScrollUpArrow>) {
  return (
    <SelectPrimitive.ScrollUpArrow
      data-slot="select-scroll-up-button"
      {...props}
      className={mergeClasses(scrollButtonClass, 'top-0', className)}
    >
      <ChevronUp />
    </SelectPrimitive.ScrollUpArrow>
  );
}

export function SelectScrollDownButton({ className, ...props }: PartProps<typeof SelectPrimitive.ScrollDownArrow>) {
  return (
    <SelectPrimitive.ScrollDownArrow
      data-slot="select-scroll-down-button"
      {...props}
      className={mergeClasses(scrollButtonClass, 'bottom-0', className)}
    >
      <ChevronDown />
    </SelectPrimitive.ScrollDownArrow>
  );
}
