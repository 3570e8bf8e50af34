/*
 * Shows a small box of text beside the pointer, with content that a caller's function makes from
 * the hit. `show` turns that content into nodes, fills the one element that the instance keeps in
 * the body, and places it; `move` then only places it again. Whether the box is shown is kept
 * solely in the element's `hidden`, which `move` relies on.
 */
import { describeValue, throwTovrelError } from '../../core/checks';
import type { Hit, TooltipContent } from '../../core/scene';
import { injectStyle } from '../injectStyle';

const FROM_POINTER = 14;
/**
 * `:where` gives these rules no specificity, so a single class of the page's own overrides them.
 */
const STYLE = `
:where(.tovrel-tooltip) {
  position: fixed; left: 0; top: 0; z-index: 1000; pointer-events: none; box-sizing: border-box;
  max-width: 320px; padding: 6px 10px; border-radius: 6px; white-space: pre-line;
  background: rgb(20 22 28 / 0.94); color: #fff; font: 12px/1.4 system-ui, sans-serif;
}
:where(.tovrel-tooltip[hidden]) { display: none; }
:where(.tovrel-tooltip-title) { font-weight: 600; }
:where(.tovrel-tooltip-rows) { display: grid; grid-template-columns: auto auto; column-gap: 12px; }
:where(.tovrel-tooltip-rows > :nth-child(odd)) { opacity: 0.7; }
:where(.tovrel-tooltip-rows > :nth-child(even)) { text-align: right; font-variant-numeric: tabular-nums; }
`;

function element(tag: string, className: string, ...children: (Node | string)[]): HTMLElement {
  const made = document.createElement(tag);
  made.className = className;
  made.append(...children);
  return made;
}

const valueText = (value: unknown) => (typeof value === 'number' ? value.toLocaleString() : String(value));

/** Null when there is nothing to show. */
function render(content: TooltipContent): (Node | string)[] | null {
  // The number 0 is not among the empty values and is shown as "0".
  if (content == null || content === false || content === '') return null;
  if (typeof content === 'string' || typeof content === 'number') return [String(content)];
  if (content instanceof Node) return [content];
  if (typeof content !== 'object' || !('title' in content || 'rows' in content)) {
    const expected = 'a tooltip function returns text, an element or { title, rows }';
    return throwTovrelError('View', `${expected}, got ${describeValue(content)}`);
  }
  const parts: Node[] = [];
  if (content.title != null)
    parts.push(element('div', 'tovrel-tooltip-title', String(content.title as string | number)));
  if (content.rows) {
    const rows = Array.isArray(content.rows) ? content.rows : Object.entries(content.rows);
    // Labels and values alternate in one flat list, which is what the two-column grid and its odd
    // and even rules count on.
    const cells = (rows as [unknown, unknown][]).flatMap(([label, value]) => [
      element('span', '', String(label)),
      element('span', '', valueText(value)),
    ]);
    parts.push(element('div', 'tovrel-tooltip-rows', ...cells));
  }
  return parts;
}

/** The box beside the pointer. */
export class Tooltip {
  readonly el: HTMLElement;

  constructor(
    readonly content: (hit: Hit) => TooltipContent,
    className = '',
  ) {
    // Checked before anything is added to the page, so a wrong argument leaves no element behind.
    if (typeof content !== 'function') {
      throwTovrelError('View', `tooltip() takes a function (hit) => text, got ${describeValue(content)}`);
    }
    injectStyle('tovrel-tooltip-style', STYLE);
    this.el = element('div', '');
    this.setClassName(className);
    this.el.role = 'tooltip';
    this.el.hidden = true;
    document.body.append(this.el);
  }

  setClassName(className: string): void {
    // The class is replaced as a whole, so the base class is written each time and earlier extra
    // ones are gone.
    this.el.className = `tovrel-tooltip ${className}`.trim();
  }

  /** At a place in the window. */
  show(hit: Hit, x: number, y: number): void {
    const parts = render(this.content(hit));
    // The box must be visible before `move` is called: that returns early for a hidden one, and an
    // element that is not displayed measures 0.
    this.el.hidden = parts === null;
    if (!parts) return;
    this.el.replaceChildren(...parts);
    this.move(x, y);
  }

  move(x: number, y: number): void {
    const { el } = this;
    if (el.hidden) return;
    const beside = (at: number, size: number, room: number) => {
      const after = at + FROM_POINTER;
      // The box flips to the other side where it would not fit. With a size of 200 and room for
      // 1000, a pointer at 100 gives 114, and one at 900 gives 900 - 14 - 200 = 686. If that is
      // negative it stays at 0.
      return Math.round(Math.max(0, after + size > room ? at - FROM_POINTER - size : after));
    };
    const left = beside(x, el.offsetWidth, window.innerWidth);
    const top = beside(y, el.offsetHeight, window.innerHeight);
    el.style.transform = `translate(${left}px, ${top}px)`;
  }

  hide(): void {
    this.el.hidden = true;
  }
  dispose(): void {
    this.el.remove();
  }
}
