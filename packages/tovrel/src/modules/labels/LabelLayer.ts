/*
 * Turns a list of labels into positioned elements over a canvas and reports what became of each.
 * An update filters out labels that cannot show, writes and measures the rest, computes their
 * boxes, stacks those at the edges, settles overlaps and then shows or hides the elements.
 * Elements are kept by label key between updates, which also carries over whether a label was
 * shown and so steadies the overlap decisions. Pointer events are caught once at the root and
 * traced back to a label, with one label hovered at a time.
 */
import { isZoomedOut } from '../../core/frame/collectLabels';
import type { FrameLabel } from '../../core/frame/FrameRecord';
import { injectStyle } from '../injectStyle';
import { followPage } from './followPage';
import { LabelElement } from './LabelElement';
import { decideOverlaps, placeLabel, stackEdges, type LabelBox } from './placeLabels';

export interface LabelPointer {
  isInteractive: (label: FrameLabel) => boolean;
  onEvent: (kind: 'click' | 'over' | 'out', label: FrameLabel, event: MouseEvent | null) => void;
  /** Something has another size: draw again. */
  changed: () => void;
}
/**
 * Each label lands in exactly one of the six groups, so together they add up to the total.
 */
export interface LabelCounts {
  total: number;
  shown: number;
  overlapped: number;
  dimmed: number;
  occluded: number;
  offscreen: number;
  zoomedOut: number;
}
/**
 * Both ends are in CSS pixels from the view's left top, like the label boxes.
 */
export interface Leader {
  from: readonly [x: number, y: number];
  to: readonly [x: number, y: number];
  color: string;
  opacity: number;
}

const SVG = 'http://www.w3.org/2000/svg';
const STYLE = `
:where(.tovrel-label) { white-space: nowrap; }
:where(.tovrel-label[data-interactive]) { cursor: pointer; }
`;
/** Dimmed labels lie under all others. */
const SHOWN_LEVEL = 100_000;

/** The labels of a view: elements over its canvas, each beside its point. */
export class LabelLayer {
  /** What the last picture shows, for whoever copies it. */
  shown: HTMLElement[] = [];
  leaders: Leader[] = [];
  #root: HTMLElement | null = null;
  #lines: SVGSVGElement | null = null;
  #place = '';
  #overlays: readonly Element[] = [];
  /**
   * Filled and emptied together with the map below: this one finds a label's element again by key,
   * the other finds the label for an event target or a resized element.
   */
  readonly #entries = new Map<FrameLabel['key'], LabelElement>();
  readonly #entryOf = new Map<Element, LabelElement>();
  #hovered: LabelElement | null = null;
  #stopFollowing: (() => void) | null = null;
  /**
   * Watches only labels with content elements, since their size can change without a write. The
   * size is forgotten before asking for a new picture, so that picture measures again.
   */
  readonly #sizes = new ResizeObserver((changes) => {
    for (const { target } of changes) this.#entryOf.get(target)?.forgetSize();
    this.pointer.changed();
  });

  constructor(
    readonly canvas: HTMLCanvasElement,
    readonly pointer: LabelPointer,
  ) {}

  get root(): HTMLElement {
    // Made at first need, so a view that never has labels or overlays adds nothing to the page.
    return (this.#root ??= this.#makeRoot());
  }
  #makeRoot(): HTMLElement {
    injectStyle('tovrel-labels-style', STYLE);
    const root = document.createElement('div');
    root.className = 'tovrel-labels';
    // Pointer events pass through to the canvas except on interactive labels. The root forms its
    // own stacking context, so the large z-index values of labels do not compete with the rest of
    // the page.
    root.style.cssText = 'pointer-events: none; overflow: hidden; z-index: 0; isolation: isolate;';
    root.addEventListener('click', (event) => {
      const label = this.#entryAt(event.target)?.label;
      if (label) this.pointer.onEvent('click', label, event);
    });
    root.addEventListener('pointerover', (event) => this.#enter(this.#entryAt(event.target), event));
    root.addEventListener('pointerout', (event) => {
      // Moving between children of one label also fires pointerout; as long as the pointer goes to
      // something inside the hovered label, it has not left.
      const inside = event.relatedTarget instanceof Node && this.#hovered?.element.contains(event.relatedTarget);
      if (!inside && this.#entryAt(event.target) === this.#hovered) this.#leave(this.#hovered);
    });
    this.canvas.after(root);
    this.#stopFollowing = followPage(this);
    return root;
  }

  #entryAt(target: EventTarget | null): LabelElement | null {
    // Climbs from the innermost element to the root, because a label's content may have children
    // of its own. The first label met decides: if it is not interactive the answer is null, as it
    // is for overlays.
    for (let element = target as Element | null; element && element !== this.#root; element = element.parentElement) {
      const entry = this.#entryOf.get(element);
      if (entry) return entry.isInteractive ? entry : null;
    }
    return null;
  }
  #enter(entry: LabelElement | null, event: MouseEvent): void {
    // Pointerover bubbles from each child, so repeats within the hovered label are dropped.
    if (!entry || entry === this.#hovered) return;
    this.#hovered = entry;
    this.pointer.onEvent('over', entry.label, event);
  }
  #leave(entry: LabelElement | null): void {
    // Also called when a label is hidden, removed or no longer interactive, so that 'over' is
    // followed by 'out' without any pointer movement. Labels that are not hovered are ignored.
    if (!entry || entry !== this.#hovered) return;
    this.#hovered = null;
    this.pointer.onEvent('out', entry.label, null);
  }

  /** Lies over the canvas, wherever the page has put it. */
  follow(): void {
    const { canvas } = this;
    if (!this.#root) return;
    const position = getComputedStyle(canvas).position === 'fixed' ? 'fixed' : 'absolute';
    // offsetLeft reaches the canvas's border; adding clientLeft steps over it, matching
    // clientWidth, which leaves the border out.
    const left = canvas.offsetLeft + canvas.clientLeft;
    const top = canvas.offsetTop + canvas.clientTop;
    const place = `${position} ${left} ${top} ${canvas.clientWidth} ${canvas.clientHeight}`;
    // Runs at each update and page change, so styles are written only when the place differs.
    if (place === this.#place) return;
    this.#place = place;
    Object.assign(this.#root.style, {
      position,
      left: `${left}px`,
      top: `${top}px`,
      width: `${canvas.clientWidth}px`,
      height: `${canvas.clientHeight}px`,
    });
  }

  update(labels: readonly FrameLabel[], overlays: readonly Element[] = []): LabelCounts {
    const counts = {
      total: labels.length,
      shown: 0,
      overlapped: 0,
      dimmed: 0,
      occluded: 0,
      offscreen: 0,
      zoomedOut: 0,
    };
    this.shown = [];
    this.leaders = [];
    // Once a root exists, an empty list must still go through, or the labels of the last picture
    // would remain.
    if (!this.#root && labels.length + overlays.length === 0) return counts;
    // Creates the root if there is none. It has to come before follow, which does nothing without
    // a root.
    this.#placeOverlays(overlays);
    this.follow();
    const { width, height } = this.canvas.getBoundingClientRect();

    const candidates = labels.filter((label) => {
      const { style, visible, occluded = false } = label;
      // The first reason that fits is the one counted. An occluded label is dropped here only if
      // its overlap is 'hide'; the others go on as covered, where 'dim' ends up dimmed and 'show'
      // is shown.
      const fate = !visible
        ? 'offscreen'
        : isZoomedOut(label, height)
          ? 'zoomedOut'
          : occluded && style.overlap === 'hide'
            ? 'occluded'
            : null;
      if (fate) counts[fate] += 1;
      return fate === null;
    });
    const entries = candidates.map((label) => this.#entryFor(label));
    // Given all labels and not just the candidates: one that is merely offscreen keeps its element
    // and size for its return.
    this.#removeGone(labels);
    this.#measure(entries);

    const boxes = entries.map((entry): LabelBox => {
      const { ndc, depth, occluded = false, style } = entry.label;
      // Maps -1..1 with y up to pixels with y down. In a view of 800 by 600, ndc (0.5, 0.5)
      // becomes (600, 150).
      const anchor = [(ndc[0] / 2 + 0.5) * width, (0.5 - ndc[1] / 2) * height] as const;
      const size = { width: entry.width, height: entry.height };
      const at = placeLabel(anchor, size.width, size.height, style, width);
      const { edge, overlap } = style;
      const priority = style.priority as number;
      return { ...at, ...size, anchor, edge, overlap, priority, depth, sticky: entry.isShown, covered: occluded };
    });
    // Changes left, top and width of the edge boxes in place, so overlaps must be decided
    // afterwards.
    stackEdges(boxes, height);
    const decisions = decideOverlaps(boxes);

    // Begins with every kept element, including those of labels filtered out above; whatever is
    // shown or dimmed leaves the set and the rest is hidden. The boxes have already taken isShown
    // as sticky, so it can be reset now.
    const hidden = new Set(this.#entries.values());
    for (const entry of hidden) entry.isShown = false;
    entries.forEach((entry, i) => {
      const decision = decisions[i]!;
      entry.isShown = decision === 'show';
      if (decision === 'hide') {
        counts.overlapped += 1;
        return;
      }
      hidden.delete(entry);
      counts[decision === 'show' ? 'shown' : 'dimmed'] += 1;
      this.#show(entry, boxes[i]!, decision === 'dim');
    });
    for (const entry of hidden) {
      this.#leave(entry);
      entry.hide();
    }
    return counts;
  }

  #placeOverlays(overlays: readonly Element[]): void {
    const { root } = this;
    // Overlays already in the root are not appended again, which would move them to the end.
    for (const element of overlays) if (element.parentNode !== root) root.append(element);
    for (const element of this.#overlays) if (!overlays.includes(element)) element.remove();
    this.#overlays = overlays;
  }

  #entryFor(label: FrameLabel): LabelElement {
    let entry = this.#entries.get(label.key);
    if (!entry) {
      entry = new LabelElement(label);
      this.#entries.set(label.key, entry);
      this.#entryOf.set(entry.element, entry);
      this.root.append(entry.element);
    }
    const hadContent = entry.hasContent;
    entry.write(label);
    // Observation follows the label's own div, so swapping one content element for another needs
    // no change; only gaining or losing content does.
    if (entry.hasContent && !hadContent) this.#sizes.observe(entry.element);
    else if (hadContent && !entry.hasContent) this.#sizes.unobserve(entry.element);
    return entry;
  }

  #removeGone(labels: readonly FrameLabel[]): void {
    const present = new Set(labels.map(({ key }) => key));
    for (const [key, entry] of this.#entries) {
      if (present.has(key)) continue;
      this.#leave(entry);
      this.#sizes.unobserve(entry.element);
      entry.remove();
      this.#entries.delete(key);
      this.#entryOf.delete(entry.element);
    }
  }

  /** All new ones are made visible before the first is measured: the page is laid out once. */
  #measure(entries: readonly LabelElement[]): void {
    // Labels whose size is still known are skipped, even if they were hidden in between.
    const unmeasured = entries.filter(({ width }) => width < 0);
    for (const entry of unmeasured) entry.prepareToMeasure();
    for (const entry of unmeasured) entry.measure();
  }

  #show(entry: LabelElement, box: LabelBox, dimmed: boolean): void {
    const { label } = entry;
    const interactive = this.pointer.isInteractive(label);
    // Once the flag is off, #entryAt no longer returns this label and a later pointerout could not
    // end the hover.
    if (entry.isInteractive && !interactive) this.#leave(entry);
    entry.isInteractive = interactive;
    this.shown.push(entry.element);
    // Nearer labels get higher levels. Depth 12.34 gives 98766 when dimmed and 198766 when shown.
    // From depth 1000 on, near is 0, and dimmed labels are capped at 99999, below the lowest shown
    // level.
    const near = Math.max(0, Math.round(SHOWN_LEVEL - box.depth * 100));
    const level = dimmed ? Math.min(near, SHOWN_LEVEL - 1) : SHOWN_LEVEL + near;
    entry.show(box, dimmed, level);
    if (!label.style.leader) {
      entry.removeLeader();
      return;
    }
    const leader = entry.drawLeader(this.#lineLayer(), box, dimmed ? 0.4 : 1);
    if (leader) this.leaders.push(leader);
  }

  #lineLayer(): SVGSVGElement {
    if (this.#lines) return this.#lines;
    const lines = document.createElementNS(SVG, 'svg');
    lines.setAttribute('class', 'tovrel-leaders');
    lines.style.cssText =
      'position: absolute; left: 0; top: 0; width: 100%; height: 100%; overflow: visible; z-index: 0;';
    // Placed first with z-index 0, so that even a label at level 0 is painted over the lines.
    this.root.prepend(lines);
    this.#lines = lines;
    return lines;
  }

  dispose(): void {
    this.#stopFollowing?.();
    this.#stopFollowing = null;
    // The hover is dropped here without an 'out' call.
    this.#hovered = null;
    this.#sizes.disconnect();
    for (const element of this.#overlays) element.remove();
    this.#overlays = [];
    this.#root?.remove();
    this.#root = null;
    this.#lines = null;
    // A later update can build a new root; with the old place remembered, follow would take it for
    // already positioned.
    this.#place = '';
    this.#entries.clear();
    this.#entryOf.clear();
    this.shown = [];
    this.leaders = [];
  }
}
