/** How many views are being drawn in a step of their own. */
let underWay = 0;
let waiting: (() => void)[] = [];

function runWaiting(): void {
  // What has just been drawn may have begun a step of its own.
  if (underWay > 0) return;
  const ready = waiting;
  waiting = [];
  // Each for itself, should one fail, and yet drawn together.
  for (const run of ready) queueMicrotask(run);
}

/** A step begins. Answers what ends it. */
export function noteDrawing(): () => void {
  underWay++;
  return () => {
    underWay--;
    if (waiting.length > 0) setTimeout(runWaiting);
  };
}

/**
 * For what changes views and can wait a moment: React begins a step anew whenever something else is drawn in the middle of
 * it. Runs soon, but not now.
 */
export function betweenSteps(run: () => void): void {
  waiting.push(run);
  if (waiting.length === 1) setTimeout(runWaiting);
}
