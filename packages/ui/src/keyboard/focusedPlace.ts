import { awaitedFrame } from './focusFrame';

/** What has the keyboard, also in a root of its own, where a file's editor stands, or gets it in a moment. */
export function focusedPlace({ activeElement }: DocumentOrShadowRoot = document): Element | null {
  const place = activeElement === document.body ? awaitedFrame() : undefined;
  return activeElement?.shadowRoot?.activeElement ? focusedPlace(activeElement.shadowRoot) : (place ?? activeElement);
}

/** Where a key or click belongs. A key that comes while the keyboard goes over to a frame is heard by the body alone. */
export function placeOf({ target }: Event): EventTarget | null {
  const place = target === document.body ? focusedPlace() : undefined;
  return place instanceof HTMLIFrameElement ? place : target;
}
