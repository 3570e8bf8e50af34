import { flushSync } from 'react-dom';
import { holdEye } from './holdEye';
import { CHUNK, putInPage, putSelectedInPage, takeOutOfPage } from '../../common/chunksInPage';
import { drawSelected } from '../../common/textSections';
import { followSections } from './followSections';
import { distanceTo, elementsIn, isInUse, isOutside, messageIdOf, type Range } from './messagesIn';

/** In heights of the view, above and below it. What lies between the two stays as it is. */
const MOUNT_MARGIN = 1.5;
const UNMOUNT_MARGIN = 4;

const MOUNTS_PER_FRAME = 3;
const UNMOUNTS_PER_FRAME = 10;
/** Of a chat that opens so many messages above the view have their words laid out in the same frame. */
const PLACED_PER_FRAME = 8;
/** After this no further message is drawn in the same frame. */
const ENOUGH_MS = 3;

export interface MessageWindowStore {
  isMounted(id: string): boolean;
  /** Hears whenever other messages of a chunk are to be drawn. */
  subscribe(chunkKey: string, listener: () => void): () => void;
  /** How high a message was when it was last drawn; undefined while it never was. */
  heightOf(id: string): number | undefined;
  /** Says that messages are to be drawn at once, unless the view is hidden. */
  mountAtOnce(ids: readonly string[]): void;
  /** Looks at what is near the view, now and whenever that changes. */
  follow(viewport: HTMLElement): () => void;
  /** The messages have changed. */
  schedule(): void;
  /** Whether the message that is drawn just now stands out of view. */
  isUnseen(): boolean;
}

const rangeAround = ({ top, bottom, height }: DOMRect, margin: number): Range => ({
  top: top - margin * height,
  bottom: bottom + margin * height,
});

/**
 * Decides which messages of a long chat are drawn: those near the view, the nearest first.
 *
 * @param isReady Whether a message can be drawn. It is asked again in the next frame.
 */
export function createMessageWindowStore(isReady: (id: string) => boolean): MessageWindowStore {
  const mounted = new Set<string>();
  const heights = new Map<string, number>();
  const listeners = new Map<string, () => void>();
  let viewport: HTMLElement | undefined;
  let frame = 0;
  let width = 0;
  let scrollTop = 0;
  let hasWaited = false;
  /** The thread was asked for a message that is to be drawn. */
  let isAwaited = false;
  let isUnseen = false;
  let isHidden = false;

  const schedule = () => {
    if (viewport) frame ||= requestAnimationFrame(measure);
  };
  // An answer that streams in scrolls by a line at a time, and each asked frame is one that a typed letter waits for.
  const scheduleOnceMoved = () => {
    if (viewport && Math.abs(viewport.scrollTop - scrollTop) > viewport.clientHeight / 4) schedule();
  };
  const notify = (message: Element) => listeners.get(message.parentElement?.dataset.chunk ?? '')?.();

  /** The messages near the view that are not drawn, the nearest first. */
  function findWanted(view: DOMRect, chunks: readonly Element[], near: Range) {
    return chunks
      .flatMap((chunk) => elementsIn(chunk.children, near))
      .flatMap((element) => {
        const id = messageIdOf(element);
        if (id === undefined || mounted.has(id)) return [];
        return { element, id, distance: distanceTo(view, element.getBoundingClientRect()) };
      })
      .sort((one, other) => one.distance - other.distance);
  }

  /** The drawn messages far from the view, with their heights. */
  function findFar(chunks: readonly Element[], range: Range) {
    return chunks
      .flatMap((chunk) => [...chunk.children])
      .flatMap((element) => {
        const id = messageIdOf(element);
        if (id === undefined || !mounted.has(id)) return [];
        const box = element.getBoundingClientRect();
        return isOutside(box, range) && !isInUse(element) ? { element, id, height: box.height } : [];
      });
  }

  /** Draws the nearest messages, as many as the frame has time for. */
  function draw(scroller: HTMLElement, wanted: ReturnType<typeof findWanted>): void {
    const startedAt = performance.now();
    for (const { element, id, distance } of wanted.slice(0, MOUNTS_PER_FRAME)) {
      isAwaited = !isReady(id);
      if (isAwaited) return;
      mounted.add(id);
      const drawMessage = () => flushSync(() => notify(element));
      isUnseen = distance > 0;
      if (isUnseen) drawMessage();
      else holdEye(scroller, element, drawMessage);
      isUnseen = false;
      if (performance.now() - startedAt > ENOUGH_MS) return;
    }
  }

  /** Takes some of the drawn messages back to their words. Answers whether that was all of them. */
  function takeBack(drawn: ReturnType<typeof findFar>): boolean {
    for (const { element, id, height } of drawn.slice(0, UNMOUNTS_PER_FRAME)) {
      if (height > 0) heights.set(id, height);
      mounted.delete(id);
      notify(element);
    }
    return drawn.length <= UNMOUNTS_PER_FRAME;
  }

  function measure(frameStartedAt: number): void {
    frame = 0;
    // Other work has taken this frame, as when a message has just come to the thread. The next one is for drawing them.
    hasWaited = !hasWaited && (isAwaited || performance.now() - frameStartedAt > ENOUGH_MS);
    isAwaited = false;
    if (hasWaited) return schedule();

    const scroller = viewport;
    const view = scroller?.getBoundingClientRect();
    // A hidden view has nothing near it.
    isHidden = view?.height === 0;
    if (!scroller || !view || isHidden) return;
    if (view.width !== width) heights.clear();
    ({ width } = view);

    const opening = [...scroller.querySelectorAll('[data-opening]')];
    for (const message of opening.slice(-PLACED_PER_FRAME)) message.removeAttribute('data-opening');
    if (opening.length > 0) return schedule();

    // Asking messages far away where they are would lay them out. So first the chunks, then what is in them. And first
    // all questions, then all changes: else each question lays out the page anew.
    const near = rangeAround(view, MOUNT_MARGIN);
    const far = rangeAround(view, UNMOUNT_MARGIN);
    const nearChunks = elementsIn(scroller.querySelectorAll(CHUNK), near);
    const drawnChunks = [...scroller.querySelectorAll(`${CHUNK}[data-near]`)];
    const leftChunks = drawnChunks.filter((chunk) => isOutside(chunk.getBoundingClientRect(), far));
    const way = Math.abs(scroller.scrollTop - scrollTop);
    ({ scrollTop } = scroller);
    putInPage(nearChunks);
    for (const chunk of nearChunks) chunk.toggleAttribute('data-near', true);
    // Nobody can read what flies past, and in the next frame it is gone.
    if (way > view.height / 2) return schedule();

    const wanted = findWanted(view, nearChunks, near);
    const left = findFar(drawnChunks, far);
    // Either takes a good part of a frame. What has gone far away can wait, as long as there is little of it.
    const isDrawing = wanted.length > 0 && left.length < UNMOUNTS_PER_FRAME;
    if (isDrawing) draw(scroller, wanted);
    const isDone = isDrawing ? left.length === 0 : takeBack(left);
    for (const chunk of isDone ? leftChunks : []) {
      if (isInUse(chunk)) continue;
      chunk.removeAttribute('data-near');
      takeOutOfPage(chunk);
    }
    // The long replies among them come next: where their parts stand is known once all messages have their place.
    if (wanted.length > 0 || !isDone || !followSections(scroller, view, near, far)) schedule();
  }

  return {
    isMounted: (id) => mounted.has(id),
    subscribe(chunkKey, listener) {
      listeners.set(chunkKey, listener);
      return () => listeners.delete(chunkKey);
    },
    heightOf: (id) => heights.get(id),
    mountAtOnce(ids) {
      for (const id of isHidden ? [] : ids) mounted.add(id);
    },
    follow(element) {
      viewport = element;
      const resizes = new ResizeObserver(schedule);
      resizes.observe(element);
      // What stood far below comes up when something is folded. An answer that grows only pushes it away.
      let height = 0;
      const folds = new ResizeObserver(([entry]) => {
        const before = height;
        height = entry?.contentRect.height ?? 0;
        if (height < before) schedule();
      });
      const messages = element.querySelector('[data-slot=aui_message-group]');
      if (messages) folds.observe(messages);
      element.addEventListener('scroll', scheduleOnceMoved, { passive: true });
      const putSelected = () => putSelectedInPage(element);
      for (const type of ['selectionchange', 'copy']) document.addEventListener(type, putSelected, { capture: true });
      const drawCopied = () => drawSelected(element);
      document.addEventListener('copy', drawCopied, { capture: true });
      schedule();
      return () => {
        viewport = undefined;
        document.removeEventListener('copy', drawCopied, { capture: true });
        cancelAnimationFrame(frame);
        frame = 0;
        resizes.disconnect();
        folds.disconnect();
        element.removeEventListener('scroll', scheduleOnceMoved);
        for (const type of ['selectionchange', 'copy']) {
          document.removeEventListener(type, putSelected, { capture: true });
        }
      };
    },
    schedule,
    isUnseen: () => isUnseen,
  };
}
