// A remote desktop adds the letters of the person's own keyboard to that of the computer. Of such a key the browser tells the
// letter only with `keypress`, which never comes for a key that is held back. So it is heard then, with its letter.

const named = new WeakSet<Event>();

/** Whether the person has just pressed that. What was held back is typed with events of its own. */
export const isByPerson = (event: Event): boolean => event.isTrusted || named.has(event);

let unnamed: KeyboardEvent | undefined;

function waitForLetter(event: KeyboardEvent): void {
  const isChord = event.ctrlKey || event.metaKey || event.altKey;
  unnamed = event.isTrusted && event.key === '\0' && !isChord ? event : undefined;
  if (unnamed) event.stopImmediatePropagation();
}

function nameKey(event: KeyboardEvent): void {
  if (!unnamed || !event.isTrusted) return;
  const { code, shiftKey, repeat } = unnamed;
  unnamed = undefined;
  const options = { key: event.key, code, shiftKey, repeat, bubbles: true, cancelable: true, composed: true };
  const keyDown = new KeyboardEvent('keydown', options);
  Object.defineProperty(keyDown, 'timeStamp', { value: event.timeStamp });
  named.add(keyDown);
  if (event.composedPath()[0]!.dispatchEvent(keyDown)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
globalThis.window?.addEventListener('keydown', waitForLetter, { capture: true });
globalThis.window?.addEventListener('keypress', nameKey, { capture: true });
