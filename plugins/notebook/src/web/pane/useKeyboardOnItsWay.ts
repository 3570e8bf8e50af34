import { type RefObject, useCallback, useEffect } from 'react';
import { NOTEBOOK_TYPE_MESSAGE, type NotebookTypeMessage } from '../../contracts';
import { PAGE_ORIGIN } from './pageOrigin';

const PAUSE_MS = 400;
/** The browser itself has to do these, at the right place. */
const CLIPBOARD_KEYS = 'cvx';

/** Keys wait to be heard while the page is busy. */
const isInputPending = () =>
  (navigator as { scheduling?: { isInputPending(): boolean } }).scheduling?.isInputPending() === true;

/**
 * The browser loses a key that is pressed while the keyboard goes over to a frame. So the keyboard waits beside the
 * frame, in `place`, as long as somebody types, and each key is passed on. Answers what brings the keyboard there.
 */
export function useKeyboardOnItsWay(
  place: RefObject<HTMLElement | null>,
  frame: RefObject<HTMLIFrameElement | null>,
): () => void {
  useEffect(() => {
    const element = place.current!;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const goOver = () => {
      clearTimeout(timer);
      if (document.activeElement === element) frame.current?.focus({ preventScroll: true });
    };
    const waitForPause = () => {
      clearTimeout(timer);
      timer = setTimeout(() => (isInputPending() ? waitForPause() : goOver()), PAUSE_MS);
    };
    const passKey = (event: KeyboardEvent) => {
      if (!element.contains(event.target as Node)) return;
      const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
      if ((ctrlKey || metaKey) && CLIPBOARD_KEYS.includes(key.toLowerCase())) return goOver();
      event.preventDefault();
      const message: NotebookTypeMessage = { type: NOTEBOOK_TYPE_MESSAGE, key, shiftKey, ctrlKey, metaKey, altKey };
      frame.current?.contentWindow?.postMessage(message, PAGE_ORIGIN);
      waitForPause();
    };
    element.addEventListener('focus', waitForPause);
    // At the window, behind the one that holds keys back for a pane: what that one takes comes again, in its order.
    window.addEventListener('keydown', passKey);
    return () => {
      clearTimeout(timer);
      element.removeEventListener('focus', waitForPause);
      window.removeEventListener('keydown', passKey);
    };
  }, [place, frame]);
  return useCallback(() => place.current?.focus({ preventScroll: true }), [place]);
}
