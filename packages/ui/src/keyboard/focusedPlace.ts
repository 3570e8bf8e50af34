/** What has the keyboard, also in a root of its own, where a file's editor stands. */
export function focusedPlace({ activeElement }: DocumentOrShadowRoot = document): Element | null {
  return activeElement?.shadowRoot?.activeElement ? focusedPlace(activeElement.shadowRoot) : activeElement;
}

/** Where a key or click belongs. A key that comes while the keyboard goes over to a frame is heard by the body alone. */
export const placeOf = ({ target }: Event): EventTarget | null =>
  target === document.body && document.activeElement instanceof HTMLIFrameElement ? document.activeElement : target;
