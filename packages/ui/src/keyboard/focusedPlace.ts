/** What has the keyboard, also in a root of its own, where a file's editor stands. */
export function focusedPlace({ activeElement }: DocumentOrShadowRoot = document): Element | null {
  return activeElement?.shadowRoot?.activeElement ? focusedPlace(activeElement.shadowRoot) : activeElement;
}
