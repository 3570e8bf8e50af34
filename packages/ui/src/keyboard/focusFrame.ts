/** The browser takes a moment to bring the keyboard to a frame. Until then keys are heard by the body alone. */
let awaited: HTMLIFrameElement | undefined;

export const awaitedFrame = (): HTMLIFrameElement | undefined =>
  awaited?.isConnected && document.activeElement === document.body ? awaited : undefined;

const forget = () => void (awaited = undefined);
globalThis.window?.addEventListener('blur', forget);
globalThis.window?.addEventListener('focusin', forget);

/**
 * Gives the keyboard to the page of a frame. After `frame.focus()` the browser would take the frame for the active element
 * also once the person has clicked into another one, and nobody would know where they are.
 */
export function focusFrame(frame: HTMLIFrameElement): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  awaited = frame;
  frame.contentWindow?.focus();
}
