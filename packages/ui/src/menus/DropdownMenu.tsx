/*
 * Dresses the Base UI menu in the package's styles and adds behaviour that the menus share. Popups
 * pass key presses through `passSentence` first, so that a blank in the midst of typing presses
 * nothing. Rows get their classes from shared strings, and the checkbox and radio rows come from
 * one factory. Clicks that may close the menu call `skipSecondClick`, so that the second half of a
 * double click does not reach what lies below.
 */
import { Menu } from '@base-ui/react/menu';
import { Check, ChevronRight } from 'lucide-react';
import { createElement } from 'react';
import type { ElementType, KeyboardEvent, PropsWithChildren } from 'react';
import { isWritingOn } from '../keyboard/typing';
import { belowTrigger, floatingPopup } from '../popups/floatingPopup';
import type { FloatingPopupProps } from '../popups/floatingPopup';
import {
  menuIndicatorClass,
  menuIndicatorRowClass,
  menuInsetClass,
  menuLabelClass,
  menuRowClass,
  menuRowDisabledClass,
  menuRowHighlightClass,
  menuSeparatorClass,
  menuWidthClasses,
  popupSurfaceClass,
} from '../popups/popupClasses';
import { skipSecondClick } from '../popups/skipSecondClick';
import { Tooltip, TooltipContent, TooltipTrigger } from '../popups/Tooltip';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

/**
 * Limits the popup to the room that is available and lets it scroll beyond that. The context menu
 * uses the same string.
 */
export const menuPopupClass = mergeClasses(
  'popup-motion z-50 max-h-(--available-height) overflow-x-hidden overflow-y-auto p-1 outline-hidden',
  popupSurfaceClass,
);

const rowClass = mergeClasses(menuRowClass, menuRowHighlightClass, menuRowDisabledClass, menuInsetClass);

const choiceRowClass = mergeClasses(rowClass, 'relative', menuIndicatorRowClass);

export const menuItemClass = mergeClasses(
  rowClass,
  'data-[variant=destructive]:text-destructive data-[variant=destructive]:data-highlighted:bg-destructive-surface data-[variant=destructive]:[&_svg]:text-destructive',
);

export const DropdownMenu = Menu.Root;

export const DropdownMenuTrigger = styledPart(Menu.Trigger, 'dropdown-menu-trigger');

export type DropdownMenuContentProps = FloatingPopupProps<typeof Menu.Popup> & {
  /** `rich` is for rows of more than a few words. */
  width?: keyof typeof menuWidthClasses;
};

const DropdownMenuPopup = floatingPopup(Menu, {
  slot: 'dropdown-menu-content',
  classes: menuPopupClass,
  ...belowTrigger,
});

/** A blank after letters presses no entry: it goes on with a sentence that was meant for a text. */
export const passSentence = (event: KeyboardEvent) => {
  // A menu may hold a search, where it is typed.
  const isOnEntry = (event.target as Element).matches('[role^="menu"]');
  // The prefix matches the menu itself as well as roles such as `menuitem` and `menuitemradio`. A
  // text field has none of them, so its blanks go through.
  if (event.key === ' ' && isOnEntry && isWritingOn(event.nativeEvent)) event.preventDefault();
};

/**
 * The handler works in the capture phase, before that of the entry. It stands ahead of the spread
 * props, so a caller's own `onKeyDownCapture` takes its place.
 */
export function DropdownMenuContent({ width = 'default', className, ...props }: DropdownMenuContentProps) {
  return (
    <DropdownMenuPopup
      onKeyDownCapture={passSentence}
      {...props}
      className={mergeClasses(menuWidthClasses[width], className)}
    />
  );
}

export const DropdownMenuGroup = styledPart(Menu.Group, 'dropdown-menu-group');

interface InsetProps {
  /** Begins where the words of rows with an icon begin. */
  inset?: boolean;
}

/** An attribute that is there or not. */
const present = (isThere: boolean | undefined) => (isThere ? '' : undefined);

/**
 * `present` leaves `data-inset` out when it does not apply, because a selector for the attribute
 * would match the value `false` too.
 */
export function DropdownMenuLabel({ inset, className, ...props }: PartProps<typeof Menu.GroupLabel> & InsetProps) {
  return (
    <Menu.GroupLabel
      data-slot="dropdown-menu-label"
      data-inset={present(inset)}
      {...props}
      className={mergeClasses(menuLabelClass, menuInsetClass, className)}
    />
  );
}

export interface DropdownMenuItemProps extends PartProps<typeof Menu.Item>, InsetProps {
  /** `destructive` for what deletes, discards or overwrites. */
  variant?: 'default' | 'destructive';
  /** Why it can't be used now. It is disabled then, and says so to whoever reaches it by pointer or keyboard. */
  disabledReason?: string | null | undefined;
}

export function DropdownMenuItem({
  variant = 'default',
  inset,
  disabledReason,
  onClick,
  className,
  ...props
}: DropdownMenuItemProps) {
  // The order of the props matters. Those of the caller may replace the data attributes, but
  // `disabled` comes after them, so an item with a reason stays disabled even if the caller passes
  // `disabled={false}`.
  const item = (
    <Menu.Item
      data-slot="dropdown-menu-item"
      data-variant={variant}
      data-inset={present(inset)}
      onClick={(event) => {
        // Comes before the caller's handler, so the second click is provided for whatever that
        // handler does.
        skipSecondClick(window);
        onClick?.(event);
      }}
      {...props}
      {...(disabledReason && { disabled: true, 'aria-description': disabledReason })}
      className={mergeClasses(menuItemClass, disabledReason && 'data-disabled:pointer-events-auto', className)}
    />
  );
  // The item itself is the trigger of the tooltip. That is why its class gives it back pointer
  // events while disabled, and why a click on it does not close the tooltip.
  if (!disabledReason) return item;
  return (
    <Tooltip disableHoverablePopup>
      <TooltipTrigger closeOnClick={false} render={item} />
      <TooltipContent side="left">{disabledReason}</TooltipContent>
    </Tooltip>
  );
}

export const DropdownMenuSub = Menu.SubmenuRoot;

/**
 * The class for an open popup keeps the row marked while the focus is in its submenu.
 */
export function DropdownMenuSubTrigger({
  inset,
  className,
  children,
  ...props
}: PartProps<typeof Menu.SubmenuTrigger> & InsetProps) {
  return (
    <Menu.SubmenuTrigger
      data-slot="dropdown-menu-sub-trigger"
      data-inset={present(inset)}
      {...props}
      className={mergeClasses(rowClass, 'data-popup-open:bg-state-selected-strong', className)}
    >
      {children}
      <ChevronRight className="ml-auto size-3" />
    </Menu.SubmenuTrigger>
  );
}

/**
 * Builds on `DropdownMenuContent`, so widths and the handling of blanks hold in submenus too. An
 * offset of 0 lets the popup touch its row, and -3 raises it by 3 px; a caller can replace both.
 */
export function DropdownMenuSubContent({ className, ...props }: DropdownMenuContentProps) {
  return (
    <DropdownMenuContent
      data-slot="dropdown-menu-sub-content"
      side="right"
      sideOffset={0}
      align="start"
      alignOffset={-3}
      {...props}
      className={mergeClasses('shadow-lg', className)}
    />
  );
}

/** A row with a check mark at its end while it is chosen. */
const choiceItem = <Item extends ElementType>(Item: Item, ItemIndicator: ElementType, slot: string) =>
  function ChoiceItem({ inset, className, children, ...props }: PartProps<Item> & InsetProps & PropsWithChildren) {
    // The outer span is there for unchosen rows too; the check inside `ItemIndicator` shows only
    // while the row is chosen.
    const mark = (
      <span data-slot={`${slot}-indicator`} className={menuIndicatorClass}>
        <ItemIndicator>
          <Check />
        </ItemIndicator>
      </span>
    );
    // Collected in a loose record, because the props of a generic `Item` can't be read by name.
    // When `closeOnClick` is set, the guard below takes the place of an `onClickCapture` from the
    // caller.
    const row: Record<string, unknown> = { 'data-slot': slot, 'data-inset': present(inset), ...props };
    // In a menu that stays open, each click counts.
    if (row['closeOnClick']) row['onClickCapture'] = () => skipSecondClick(window);
    return createElement<Record<string, unknown>>(
      Item,
      { ...row, className: mergeClasses(choiceRowClass, className) },
      children,
      mark,
    );
  };

export const DropdownMenuCheckboxItem = choiceItem(
  Menu.CheckboxItem,
  Menu.CheckboxItemIndicator,
  'dropdown-menu-checkbox-item',
);

export const DropdownMenuRadioGroup = styledPart(Menu.RadioGroup, 'dropdown-menu-radio-group');

export const DropdownMenuRadioItem = choiceItem(Menu.RadioItem, Menu.RadioItemIndicator, 'dropdown-menu-radio-item');

export const DropdownMenuSeparator = styledPart(Menu.Separator, 'dropdown-menu-separator', menuSeparatorClass);
