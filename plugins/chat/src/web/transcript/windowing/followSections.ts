import { CHUNK } from '../../common/chunksInPage';
import { drawSections, isDistantSection, SECTION, takeSectionBack } from '../../common/textSections';
import { holdEye } from './holdEye';
import { distanceTo, isInUse, isOutside, type Range } from './messagesIn';

/** After this no further section is drawn in the same frame. */
const ENOUGH_MS = 3;

/**
 * Draws the sections of long replies that are near the view, the nearest first, and takes those far from it back to
 * their words. Answers whether nothing is left to do.
 */
export function followSections(scroller: HTMLElement, view: Range, near: Range, far: Range): boolean {
  const sections = [...scroller.querySelectorAll(`${CHUNK}[data-near] ${SECTION}`)].flatMap((element) => {
    const box = element.getBoundingClientRect();
    // What is folded has no size.
    return box.height > 0 ? { element, box, isDistant: isDistantSection(element) } : [];
  });
  const left = sections.filter(({ element, box, isDistant }) => !isDistant && isOutside(box, far) && !isInUse(element));
  for (const { element, box } of left) takeSectionBack(element, box.height);

  const wanted = sections
    .filter(({ box, isDistant }) => isDistant && !isOutside(box, near))
    .map(({ element, box }) => ({ element, distance: distanceTo(view, box) }))
    .sort((one, other) => one.distance - other.distance);
  const startedAt = performance.now();
  const isDone = wanted.every(({ element, distance }) => {
    if (performance.now() - startedAt > ENOUGH_MS) return false;
    if (distance === 0) holdEye(scroller, element, () => drawSections([element]));
    else drawSections([element]);
    return true;
  });
  return isDone;
}
