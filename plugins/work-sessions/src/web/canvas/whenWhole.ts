/** Who waits longer sees what there is. */
const PATIENCE_MS = 200;

/** Runs once nothing in the element is marked as `data-awaited`. */
export function whenWhole(element: Element, run: () => void): () => void {
  const isWhole = () => !element.querySelector('[data-awaited]');
  const observer = new MutationObserver(() => isWhole() && run());
  observer.observe(element, { childList: true, subtree: true, attributeFilter: ['data-awaited'] });
  const limit = setTimeout(run, PATIENCE_MS);
  if (isWhole()) run();
  return () => {
    observer.disconnect();
    clearTimeout(limit);
  };
}
