/*
 * Draws a column of icon buttons, favorites first and then one for each provider, and tells the
 * caller which was pressed; the selection itself stays with the caller. The column scrolls without
 * a visible scrollbar, so a hook measures the box, and a button lies over an edge while more is
 * hidden beyond it. Pressing that button scrolls the same box, whose scroll events bring the
 * measurement up to date.
 */
import {
  Button,
  mergeClasses,
  ProviderLogo,
  Separator,
  SkeletonBlock,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { ChevronDown, ChevronUp, Star } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { FAVORITES } from './modelList';

/**
 * Shared with the skeleton, so that both have the same width and border.
 */
const railClass = 'flex w-11 shrink-0 flex-col items-center gap-0.5 border-r border-border-subtle py-1.5';

interface RailButtonProps {
  id: string;
  label: string;
  selected: boolean;
  onSelect: () => void;
  children: ReactNode;
}

/**
 * The child is only an icon, so `label` serves twice: as the accessible name and as the tooltip.
 * The `id` goes into the `data-qa-id` and nowhere else.
 */
const RailButton = ({ id, label, selected, onSelect, children }: RailButtonProps) => (
  <Tooltip>
    <TooltipTrigger
      render={
        <Button
          variant="ghost"
          size="icon"
          aria-label={label}
          aria-pressed={selected}
          data-qa-id={`vorn-model-selector-rail-${id}`}
          className={mergeClasses('shrink-0 text-muted-foreground', selected && 'bg-state-selected text-foreground')}
          onClick={onSelect}
        />
      }
    >
      {children}
    </TooltipTrigger>
    <TooltipContent side="left" sideOffset={8}>
      {label}
    </TooltipContent>
  </Tooltip>
);

/** Whether there is more above and below what a box shows. */
function useScrollEdges() {
  const box = useRef<HTMLDivElement>(null);
  const [edges, setEdges] = useState({ top: false, bottom: false });
  useEffect(() => {
    const element = box.current;
    if (!element) return undefined;
    const update = () => {
      const { scrollTop, scrollHeight, clientHeight } = element;
      // One pixel of slack, since `scrollTop` can be a fraction while the two heights are rounded.
      // At `scrollTop` 0 with 300 pixels of content in a box of 200, `top` is false and `bottom`
      // is true, as 300 - 200 - 0 is above 1.
      const next = { top: scrollTop > 1, bottom: scrollHeight - clientHeight - scrollTop > 1 };
      // Scroll events come in great number, but the edges seldom change. Giving back the known
      // object lets React skip the render.
      setEdges((known) => (known.top === next.top && known.bottom === next.bottom ? known : next));
    };
    // An observer also reports once soon after it begins to observe, and that gives the first
    // measurement.
    const observer = new ResizeObserver(update);
    // The children are observed as well: when providers are added the content grows while the box
    // may keep its size, and no scroll event tells of it.
    for (const observed of [element, ...element.children]) observer.observe(observed);
    element.addEventListener('scroll', update);
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', update);
    };
  }, []);
  // One step is the visible height less 40 pixels, so that a strip of what was seen stays in view,
  // but never under 40. A box of 200 moves by 160; one of 60 moves by 40 rather than 20.
  const scroll = (direction: 1 | -1) =>
    box.current?.scrollBy({
      top: direction * Math.max(40, box.current.clientHeight - 40),
      behavior: matchMedia('(prefers-reduced-motion: reduce)').matches ? 'auto' : 'smooth',
    });
  return { box, edges, scroll };
}

/**
 * Not a tab stop: the browser brings a rail button into view by itself when the keyboard reaches
 * it.
 */
const MoreButton = ({ place, onClick }: { place: 'above' | 'below'; onClick: () => void }) => (
  <button
    type="button"
    tabIndex={-1}
    aria-label={`Scroll providers ${place === 'above' ? 'up' : 'down'}`}
    data-qa-id={`vorn-model-selector-rail-more-${place}`}
    onClick={onClick}
    className={mergeClasses(
      'absolute inset-x-0 flex h-6 items-center justify-center bg-popover text-muted-foreground',
      place === 'above' ? 'top-0' : 'bottom-0',
    )}
  >
    {place === 'above' ? <ChevronUp className="size-3" /> : <ChevronDown className="size-3" />}
  </button>
);

interface ProviderRailProps {
  providers: readonly { id: string; name: string }[];
  /**
   * A provider's id or `FAVORITES`; undefined leaves every button unpressed.
   */
  selected: string | undefined;
  onSelect: (id: string) => void;
}

/** Favorites and providers, one of which fills the list. */
export function ProviderRail({ providers, selected, onSelect }: ProviderRailProps) {
  const { box, edges, scroll } = useScrollEdges();
  return (
    <div className="relative flex shrink-0">
      <div
        ref={box}
        role="group"
        aria-label="Providers"
        data-qa-id="vorn-model-selector-rail"
        className="scrollbar-none overflow-y-auto [scrollbar-width:none]"
      >
        <div className={mergeClasses(railClass, 'min-h-full')}>
          <RailButton
            id={FAVORITES}
            label="Favorites"
            selected={selected === FAVORITES}
            onSelect={() => onSelect(FAVORITES)}
          >
            <Star className="size-[18px]" />
          </RailButton>
          <Separator className="my-1 w-5!" />
          {providers.map(({ id, name }) => (
            <RailButton key={id} id={id} label={name} selected={selected === id} onSelect={() => onSelect(id)}>
              <ProviderLogo provider={id} variant={selected === id ? 'color' : 'mono'} size={20} fallbackLabel={name} />
            </RailButton>
          ))}
        </div>
      </div>
      {edges.top && <MoreButton place="above" onClick={() => scroll(-1)} />}
      {edges.bottom && <MoreButton place="below" onClick={() => scroll(1)} />}
    </div>
  );
}

export const ProviderRailSkeleton = () => (
  <div aria-hidden className={mergeClasses(railClass, 'gap-2')}>
    <SkeletonBlock className="size-6" />
    <Separator className="w-5!" />
    {[1, 2, 3, 4].map((key) => (
      <SkeletonBlock key={key} className="size-6" />
    ))}
  </div>
);
