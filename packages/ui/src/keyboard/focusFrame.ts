/**
 * Gives the keyboard to the page of a frame. After `frame.focus()` the browser would take the frame for the active element
 * also once the person has clicked into another one, and nobody would know where they are.
 */
export function focusFrame(frame: HTMLIFrameElement): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  frame.contentWindow?.focus();
}
