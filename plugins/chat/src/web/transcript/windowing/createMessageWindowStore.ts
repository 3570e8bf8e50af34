import { flushSync } from 'react-dom';
import { holdEye } from './holdEye';
import { CHUNK, elementsIn, type Range } from './messagesIn';

const VIEWPORT = '[data-slot="aui_thread-viewport"], [data-slot="aui_readonly-thread-viewport"]';

/** In heights of the view, above and below it. What lies between the two stays as it is. */
const MOUNT_MARGIN = 1.5;
const UNMOUNT_MARGIN = 4;

const MOUNTS_PER_FRAME = 3;
/** After this no further message is drawn in the same frame. */
const ENOUGH_MS = 6;

export interface MessageWindowStore {
  isMounted(id: string): boolean;
  subscribe(id: string, listener: () => void): () => void;
  /** Watches the place of a message for as long as its element is there. */
  observe(id: string, element: HTMLElement): () => void;
  /** How high a message was when it was last drawn; undefined while it never was. */
  heightOf(id: string): number | undefined;
  /** Says that messages are to be drawn at once. */
  mountAtFirst(ids: readonly string[]): void;
  disconnect(): void;
}

/** The person types or selects something there. */
function isInUse(element: Element): boolean {
  const selection = getSelection();
  return (
    element.contains(document.activeElement) ||
    (selection !== null && !selection.isCollapsed && selection.containsNode(element, true))
  );
}

const rangeAround = ({ top, bottom, height }: DOMRect, margin: number): Range => ({
  top: top - margin * height,
  bottom: bottom + margin * height,
});

const isOutside = ({ top, bottom }: Range, range: Range) => bottom < range.top || top > range.bottom;

/**
 * Decides which messages of a long chat are drawn: those near the view, the nearest first.
 *
 * @param isReady Whether a message can be drawn. It is asked again in the next frame.
 */
export function createMessageWindowStore(isReady: (id: string) => boolean): MessageWindowStore {
  const mounted = new Set<string>();
  const heights = new Map<string, number>();
  const listeners = new Map<string, () => void>();
  const elements = new Map<string, HTMLElement>();
  const idOf = new WeakMap<Element, string>();
  let viewport: HTMLElement | undefined;
  let frame = 0;
  let width = 0;
  let hasWaited = false;

  const schedule = () => {
    frame ||= requestAnimationFrame(measure);
  };
  const resizes = new ResizeObserver(schedule);

  const disconnect = () => {
    cancelAnimationFrame(frame);
    frame = 0;
    viewport?.removeEventListener('scroll', schedule);
    resizes.disconnect();
    viewport = undefined;
  };

  function connect(): HTMLElement | undefined {
    if (viewport?.isConnected) return viewport;
    disconnect();
    const [element] = elements.values();
    viewport = element?.closest<HTMLElement>(VIEWPORT) ?? undefined;
    viewport?.addEventListener('scroll', schedule, { passive: true });
    if (viewport) resizes.observe(viewport);
    return viewport;
  }

  /** The messages near the view that are not drawn, the nearest first. */
  function findWanted(
    view: DOMRect,
    chunks: readonly Element[],
    near: Range,
  ): { element: Element; distance: number }[] {
    const distanceOf = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return Math.max(0, view.top - bottom, top - view.bottom);
    };
    return chunks
      .flatMap((chunk) => elementsIn(chunk.children, near))
      .filter((element) => !mounted.has(idOf.get(element) ?? ''))
      .map((element) => ({ element, distance: distanceOf(element) }))
      .sort((one, other) => one.distance - other.distance);
  }

  /** The drawn messages far from the view, with their heights. */
  function findFar(range: Range): { id: string; height: number }[] {
    return [...mounted].flatMap((id) => {
      const element = elements.get(id);
      const box = element?.getBoundingClientRect();
      return element && box && isOutside(box, range) && !isInUse(element) ? { id, height: box.height } : [];
    });
  }

  function measure(frameStartedAt: number): void {
    frame = 0;
    // Other work has taken this frame. The next one is for the messages, whatever comes.
    hasWaited = !hasWaited && performance.now() - frameStartedAt > ENOUGH_MS;
    if (hasWaited) return schedule();

    const scroller = connect();
    const view = scroller?.getBoundingClientRect();
    // A hidden view has nothing near it.
    if (!scroller || !view || view.height === 0) return;
    if (view.width !== width) heights.clear();
    ({ width } = view);

    // Asking messages far away where they are would lay them out. So first the chunks, then what is in them. And first
    // all questions, then all changes: else each question lays out the page anew.
    const near = rangeAround(view, MOUNT_MARGIN);
    const far = rangeAround(view, UNMOUNT_MARGIN);
    const nearChunks = elementsIn(scroller.querySelectorAll(CHUNK), near);
    const leftChunks = [...scroller.querySelectorAll(`${CHUNK}[data-near]`)].filter((chunk) =>
      isOutside(chunk.getBoundingClientRect(), far),
    );
    for (const chunk of nearChunks) chunk.setAttribute('data-near', '');
    const wanted = findWanted(view, nearChunks, near);
    const left = findFar(far);

    const startedAt = performance.now();
    for (const { element, distance } of wanted.slice(0, MOUNTS_PER_FRAME)) {
      const id = idOf.get(element);
      if (id === undefined || !isReady(id)) break;
      mounted.add(id);
      const draw = () => flushSync(() => listeners.get(id)?.());
      if (distance === 0) holdEye(scroller, element, draw);
      else draw();
      if (performance.now() - startedAt > ENOUGH_MS) break;
    }
    for (const { id, height } of left.slice(0, MOUNTS_PER_FRAME)) {
      if (height > 0) heights.set(id, height);
      mounted.delete(id);
      listeners.get(id)?.();
    }
    if (left.length <= MOUNTS_PER_FRAME) for (const chunk of leftChunks) chunk.removeAttribute('data-near');
    if (wanted.length > 0 || left.length > MOUNTS_PER_FRAME) schedule();
  }

  return {
    isMounted: (id) => mounted.has(id),
    subscribe(id, listener) {
      listeners.set(id, listener);
      return () => listeners.delete(id);
    },
    observe(id, element) {
      elements.set(id, element);
      idOf.set(element, id);
      schedule();
      return () => {
        if (elements.get(id) === element) elements.delete(id);
      };
    },
    heightOf: (id) => heights.get(id),
    mountAtFirst(ids) {
      for (const id of ids) mounted.add(id);
    },
    disconnect,
  };
}
