/*
 * Runs a drag from press to release with plain DOM listeners. A press on the canvas registers
 * window listeners; once the pointer has gone far enough, lift creates the ghost and measures the
 * field, and from then on each move resolves a target and renews the preview if its drop changed.
 * Release, cancel, Escape, blur and resize all go through end, which cleans up and then reports
 * either the shown drop or a return. One drag runs at a time, held by endDrag.
 */
import type { Arrangement } from '@vorn/plugin-work-sessions/contracts';
import type { PaneDrop } from '../layout/applyPaneDrop';
import { DragGhost, showDropPreview } from './DropPreview';
import { measureField, tabScroller } from './measureField';
import { type DropTarget, type Point, resolveDropTarget } from './resolveDropTarget';
import './drag.css';

/** Hands that shake move a little while they click. */
const THRESHOLD = 16;
/**
 * Within 28 pixels of either end of the tabs, they scroll by 8 pixels per animation frame.
 */
const SCROLL_ZONE = 28;
const SCROLL_STEP = 8;

interface DragOptions {
  arrangement: () => Arrangement;
  /** Whether the drop would change anything. */
  canDrop: (drop: PaneDrop) => boolean;
  onDrop: (drop: PaneDrop) => void;
  /** What was dragged stays where it was. */
  onReturn: () => void;
}

/** What a press takes hold of: a tab, or a whole group by its handle. Buttons on tabs start no drag. */
function sourceAt(target: EventTarget | null): { kind: 'pane' | 'group'; element: HTMLElement } | undefined {
  if (!(target instanceof Element)) return undefined;
  // The handle is looked up first, so a press on it takes the group even where a tab is around it.
  const group = target.closest('[data-pane-group-handle]')?.closest<HTMLElement>('[data-pane-group-id]');
  if (group) return { kind: 'group', element: group };
  const tab = target.closest('[role=tab]')?.closest<HTMLElement>('[data-pane-tab]');
  return tab && tab.dataset['poppedOut'] === undefined ? { kind: 'pane', element: tab } : undefined;
}

/** Letting go of what was dragged is no click on it, however long the drag is over by then. */
function swallowClick(element: HTMLElement): void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  const swallow = (event: MouseEvent) => {
    listeners.abort();
    // Clicks from the keyboard have a detail of 0 and pass. The capture phase on the window lets
    // this run ahead of the handlers on the tab.
    if (event.detail > 0 && element.contains(event.target as Node)) event.stopImmediatePropagation();
  };
  addEventListener('click', swallow, options);
  // A new press means that the drag brought no click, so the click that follows is a real one and
  // must get through.
  addEventListener('pointerdown', () => listeners.abort(), options);
}

/** Lets people drag the tabs and groups of a canvas. Nothing in a pane is drawn anew meanwhile. */
export function watchPaneDrags(
  canvas: HTMLElement,
  { arrangement, canDrop, onDrop, onReturn }: DragOptions,
): () => void {
  let endDrag: (() => void) | undefined;

  function begin(press: PointerEvent): void {
    const source = press.button === 0 ? sourceAt(press.target) : undefined;
    if (!source) return;
    // A press with another pointer would otherwise leave the earlier drag's listeners, ghost and
    // preview in place.
    endDrag?.();
    const { kind, element } = source;
    const pressed = press.target as HTMLElement;
    const listeners = new AbortController();
    let ghost: DragGhost | undefined;
    // Set by lift; follow and scrollTabs must not run before it.
    let field: ReturnType<typeof measureField>;
    let shown: { target: DropTarget; clear: () => void } | undefined;
    let scrolling = 0;

    const hidePreview = () => {
      shown?.clear();
      shown = undefined;
    };
    const end = (drop?: PaneDrop) => {
      endDrag = undefined;
      listeners.abort();
      // A scroll frame still waiting would call follow after the end and show a preview that
      // nobody removes.
      cancelAnimationFrame(scrolling);
      hidePreview();
      // The pointer never went far enough, so this was a plain press: its click goes through and
      // neither callback runs.
      if (!ghost) return;
      ghost.remove();
      delete canvas.dataset['paneDragging'];
      delete element.dataset['draggedPane'];
      pressed.releasePointerCapture(press.pointerId);
      swallowClick(element);
      if (drop) onDrop(drop);
      else onReturn();
    };
    const cancel = () => end();
    const lift = () => {
      const tabs = [...element.querySelectorAll('[data-pane-tab]')];
      // The ghost of a group shows the tab named by the group's data-pane-id, or the first one if
      // none matches.
      const shownTab = tabs.find((tab) => tab.getAttribute('data-pane-tab') === element.dataset['paneId']) ?? tabs[0];
      ghost = kind === 'group' ? new DragGhost(shownTab ?? null, tabs.length) : new DragGhost(element, undefined);
      // Must come before the first preview, whose shifted groups and tabs would otherwise be
      // measured as their real places.
      field = measureField(canvas, arrangement(), source);
      // Pages in frames would take the pointer otherwise.
      pressed.setPointerCapture(press.pointerId);
      canvas.dataset['paneDragging'] = 'true';
      element.dataset['draggedPane'] = 'true';
    };
    const follow = (pointer: Point) => {
      const now = field();
      const target = resolveDropTarget(now, pointer, shown?.target);
      // The same drop object means the preview is still right. Only the stored target is replaced,
      // so that its newer point counts for the next move.
      if (target && shown && target.drop === shown.target.drop) shown.target = target;
      else {
        hidePreview();
        // A drop that would change nothing is not stored as shown, so releasing there counts as a
        // return.
        if (target && ghost && canDrop(target.drop)) {
          shown = { target, clear: showDropPreview(canvas, now, target, ghost.title) };
        }
      }
      scrollTabs(pointer);
    };
    /** Near the ends of a strip its other tabs come into view. */
    const scrollTabs = (pointer: Point) => {
      // Keeps a single scroll loop going, however many moves arrive within a frame.
      cancelAnimationFrame(scrolling);
      const group = field().groups.find(
        ({ strip }) =>
          pointer.x >= strip.left && pointer.x <= strip.right && pointer.y >= strip.top && pointer.y <= strip.bottom,
      );
      const scroller = group && tabScroller(canvas.querySelector(`[data-pane-group-id="${CSS.escape(group.id)}"]`));
      if (kind === 'group' || !scroller) return;
      const { left, right } = scroller.getBoundingClientRect();
      const direction = pointer.x < left + SCROLL_ZONE ? -1 : pointer.x > right - SCROLL_ZONE ? 1 : 0;
      if (direction === 0) return;
      // Calling follow asks for the next frame in turn, so the tabs go on scrolling under a
      // pointer that rests. The loop stops when scrollLeft no longer changes, at the end of the
      // strip.
      scrolling = requestAnimationFrame(() => {
        const before = scroller.scrollLeft;
        scroller.scrollLeft += direction * SCROLL_STEP;
        if (scroller.scrollLeft === before) return;
        // The tabs have moved beneath the preview. Clearing it first makes follow resolve afresh
        // instead of holding on to the former place.
        hidePreview();
        follow(pointer);
      });
    };

    const { signal } = listeners;
    const ifSame = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === press.pointerId) handle(event);
    };
    addEventListener(
      'pointermove',
      ifSame((event) => {
        // Its pane was closed, or its session hidden.
        if (!element.isConnected || !canvas.checkVisibility()) return end();
        // Moving 10 each way is a distance of about 14 and does nothing yet; 12 each way is about
        // 17 and lifts. Once lifted, coming back to the start does not end the drag.
        if (!ghost && Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) < THRESHOLD) return;
        event.preventDefault();
        if (!ghost) lift();
        const pointer = { x: event.clientX, y: event.clientY };
        ghost?.moveTo(pointer);
        follow(pointer);
      }),
      { signal },
    );
    addEventListener(
      'pointerup',
      ifSame(() => {
        // Takes the drop that was last shown and does not resolve again, so people get what the
        // preview promised.
        end(element.isConnected && canvas.checkVisibility() ? shown?.target.drop : undefined);
      }),
      { signal },
    );
    addEventListener('pointercancel', ifSame(cancel), { signal });
    addEventListener(
      'keydown',
      (event) => {
        // Before the lift there is nothing to cancel, and Escape keeps its usual meaning.
        if (event.key !== 'Escape' || !ghost) return;
        // It must not stop the agent, too.
        event.preventDefault();
        event.stopImmediatePropagation();
        end();
      },
      { signal, capture: true },
    );
    addEventListener('blur', cancel, { signal });
    // The measured boxes no longer fit after a resize, so the drag is given up.
    addEventListener('resize', cancel, { signal });
    endDrag = cancel;
  }

  canvas.addEventListener('pointerdown', begin);
  return () => {
    // A drag still running at this point is ended as a return.
    endDrag?.();
    canvas.removeEventListener('pointerdown', begin);
  };
}
