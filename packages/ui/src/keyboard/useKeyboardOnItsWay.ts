import { type RefObject, useCallback, useEffect } from 'react';
import { focusFrame } from './focusFrame';
import { placeOf } from './focusedPlace';
import { ALL_PASSED, hearAll, KEY_HEARD, KEYBOARD_CAME } from './keepKeysInOrder';
import { isPassing, notePage, passInOrder, takeLateKeys, tellDoubt, typeLateKeys } from './lateKeys';
import { nextFrame } from './typeKeys';
import { FRAME_KEY } from './typing';
import { frameLeftForDialog } from './useKeysForDialog';

/** What a chord, a command or a pressed button opens may have to load first. By then it has the keyboard. */
export const OPENING_MS = 500;

/** Tells the page of a key. Answers false for one that the browser does: where it pastes, `PassPaste` has the text. */
export type PassKey = (event: KeyboardEvent, page: Window) => boolean;

export type PassPaste = (text: string, page: Window) => void;

/** When the window has run the last chord, until what that opened has the keyboard. */
let chordRunAt = -Infinity;
globalThis.window?.addEventListener('desktopshellchord', () => (chordRunAt = performance.now()));
globalThis.window?.addEventListener('focusin', () => (chordRunAt = -Infinity));

// A key may end its page, as Enter does behind "exit". It is heard of when the frame has gone.
globalThis.window?.addEventListener('message', ({ source, data }: MessageEvent) => {
  if (source === null && data?.type === KEY_HEARD) dispatchEvent(new KeyboardEvent(FRAME_KEY, data.key));
});

/** The one that had the keyboard last. Who clicks from it into another one may type before the browser knows. */
let frameBefore: HTMLIFrameElement | undefined;

/**
 * While keys for a frame are on their way, the keyboard waits beside it, in `place`, and each further one is passed on behind
 * them. The page calls `keepKeysInOrder`. Answers what brings the keyboard there.
 */
export function useKeyboardOnItsWay(
  place: RefObject<HTMLElement | null>,
  frame: RefObject<HTMLIFrameElement | null>,
  passKey: PassKey,
  passPaste: PassPaste,
): () => void {
  const waitBeside = useCallback(() => {
    // Before this, a click must not bring the keyboard here: the pane keeps what is typed until the page can take it.
    place.current?.setAttribute('tabindex', '-1');
    place.current?.focus({ preventScroll: true });
  }, [place]);
  useEffect(() => {
    const element = place.current!;
    const goOver = async () => {
      do await nextFrame();
      while (isPassing());
      if (document.activeElement === element && frame.current) focusFrame(frame.current);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const page = frame.current?.contentWindow;
      if (!page || !element.contains(placeOf(event) as Node)) return;
      if (passKey(event, page)) event.preventDefault();
    };
    const onPaste = (event: ClipboardEvent) => {
      const page = frame.current?.contentWindow;
      const text = event.clipboardData?.getData('text/plain');
      if (!page || !text || !element.contains(placeOf(event) as Node)) return;
      event.preventDefault();
      passPaste(text, page);
    };
    let isAsked = false;
    /** How many chords the page has heard of by its last message. */
    let chords = 0;
    // The page asks once it has the keyboard, or may have lost it, and with every key that it holds.
    const onMessage = ({ source, origin, data }: MessageEvent) => {
      const asking = frame.current;
      const page = asking?.contentWindow;
      if (!page || source !== page) return;
      if (data?.type === KEY_HEARD) asking.dispatchEvent(new KeyboardEvent(FRAME_KEY, { ...data.key, bubbles: true }));
      if (data?.type !== KEYBOARD_CAME) return;
      notePage(page, origin);
      chords = data.chords;
      // A menu or dialog that closes gives the keyboard back to the frame, and the person may type at once.
      asking.focus = waitBeside;
      if (isAsked) return;
      isAsked = true;
      void passInOrder(async () => {
        await hearAll();
        // A chord that leads to another window opens nothing in this one, which may close.
        const isOpening = () =>
          document.activeElement === asking && document.hasFocus() && performance.now() - chordRunAt < OPENING_MS;
        while (isOpening()) await nextFrame();
        const followed = chords;
        isAsked = false;
        // The dialog will ask for them, once it can take them.
        if (frameLeftForDialog() === asking) return;
        // A click into another frame takes its time: the browser asks this page where it leads.
        const hovered = Array.from(document.getElementsByTagName('iframe')).find((other) => other.matches(':hover'));
        const keys = hovered && hovered !== asking ? await takeLateKeys(hovered) : [];
        const hasKeyboard = document.activeElement === asking;
        const left = hasKeyboard ? frameBefore : asking;
        if (left && (left !== asking || !hasKeyboard)) keys.unshift(...(await takeLateKeys(left)));
        await typeLateKeys(keys);
        if (!hasKeyboard) return;
        frameBefore = asking;
        tellDoubt(asking);
        page.postMessage({ type: ALL_PASSED, chords: followed }, origin);
      });
    };
    const stop = new AbortController();
    const { signal } = stop;
    window.addEventListener('message', onMessage, { signal });
    element.addEventListener('focus', () => void goOver(), { signal });
    // At the window, behind the one that holds keys back for a pane: what that one takes comes again, in its order.
    window.addEventListener('keydown', onKeyDown, { signal });
    window.addEventListener('paste', onPaste, { signal });
    return () => stop.abort();
  }, [place, frame, passKey, passPaste, waitBeside]);
  return waitBeside;
}
