/** The width at which a board in a window of its own shows all its columns; undefined while it is not on screen. */
export function boardPreferredWidth(): number | undefined {
  const strip = document.querySelector('[data-board-columns]');
  const last = Array.from(strip?.children ?? []).findLast((child) => child.hasAttribute('data-board-column'));
  if (!strip || !last) return undefined;
  const reach = last.getBoundingClientRect().right - strip.getBoundingClientRect().left + strip.scrollLeft;
  return Math.ceil(reach + Number.parseFloat(getComputedStyle(strip).paddingRight));
}
