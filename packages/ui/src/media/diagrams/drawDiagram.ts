import type { DiagramColors } from './diagramColors';

const MOST_KNOWN = 200;

/** What was drawn in the colours of one theme, by source. It goes with them. */
const drawings = new WeakMap<DiagramColors, Map<string, SVGSVGElement>>();
let count = 0;
/** Settles when the last diagram is drawn, or cannot be. Never fails: whoever wanted it is told. */
let drawQueue: Promise<unknown> = Promise.resolve();

const idle = () => new Promise<void>((resolve) => requestIdleCallback(() => resolve(), { timeout: 500 }));

/** A drawing that there is already: a message that comes back into view has its height at once. */
export const knownDrawing = (code: string, colors: DiagramColors): SVGSVGElement | undefined =>
  drawings.get(colors)?.get(code);

async function draw(code: string, colors: DiagramColors, isWanted: () => boolean): Promise<SVGSVGElement | undefined> {
  const known = drawings.get(colors) ?? new Map<string, SVGSVGElement>();
  drawings.set(colors, known);
  const { renderDiagram } = await import('./renderDiagram');
  // Who types is answered between two drawings.
  await idle();
  if (!isWanted()) return undefined;
  const drawing = known.get(code) ?? (await renderDiagram(`diagram-${++count}`, code, colors));
  known.set(code, drawing);
  const [oldest] = known.keys();
  if (known.size > MOST_KNOWN && oldest !== undefined) known.delete(oldest);
  return drawing;
}

/** Draws one diagram after the other. Answers nothing when nobody wants it any more as its turn comes. */
export function drawDiagram(
  code: string,
  colors: DiagramColors,
  isWanted: () => boolean,
): Promise<SVGSVGElement | undefined> {
  const drawing = drawQueue.then(() => draw(code, colors, isWanted));
  drawQueue = drawing.catch(() => {});
  return drawing;
}
