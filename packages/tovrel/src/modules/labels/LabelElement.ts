/*
 * Keeps one label's div and its optional SVG leader in step with the label data, touching the page
 * only where a value differs from the one last written. The expected order is write, then
 * prepareToMeasure and measure while the width is below 0, then show or hide, with drawLeader
 * after show. New text, content or class makes write drop both the size and the cached look, so
 * the next picture reads them afresh. The box given to show may be wider than the measured label.
 */
import type { FrameLabel } from '../../core/frame/FrameRecord';
import type { Leader } from './LabelLayer';
import type { LabelBox } from './placeLabels';

const SVG = 'http://www.w3.org/2000/svg';
const DOT_RADIUS = 2.5;
/**
 * In pixels. A point inside or almost touching its label gets the dot but no line.
 */
const SHORTEST_LEADER = 2;

/** One label in the page. It writes only what has changed. */
export class LabelElement {
  readonly element = document.createElement('div');
  /** Below 0 until it is measured. */
  width = -1;
  /**
   * Only the width tells whether a size is known; forgetSize leaves the old height here until the
   * next measure.
   */
  height = -1;
  /** In the last picture, and not dimmed. */
  isShown = false;
  #isInteractive = false;
  /**
   * Last value written per CSS property. Style changes made past #style are unknown here and would
   * not be corrected.
   */
  #written: Record<string, string> = {};
  #text: string | null = null;
  #content: Element | null = null;
  #className = '';
  #leader: SVGGElement | null = null;
  #look: { color: string; rule: number } | null = null;

  constructor(public label: FrameLabel) {
    this.element.style.cssText =
      'position: absolute; left: 0; top: 0; will-change: transform; transition: opacity 0.15s; display: none;';
    // Must agree with the cssText above. A missing entry counts as '', so without this the first
    // request for display '' would be skipped and the label would stay hidden.
    this.#written.display = 'none';
  }

  #style(values: Record<string, string>): void {
    for (const [name, value] of Object.entries(values)) {
      if ((this.#written[name] ?? '') === value) continue;
      this.#written[name] = value;
      // An empty value removes the inline property, so the page's own style rules apply again.
      this.element.style.setProperty(name, value);
    }
  }

  get hasContent(): boolean {
    return this.#content !== null;
  }
  get isInteractive(): boolean {
    return this.#isInteractive;
  }
  set isInteractive(value: boolean) {
    if (value === this.#isInteractive) return;
    this.#isInteractive = value;
    this.element.toggleAttribute('data-interactive', value);
    // The layer's root turns pointer events off, so an interactive label has to turn them on for
    // itself.
    this.#style({ 'pointer-events': value ? 'auto' : '' });
  }

  write(label: FrameLabel): void {
    // Stored before the early return: position, depth and node can change while text, content and
    // class stay the same.
    this.label = label;
    const { text, content = null, style } = label;
    const className = `tovrel-label ${style.className}`.trim();
    // Content is compared by identity. Changes inside the same element do not count here; the
    // layer's ResizeObserver notices them if they alter the size.
    if (text === this.#text && content === this.#content && className === this.#className) return;
    this.#text = text;
    this.#content = content;
    this.#className = className;
    const { element } = this;
    element.className = className;
    if (content) {
      element.dataset.text = text;
      element.replaceChildren(content);
    } else {
      delete element.dataset.text;
      element.textContent = text;
    }
    this.forgetSize();
    // Another class can bring another colour or underline, so the leader has to read the computed
    // style again.
    this.#look = null;
  }

  forgetSize(): void {
    this.width = -1;
  }
  prepareToMeasure(): void {
    // A label with display none measures 0, and a min-width left from an edge stack would be
    // measured in place of the label's own width.
    this.#style({ display: '', 'min-width': '' });
  }
  measure(): void {
    this.width = this.element.offsetWidth;
    this.height = this.element.offsetHeight;
  }

  show({ left, top, width, edge }: LabelBox, dimmed: boolean, level: number): void {
    // Edge labels are stretched to the widest at their side. With 80 measured and 120 in the box,
    // min-width becomes 120px, and border-box makes that include padding and border. The label
    // that is itself 120 wide stays as it is.
    const widened = edge !== null && width > this.width;
    this.#style({
      display: '',
      opacity: dimmed ? '0.4' : '',
      transform: `translate(${Math.round(left)}px, ${Math.round(top)}px)`,
      'z-index': String(level),
      'min-width': widened ? `${width}px` : '',
      'box-sizing': widened ? 'border-box' : '',
      'text-align': widened && edge === 'right' ? 'right' : '',
    });
  }

  hide(): void {
    this.#style({ display: 'none' });
    // The leader lives in the shared SVG and not in this element, so hiding the label would leave
    // it standing.
    if (this.#leader) this.#leader.style.display = 'none';
  }
  remove(): void {
    this.element.remove();
    this.removeLeader();
  }
  removeLeader(): void {
    this.#leader?.remove();
    this.#leader = null;
  }

  /** A line from the point to the label, and a dot at the point. */
  drawLeader(layer: SVGSVGElement, box: LabelBox, opacity: number): Leader | null {
    // Computed style is read once and kept until write changes the label, which spares a style
    // lookup per picture.
    const { color, rule } = (this.#look ??= this.#readLook());
    const group = (this.#leader ??= this.#makeLeader(layer));
    const to = leaderEnd(box, rule);
    group.setAttribute('class', this.#className.replace('tovrel-label', 'tovrel-leader'));
    Object.assign(group.style, { stroke: color, fill: color, display: '', opacity: String(opacity) });
    // Relies on #makeLeader appending the line first and the dot second.
    const [line, dot] = group.children as unknown as [SVGLineElement, SVGCircleElement];
    const [x, y] = box.anchor;
    line.style.display = to ? '' : 'none';
    // Without an end, both ends fall on the point, and the line is hidden as well.
    const ends = { x1: x, y1: y, x2: to?.[0] ?? x, y2: to?.[1] ?? y };
    for (const [name, value] of Object.entries(ends)) line.setAttribute(name, String(value));
    dot.setAttribute('cx', String(x));
    dot.setAttribute('cy', String(y));
    // Null when no line is drawn, though the dot still is; the layer then lists no leader for this
    // label.
    return to && { from: box.anchor, to, color, opacity };
  }
  #makeLeader(layer: SVGSVGElement): SVGGElement {
    const group = document.createElementNS(SVG, 'g');
    const line = document.createElementNS(SVG, 'line');
    line.setAttribute('stroke-width', '1');
    const dot = document.createElementNS(SVG, 'circle');
    dot.setAttribute('r', String(DOT_RADIUS));
    dot.setAttribute('stroke', 'none');
    // The group's stroke would be inherited and make the dot larger than its radius.
    dot.style.stroke = 'none';
    group.append(line, dot);
    layer.append(group);
    return group;
  }
  #readLook(): { color: string; rule: number } {
    const style = getComputedStyle(this.element);
    const rule = style.borderBottomStyle === 'none' ? 0 : parseFloat(style.borderBottomWidth) || 0;
    return { color: style.color, rule };
  }
}

/** At the edge of the view the line runs on along the label's underline; elsewhere it ends at the nearest side. */
function leaderEnd({ left, top, width, height, anchor: [x, y], edge }: LabelBox, rule: number) {
  // Ends at the label's inner side, halfway through the underline. A left label at left 16, top
  // 40, 120 wide and 20 high with a 2 pixel rule gives (136, 59).
  if (edge) return [edge === 'left' ? left + width : left, top + height - rule / 2] as const;
  // Clamps the point into the box. For a box from (100, 20) to (150, 30) and a point at (90, 40)
  // the end is (100, 30), about 14 away, so a line is drawn. A point inside clamps to itself,
  // distance 0, and gets none.
  const end = [Math.min(left + width, Math.max(left, x)), Math.min(top + height, Math.max(top, y))] as const;
  return Math.hypot(end[0] - x, end[1] - y) < SHORTEST_LEADER ? null : end;
}
