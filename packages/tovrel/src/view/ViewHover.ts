/*
 * Decides what counts as hovered and tells those who depend on it. Changes from the pointer, a
 * label or the keys mark the state as stale; update() then chooses one source, finds a hit and
 * passes it to #set, which moves the tooltip, sets the cursor and calls handlers if the thing
 * changed. A pick may be answered later by the graphics card, so the answer is checked against the
 * state at that time. Clicks take a separate path with a pick of their own. Settings such as tint
 * and tooltip are read from the nearest node upwards, with the view's own as fallback.
 */
import { checkEnum, describeValue, throwTovrelError } from '../core/checks';
import type { FrameHighlight, FrameLabel } from '../core/frame/FrameRecord';
import { lazyModule } from '../core/lazyModule';
import { Color, type ColorInput } from '../core/materials';
import type { Hit, HitHandler, Node, TooltipContent, TooltipFunction } from '../core/scene';
import type { Tooltip } from '../modules/tooltip/Tooltip';
import { frameForGpu, hitFromGpu, pick, pointerPoint, type PointerPoint } from './picking/pickAt';
import type { ViewHost } from './ViewHost';

export type ViewEvent = 'click' | 'hover';

const HIGHLIGHT_AMOUNT = 0.45;
/** Who uses keys must see where they are. */
const FOCUS_TINT = new Color('#ffcc00');
const HOVER_ALIASES = [
  'mouseover',
  'mouseenter',
  'mousemove',
  'pointermove',
  'pointerover',
  'pointerenter',
  'mouseleave',
  'pointerleave',
];
const CLICK_ALIASES = ['tap', 'pick', 'select', 'pointerdown', 'mousedown'];

/** The node, then all above it. */
export function* chainOf(node: Node | undefined): Generator<Node> {
  for (let above: Node | null = node ?? null; above; above = above.parent) yield above;
}
/**
 * The nearest node wins. Only null sends the search on to the parent, so another falsy value such
 * as false ends it and is returned.
 */
function findInChain<Found>(node: Node | undefined, read: (node: Node) => Found | null): Found | null {
  for (const above of chainOf(node)) {
    const found = read(above);
    if (found !== null) return found;
  }
  return null;
}
const handlersOf = (event: ViewEvent, hit: Hit | null) =>
  [...chainOf(hit?.node)].flatMap((node) => node.handlersFor(event));

/**
 * For points, another face means another point and so another thing. For other nodes the face is
 * ignored, so gliding over one mesh is no change.
 */
function isSameThing(a: Hit | null, b: Hit | null): boolean {
  if (!a || !b) return a === b;
  const samePoint = !('drawMode' in a.node && a.node.drawMode === 'points') || a.face === b.face;
  return a.node === b.node && a.instance === b.instance && a.datum === b.datum && samePoint;
}

/**
 * The aliases are tested before the enum check, so that a familiar DOM name gets an error that
 * tells which event to use.
 */
function checkEvent(event: string, handler: unknown): void {
  if (HOVER_ALIASES.includes(event)) {
    const text = "use 'hover', which fires as the thing under the pointer changes (null when it leaves)";
    throwTovrelError('View', `on('${event}') - ${text}`);
  }
  if (CLICK_ALIASES.includes(event)) throwTovrelError('View', `on('${event}') - use 'click'`);
  checkEnum('View', 'event', event, ['click', 'hover']);
  if (typeof handler === 'function') return;
  throwTovrelError('View', `on('${event}', fn) needs a function, got ${describeValue(handler)}`);
}

/** What lies under the pointer, and who hears of it: handlers, the tooltip, the cursor and the tint. */
export class ViewHover {
  /**
   * Replaced at each #set, even when the thing stays the same, so its point can be newer than what
   * handlers last heard.
   */
  current: Hit | null = null;
  /** Null while the pointer is elsewhere. */
  pointer: PointerPoint | null = null;
  isButtonDown = false;
  /** What keys have come to. It counts as hovered. */
  focus: Hit | null = null;
  /** To be looked at again with the next frame. */
  isStale = false;
  /** The picture itself shows what is hovered. */
  isShown = false;
  readonly #handlers: Record<ViewEvent, Set<HitHandler>> = { click: new Set(), hover: new Set() };
  /**
   * The hit of the label under the pointer. It goes before a pick, because a label lies over the
   * picture.
   */
  #overLabel: Hit | null = null;
  /** The graphics card has been asked and has not answered yet. */
  #isPicking = false;
  #highlight: Color | null = null;

  #describe: TooltipFunction | null = null;
  #tooltipClass = '';
  #tooltip: Tooltip | null = null;
  readonly #requestTooltip = lazyModule('tooltips', () => import('../modules/tooltip/Tooltip'));
  #disposed = false;

  constructor(readonly host: ViewHost) {}

  /** The view itself answers for whatever is hovered or clicked. */
  get isViewWide(): boolean {
    return this.#handlers.click.size > 0 || this.#handlers.hover.size > 0 || this.#describe !== null;
  }
  get viewWide(): { hover: number; click: number; tooltip: boolean } {
    const { hover, click } = this.#handlers;
    return { hover: hover.size, click: click.size, tooltip: this.#describe !== null };
  }
  get isWanted(): boolean {
    return this.isViewWide || this.isShown || this.#highlight !== null || Boolean(this.host.lastFrame?.interactive);
  }
  get #answersClicks(): boolean {
    return this.#handlers.click.size > 0 || Boolean(this.host.lastFrame?.interactive);
  }

  look(): void {
    if (!this.isWanted) return;
    this.isStale = true;
    this.host.requestFrame();
  }

  /**
   * The handlers form a set: a function added twice is called once, and the first remover that
   * runs takes it out.
   */
  on(event: ViewEvent, handler: HitHandler): () => void {
    checkEvent(event, handler);
    this.#handlers[event].add(handler);
    this.look();
    return () => void this.#handlers[event].delete(handler);
  }

  get highlight(): Color | null {
    return this.#highlight;
  }
  set highlight(value: ColorInput | null) {
    this.#highlight = value === null ? null : Color.fromInput(value, 'View');
    this.isStale = true;
  }

  /**
   * The order is the precedence: key focus, then a label, then the pointer. A held button leaves
   * nothing hovered unless one of the first two applies.
   */
  update(): void {
    this.isStale = false;
    if (!this.isWanted) return;
    if (this.focus) this.#set(this.focus, this.#placeOf(this.focus));
    else if (this.#overLabel) this.#set(this.#overLabel);
    else if (this.pointer && !this.isButtonDown) this.#askUnder(this.pointer);
    else this.#set(null);
  }

  /** In a large scene the answer comes some frames later: nothing waits for the graphics card. */
  #askUnder(pointer: PointerPoint): void {
    const { host } = this;
    const frame = frameForGpu(host);
    // One question at a time. Staying stale makes a later update ask again with the pointer's
    // newer position.
    if (frame && this.#isPicking) {
      this.isStale = true;
      return;
    }
    const answer = frame && host.renderer.pickAsync(frame, pointer.x, pointer.y);
    // Without a frame for the graphics card, or without a promise from it, the pick is made at
    // once.
    if (!answer) {
      this.#set(pick(host, pointer));
      return;
    }
    this.#isPicking = true;
    void answer.then((found) => {
      this.#isPicking = false;
      if (this.#disposed) return;
      // Meanwhile the thing may have gone, or the pointer, or something else counts as hovered.
      const isThere = found !== null && this.pointer !== null && [...chainOf(found.item.node)].includes(host.scene);
      // Something with precedence took over while the card was busy, so its answer is dropped and
      // the next update decides.
      if (this.focus || this.#overLabel || this.isButtonDown) this.isStale = true;
      else this.#set(isThere ? hitFromGpu(host, found, frame) : null);
      host.requestFrame();
    });
  }

  /**
   * Keys have no pointer position, so the tooltip is placed at the projected point. With a
   * projected x of 0.5, a width of 800 and a canvas that starts at 20, x is 400 and clientX is
   * 420.
   */
  #placeOf({ point }: Hit): PointerPoint {
    const { canvas, camera, size } = this.host;
    const { left, top } = canvas.getBoundingClientRect();
    const place = camera.project(point);
    const [x, y] = [place.x * size.width, place.y * size.height];
    return { x, y, clientX: left + x, clientY: top + y, event: null };
  }

  #set(hit: Hit | null, pointer = this.pointer): void {
    const { host } = this;
    const before = this.current;
    this.current = hit;
    if (pointer && hit) this.#tooltip?.show(hit, pointer.clientX, pointer.clientY);
    else this.#tooltip?.hide();
    // The tooltip was handled before this return because it has to follow a hit that moves along
    // the same thing.
    if (isSameThing(before, hit)) return;
    host.sceneMayHaveMoved();
    // A redraw is needed both when an old tint must go and when a new one must come.
    if (this.isShown || this.#highlightOf(before) || this.#highlightOf(hit)) host.invalidate();
    if (this.#answersClicks) host.canvas.style.cursor = this.#cursorFor(hit);
    const heard = handlersOf('hover', hit);
    // Moving from one child to its sibling, a handler on their parent is in both lists: it gets
    // only the new hit, not null in between. A handler found only in the old chain gets null.
    for (const left of handlersOf('hover', before)) if (!heard.includes(left)) left(null);
    for (const handler of heard) handler(hit);
    const event = pointer?.event ?? null;
    for (const handler of this.#handlers.hover) handler(hit, event);
  }

  #cursorFor(hit: Hit | null): string {
    if (!hit) return '';
    // Dragging goes before clicking, and an empty string takes the inline cursor away again.
    if (findInChain(hit.node, ({ onDrag }) => onDrag)) return 'grab';
    return this.#handlers.click.size > 0 || handlersOf('click', hit).length > 0 ? 'pointer' : '';
  }

  click(event: MouseEvent): void {
    if (this.#answersClicks) this.#click(pick(this.host, event), event);
  }
  /**
   * Handlers on nodes need a hit, while those of the view also hear a click on nothing, as null.
   */
  #click(hit: Hit | null, event: Event | null): void {
    if (hit) for (const handler of handlersOf('click', hit)) handler(hit);
    for (const handler of this.#handlers.click) handler(hit, event);
  }
  press(hit: Hit): void {
    this.#click(hit, null);
  }

  /** The tint of what is under the pointer. */
  get highlighted(): FrameHighlight | null {
    return this.#highlightOf(this.current);
  }
  #highlightOf(hit: Hit | null): FrameHighlight | null {
    if (!hit) return null;
    const chosen = findInChain(hit.node, ({ highlight }) => highlight) ?? this.#highlight;
    // The focus tint applies only if no colour was chosen, and only to the very hit object that
    // the keys hold.
    const color = chosen || (hit === this.focus && FOCUS_TINT);
    if (!color) return null;
    const amount = findInChain(hit.node, ({ highlightAmount }) => highlightAmount) ?? HIGHLIGHT_AMOUNT;
    const tint = [...color, amount];
    const whole = findInChain(hit.node, (node) => (node.highlightWhole ? node : null));
    // The nearest node marked as whole is tinted together with what findAll gives for it, so no
    // single index applies.
    if (whole) return { node: whole, nodes: new Set(whole.findAll(() => true)), index: null, color: tint };
    const isPoint = 'drawMode' in hit.node && hit.node.drawMode === 'points';
    return { node: hit.node, index: isPoint ? hit.face : hit.instance, color: tint };
  }

  setTooltip(describe: TooltipFunction | null, className?: string): void {
    if (describe !== null && typeof describe !== 'function') {
      throwTovrelError('View', `tooltip() takes a function (hit) => text, or null, got ${describeValue(describe)}`);
    }
    this.#describe = describe;
    // Leaving the class name out keeps the earlier one. It is stored even before the tooltip code
    // has come, since the box is created with it.
    if (className !== undefined) this.#tooltipClass = className;
    this.#tooltip?.setClassName(this.#tooltipClass);
    if (describe) this.loadTooltip();
    this.isStale = true;
  }
  loadTooltip(): void {
    if (this.#tooltip) return;
    this.#requestTooltip(({ Tooltip: Box }) => {
      if (this.#disposed) return;
      // The box asks contentFor through this closure, so a describe function that is set later
      // needs no new box.
      this.#tooltip = new Box((hit) => this.contentFor(hit), this.#tooltipClass);
      this.look();
    });
  }
  contentFor(hit: Hit): TooltipContent {
    // A tooltip on the node or above it goes before the view's function. With neither, the content
    // is undefined.
    const describe = findInChain(hit.node, ({ tooltip }) => tooltip) ?? this.#describe;
    return describe?.(hit);
  }
  /** The box follows the pointer between two looks at what lies under it. */
  moveTooltip(): void {
    if (this.isButtonDown || !this.pointer) this.#tooltip?.hide();
    else this.#tooltip?.move(this.pointer.clientX, this.pointer.clientY);
  }

  isLabelInteractive({ node, index }: FrameLabel): boolean {
    // Only the two lowest bits count: 4 & 3 is 0, but 6 & 3 is 2. A label without an index asks
    // its own node alone; one with an index also asks the nodes above.
    const answers = (above: Node) => (above.pointerBits & 3) !== 0;
    return index === null ? answers(node) : [...chainOf(node)].some(answers);
  }
  onLabelEvent(kind: 'click' | 'over' | 'out', label: FrameLabel, event: MouseEvent | null): void {
    const hit = kind === 'out' ? null : this.#hitOfLabel(label);
    if (kind === 'click') return this.#click(hit, event);
    // Over and out only store the state, and update() applies it with a later frame. A click is
    // answered directly.
    this.#overLabel = hit;
    this.pointer = event && pointerPoint(this.host.canvas, event);
    this.look();
  }
  /**
   * Builds the kind of hit a pick would give, without normal and uv. The index goes into face for
   * points and into instance otherwise, as isSameThing and the tint expect.
   */
  #hitOfLabel({ node, index, position }: FrameLabel): Hit {
    const isPoint = 'drawMode' in node && node.drawMode === 'points';
    const datum = 'datumAt' in node ? (node.datumAt as (index: number | null) => unknown)(index) : null;
    return {
      node,
      point: position.clone(),
      distance: position.distanceTo(this.host.camera.current.worldPosition),
      normal: null,
      face: isPoint ? index : null,
      instance: isPoint ? null : index,
      uv: null,
      datum,
    };
  }

  dispose(): void {
    this.#disposed = true;
    this.#tooltip?.dispose();
    this.#tooltip = null;
  }
}
