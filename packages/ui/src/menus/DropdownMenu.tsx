import { Menu } from '@base-ui/react/menu';
import { Check, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { floatingPopup } from '../popups/floatingPopup';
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
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';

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
  side: 'bottom',
  sideOffset: 8,
  align: 'start',
  alignOffset: 0,
});

export function DropdownMenuContent({ width = 'default', className, ...props }: DropdownMenuContentProps) {
  return <DropdownMenuPopup {...props} className={mergeClasses(menuWidthClasses[width], className)} />;
}

export const DropdownMenuGroup = styledPart(Menu.Group, 'dropdown-menu-group');

interface InsetProps {
  /** Begins where the words of rows with an icon begin. */
  inset?: boolean;
}

/** An attribute that is there or not. */
const mark = (present: boolean | undefined) => (present ? '' : undefined);

export function DropdownMenuLabel({ inset, className, ...props }: PartProps<typeof Menu.GroupLabel> & InsetProps) {
  return (
    <Menu.GroupLabel
      data-slot="dropdown-menu-label"
      data-inset={mark(inset)}
      {...props}
      className={mergeClasses(menuLabelClass, menuInsetClass, className)}
    />
  );
}

export interface DropdownMenuItemProps extends PartProps<typeof Menu.Item>, InsetProps {
  /** `destructive` for what deletes, discards or overwrites. */
  variant?: 'default' | 'destructive';
}

export function DropdownMenuItem({ variant = 'default', inset, className, ...props }: DropdownMenuItemProps) {
  return (
    <Menu.Item
      data-slot="dropdown-menu-item"
      data-variant={variant}
      data-inset={mark(inset)}
      {...props}
      className={mergeClasses(menuItemClass, className)}
    />
  );
}

export const DropdownMenuSub = Menu.SubmenuRoot;

export function DropdownMenuSubTrigger({
  inset,
  className,
  children,
  ...props
}: PartProps<typeof Menu.SubmenuTrigger> & InsetProps) {
  return (
    <Menu.SubmenuTrigger
      data-slot="dropdown-menu-sub-trigger"
      data-inset={mark(inset)}
      {...props}
      className={mergeClasses(rowClass, 'data-popup-open:bg-state-selected-strong', className)}
    >
      {children}
      <ChevronRight className="ml-auto size-3" />
    </Menu.SubmenuTrigger>
  );
}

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

function Indicator({ slot, children }: { slot: string; children: ReactNode }) {
  return (
    <span data-slot={slot} className={menuIndicatorClass}>
      {children}
    </span>
  );
}

export function DropdownMenuCheckboxItem({
  inset,
  className,
  children,
  ...props
}: PartProps<typeof Menu.CheckboxItem> & InsetProps) {
  return (
    <Menu.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      data-inset={mark(inset)}
      {...props}
      className={mergeClasses(choiceRowClass, className)}
    >
      {children}
      <Indicator slot="dropdown-menu-checkbox-item-indicator">
        <Menu.CheckboxItemIndicator>
          <Check />
        </Menu.CheckboxItemIndicator>
      </Indicator>
    </Menu.CheckboxItem>
  );
}

export const DropdownMenuRadioGroup = styledPart(Menu.RadioGroup, 'dropdown-menu-radio-group');

export function DropdownMenuRadioItem({
  inset,
  className,
  children,
  ...props
}: PartProps<typeof Menu.RadioItem> & InsetProps) {
  return (
    <Menu.RadioItem
      data-slot="dropdown-menu-radio-item"
      data-inset={mark(inset)}
      {...props}
      className={mergeClasses(choiceRowClass, className)}
    >
      {children}
      <Indicator slot="dropdown-menu-radio-item-indicator">
        <Menu.RadioItemIndicator>
          <Check />
        </Menu.RadioItemIndicator>
      </Indicator>
    </Menu.RadioItem>
  );
}

export const DropdownMenuSeparator = styledPart(Menu.Separator, 'dropdown-menu-separator', menuSeparatorClass);
