const browserZoomSteps = [0.25, 0.33, 0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, 4, 5];

/** Factors come back from the browser a little beside the step that was set. */
const TOLERANCE = 0.001;

export function nextZoomStep(factor: number, direction: 1 | -1): number {
  const step =
    direction === 1
      ? browserZoomSteps.find((candidate) => candidate > factor + TOLERANCE)
      : browserZoomSteps.findLast((candidate) => candidate < factor - TOLERANCE);
  return step ?? factor;
}
