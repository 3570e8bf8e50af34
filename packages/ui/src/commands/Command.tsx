import { Command as CommandPrimitive, defaultFilter, useCommandState } from 'cmdk';
import { Check, Search } from 'lucide-react';
import { type MouseEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { listMaxHeightClass, menuRowClass, menuSeparatorClass } from '../popups/popupClasses';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { useFoundOrder } from './useFoundOrder';

/** How well a text matches a search, from 0 (not at all) to 1, for owners that filter themselves. */
export const scoreCommand = defaultFilter;

export const commandClass = [
  'on-tint flex size-full flex-col overflow-hidden rounded-lg bg-popover p-1 text-popover-foreground outline-hidden',
  'in-data-[slot=dialog-content]:rounded-xl in-data-[slot=dialog-content]:p-0',
  'in-data-[slot=dropdown-menu-content]:bg-transparent in-data-[slot=dropdown-menu-sub-content]:bg-transparent in-data-[slot=popover-content]:bg-transparent',
].join(' ');

export const commandFieldClass = [
  '-mx-1 -mt-1 flex h-9 shrink-0 items-center gap-2 border-b border-border-subtle px-3 text-sm',
  'in-data-[slot=dialog-content]:mx-0 in-data-[slot=dialog-content]:mt-0 in-data-[slot=dialog-content]:h-11 in-data-[slot=dialog-content]:gap-2.5 in-data-[slot=dialog-content]:px-3.5 in-data-[slot=dialog-content]:text-[calc(var(--text-sm)+1px)]',
].join(' ');

export const commandInputClass =
  'h-full w-full min-w-0 bg-transparent outline-hidden disabled:cursor-not-allowed disabled:opacity-50';

export const commandHeadingClass = 'flex min-h-6 items-center px-2 text-xs font-medium text-muted-foreground';

export const commandItemClass = [
  menuRowClass,
  'group/command-item data-[disabled=true]:pointer-events-none data-[disabled=true]:opacity-50 data-[selected=true]:bg-state-selected-strong',
  'in-data-[slot=dialog-content]:min-h-8 in-data-[slot=dialog-content]:rounded-md in-data-[slot=dialog-content]:px-2.5',
].join(' ');

/** Whoever presses something beside the search field writes on in it. */
export function keepKeyboardInField(event: MouseEvent<HTMLElement>): void {
  const { button, target, currentTarget } = event;
  // React also tells of presses in the menus that were opened from here.
  if (button !== 0 || !(target instanceof Element) || !currentTarget.contains(target) || target.closest('input'))
    return;
  const field = currentTarget.querySelector<HTMLElement>('[data-slot=command-input]');
  if (!field) return;
  event.preventDefault();
  field.focus({ preventScroll: true });
}

const CommandMenu = styledPart(CommandPrimitive, 'command', commandClass);

/** Its label names the search field, which has no other name, not even its placeholder. */
export const Command = (props: PartProps<typeof CommandPrimitive> & { label: string }) => (
  <CommandMenu onMouseDown={keepKeyboardInField} {...props} />
);

export function CommandInput({ className, ...props }: PartProps<typeof CommandPrimitive.Input>) {
  return (
    <div data-slot="command-input-wrapper" className={commandFieldClass}>
      <Search className="text-muted-foreground" />
      <CommandPrimitive.Input
        data-slot="command-input"
        {...props}
        className={mergeClasses(commandInputClass, className)}
      />
    </div>
  );
}

/** A list that goes on below ends between two rows: part of one would look like a fault. */
function endBetweenRows(list: HTMLElement): void {
  const limit = Number.parseFloat(getComputedStyle(list).maxHeight);
  const rows = list.scrollHeight > limit ? [...list.querySelectorAll<HTMLElement>('[cmdk-item]')] : [];
  const ends = rows.map((row) => row.offsetTop + row.offsetHeight - list.offsetTop);
  const last = ends.findLast((end) => end <= limit);
  // The next row begins with as much blank.
  list.style.height = last === undefined ? '' : `${last + 6}px`;
}

export function CommandList({ className, ...props }: PartProps<typeof CommandPrimitive.List>) {
  const list = useRef<HTMLDivElement>(null);
  const search = useCommandState((state) => state.search);
  const lastSearch = useRef(search);
  const key = useFoundOrder();
  // What a search has found shows from its top. Its first entry was brought into view where it stood before, and it is
  // chosen, and looked for, only after this has been drawn.
  useEffect(() => {
    if (search === lastSearch.current) return undefined;
    lastSearch.current = search;
    const frame = requestAnimationFrame(() => list.current?.scrollTo({ top: 0 }));
    return () => cancelAnimationFrame(frame);
  }, [search]);
  // With each search, and with each row that comes.
  useLayoutEffect(() => {
    if (list.current) endBetweenRows(list.current);
  });
  return (
    <CommandPrimitive.List
      key={key}
      ref={list}
      data-slot="command-list"
      {...props}
      className={mergeClasses(
        'scroll-py-1 overflow-x-hidden overflow-y-auto overscroll-contain outline-hidden in-data-[slot=dialog-content]:p-1.5',
        listMaxHeightClass,
        className,
      )}
    />
  );
}

export const CommandEmpty = ({ className, children, ...props }: PartProps<typeof CommandPrimitive.Empty>) => (
  <CommandPrimitive.Empty
    data-slot="command-empty"
    {...props}
    className={mergeClasses('py-6 text-center text-sm', className)}
  >
    {/* The keyboard is in the field above, where nothing tells of it. */}
    <div role="status">{children}</div>
  </CommandPrimitive.Empty>
);

export const CommandGroup = styledPart(
  CommandPrimitive.Group,
  'command-group',
  [
    '[&_[cmdk-group-heading]]:flex [&_[cmdk-group-heading]]:min-h-6 [&_[cmdk-group-heading]]:items-center [&_[cmdk-group-heading]]:px-2',
    '[&_[cmdk-group-heading]]:text-xs [&_[cmdk-group-heading]]:font-medium [&_[cmdk-group-heading]]:text-muted-foreground',
    'in-data-[slot=dialog-content]:[&_[cmdk-group-heading]]:min-h-7 in-data-[slot=dialog-content]:[&_[cmdk-group-heading]]:px-2.5',
  ].join(' '),
);

export const CommandSeparator = styledPart(CommandPrimitive.Separator, 'command-separator', menuSeparatorClass);

export function CommandItem({ className, children, ...props }: PartProps<typeof CommandPrimitive.Item>) {
  return (
    <CommandPrimitive.Item data-slot="command-item" {...props} className={mergeClasses(commandItemClass, className)}>
      {children}
      <Check
        data-slot="command-item-check"
        className="ml-auto opacity-0 group-has-data-[slot=command-shortcut]/command-item:hidden group-data-[checked=true]/command-item:opacity-100"
      />
    </CommandPrimitive.Item>
  );
}

export const CommandShortcut = styledPart(
  'span',
  'command-shortcut',
  'ml-auto pl-5 text-xs whitespace-nowrap text-muted-foreground',
);
