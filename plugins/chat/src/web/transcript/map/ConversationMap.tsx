import { mergeClasses, popupSurfaceClass, Tooltip, TooltipContent } from '@vorn/ui';
import { type FocusEvent, type KeyboardEvent, memo, type MouseEvent, type PointerEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import type { MapEntry } from './mapEntries';
import { type Tick, tickAt, tickIn, useMapPreview } from './useMapPreview';

const barClass = (isCurrent: boolean, isOnScreen: boolean) =>
  mergeClasses(
    // A bar that grows under a resting pointer would call for the card that a click has just put away.
    'pointer-events-none w-[7px] rounded-full transition-[width,height,background-color] duration-200 ease-[cubic-bezier(0.23,1,0.32,1)] motion-reduce:transition-none',
    isCurrent
      ? 'h-[3px] shrink-0 bg-foreground/90 group-focus-within/map:w-5 group-hover/map:w-5'
      : [
          // Hundreds of turns stand close together, and still apart.
          'h-0.5 max-h-2/5 group-hover/tick:w-6 group-hover/tick:bg-foreground/70 group-focus-visible/tick:w-6 group-focus-visible/tick:bg-foreground/70',
          isOnScreen
            ? 'bg-foreground/50 group-focus-within/map:w-4 group-hover/map:w-4'
            : 'bg-foreground/15 group-hover/map:bg-foreground/25',
        ],
  );

/** So many bars are drawn again together when one of them changes. */
const GROUP = 50;
/** Only so many on either side of a bar that matters are elements of their own: there may be thousands. */
const NEAR = 100;

interface ConversationMapTicksProps {
  entries: readonly MapEntry[];
  start: number;
  currentIndex: number;
  tabbableIndex: number;
  firstOnScreen: number;
  lastOnScreen: number;
}

/** Each is no more than its elements. What happens to them the map hears. */
const ConversationMapTicks = memo(function ConversationMapTicks({
  entries,
  start,
  currentIndex,
  tabbableIndex,
  firstOnScreen,
  lastOnScreen,
}: ConversationMapTicksProps) {
  return entries.slice(start, start + GROUP).map(({ id, title }, offset) => {
    const index = start + offset;
    const isCurrent = index === currentIndex;
    const isOnScreen = index >= firstOnScreen && index <= lastOnScreen;
    return (
      <button
        key={id}
        type="button"
        data-slot="conversation-map-tick"
        data-index={index}
        data-active={isCurrent || undefined}
        data-in-view={isOnScreen || undefined}
        aria-current={isCurrent || undefined}
        aria-label={title}
        tabIndex={index === tabbableIndex ? 0 : -1}
        className="group/tick flex min-h-0 w-full flex-[0_1_0.625rem] items-center outline-hidden"
      >
        <span className={barClass(isCurrent, isOnScreen)} />
      </button>
    );
  });
});

/** The bars of a group that nobody is near: they look the same, and nothing happens to them. */
const DistantTicks = memo(function DistantTicks({ start, count }: { start: number; count: number }) {
  return (
    <div
      data-slot="conversation-map-distant"
      data-start={start}
      data-count={count}
      className="min-h-0 w-full bg-[linear-gradient(transparent_calc(50%-min(1px,20%)),currentColor_0,currentColor_calc(50%+min(1px,20%)),transparent_0)] bg-repeat-y text-foreground/15 transition-[color] duration-200 group-hover/map:text-foreground/25 motion-reduce:transition-none"
      style={{ flex: `0 1 ${count * 0.625}rem`, backgroundSize: `7px ${100 / count}%` }}
    />
  );
});

/** The place of the bar at a height, where the bars are no elements of their own. */
function distantIndexAt(target: EventTarget, clientY: number): number | undefined {
  if (!(target instanceof HTMLElement) || target.dataset.count === undefined) return undefined;
  const { top, height } = target.getBoundingClientRect();
  const count = Number(target.dataset.count);
  const place = Math.floor(((clientY - top) / height) * count);
  return Number(target.dataset.start) + Math.max(0, Math.min(count - 1, place));
}

function targetOf(key: string, index: number, count: number): number | undefined {
  switch (key) {
    case 'ArrowUp':
      return Math.max(0, index - 1);
    case 'ArrowDown':
      return Math.min(count - 1, index + 1);
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return undefined;
  }
}

interface ConversationMapProps {
  entries: readonly MapEntry[];
  activeId: string | undefined;
  visibleIds: readonly string[];
  onSelect: (id: string) => void;
}

/** A bar for each turn of a conversation. Together they are one stop of the Tab key. */
export const ConversationMap = memo(function ConversationMap({
  entries,
  activeId,
  visibleIds,
  onSelect,
}: ConversationMapProps) {
  const [focusedIndex, setFocusedIndex] = useState<number>();
  const [pointedIndex, setPointedIndex] = useState<number>();
  const { preview, hide, onPointerOver, onFocus } = useMapPreview();
  const select = ({ target }: MouseEvent) => {
    const tick = tickAt(target);
    const entry = tick && entries[tick.index];
    if (!entry) return;
    onSelect(entry.id);
    tick.anchor.blur();
  };
  const activeIndex = entries.findIndex(({ id }) => id === activeId);
  const tabbableIndex = Math.max(0, Math.min(focusedIndex ?? activeIndex, entries.length - 1));
  const shown = preview && entries[preview.index];
  const firstOnScreen = entries.findIndex(({ id }) => id === visibleIds[0]);
  const lastOnScreen = firstOnScreen + visibleIds.length - 1;
  const places = [activeIndex, tabbableIndex, firstOnScreen, lastOnScreen, pointedIndex ?? activeIndex];

  /** The bar under the pointer, which may not have been an element before. */
  const pointAt = ({ target, currentTarget, clientY }: PointerEvent): Tick | undefined => {
    const distant = distantIndexAt(target, clientY);
    const index = distant ?? tickAt(target)?.index;
    if (index === undefined) return undefined;
    if (distant === undefined) setPointedIndex(index);
    else flushSync(() => setPointedIndex(index));
    return tickIn(currentTarget, index);
  };
  const moveFocus = (event: KeyboardEvent) => {
    const tick = tickAt(event.target);
    const next = tick && targetOf(event.key, tick.index, entries.length);
    if (next === undefined) return;
    event.preventDefault();
    flushSync(() => setFocusedIndex(next));
    tickIn(event.currentTarget, next)?.anchor.focus();
  };
  return (
    <nav
      aria-label="Conversation map"
      data-slot="conversation-map"
      className="group/map pointer-events-auto select-none flex h-full w-6 flex-col justify-center"
      onPointerOver={(event) => onPointerOver(pointAt(event))}
      onPointerLeave={() => {
        setPointedIndex(undefined);
        hide();
      }}
      onFocus={(event: FocusEvent) => {
        setFocusedIndex(tickAt(event.target)?.index);
        onFocus(event);
      }}
      onClick={select}
      onBlur={hide}
      onKeyDown={moveFocus}
    >
      {Array.from({ length: Math.ceil(entries.length / GROUP) }, (_, group) => {
        const start = group * GROUP;
        const end = Math.min(start + GROUP, entries.length);
        if (!places.some((index) => index >= start - NEAR && index < end + NEAR)) {
          return <DistantTicks key={start} start={start} count={end - start} />;
        }
        // For a group it is all the same how far away something is.
        const near = (index: number) => Math.max(start - 1, Math.min(index, start + GROUP));
        return (
          <ConversationMapTicks
            key={start}
            {...{ entries, start }}
            currentIndex={near(activeIndex)}
            tabbableIndex={near(tabbableIndex)}
            firstOnScreen={near(firstOnScreen)}
            lastOnScreen={near(lastOnScreen)}
          />
        );
      })}
      <Tooltip open={shown !== undefined}>
        {shown && (
          <TooltipContent
            anchor={preview.anchor}
            side="right"
            sideOffset={10}
            positioner={{ className: 'pointer-events-none z-50' }}
            className={mergeClasses(
              popupSurfaceClass,
              'pointer-events-none block w-60 px-3 py-2.5 text-xs [overflow-wrap:anywhere]',
            )}
          >
            <div className="line-clamp-2 font-medium">{shown.title}</div>
            {shown.preview && <div className="mt-1 line-clamp-3 text-muted-foreground">{shown.preview}</div>}
          </TooltipContent>
        )}
      </Tooltip>
    </nav>
  );
});
