/*
 * Draws the list that opens over the composer after a trigger character, with categories, items,
 * and rows for loading or for no result. The chat kit's popover keeps the open state, the query
 * and the highlight; the parts inside read them from its scope. TriggerReport passes on to the
 * shared OpenTriggers object whether the popover is open and has entries, and usePlace measures on
 * which side there is room and how much. Because the scope exists just inside the popover,
 * TriggerReport and TriggerItems must be its children.
 */
import { ComposerPrimitive, unstable_useTriggerPopoverScopeContext as useTriggerScope } from '@assistant-ui/react';
import { useValue } from '@vorn/kernel/react';
import { menuRowClass, menuSeparatorClass, mergeClasses, popupSurfaceClass, SkeletonBlock } from '@vorn/ui';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { TriggerAdapter, TriggerItem } from '../../runtime/thread/kit';
import type { Icon } from './directives';
import { useOpenTriggers } from './openTriggers';

const rowClass = mergeClasses(menuRowClass, 'w-full text-left data-highlighted:bg-state-selected-strong');

/** Tells the input what the popover around it offers. */
function TriggerReport({ char, onClose }: { char: string; onClose: (() => void) | undefined }) {
  const { open, items, categories, isSearchMode, activeCategoryId, isLoading } = useTriggerScope();
  const triggers = useOpenTriggers();
  // The kit shows items while searching or inside a category, and the categories otherwise, so the
  // count has to follow the same choice.
  const count = isSearchMode || activeCategoryId !== null ? items.length : categories.length;
  // Loading counts as having entries, so that a list whose results are still on their way is not
  // taken for an empty one.
  const hasEntries = count > 0 || isLoading;
  useLayoutEffect(() => {
    triggers.set(char, open ? { hasEntries } : undefined);
    // Clears the report when the popover goes away while open; otherwise the input would still
    // believe that a list stands there.
    return () => triggers.set(char, undefined);
  }, [triggers, char, open, hasEntries]);
  // onClose is returned as the cleanup, so React calls it when open turns false or the popover
  // unmounts. It also runs when the function itself changes while the list is open, so callers
  // should pass one that stays the same.
  useLayoutEffect(() => (open ? onClose : undefined), [open, onClose]);
  return null;
}

/** Between the composer and the popover, and between that and the edge of what shows them. */
const GAP = 8;

interface Place {
  side: 'top' | 'bottom';
  /** What is left for the popover there, in pixels. */
  room?: number;
}

/** Above the composer, or below where only there is room: a message that is edited may stand at the top. */
function usePlace(canTurn: boolean): [place: Place, setPopover: (element: HTMLElement | null) => void] {
  const [place, setPlace] = useState<Place>({ side: 'top' });
  // Runs as a ref callback: with the element when the popover is mounted, and with null when it is
  // removed, which leaves the last place as it was.
  const measure = (element: HTMLElement | null) => {
    // The popover is positioned absolutely, so its offsetParent is the box that its top and bottom
    // offsets refer to.
    const anchor = element?.offsetParent;
    if (!element || !anchor) return;
    let scroller = element.parentElement;
    // Looks for the nearest ancestor that can cut the popover off. It starts at the parent because
    // the popover scrolls itself and would match. If there is none, the window is the limit.
    while (scroller && !/auto|scroll|hidden/.test(getComputedStyle(scroller).overflowY))
      scroller = scroller.parentElement;
    const bounds = scroller?.getBoundingClientRect() ?? { top: 0, bottom: window.innerHeight };
    const { top, bottom } = anchor.getBoundingClientRect();
    const above = top - bounds.top;
    const below = bounds.bottom - bottom;
    // Turns down when the list does not fit above and there is more room below. With a height of
    // 200, 100 above and 400 below it turns; with 100 above and 80 below it stays on top.
    const isTurned = canTurn && above < element.offsetHeight && below > above;
    // One gap lies between composer and popover, the other between popover and edge: 400 pixels
    // below leave 384. The result caps the height, and a longer list scrolls.
    setPlace({ side: isTurned ? 'bottom' : 'top', room: (isTurned ? below : above) - 2 * GAP });
  };
  const latest = useRef(measure);
  // Must stay the same function across renders. React calls a new ref callback after each render,
  // and since measuring sets a new place object, that would render again without end.
  const [setPopover] = useState(() => (element: HTMLElement | null) => latest.current(element));
  return [place, setPopover];
}

const LoadingRows = ({ label }: { label: string }) => (
  <div className="grid gap-3 px-2 py-2 shows-late">
    <span className="sr-only">{label}</span>
    {['w-40', 'w-56', 'w-32'].map((width) => (
      <SkeletonBlock key={width} className={`h-3 ${width}`} />
    ))}
  </div>
);

interface ItemListProps {
  iconOf: (item: TriggerItem) => Icon;
  emptyLabel: string;
  loadingLabel: string;
}

function TriggerItems({ iconOf, emptyLabel, loadingLabel }: ItemListProps) {
  // The loading rows and the empty label appear just when there are no items, so results on screen
  // stay while the next search runs.
  const { highlightedItemId, isLoading, isSearchMode, activeCategoryId } = useTriggerScope();
  const list = useRef<HTMLDivElement>(null);
  // The keyboard can move the highlight to a row outside the visible part. With nearest, a row
  // that is already in view does not make the list jump.
  useLayoutEffect(() => {
    if (!highlightedItemId) return;
    // Ids may hold quotes or backslashes, which would break the selector if they were not escaped.
    list.current
      ?.querySelector(`[role="option"][id="${CSS.escape(highlightedItemId)}"]`)
      ?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [highlightedItemId]);
  return (
    <ComposerPrimitive.TriggerPopoverItems ref={list} data-slot="composer-trigger-popover-items">
      {(items) => (
        <>
          <ComposerPrimitive.TriggerPopoverBack className={mergeClasses(rowClass, 'text-muted-foreground')}>
            <ChevronLeft />
            Back
          </ComposerPrimitive.TriggerPopoverBack>
          {activeCategoryId !== null && !isSearchMode && <div role="separator" className={menuSeparatorClass} />}
          {items.map((item, index) => {
            const ItemIcon = iconOf(item);
            return (
              <ComposerPrimitive.TriggerPopoverItem key={item.id} item={item} index={index} className={rowClass}>
                <ItemIcon className="size-3.5" />
                <span className="max-w-[60%] shrink-0 truncate">{item.label}</span>
                {item.description && (
                  <span className="min-w-0 truncate text-xs text-muted-foreground">{item.description}</span>
                )}
              </ComposerPrimitive.TriggerPopoverItem>
            );
          })}
          {items.length === 0 &&
            (isLoading ? (
              <LoadingRows label={loadingLabel} />
            ) : (
              <div className="px-2 py-1.5 text-sm text-muted-foreground">{emptyLabel}</div>
            ))}
        </>
      )}
    </ComposerPrimitive.TriggerPopoverItems>
  );
}

function TriggerCategories({ icons }: { icons: Readonly<Record<string, Icon>> }) {
  return (
    <ComposerPrimitive.TriggerPopoverCategories data-slot="composer-trigger-popover-categories">
      {(categories) =>
        categories.map(({ id, label }) => {
          // May be undefined, as a caller need not give an icon for each category; the row then
          // shows its label alone.
          const CategoryIcon = icons[id];
          return (
            <ComposerPrimitive.TriggerPopoverCategoryItem key={id} categoryId={id} className={rowClass}>
              {CategoryIcon && <CategoryIcon className="size-3.5" />}
              {label}
              <ChevronRight className="ml-auto size-3" />
            </ComposerPrimitive.TriggerPopoverCategoryItem>
          );
        })
      }
    </ComposerPrimitive.TriggerPopoverCategories>
  );
}

interface ComposerTriggerPopoverProps extends ItemListProps {
  /** What is typed to open it. */
  char: string;
  label: string;
  /** Without one nothing is offered. */
  adapter: TriggerAdapter | undefined;
  isLoading: boolean;
  categoryIcons?: Readonly<Record<string, Icon>>;
  /**
   * Off by default, which keeps the popover above the composer however little room there is.
   */
  canTurn?: boolean;
  onClose?: () => void;
  /** What happens with the chosen entry: `Directive` or `Action` of the chat kit. */
  children: ReactNode;
}

/** What the composer offers after a character, as wide as the composer and above it. */
export function ComposerTriggerPopover({
  char,
  label,
  adapter,
  isLoading,
  categoryIcons = {},
  canTurn = false,
  onClose,
  children,
  ...list
}: ComposerTriggerPopoverProps) {
  const [{ side, room }, setPopover] = usePlace(canTurn);
  const triggers = useOpenTriggers();
  // The adapter is handed on just while this holds, so the popover gets nothing to offer at other
  // times, even if the caller has given one.
  const isWriting = useValue(triggers.isWriting);
  return (
    <ComposerPrimitive.TriggerPopover
      ref={setPopover}
      char={char}
      {...(isWriting && adapter && { adapter })}
      isLoading={isLoading}
      aria-label={label}
      data-slot="composer-trigger-popover"
      data-side={side}
      // The words keep the keyboard, and with it the place that an entry goes to.
      onMouseDown={(event) => event.preventDefault()}
      className={mergeClasses(
        popupSurfaceClass,
        'on-tint absolute inset-x-0 z-10 max-h-80 overflow-y-auto overscroll-contain p-1',
        side === 'top' ? 'bottom-[calc(100%+0.5rem)]' : 'top-[calc(100%+0.5rem)]',
      )}
      style={{ maxHeight: room && `min(20rem, ${room}px)` }}
    >
      <TriggerReport char={char} onClose={onClose} />
      {children}
      <TriggerCategories icons={categoryIcons} />
      <TriggerItems {...list} />
    </ComposerPrimitive.TriggerPopover>
  );
}
