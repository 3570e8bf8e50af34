import { mergeClasses, popupSurfaceClass, Tooltip, TooltipContent } from '@vorn/ui';
import { type KeyboardEvent, memo, type MouseEvent, useState } from 'react';
import type { MapEntry } from './mapEntries';
import { useGradually } from './useGradually';
import { tickAt, useMapPreview } from './useMapPreview';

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

interface ConversationMapTicksProps {
  entries: readonly MapEntry[];
  start: number;
  currentIndex: number;
  tabbableIndex: number;
  firstOnScreen: number;
  lastOnScreen: number;
}

/** There may be thousands, so each is no more than its elements. What happens to them the map hears. */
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

function moveFocus(event: KeyboardEvent<HTMLElement>, count: number): void {
  const { target, currentTarget, key } = event;
  const { index } = target instanceof HTMLElement ? target.dataset : {};
  const next = index === undefined ? undefined : targetOf(key, Number(index), count);
  if (next === undefined) return;
  event.preventDefault();
  currentTarget.querySelector<HTMLElement>(`[data-index="${next}"]`)?.focus();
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
  const drawn = useGradually(entries.length);
  const starts = Array.from(
    { length: Math.ceil(Math.min(drawn, entries.length) / GROUP) },
    (_, group) => group * GROUP,
  );
  const firstOnScreen = entries.findIndex(({ id }) => id === visibleIds[0]);
  return (
    <nav
      aria-label="Conversation map"
      data-slot="conversation-map"
      className="group/map pointer-events-auto select-none flex h-full w-6 flex-col justify-center"
      style={{ opacity: drawn < entries.length ? 0 : undefined }}
      onPointerOver={onPointerOver}
      onPointerLeave={hide}
      onFocus={(event) => {
        setFocusedIndex(tickAt(event.target)?.index);
        onFocus(event);
      }}
      onClick={select}
      onBlur={hide}
      onKeyDown={(event) => moveFocus(event, entries.length)}
    >
      {starts.map((start) => {
        // For a group it is all the same how far away something is.
        const near = (index: number) => Math.max(start - 1, Math.min(index, start + GROUP));
        return (
          <ConversationMapTicks
            key={start}
            {...{ entries, start }}
            currentIndex={near(activeIndex)}
            tabbableIndex={near(tabbableIndex)}
            firstOnScreen={near(firstOnScreen)}
            lastOnScreen={near(firstOnScreen + visibleIds.length - 1)}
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
