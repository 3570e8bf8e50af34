/*
 * Keeps the zoom and place of content inside a measured viewport, and hands out the style and
 * handlers that apply them. Once the viewport element is set, an effect measures it, and its size
 * together with the content's gives the fit scale. Wheel, drag, double click and the zoom
 * functions store a view through `change`, while `reset` clears it. An undefined `chosen` stands
 * for fitting, and a stored view is clamped anew at each render, so it follows changes of either
 * size.
 */
import { type CSSProperties, type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import {
  clampView,
  clampZoom,
  fitScale,
  isScale,
  type Point,
  type Size,
  type View,
  wheelFactor,
  zoomAround,
  ZOOM_STEP,
} from './panZoom';

interface PanZoomOptions {
  /** The content's own size; undefined while it is not known. */
  content: Size | undefined;
  /** The largest scale at which content is shown to fill the viewport. */
  maxFit?: number;
  /** What stays free on each side of content that fits. */
  padding?: number;
}

const CENTER: unique symbol = Symbol('center');

/** Lets the person zoom and move the content of a viewport. Until they do, the content fits, whatever its size becomes. */
export function useImagePanZoom({ content, maxFit = 1, padding = 24 }: PanZoomOptions) {
  // State instead of a ref, so that a new element causes a render and the effect that measures it
  // runs again.
  const [element, setViewportElement] = useState<HTMLElement | null>(null);
  const [viewport, setViewport] = useState<Size>();
  const [chosen, setChosen] = useState<View>();
  const [dragging, setDragging] = useState(false);
  const drag = useRef<{ pointerId: number; x: number; y: number }>(undefined);

  // Neither side falls below 1, so a viewport smaller than its padding gives no empty or negative
  // box: 40 px with a padding of 24 would be 40 - 48 = -8, and becomes 1.
  const box = viewport && {
    width: Math.max(1, viewport.width - 2 * padding),
    height: Math.max(1, viewport.height - 2 * padding),
  };
  const fit = content && box ? fitScale(content, box, maxFit) : 1;
  const viewOf = (view: View | undefined): View | undefined =>
    content && viewport && clampView(view ?? { scale: fit, x: 0, y: 0 }, content, viewport);
  const view = viewOf(chosen);

  /** Several events may come before the next drawing, so each begins with what the last one chose. */
  const change = (step: (view: View, center: Point) => View) =>
    setChosen((known) => {
      // While the content's or the viewport's size is unknown there is nothing to begin with, and
      // the step is dropped.
      const base = viewOf(known);
      return base && viewport ? viewOf(step(base, { x: viewport.width / 2, y: viewport.height / 2 })) : known;
    });
  const zoomTo = (scale: number, anchor: Point | typeof CENTER = CENTER) =>
    change((base, center) => zoomAround(base, clampZoom(scale, fit), anchor === CENTER ? center : anchor));
  const zoomBy = (factor: number, anchor: Point | typeof CENTER = CENTER) =>
    change((base, center) =>
      zoomAround(base, clampZoom(base.scale * factor, fit), anchor === CENTER ? center : anchor),
    );
  const panBy = (dx: number, dy: number) => change((base) => ({ ...base, x: base.x + dx, y: base.y + dy }));
  const reset = () => setChosen(undefined);
  // A chosen view counts too while its scale passes for the fit scale, wherever it has been moved.
  const isAtFit = chosen === undefined || (view !== undefined && isScale(view.scale, fit));

  const pointIn = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => {
    const { left = 0, top = 0 } = element?.getBoundingClientRect() ?? {};
    return { x: clientX - left, y: clientY - top };
  };

  const onWheel = useRef<(event: WheelEvent) => void>(undefined);
  // Without dependencies this runs after each render, so the listener that is attached once per
  // element finds functions that know the latest fit and sizes.
  useEffect(() => {
    onWheel.current = (event) => {
      event.preventDefault();
      const { deltaX, deltaY, deltaMode } = event;
      // Any vertical part means zooming at the pointer. Only a purely horizontal turn moves the
      // content, against the delta: a `deltaX` of 30 moves it 30 px to the left.
      if (deltaY !== 0) zoomBy(wheelFactor(deltaY, deltaMode), pointIn(event));
      else if (deltaX !== 0) panBy(-deltaX, 0);
    };
  });
  useEffect(() => {
    if (!element) return undefined;
    const measure = () => setViewport({ width: element.clientWidth, height: element.clientHeight });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    // React's own listener could not keep the page from scrolling.
    const listener = (event: WheelEvent) => onWheel.current?.(event);
    element.addEventListener('wheel', listener, { passive: false });
    return () => {
      observer.disconnect();
      element.removeEventListener('wheel', listener);
    };
  }, [element]);

  const endDrag = ({ pointerId, currentTarget }: PointerEvent<HTMLElement>) => {
    // The end of another pointer, such as a second finger, leaves the drag as it is.
    if (drag.current?.pointerId !== pointerId) return;
    drag.current = undefined;
    setDragging(false);
    if (currentTarget.hasPointerCapture(pointerId)) currentTarget.releasePointerCapture(pointerId);
  };

  const viewportHandlers = {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const { pointerId, pointerType, button, clientX: x, clientY: y, currentTarget } = event;
      if (pointerType === 'mouse' && button !== 0) return;
      event.stopPropagation();
      drag.current = { pointerId, x, y };
      setDragging(true);
      try {
        currentTarget.setPointerCapture(pointerId);
      } catch {
        // The pointer is gone already. Moving works without.
      }
    },
    onPointerMove({ pointerId, clientX: x, clientY: y }: PointerEvent<HTMLElement>) {
      const from = drag.current;
      if (from?.pointerId !== pointerId) return;
      // The place is replaced at each move, so `panBy` gets the distance since the last event:
      // from 100 over 110 to 125 gives 10, then 15.
      drag.current = { pointerId, x, y };
      panBy(x - from.x, y - from.y);
    },
    onPointerUp: endDrag,
    onPointerCancel: endDrag,
    onDoubleClick(event: MouseEvent<HTMLElement>) {
      event.preventDefault();
      // With a fit of 0.3 this asks for a scale of 1, with 0.8 for 1.6.
      if (isAtFit) zoomTo(Math.max(1, 2 * fit), pointIn(event));
      else reset();
    },
  };

  // With the origin at the top left corner, x and y are the place of that corner whatever the
  // scale. Content without a view is hidden, as its size or place is not known yet.
  const contentStyle: CSSProperties = view
    ? {
        position: 'absolute',
        left: 0,
        top: 0,
        width: content?.width,
        height: content?.height,
        transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})`,
        transformOrigin: '0 0',
      }
    : { position: 'absolute', visibility: 'hidden' };

  return {
    setViewportElement,
    scale: view?.scale ?? fit,
    isAtFit,
    dragging,
    zoomIn: () => zoomBy(ZOOM_STEP),
    zoomOut: () => zoomBy(1 / ZOOM_STEP),
    actualSize: () => zoomTo(1),
    reset,
    contentStyle,
    viewportHandlers,
  };
}
