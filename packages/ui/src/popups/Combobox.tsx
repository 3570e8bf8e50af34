/*
 * Builds a text field with a narrowing list of choices from Base UI's combobox parts, and gives
 * them this package's look and `data-slot` names. The root holds the text and the choice, and the
 * other parts reach it by context, so they have to stand inside it. The popup goes through
 * `floatingPopup` into a portal and takes the list and the notice for an empty one. Some classes
 * select by slot name, so renaming a slot also changes the layout.
 */
import { Combobox as ComboboxPrimitive } from '@base-ui/react/combobox';
import { Check, ChevronDown, X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput } from '../forms/InputGroup';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { belowTrigger, floatingPopup } from './floatingPopup';
import type { FloatingPopupProps } from './floatingPopup';
import {
  anchorWidthClass,
  listMaxHeightClass,
  menuIndicatorClass,
  optionRowClass,
  popupSurfaceClass,
} from './popupClasses';
import { skipSecondClick } from './skipSecondClick';

export const Combobox = ComboboxPrimitive.Root;

export const ComboboxValue = ComboboxPrimitive.Value;

export function ComboboxTrigger({ children, ...props }: ComponentProps<typeof ComboboxPrimitive.Trigger>) {
  return (
    <ComboboxPrimitive.Trigger data-slot="combobox-trigger" {...props}>
      {children}
      <ChevronDown className="pointer-events-none size-3.5 text-muted-foreground" />
    </ComboboxPrimitive.Trigger>
  );
}

/**
 * While this is in the field's frame, the class on the trigger in `ComboboxInput` finds its slot
 * name and hides the trigger, so the two do not stand side by side.
 */
export function ComboboxClear(props: ComponentProps<typeof ComboboxPrimitive.Clear>) {
  return (
    <ComboboxPrimitive.Clear
      data-slot="combobox-clear"
      aria-label="Clear"
      render={<InputGroupButton variant="ghost" size="icon-xs" />}
      {...props}
    >
      <X className="pointer-events-none text-muted-foreground" />
    </ComboboxPrimitive.Clear>
  );
}

export interface ComboboxInputProps extends PartProps<typeof ComboboxPrimitive.Input> {
  showTrigger?: boolean;
  showClear?: boolean;
}

/** The field one types into, with the buttons that open the list and clear the choice. */
export function ComboboxInput({
  disabled = false,
  showTrigger = true,
  showClear = false,
  className,
  children,
  ...props
}: ComboboxInputProps) {
  // `className` styles the frame and the remaining props go to the input itself, while `disabled`
  // has to be handed to the input and to both buttons.
  return (
    // The list belongs to the whole frame, not to the words in it.
    <ComboboxPrimitive.InputGroup
      data-slot="input-group"
      render={<InputGroup />}
      className={mergeClasses('w-auto', className)}
    >
      <ComboboxPrimitive.Input disabled={disabled} render={<InputGroupInput />} {...props} />
      <InputGroupAddon align="inline-end">
        {showTrigger && (
          <InputGroupButton
            data-slot="input-group-button"
            aria-label="Show choices"
            variant="ghost"
            size="icon-xs"
            disabled={disabled}
            render={<ComboboxTrigger />}
            className="group-has-data-[slot=combobox-clear]/input-group:hidden aria-expanded:bg-transparent data-pressed:bg-transparent"
          />
        )}
        {showClear && <ComboboxClear disabled={disabled} />}
      </InputGroupAddon>
      {children}
    </ComboboxPrimitive.InputGroup>
  );
}

/**
 * `ComboboxEmpty` reads its state from the group named here. The popup hides its overflow, which
 * leaves the scrolling to the list, and a `ComboboxInput` put directly inside is restyled by way
 * of its `input-group` slot.
 */
const ComboboxPopup = floatingPopup(ComboboxPrimitive, {
  slot: 'combobox-content',
  classes: mergeClasses(
    'group/combobox-content popup-motion relative max-h-(--available-height) overflow-hidden text-sm outline-hidden',
    '*:data-[slot=input-group]:m-1 *:data-[slot=input-group]:mb-0 *:data-[slot=input-group]:h-8 *:data-[slot=input-group]:border-transparent! *:data-[slot=input-group]:bg-state-selected *:data-[slot=input-group]:ring-0!',
    popupSurfaceClass,
    anchorWidthClass,
  ),
  ...belowTrigger,
});

/**
 * `data-chips` is true as soon as the caller names an anchor of its own. Props follow it, so a
 * caller can still set it otherwise.
 */
export const ComboboxContent = (props: FloatingPopupProps<typeof ComboboxPrimitive.Popup>) => (
  <ComboboxPopup data-chips={Boolean(props.anchor)} {...props} />
);

/**
 * With 300 px available the list gets at most 264 px, and from 364 px on it stays at 328 px.
 */
export const ComboboxList = styledPart(
  ComboboxPrimitive.List,
  'combobox-list',
  mergeClasses('overflow-y-auto overscroll-contain p-1 outline-hidden data-empty:p-0', listMaxHeightClass),
);

/**
 * The capture handler runs before the click handlers that choose and close. A caller's own
 * `onClickCapture` would replace it, as the props come after.
 */
export function ComboboxItem({ className, children, ...props }: PartProps<typeof ComboboxPrimitive.Item>) {
  return (
    <ComboboxPrimitive.Item
      data-slot="combobox-item"
      onClickCapture={() => skipSecondClick(window)}
      {...props}
      className={mergeClasses(optionRowClass, className)}
    >
      {children}
      <ComboboxPrimitive.ItemIndicator render={<span className={menuIndicatorClass} />}>
        <Check />
      </ComboboxPrimitive.ItemIndicator>
    </ComboboxPrimitive.Item>
  );
}

/**
 * Stays hidden until the popup around it carries `data-empty`, so it has to stand inside
 * `ComboboxContent`.
 */
export const ComboboxEmpty = styledPart(
  ComboboxPrimitive.Empty,
  'combobox-empty',
  'hidden w-full justify-center py-2 text-center text-sm text-muted-foreground group-data-empty/combobox-content:flex',
);
