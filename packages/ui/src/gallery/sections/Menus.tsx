/*
 * Shows menus in two ways: as still pictures that look open, and as working ones behind triggers.
 * The pictures are plain divs that borrow the class names exported by the menu and popup modules,
 * so a change to those classes shows up in both. The working samples cover dropdowns, popovers, a
 * tooltip, a hover card and a context menu, with one set of action items shared by a dropdown and
 * the context menu. State is held here just for the sort menu, which is controlled; the others
 * start from their defaults.
 */
import { Archive, Check, GitBranch, Pencil, Pin, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../../button/Button';
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from '../../commands/Command';
import { Kbd } from '../../display/Kbd';
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from '../../menus/ContextMenu';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
  menuItemClass,
  menuPopupClass,
} from '../../menus/DropdownMenu';
import { SortMenu, type Sorting } from '../../menus/SortMenu';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '../../popups/HoverCard';
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from '../../popups/Popover';
import {
  menuIndicatorClass,
  menuIndicatorRowClass,
  menuLabelClass,
  menuSeparatorClass,
} from '../../popups/popupClasses';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../popups/Tooltip';
import { mergeClasses } from '../../styling/mergeClasses';
import { focusRing } from '../../styling/sharedClasses';
import { Line, Picture, Section } from '../Sheet';

/**
 * What a pictured menu row can be given. Leaving out both state and variant gives an ordinary row.
 */
interface RowProps {
  children: ReactNode;
  /**
   * Becomes part of an attribute name, so each value has to match the data attribute that the menu
   * styles look for.
   */
  state?: 'highlighted' | 'disabled';
  /**
   * Passed on unchanged as data-variant; when undefined, React leaves the attribute out.
   */
  variant?: 'destructive';
  className?: string;
}

/**
 * Imitates a menu item without any menu behaviour. The state turns into an empty attribute, so
 * "highlighted" gives data-highlighted="" and "disabled" gives data-disabled="". Without a state
 * the spread receives undefined and adds nothing. The className comes after menuItemClass in the
 * merge, so that a caller can add to the shared look.
 */
const Row = ({ state, variant, className, children }: RowProps) => (
  <div
    data-variant={variant}
    {...(state && { [`data-${state}`]: '' })}
    className={mergeClasses(menuItemClass, className)}
  >
    {children}
  </div>
);

/**
 * Two menus drawn as if open, with a highlighted, a destructive, a checked and a disabled row
 * visible at once. A real menu would need a pointer or the keyboard to reach some of these states.
 * Nothing here opens, closes or takes focus, and the widths are set by hand because the content is
 * fixed.
 */
const OpenMenus = () => (
  <Picture className="flex flex-wrap items-start gap-4">
    <div className={mergeClasses(menuPopupClass, 'w-50')}>
      <Row>
        <Pin /> Pin
      </Row>
      <Row state="highlighted">
        <Pencil /> Rename
      </Row>
      <Row>
        <Archive /> Archive
      </Row>
      <div className={menuSeparatorClass} />
      <Row variant="destructive">
        <Trash2 /> Delete
      </Row>
    </div>
    <div className={mergeClasses(menuPopupClass, 'w-58')}>
      <div className={menuLabelClass}>Grouping</div>
      <Row state="highlighted" className={mergeClasses('relative', menuIndicatorRowClass)}>
        Status
        <span className={menuIndicatorClass}>
          <Check />
        </span>
      </Row>
      <Row>Workspace</Row>
      <Row>Updated</Row>
      <div className={menuSeparatorClass} />
      <Row state="disabled">Expand All</Row>
    </div>
  </Picture>
);

/**
 * Used by both the Actions dropdown and the context menu in Menus, so an edit here changes the two
 * of them. Sharing the elements is fine because React elements are mere descriptions: each menu
 * mounts its own instances, and an open submenu in one does not affect the other.
 */
const actions = (
  <>
    <DropdownMenuItem>
      <Pin /> Pin
    </DropdownMenuItem>
    <DropdownMenuItem>
      <Pencil /> Rename
    </DropdownMenuItem>
    <DropdownMenuSub>
      <DropdownMenuSubTrigger inset>Move to group</DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        <DropdownMenuItem>Column at the left</DropdownMenuItem>
        <DropdownMenuItem>Column at the right</DropdownMenuItem>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
    <DropdownMenuSeparator />
    <DropdownMenuItem variant="destructive">
      <Trash2 /> Delete
    </DropdownMenuItem>
  </>
);

/**
 * The radio group and the checkbox item are uncontrolled, so they keep the user's choice without
 * any state here. The defaultValue "status" has to equal the value of one of the radio items, or
 * the menu would start with none chosen. "Expand All" stays disabled to show that look in a
 * working menu.
 */
const GroupingMenu = () => (
  <DropdownMenu>
    <DropdownMenuTrigger render={<Button variant="outline" />}>Grouping</DropdownMenuTrigger>
    <DropdownMenuContent>
      <DropdownMenuRadioGroup defaultValue="status">
        <DropdownMenuLabel>Grouping</DropdownMenuLabel>
        <DropdownMenuRadioItem value="status">Status</DropdownMenuRadioItem>
        <DropdownMenuRadioItem value="workspace">Workspace</DropdownMenuRadioItem>
        <DropdownMenuRadioItem value="updated">Updated</DropdownMenuRadioItem>
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
      <DropdownMenuCheckboxItem defaultChecked>Show archived</DropdownMenuCheckboxItem>
      <DropdownMenuGroup>
        <DropdownMenuItem disabled>Expand All</DropdownMenuItem>
      </DropdownMenuGroup>
    </DropdownMenuContent>
  </DropdownMenu>
);

/**
 * The keys are the sort fields and the values their labels. The type of the sorting state is taken
 * from these keys, so a new entry becomes a valid field without a second edit.
 */
const SORT_FIELDS = { name: 'Name', version: 'Version' };

/**
 * Holds the state for a SortMenu, which is told its sorting and filter through props and reports
 * changes back. No list is sorted or filtered by it here.
 */
function PackageSortMenu() {
  // Field and direction live in one object, so a change of either arrives through onSortingChange
  // as a whole new value. The starting field must be a key of SORT_FIELDS.
  const [sorting, setSorting] = useState<Sorting<keyof typeof SORT_FIELDS>>({ field: 'name', direction: 'asc' });
  // Belongs to the single filter entry, which gets the value and its setter together.
  const [checked, setChecked] = useState(false);
  return (
    <SortMenu
      label="Sort and filter packages"
      fields={SORT_FIELDS}
      sorting={sorting}
      onSortingChange={setSorting}
      filters={[{ label: 'Only packages with updates', checked, onCheckedChange: setChecked }]}
    />
  );
}

/**
 * Puts a searchable command list inside a popover. The p-0 class takes away the padding of the
 * popover so that the search field can reach its edges. The check mark is fixed on "main" through
 * data-checked, so choosing the other branch does not move it. CommandEmpty holds the text for a
 * search that matches neither branch.
 */
const BranchPopover = () => (
  <Popover>
    <PopoverTrigger render={<Button variant="outline" />}>
      <GitBranch data-icon="inline-start" />
      main
    </PopoverTrigger>
    <PopoverContent aria-label="Branches" className="p-0">
      <Command label="Branches">
        <CommandInput placeholder="Search branches" />
        <CommandList>
          <CommandEmpty>No branches</CommandEmpty>
          <CommandGroup heading="Local">
            <CommandItem data-checked="true">main</CommandItem>
            <CommandItem>vorn/login-test</CommandItem>
          </CommandGroup>
        </CommandList>
      </Command>
    </PopoverContent>
  </Popover>
);

/**
 * Triggers that take a render prop are given a Button there, so the Button itself becomes the
 * trigger; as a child it could end up as a button inside a button. The context menu trigger is a
 * bare area, so it needs tabIndex 0 and the focus ring to be reached and seen with the keyboard.
 */
export const Menus = () => (
  <Section title="Menus and popovers">
    <OpenMenus />
    <Line>
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button variant="outline" />}>Actions</DropdownMenuTrigger>
        <DropdownMenuContent>{actions}</DropdownMenuContent>
      </DropdownMenu>
      <GroupingMenu />
      <PackageSortMenu />
      <Popover>
        <PopoverTrigger render={<Button variant="outline" />}>Popover</PopoverTrigger>
        <PopoverContent>
          <PopoverHeader>
            <PopoverTitle>Base branch</PopoverTitle>
            <PopoverDescription>The new worktree starts from its latest commit.</PopoverDescription>
          </PopoverHeader>
        </PopoverContent>
      </Popover>
      <BranchPopover />
      <Tooltip>
        <TooltipTrigger render={<Button variant="outline" />}>Tooltip</TooltipTrigger>
        <TooltipContent>
          Toggle carousel <Kbd>Ctrl+Alt+C</Kbd>
        </TooltipContent>
      </Tooltip>
      <HoverCard>
        <HoverCardTrigger render={<Button variant="ghost" />}>Hover card</HoverCardTrigger>
        <HoverCardContent>
          <b className="font-medium">vorn/login-test</b>
          <span className="text-muted-foreground">3 commits before main, 2 files changed.</span>
        </HoverCardContent>
      </HoverCard>
      <ContextMenu>
        <ContextMenuTrigger
          tabIndex={0}
          className={mergeClasses('rounded-md border border-dashed px-3 py-1.5 text-muted-foreground', focusRing)}
        >
          Right-click here
        </ContextMenuTrigger>
        <ContextMenuContent>{actions}</ContextMenuContent>
      </ContextMenu>
    </Line>
  </Section>
);
