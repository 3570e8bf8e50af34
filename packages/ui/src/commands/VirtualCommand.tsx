/*
 * Offers a long set of entries as a menu in which only the rows near the view are in the page. The
 * outer component flattens the groups into one list of rows, derives the highlighted row on each
 * render and hands both down through a context, together with the ways to move the highlight and
 * to choose. The field and the list read that context, so they must be rendered inside it. Keys
 * bubble from the field to the outer box, which moves the highlight by position among the entries,
 * and the list then scrolls to it. Searching is left to the owner, who passes in the groups that
 * remain.
 */
import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { Search } from 'lucide-react';
import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { listMaxHeightClass } from '../popups/popupClasses';
import { skipSecondClick } from '../popups/skipSecondClick';
import { mergeClasses } from '../styling/mergeClasses';
import {
  commandClass,
  commandFieldClass,
  commandHeadingClass,
  commandInputClass,
  commandItemClass,
  keepKeyboardInField,
} from './Command';

/**
 * Lets an object literal carry data attributes, which the plain props of a div do not accept as
 * keys there.
 */
type RowAttributes = ComponentProps<'div'> & { [data: `data-${string}`]: unknown };

export interface VirtualCommandGroup<Entry> {
  heading?: ReactNode;
  headingAttributes?: Record<`data-${string}`, string>;
  entries: readonly Entry[];
}

interface Row {
  /**
   * Keys the drawn row and its measured size, and finds the highlight again after a render, so it
   * must be unique over all groups.
   */
  id: string;
  /** Its place among the entries; headings have none. */
  position?: number;
  /**
   * In pixels, and only an estimate: the height that is measured once the row is drawn replaces
   * it.
   */
  size: number;
  attributes?: RowAttributes;
  /**
   * Called for drawn rows only, so the content of thousands of others is never built.
   */
  render: () => ReactNode;
}

interface Menu {
  label: string;
  search: string;
  rows: readonly Row[];
  /**
   * The very object that is in rows, since the list looks it up by identity. Undefined when there
   * are no entries.
   */
  highlighted: Row | undefined;
  /**
   * True when the pointer set the highlight, in which case the list must not scroll.
   */
  isPointed: boolean;
  listId: string;
  point: (row: Row) => void;
  choose: (row: Row) => void;
}

const MenuContext = createContext<Menu | undefined>(undefined);

function useMenu(): Menu {
  const menu = useContext(MenuContext);
  if (!menu) throw new Error('The parts of a virtual command menu stand inside VirtualCommand.');
  return menu;
}

/**
 * Gives the field and the drawn option the same id, so that aria-activedescendant points at an
 * element that exists.
 */
const optionId = ({ listId }: Menu, { position }: Row) => `${listId}-${position}`;

const HEADING_SIZE = 28;
const ROW_SIZE = 28;

interface VirtualCommandProps<Entry> extends Omit<ComponentProps<'div'>, 'onSelect'> {
  /** Names the search field and the list. */
  label: string;
  /** What is shown now: whoever owns the entries also searches them. */
  groups: readonly VirtualCommandGroup<Entry>[];
  /** What was searched for. Each search begins at its first, best entry. */
  search: string;
  /** The entry that is chosen already. Without a search the highlight begins there. */
  current?: string | undefined;
  onSelect: (entry: Entry) => void;
  /** The content of an entry's row. */
  renderEntry: (entry: Entry) => ReactNode;
  /**
   * Called for each entry on every render, drawn or not, so it should be cheap.
   */
  entryAttributes?: (entry: Entry) => RowAttributes;
  /** In pixels, for entries that have not been drawn yet. */
  estimateSize?: (entry: Entry) => number;
}

/** Whether Home and End have nothing more to do in the text itself. */
function isAtEdge(field: HTMLInputElement, key: string): boolean {
  // With the text "abc", Home is at its edge with the caret at 0 and End with it at 3. A selection
  // is never at an edge unless the field is empty.
  const edge = key === 'Home' ? 0 : field.value.length;
  return field.selectionStart === edge && field.selectionEnd === edge;
}

/**
 * Stops at both ends instead of wrapping: of 5 entries, ArrowDown at 4 stays at 4. Other keys give
 * undefined. With a count of 0 the result can be -1, so the caller has to check for an empty list.
 */
function nextPosition(key: string, position: number, count: number): number | undefined {
  if (key === 'ArrowDown') return Math.min(position + 1, count - 1);
  if (key === 'ArrowUp') return Math.max(position - 1, 0);
  if (key === 'Home') return 0;
  return key === 'End' ? count - 1 : undefined;
}

/** A command menu over thousands of entries. Keys reach all of them, also those that are not drawn. */
export function VirtualCommand<Entry extends { id: string }>({
  label,
  groups,
  search,
  current,
  onSelect,
  renderEntry,
  entryAttributes,
  estimateSize,
  className,
  onKeyDown,
  children,
  ...props
}: VirtualCommandProps<Entry>) {
  const listId = useId();
  // The last move of the highlight, kept with the search it was made in. Once the search differs
  // it no longer counts, without an effect that resets it.
  const [moved, setMoved] = useState<{ id: string; search: string; isPointed: boolean }>();

  // In the same order as the positions counted below, because choose finds the entry by its
  // position.
  const entries = useMemo(() => groups.flatMap((group) => group.entries), [groups]);
  const rows: Row[] = [];
  let position = 0;
  for (const [index, group] of groups.entries()) {
    // A group without entries loses its heading too. The index is that of the group, so headings
    // keep distinct ids.
    if (group.heading !== undefined && group.entries.length > 0)
      rows.push({
        id: `heading ${index}`,
        size: HEADING_SIZE,
        ...(group.headingAttributes && { attributes: group.headingAttributes }),
        render: () => group.heading,
      });
    for (const entry of group.entries) {
      rows.push({
        id: entry.id,
        position: position++,
        size: estimateSize?.(entry) ?? ROW_SIZE,
        ...(entryAttributes && { attributes: entryAttributes(entry) }),
        render: () => renderEntry(entry),
      });
    }
  }
  // Without the headings, the index in this array equals the position of the row.
  const entryRows = rows.filter((row) => row.position !== undefined);
  const find = (id: string | undefined) => entryRows.find((row) => row.id === id);
  const own = moved?.search === search ? find(moved.id) : undefined;
  // The person's own move wins, then the current entry if nothing is searched for, then the first
  // entry. An entry that has left the groups is not found and falls through to the next choice.
  const highlighted = own ?? (search.trim() === '' ? find(current) : undefined) ?? entryRows[0];

  const choose = (row: Row) => {
    // A heading has no position, and index -1 yields undefined, so choosing one does nothing.
    const entry = entries[row.position ?? -1];
    if (entry) onSelect(entry);
  };
  const move = (row: Row | undefined, isPointed: boolean) => row && setMoved({ id: row.id, search, isPointed });

  const handleKey = (event: KeyboardEvent<HTMLDivElement>) => {
    // The owner's handler runs first and can keep a key from the menu by calling preventDefault.
    onKeyDown?.(event);
    const { key, target, currentTarget, nativeEvent } = event;
    // React also tells of keys in the menus that were opened from here.
    if (event.defaultPrevented || nativeEvent.isComposing || !currentTarget.contains(target as Node)) return;
    if (key === 'Enter') {
      // Enter on a button or link inside the menu keeps its usual effect there.
      if ((target as Element).closest('button, a') || !highlighted) return;
      event.preventDefault();
      choose(highlighted);
      return;
    }
    // Home and End first move the caret within the text. Only when it is already at that edge do
    // they move the highlight.
    const isTextKey = key === 'Home' || key === 'End';
    if (isTextKey && target instanceof HTMLInputElement && !isAtEdge(target, key)) return;
    // Counts entries, not rows, so the arrows step over headings.
    const next = nextPosition(key, highlighted?.position ?? 0, entryRows.length);
    if (next === undefined || entryRows.length === 0) return;
    event.preventDefault();
    move(entryRows[next], false);
  };

  const menu: Menu = {
    label,
    search,
    rows,
    highlighted,
    isPointed: own !== undefined && moved?.isPointed === true,
    listId,
    point: (row) => move(row, true),
    choose,
  };
  return (
    <MenuContext value={menu}>
      <div
        data-slot="command"
        tabIndex={-1}
        onMouseDown={keepKeyboardInField}
        {...props}
        onKeyDown={handleKey}
        className={mergeClasses(commandClass, className)}
      >
        {children}
      </div>
    </MenuContext>
  );
}

interface VirtualCommandInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
  /** Stand at the end of the field. */
  children?: ReactNode;
}

/**
 * Holds no text of its own: each edit goes out through onValueChange and has to come back as
 * value. The owner passes the text to the outer component as search as well.
 */
export function VirtualCommandInput({ onValueChange, className, children, ...props }: VirtualCommandInputProps) {
  const menu = useMenu();
  return (
    <div data-slot="command-input-wrapper" className={commandFieldClass}>
      <Search className="shrink-0 text-muted-foreground" />
      <input
        data-slot="command-input"
        role="combobox"
        aria-label={menu.label}
        aria-autocomplete="list"
        aria-expanded
        aria-controls={menu.listId}
        aria-activedescendant={menu.highlighted && optionId(menu, menu.highlighted)}
        autoComplete="off"
        spellCheck={false}
        {...props}
        onChange={({ target }) => onValueChange(target.value)}
        className={mergeClasses(commandInputClass, className)}
      />
      {children}
    </div>
  );
}

interface VirtualCommandListProps extends ComponentProps<'div'> {
  /** Stands there when there are no entries. */
  empty?: ReactNode;
  /** How many rows are drawn beyond each edge. */
  overscan?: number;
  /** Of the box in it that is as high as all entries together. */
  listboxAttributes?: Record<`data-${string}`, string>;
}

/** The entries of the menu around it, of which only those in view are drawn. */
export function VirtualCommandList({
  empty,
  overscan = 12,
  listboxAttributes,
  className,
  ...props
}: VirtualCommandListProps) {
  const menu = useMenu();
  const { rows, highlighted, isPointed, search } = menu;
  const scroller = useRef<HTMLDivElement>(null);
  const pointer = useRef<string>(undefined);
  // An index among all rows, headings included. With one heading on top, the entry at position 0
  // has index 1.
  const highlightedIndex = highlighted ? rows.indexOf(highlighted) : -1;
  const entryCount = rows.filter(({ position }) => position !== undefined).length;

  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller.current,
    estimateSize: (index) => rows[index]?.size ?? ROW_SIZE,
    // Sizes are remembered by id, so an entry keeps its measured height when a search moves it to
    // another index.
    getItemKey: (index) => rows[index]?.id ?? index,
    overscan,
    // Assistive technology reads the highlighted entry, so it is always there.
    rangeExtractor(range: Range) {
      const drawn = defaultRangeExtractor(range);
      // If rows 40 to 60 are drawn and row 3 is highlighted, 3 is added and sorted to the front,
      // which keeps the page in list order.
      if (highlightedIndex < 0 || drawn.includes(highlightedIndex)) return drawn;
      return [...drawn, highlightedIndex].toSorted((a, b) => a - b);
    },
  });
  useLayoutEffect(() => {
    // A row under the pointer is in view already, and scrolling would move another one beneath it.
    if (isPointed || highlightedIndex < 0) return;
    // Whoever comes to the first entry of a group from below also sees its heading.
    const above = highlightedIndex - 1;
    // With a heading at 0 and its entry at 28, a list scrolled to 28 hides the heading. Since 0 is
    // less than 28, it scrolls to the heading instead of the entry.
    const isHeading = rows[above] !== undefined && rows[above].position === undefined;
    const isHidden = (list.measurementsCache[above]?.start ?? 0) < (scroller.current?.scrollTop ?? 0);
    list.scrollToIndex(isHeading && isHidden ? above : highlightedIndex);
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- Only a move of the highlight scrolls.
  }, [highlighted?.id, search, isPointed]);

  /** Rows that scroll past a resting pointer tell of a move, too. */
  const point = ({ clientX, clientY }: PointerEvent, row: Row) => {
    // The first event only records the place, as nothing is known yet to compare it with. A later
    // one counts as a move only if the coordinates differ.
    const place = `${clientX} ${clientY}`;
    const hasMoved = pointer.current !== undefined && pointer.current !== place;
    pointer.current = place;
    if (hasMoved && row.id !== highlighted?.id) menu.point(row);
  };

  return (
    <div
      data-slot="command-list"
      {...props}
      ref={scroller}
      className={mergeClasses('overflow-x-hidden overflow-y-auto overscroll-contain', listMaxHeightClass, className)}
    >
      {entryCount === 0 && <div className="py-6 text-center text-sm text-muted-foreground">{empty}</div>}
      <div
        {...listboxAttributes}
        role="listbox"
        id={menu.listId}
        aria-label={menu.label}
        className="relative"
        style={{ height: list.getTotalSize() }}
      >
        {list.getVirtualItems().map(({ index, key, start }) => {
          const row = rows[index];
          if (!row) return null;
          // Spread after the row's own attributes so that they cannot replace it. The virtualizer
          // reads data-index from the element to know which row it has measured.
          const place = {
            'data-index': index,
            ref: list.measureElement,
            style: { transform: `translateY(${start}px)` },
          };
          if (row.position === undefined) {
            return (
              <h3
                key={key}
                {...row.attributes}
                {...place}
                className={mergeClasses('absolute inset-x-0 top-0', commandHeadingClass)}
              >
                {row.render()}
              </h3>
            );
          }
          const isHighlighted = row === highlighted;
          return (
            <div
              key={key}
              role="option"
              id={optionId(menu, row)}
              aria-selected={isHighlighted}
              aria-posinset={row.position + 1}
              aria-setsize={entryCount}
              data-slot="command-item"
              data-selected={isHighlighted}
              {...row.attributes}
              {...place}
              onPointerMove={(event) => point(event, row)}
              onClick={() => {
                skipSecondClick(window);
                menu.choose(row);
              }}
              className={mergeClasses('absolute inset-x-0 top-0', commandItemClass, row.attributes?.className)}
            >
              {row.render()}
            </div>
          );
        })}
      </div>
    </div>
  );
}
