/** Who waits longer sees what there is. */
const PATIENCE_MS = 200;

/** Runs once nothing in the element is marked as `data-awaited`. What is being drawn is awaited for as long as it takes. */
export function whenWhole(element: Element, run: () => void): () => void {
  let limit: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    if (element.querySelector('[data-awaited=drawing]')) {
      clearTimeout(limit);
      limit = undefined;
    } else if (element.querySelector('[data-awaited]')) limit ??= setTimeout(run, PATIENCE_MS);
    else run();
  };
  const observer = new MutationObserver(look);
  observer.observe(element, { childList: true, subtree: true, attributeFilter: ['data-awaited'] });
  look();
  return () => {
    observer.disconnect();
    clearTimeout(limit);
  };
}
