import { type RefObject, useCallback, useEffect } from 'react';
import { focusFrame } from './focusFrame';
import { placeOf } from './focusedPlace';
import { ALL_PASSED, KEYBOARD_CAME } from './keepKeysInOrder';
import { nextFrame } from './typeKeys';

const PAUSE_MS = 400;

/** Tells the frame's page of a key. Answers false for one that the browser itself has to do there. */
export type PassKey = (event: KeyboardEvent, page: Window) => boolean;

/** Keys wait to be heard while the page is busy. */
const isInputPending = () =>
  (navigator as { scheduling?: { isInputPending(): boolean } }).scheduling?.isInputPending() === true;

/**
 * A frame's page takes its time to become ready for keys. So the keyboard waits beside the frame, in `place`, as long as
 * somebody types, and each key is passed on. The page calls `keepKeysInOrder`. Answers what brings the keyboard there.
 */
export function useKeyboardOnItsWay(
  place: RefObject<HTMLElement | null>,
  frame: RefObject<HTMLIFrameElement | null>,
  passKey: PassKey,
): () => void {
  useEffect(() => {
    const element = place.current!;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const goOver = () => {
      clearTimeout(timer);
      if (document.activeElement === element && frame.current) focusFrame(frame.current);
    };
    const waitForPause = () => {
      clearTimeout(timer);
      timer = setTimeout(() => (isInputPending() ? waitForPause() : goOver()), PAUSE_MS);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const page = frame.current?.contentWindow;
      if (!page || !element.contains(placeOf(event) as Node)) return;
      if (!passKey(event, page)) return goOver();
      event.preventDefault();
      waitForPause();
    };
    // The page asks once it has the keyboard. A message can overtake the last keys that are still for this window, but not a
    // frame that is drawn: that comes the way the keys come, behind them. The first one may have been on its way before.
    const onMessage = async ({ source, origin, data }: MessageEvent) => {
      const page = frame.current?.contentWindow;
      if (!page || source !== page || data?.type !== KEYBOARD_CAME) return;
      await nextFrame();
      await nextFrame();
      page.postMessage({ type: ALL_PASSED }, origin);
    };
    window.addEventListener('message', onMessage);
    element.addEventListener('focus', waitForPause);
    // At the window, behind the one that holds keys back for a pane: what that one takes comes again, in its order.
    window.addEventListener('keydown', onKeyDown);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('message', onMessage);
      element.removeEventListener('focus', waitForPause);
      window.removeEventListener('keydown', onKeyDown);
    };
  }, [place, frame, passKey]);
  return useCallback(() => place.current?.focus({ preventScroll: true }), [place]);
}
