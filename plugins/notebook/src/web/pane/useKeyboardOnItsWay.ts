import { type KeyboardEvent, type RefObject, useMemo } from 'react';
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
 * frame as long as somebody types, and each key is passed on.
 */
export function useKeyboardOnItsWay(place: RefObject<HTMLElement | null>, frame: RefObject<HTMLIFrameElement | null>) {
  return useMemo(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const goOver = () => {
      clearTimeout(timer);
      if (place.current && document.activeElement === place.current) frame.current?.focus({ preventScroll: true });
    };
    const waitForPause = () => {
      clearTimeout(timer);
      timer = setTimeout(() => (isInputPending() ? waitForPause() : goOver()), PAUSE_MS);
    };
    return {
      takeKeyboard() {
        place.current?.focus({ preventScroll: true });
        waitForPause();
      },
      passKey(event: KeyboardEvent) {
        const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
        if ((ctrlKey || metaKey) && CLIPBOARD_KEYS.includes(key.toLowerCase())) return goOver();
        // The window must not type it once more.
        if (event.isTrusted) event.preventDefault();
        const message: NotebookTypeMessage = { type: NOTEBOOK_TYPE_MESSAGE, key, shiftKey, ctrlKey, metaKey, altKey };
        frame.current?.contentWindow?.postMessage(message, PAGE_ORIGIN);
        waitForPause();
      },
    };
  }, [place, frame]);
}
