import { columnPositions, type Layout, revealScrollLeft } from '@vorn/plugin-work-sessions/contracts';
import { type PointerEvent, type RefObject, useEffect, useRef } from 'react';
import { CarouselMotion } from './CarouselMotion';
import './carousel.css';

/** Room for the hairline around a group. */
const TRACK_PADDING = 1;

const INTERACTIVE =
  'a, button, input, textarea, select, summary, option, [contenteditable=true], [role=button], [role=treeitem], [role=option], [role=menuitem], [role=separator], [role=textbox], [role=slider], [data-type=item]';

/** Whether a press takes hold of the track itself. */
function isPanGesture({ button, target }: PointerEvent): boolean {
  if (button === 1) return true;
  const nearest = (target as Element).closest(`${INTERACTIVE}, [data-pan-surface]`);
  return button === 0 && nearest instanceof HTMLElement && nearest.dataset['panSurface'] === 'true';
}

/** On Linux the release of the middle button pastes what is selected anywhere, into whatever has the keyboard. */
function refusePaste(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Brings the active group into view, and lets people move the track by wheel and by drag. Whoever has moved it is not
 * called back to the same group.
 */
export function useCarousel(
  canvas: RefObject<HTMLDivElement | null>,
  isOn: boolean,
  layout: Layout,
  activeGroupId: string | undefined,
) {
  const track = useRef<HTMLDivElement>(null);
  const motion = useRef<CarouselMotion>(undefined);
  const revealed = useRef<{ groupId: string | undefined; hasMoved: boolean }>({ groupId: undefined, hasMoved: false });

  useEffect(() => {
    const [root, element] = [canvas.current, track.current];
    if (!isOn || !root || !element) return undefined;
    const spring = new CarouselMotion(element);
    motion.current = spring;
    const listeners = new AbortController();
    const { signal } = listeners;
    const noteMove = () => {
      spring.stop();
      revealed.current.hasMoved = true;
    };
    root.addEventListener('wheel', noteMove, { signal, capture: true, passive: true });

    const pan = (event: WheelEvent) => {
      const isVertical = Math.abs(event.deltaX) <= Math.abs(event.deltaY);
      if (!event.shiftKey || !isVertical || event.deltaY === 0 || element.scrollWidth <= element.clientWidth) return;
      event.preventDefault();
      element.scrollLeft += event.deltaY;
    };
    // It may prevent scrolling, which would then wait for the page in every chat: so it exists only while it is needed.
    const release = () => {
      delete root.dataset['carouselCapture'];
      root.removeEventListener('wheel', pan, { capture: true });
    };
    const follow = ({ key }: KeyboardEvent) => {
      if (key !== 'Shift') return;
      root.dataset['carouselCapture'] = 'true';
      root.addEventListener('wheel', pan, { capture: true, passive: false });
    };
    addEventListener('keydown', follow, { signal, capture: true });
    addEventListener('keyup', ({ key }) => key === 'Shift' && release(), { signal, capture: true });
    addEventListener('blur', release, { signal });
    return () => {
      listeners.abort();
      release();
      spring.stop();
      motion.current = undefined;
    };
  }, [canvas, isOn]);

  useEffect(() => {
    const element = track.current;
    const group = layout.groups.find(({ id }) => id === activeGroupId);
    if (!isOn || !element || !group || group.pinned) return;
    if (revealed.current.groupId !== group.id) revealed.current = { groupId: group.id, hasMoved: false };
    else if (revealed.current.hasMoved) return;
    const onTrack = { ...layout, groups: layout.groups.filter(({ pinned }) => !pinned) };
    const position = columnPositions(onTrack, TRACK_PADDING).find(({ id }) => id === group.id);
    if (!position) return;
    const { scrollLeft, clientWidth: viewportWidth } = element;
    const target = revealScrollLeft({ group: position, scrollLeft, viewportWidth, occludedLeft: 0 });
    if (target !== scrollLeft) motion.current?.glideTo(target);
  }, [isOn, layout, activeGroupId]);

  // Presses inside of a pane do not arrive here: its content is drawn elsewhere and only stands in the track.
  const onPointerDown = (press: PointerEvent<HTMLDivElement>) => {
    if (!isOn) return;
    motion.current?.stop();
    revealed.current.hasMoved = true;
    if (!isPanGesture(press)) return;
    press.preventDefault();
    const { currentTarget: element, pointerId, clientX } = press;
    const start = element.scrollLeft;
    element.setPointerCapture(pointerId);
    element.dataset['panning'] = 'true';
    const listeners = new AbortController();
    const end = () => {
      delete element.dataset['panning'];
      listeners.abort();
      // It comes with the release, after all that tells of that.
      setTimeout(() => removeEventListener('paste', refusePaste, { capture: true }));
    };
    const { signal } = listeners;
    if (press.button === 1) addEventListener('paste', refusePaste, { capture: true });
    const move = (event: globalThis.PointerEvent) => {
      element.scrollLeft = start - (event.clientX - clientX);
    };
    element.addEventListener('pointermove', move, { signal });
    for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'])
      element.addEventListener(type, end, { signal });
  };
  return { track, onPointerDown };
}
