import type { Position } from '@pierre/diffs/edit';
import { linesOf } from './indentNewLine';

interface TextPlace {
  lineNumber: number;
  character: number;
}

function endOf(text: string): TextPlace {
  const lines = linesOf(text);
  return { lineNumber: lines.length, character: lines.at(-1)!.length };
}

/** The end of the text, for who clicks below its last line: they want to write on there. */
export function placeBelowText({ target, currentTarget, offsetX }: MouseEvent, text: string): TextPlace | undefined {
  return target !== currentTarget || offsetX >= (currentTarget as Element).clientWidth ? undefined : endOf(text);
}

/** The letter under the pointer, while the text has no editor that could tell. */
export function placeInText({
  clientX,
  clientY,
  target,
}: Pick<MouseEvent, 'clientX' | 'clientY' | 'target'>): TextPlace | undefined {
  const { shadowRoot } = target as Element;
  const caret = document.caretPositionFromPoint(clientX, clientY, { shadowRoots: shadowRoot ? [shadowRoot] : [] });
  const within = caret?.offsetNode;
  const line = (within instanceof Element ? within : within?.parentElement)?.closest<HTMLElement>('[data-line]');
  if (!caret || !line) return undefined;
  const before = new Range();
  before.setStart(line, 0);
  before.setEnd(caret.offsetNode, caret.offset);
  return { lineNumber: Number(line.dataset['line']), character: before.toString().length };
}

/** The letter in view that is nearest to the pointer. Below the last line it is the end of the text. */
export function nearestPosition(
  scroller: Element,
  { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>,
  text: string,
): Position | undefined {
  const target = scroller.querySelector('diffs-container');
  const lines = target?.shadowRoot?.querySelector('[data-content]')?.getBoundingClientRect();
  const numbers = target?.shadowRoot?.querySelector('[data-gutter]')?.getBoundingClientRect();
  if (!target || !lines || !numbers) return undefined;
  const { left, top } = scroller.getBoundingClientRect();
  const x = Math.min(Math.max(clientX, numbers.right + 1), left + scroller.clientWidth - 1);
  const y = Math.min(Math.max(clientY, top + 1, lines.top + 1), top + scroller.clientHeight - 1);
  const place = y >= lines.bottom ? endOf(text) : placeInText({ clientX: x, clientY: y, target });
  return place && { line: place.lineNumber - 1, character: place.character };
}
