/*
 * Redraws HTML labels with 2D canvas calls, because copying a canvas does not take along the
 * elements that lie over it. Positions and computed styles are read from the live page and
 * multiplied by one ratio, from page pixels to canvas pixels. Leaders are painted first, then the
 * labels from the lowest to the highest, so that overlaps look as they do on the page.
 */
import type { LabelLayer, Leader } from '../labels/LabelLayer';

type Context = CanvasRenderingContext2D;

const DOT_RADIUS = 2.5;
/**
 * A letter counts only if no letter, mark, digit or apostrophe stands before it: "don't" becomes
 * "Don't", and "3d" stays as it is.
 */
const WORD_START = /(?<![\p{L}\p{M}\p{N}'’])\p{L}/gu;

/** Paints the labels that lie over a canvas into a copy of it, as the page shows them. */
export function paintLabels(context: Context, canvas: HTMLCanvasElement, { shown, leaders }: LabelLayer): void {
  const place = canvas.getBoundingClientRect();
  // A canvas 200 pixels wide that is shown 100 wide gives 2. The 1 avoids a division by zero when
  // it has no width on the page.
  const ratio = canvas.width / (place.width || 1);
  for (const leader of leaders) paintLeader(context, leader, ratio);
  const level = (element: HTMLElement) => Number(element.style.zIndex);
  // `toSorted` leaves the layer's own list in its order. An element without a z-index counts as 0.
  for (const element of shown.toSorted((a, b) => level(a) - level(b))) paintLabel(context, element, place, ratio);
}

function paintLeader(context: Context, { from, to, color, opacity }: Leader, ratio: number): void {
  const [x, y] = [from[0] * ratio, from[1] * ratio];
  Object.assign(context, { globalAlpha: opacity, strokeStyle: color, fillStyle: color, lineWidth: ratio });
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(to[0] * ratio, to[1] * ratio);
  context.stroke();
  // Without a new path the dot would be joined to the line and filled together with it.
  context.beginPath();
  context.arc(x, y, DOT_RADIUS * ratio, 0, 2 * Math.PI);
  context.fill();
}

function paintLabel(context: Context, element: HTMLElement, place: DOMRect, ratio: number): void {
  const text = element.dataset.text ?? element.textContent;
  // An element of the page's own cannot be painted, and has no text in its place. An empty label may still be a dot.
  if (element.dataset.text === '') return;
  const style = getComputedStyle(element);
  const pixels = (length: string) => (parseFloat(length) || 0) * ratio;
  const rect = element.getBoundingClientRect();
  // Label boxes are measured in the window, so the canvas's corner is taken off. Leaders need no
  // such step.
  const [left, top] = [(rect.left - place.left) * ratio, (rect.top - place.top) * ratio];
  const [width, height] = [rect.width * ratio, rect.height * ratio];

  // What the style asks for, not how far its transition has come.
  context.globalAlpha = parseFloat(element.style.opacity || style.opacity) || 1;
  context.fillStyle = style.backgroundColor;
  context.beginPath();
  context.roundRect(left, top, width, height, pixels(style.borderTopLeftRadius));
  context.fill();

  const rule = style.borderBottomStyle === 'none' ? 0 : pixels(style.borderBottomWidth);
  // Only a bottom border that has no top border with it is painted, as an underline inside the
  // box.
  if (rule > 0 && pixels(style.borderTopWidth) === 0) {
    context.fillStyle = style.borderBottomColor;
    context.fillRect(left, top + height - rule, width, rule);
  }

  const atRight = style.textAlign === 'right' || style.textAlign === 'end';
  context.fillStyle = style.color;
  context.font = `${style.fontStyle} ${style.fontWeight} ${pixels(style.fontSize)}px ${style.fontFamily}`;
  context.textBaseline = 'middle';
  context.textAlign = atRight ? 'right' : 'left';
  const x = atRight ? left + width - pixels(style.paddingRight) : left + pixels(style.paddingLeft);
  context.fillText(transformText(text, style.textTransform), x, top + height / 2);
}

function transformText(text: string, transform: string): string {
  if (transform === 'uppercase') return text.toUpperCase();
  if (transform === 'lowercase') return text.toLowerCase();
  return transform === 'capitalize' ? text.replace(WORD_START, (letter) => letter.toUpperCase()) : text;
}
