/*
 * Finds the words for a thing: the text of its tooltip, else the simple fields of its datum, else
 * the nearest name up the tree, else 'Item'. Each step returns an empty string when it has nothing
 * to say, which hands over to the next.
 */
import type { Hit, Node, TooltipContent } from '../../core/scene';

const FIELDS = 4;
const valueText = (value: unknown) => (typeof value === 'number' ? value.toLocaleString() : String(value));

/** What the tooltip shows, in one line. */
function tooltipText(content: TooltipContent): string {
  // Only these values mean no tooltip; the number 0 is read out as "0".
  if (content == null || content === false) return '';
  if (typeof content !== 'object')
    return String(content)
      .trim()
      .replace(/\s*\n\s*/g, ', ');
  // Goes through globalThis because Node alone means the scene's type in this file.
  if (content instanceof globalThis.Node) return content.textContent.trim();
  const { title, rows = [] } = content;
  const pairs = (Array.isArray(rows) ? rows : Object.entries(rows)) as [unknown, unknown][];
  const parts = pairs.map(([label, value]) => `${String(label)}: ${valueText(value)}`);
  return [title == null ? '' : String(title as string | number), ...parts].filter((part) => part !== '').join(', ');
}

function datumText(datum: unknown): string {
  if (datum == null) return '';
  if (typeof datum !== 'object') return String(datum as string | number | boolean);
  // Nested objects would read as "[object Object]" and are left out before the cut to four, so
  // they use up no place. A datum { id: 7, at: {}, kind: 'oak' } gives "id: 7, kind: oak".
  const plain = Object.entries(datum).filter(([, value]) => typeof value !== 'object' || value === null);
  return plain
    .slice(0, FIELDS)
    .map(([key, value]) => `${key}: ${valueText(value)}`)
    .join(', ');
}

function nameOf(node: Node): string {
  for (let above: Node | null = node; above; above = above.parent) if (above.name !== '') return above.name;
  return '';
}

/** How a thing is called for somebody who does not see it. */
export function describeHit(hit: Hit, tooltip: TooltipContent): string {
  return tooltipText(tooltip) || datumText(hit.datum) || nameOf(hit.node) || 'Item';
}
