import { useAui, useAuiEvent, useThreadViewport, useThreadViewportStore } from '@assistant-ui/react';
import { ArrowDown } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, type WheelEvent } from 'react';
import { takeHold } from '../common/holdScrollAnchor';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { useSessionExtrasValue } from '../runtime/thread/sessionExtras';

/** A long way is jumped: nobody can read what would fly past. */
export const scrollBehaviorFor = ({ clientHeight }: HTMLElement, distance: number): 'instant' | 'smooth' =>
  distance > 1.5 * clientHeight ? 'instant' : 'smooth';

type ViewportStore = NonNullable<ReturnType<typeof useThreadViewportStore>>;

/** Whoever wants to see the end leaves what was brought into view before and is still held there. */
function goToEnd(store: ViewportStore): void {
  const { scrollToBottom, element } = store.getState();
  if (element.viewport) takeHold(element.viewport).abort();
  scrollToBottom({ behavior: 'instant' });
}

export function ScrollToBottomButton() {
  const isAtBottom = useThreadViewport(({ isAtBottom: value }) => value);
  const store = useThreadViewportStore();
  return (
    <TooltipIconButton
      tooltip="Scroll to bottom"
      variant="outline"
      size="icon-sm"
      data-qa-id="chat-scroll-to-bottom"
      disabled={isAtBottom}
      className="pointer-events-auto rounded-full bg-popover shadow-md disabled:invisible"
      onClick={() => goToEnd(store)}
    >
      <ArrowDown />
    </TooltipIconButton>
  );
}

function scrollsItself(element: Element, end: Element): boolean {
  if (element === end) return false;
  const { scrollHeight, clientHeight, parentElement } = element;
  const isLonger = scrollHeight > clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY);
  return isLonger || (parentElement !== null && scrollsItself(parentElement, end));
}

/** Turns the wheel over something that lies on the transcript into scrolling it, unless that scrolls by itself. */
export function scrollBehind(
  { target, currentTarget, deltaY, ctrlKey }: WheelEvent,
  viewport: HTMLElement | null,
): void {
  // What a menu of the composer tells comes here too, but its element stands elsewhere.
  const isOver = target instanceof Element && currentTarget.contains(target);
  if (isOver && !ctrlKey && !scrollsItself(target, currentTarget)) viewport?.scrollBy({ top: deltaY });
}

/** Brings a prompt into view that was sent here, wherever it was written, and then its answer. */
export function SendScrollController() {
  const aui = useAui();
  const store = useThreadViewportStore();
  useAuiEvent({ scope: 'thread', event: 'composer.send' }, ({ messageId }) => {
    if (messageId === undefined) goToEnd(store);
  });

  // An edited prompt comes once what stood after it is taken back. Where that fails, the agent does not work.
  const isEditing = useSessionExtrasValue((extras) => extras.isEditing) ?? false;
  const wasEditing = useRef(isEditing);
  useLayoutEffect(() => {
    const isOver = wasEditing.current && !isEditing;
    wasEditing.current = isEditing;
    if (isOver && aui.thread().getState().isRunning) goToEnd(store);
  }, [aui, store, isEditing]);
  return null;
}

/** The view no longer follows what is written: for the kit the reader scrolls up. */
export function leaveEnd(viewport: HTMLElement): void {
  viewport.scrollBy({ top: -2, behavior: 'instant' });
  viewport.dispatchEvent(new Event('scroll'));
}

/** Whoever selects words of an answer that still grows has them stay where they are. */
export function SelectionHold() {
  const aui = useAui();
  const store = useThreadViewportStore();
  useEffect(() => {
    const hold = () => {
      const { isAtBottom, element } = store.getState();
      const { viewport } = element;
      const selection = getSelection();
      const isInView = selection?.isCollapsed === false && viewport?.contains(selection.anchorNode);
      if (viewport && isAtBottom && isInView && aui.thread().getState().isRunning) leaveEnd(viewport);
    };
    document.addEventListener('selectionchange', hold);
    return () => document.removeEventListener('selectionchange', hold);
  }, [aui, store]);
  return null;
}

/**
 * Whoever follows the end still does after a zoom. That moves the view by a part of a pixel, and the kit takes a view that
 * moves up for a reader who scrolls.
 */
export function EndThroughZoom() {
  const store = useThreadViewportStore();
  useEffect(() => {
    // The browser tells of the new size just before it tells that the view has moved.
    const follow = () => store.getState().isAtBottom && requestAnimationFrame(() => goToEnd(store));
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, [store]);
  return null;
}

/**
 * A chat that was hidden and shows again is new to the kit, which would bring its end into view. Whoever had scrolled up
 * reads on where they were: for the kit they scroll up by a pixel once more.
 */
export function ReaderPlace() {
  const store = useThreadViewportStore();
  const wasAtEnd = useRef(true);
  useLayoutEffect(() => {
    let isBack = wasAtEnd.current;
    const frame = requestAnimationFrame(() => {
      const { viewport } = store.getState().element;
      for (const step of isBack ? [] : [1, -1]) {
        viewport?.scrollBy({ top: step, behavior: 'instant' });
        viewport?.dispatchEvent(new Event('scroll'));
      }
      isBack = true;
    });
    return () => {
      cancelAnimationFrame(frame);
      if (isBack) wasAtEnd.current = store.getState().isAtBottom;
    };
  }, [store]);
  return null;
}
