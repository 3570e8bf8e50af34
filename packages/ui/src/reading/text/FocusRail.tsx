/*
 * Shows a button beside the paragraph under the pointer, and passes that paragraph to
 * `onFocusFrom` on a click. The hook listens to the host, finds a target from the pointer's
 * position, and computes from it a place in the host's coordinates. Scrolling and resizing repeat
 * this from the last known position. The place is state, because it draws the button; the target
 * is kept in a ref and read at the click.
 */
import { BookOpen } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button } from '../../button/Button';
import { Kbd } from '../../display/Kbd';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../popups/Tooltip';
import {
  isSamePlace,
  type RailOptions,
  type RailPlace,
  railPlaceFor,
  type RailTarget,
  railTargetAt,
  railTargetNear,
} from './railPlace';

export interface FocusRailProps extends Partial<RailOptions> {
  /** The rail is rendered inside of this element, which is positioned. */
  host: HTMLElement | null;
  onFocusFrom: (target: RailTarget) => void;
  /** The keys that do the same. */
  shortcut?: string | undefined;
  qaId?: string;
}

const RAIL_PART = '[data-focus-rail-part]';

const hasSelection = () => document.getSelection()?.isCollapsed === false;

/** Follows the pointer beside a text, and stands at the paragraph that it points at. */
function useRail(host: HTMLElement | null, { surfaceSelector, placement }: RailOptions) {
  // The target can change while the place stays the same and nothing renders. A ref still gives
  // the click the newest one.
  const target = useRef<RailTarget>(undefined);
  const [place, setPlace] = useState<RailPlace>();
  useEffect(() => {
    if (!host) return undefined;
    let pointer: { x: number; y: number } | undefined;
    let isPressed = false;
    let frame = 0;
    const show = (next: RailTarget | undefined) => {
      const nextPlace = next && railPlaceFor(host, next, placement);
      target.current = nextPlace && next;
      // Returning the earlier object lets React skip the render when the rail would move by less
      // than half a pixel.
      setPlace((before) => (isSamePlace(before, nextPlace) ? before : nextPlace));
    };
    const hide = () => show(undefined);
    const isPart = (element: EventTarget | null) => element instanceof Element && element.closest(RAIL_PART) !== null;

    const onMove = (event: PointerEvent) => {
      pointer = { x: event.clientX, y: event.clientY };
      if (isPressed || event.buttons !== 0 || hasSelection()) return hide();
      // Over the rail or its bridge the last target stays. Neither lies within a text, so a lookup
      // would find nothing and hide the rail under the pointer.
      if (isPart(event.target) || !(event.target instanceof Element)) return undefined;
      return show(railTargetAt(host, event.target, event.clientY, surfaceSelector));
    };
    const follow = () => {
      frame = 0;
      // Scrolling can bring another paragraph under a resting pointer, so the element is looked up
      // anew.
      const element = pointer && document.elementFromPoint(pointer.x, pointer.y);
      if (!pointer || !element) return hide();
      const { y } = pointer;
      return show(
        isPart(element) ? railTargetNear(host, y, surfaceSelector) : railTargetAt(host, element, y, surfaceSelector),
      );
    };
    const onLayout = () => {
      // Many scroll events in one frame ask for a single `follow`, which sets `frame` back to 0 so
      // that the next can be requested.
      if (target.current && pointer) frame ||= requestAnimationFrame(follow);
    };

    const stop = new AbortController();
    const passive = { signal: stop.signal, passive: true };
    host.addEventListener('pointermove', onMove, passive);
    host.addEventListener(
      'pointerdown',
      (event) => {
        // Hiding the rail on its own press would remove the button before the click arrives.
        if (isPart(event.target)) return;
        isPressed = true;
        hide();
      },
      passive,
    );
    host.addEventListener(
      'pointerleave',
      () => {
        pointer = undefined;
        hide();
      },
      passive,
    );
    // Listens on the window, as the pointer may be released outside the host.
    window.addEventListener('pointerup', () => void (isPressed = false), passive);
    // Scroll events of inner elements do not bubble; capturing catches them here.
    window.addEventListener('scroll', onLayout, { ...passive, capture: true });
    window.addEventListener('resize', onLayout, passive);
    return () => {
      stop.abort();
      cancelAnimationFrame(frame);
      target.current = undefined;
      setPlace(undefined);
    };
  }, [host, surfaceSelector, placement]);
  return { place, target };
}

/** A button beside a text that reads it from the paragraph under the pointer on. */
export function FocusRail({
  host,
  onFocusFrom,
  surfaceSelector = '[data-reading-surface]',
  shortcut,
  placement = 'inside',
  qaId = 'focus-rail',
}: FocusRailProps) {
  const { place, target } = useRail(host, { surfaceSelector, placement });
  if (!place) return null;
  // `bridge` is taken out so that the rest, `left` and `top`, can serve as the style.
  const { bridge, ...position } = place;
  return (
    <>
      {bridge && (
        <span aria-hidden data-focus-rail-part data-qa-id={`${qaId}-bridge`} className="absolute" style={bridge} />
      )}
      <div data-focus-rail-part data-qa-id={qaId} className="absolute z-1 size-9.5 p-0.75" style={position}>
        <Tooltip disableHoverablePopup>
          <TooltipTrigger
            render={
              <Button
                size="icon"
                variant="outline"
                aria-label="Read from here"
                data-qa-id={`${qaId}-button`}
                className="on-tint rounded-full bg-popover text-muted-foreground shadow-sm hover:text-foreground"
                // The keyboard stays where it is, and is there again after reading.
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => target.current && onFocusFrom(target.current)}
              >
                <BookOpen aria-hidden />
              </Button>
            }
          />
          <TooltipContent side="left">
            Read from here
            {shortcut && <Kbd>{shortcut}</Kbd>}
          </TooltipContent>
        </Tooltip>
      </div>
    </>
  );
}
