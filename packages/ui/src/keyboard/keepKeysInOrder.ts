import { pressedKey } from '@vorn/kernel/keys';
import { skipSecondClick } from '../popups/skipSecondClick';
import { doubtLine, mayType, noteLed } from './doubtedLine';
import { copyKey, nextFrame } from './typeKeys';
import { isByPerson } from './unnamedKeys';

export { copyKey };

export const KEYBOARD_CAME = 'keyboard:came';
export const ALL_PASSED = 'keyboard:all-passed';
export const KEYBOARD_WENT = 'keyboard:went';
export const POINTER_ELSEWHERE = 'keyboard:pointer-elsewhere';
export const LINE_DOUBTED = 'keyboard:line-doubted';
export const KEY_HEARD = 'keyboard:key-heard';

/**
 * A page that cannot be seen draws no frames, and nobody has typed there since. Who goes from a terminal to another session
 * would wait for half a second.
 */
const [SHOWN_MS, HIDDEN_MS] = [500, 30];

const LATE_MS = 100;

/** Whether the page was so busy that more has happened by now than it has heard of. */
export const isLate = ({ timeStamp }: Event): boolean => performance.now() - timeStamp > LATE_MS;

/** They do nothing alone, or the browser puts an accent together from them. */
const PARTS = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock|Dead|Compose|Process)$/;

/**
 * Waits until the page has heard every key and click that the browser had for it. A message can overtake those, but not a
 * frame that is drawn: it comes the way they come, behind them. The first one may have been on its way before.
 */
export async function hearAll(isShown = true): Promise<void> {
  const limit = new Promise((resolve) => setTimeout(resolve, isShown ? SHOWN_MS : HIDDEN_MS));
  await Promise.race([nextFrame().then(nextFrame), limit]);
}

/**
 * For the page of a frame that gets the keyboard from `useKeyboardOnItsWay`. Its first keys may come before those that the
 * parent still passes on, and before the page hears that it has the keyboard. And where the pointer has left it, or the
 * window has run a chord, the person may have gone elsewhere, and the next key is not for this page. Such keys wait until
 * the parent has passed all, and then go to `type`, or back to the parent. Keys for a place outside `area`, and those that
 * only the browser can do, which `mayWait` refuses, are left alone.
 */
export function keepKeysInOrder(
  parentOrigin: string,
  area: string,
  mayWait: (event: KeyboardEvent) => boolean,
  type: (event: KeyboardEvent) => void,
  paste: (text: string) => void,
): void {
  const held: (KeyboardEvent | string)[] = [];
  let isSettled = false;
  /** How many the window has run from here. Each may open what the next keys are for. */
  let chords = 0;
  const unsettle = () => void (isSettled = false);
  const onChord = () => {
    chords += 1;
    unsettle();
  };
  const ask = () => window.parent.postMessage({ type: KEYBOARD_CAME, chords }, parentOrigin);
  const mustWait = (event: Event): boolean => {
    const { activeElement: place, body, documentElement } = document;
    if (!isByPerson(event) || (place !== body && !place?.closest(area))) return false;
    // The person may have clicked elsewhere before they pressed the key.
    if (isLate(event) && !documentElement.matches(':hover')) unsettle();
    return !isSettled;
  };
  const hold = (event: Event, typed: KeyboardEvent | string) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    held.push(typed);
    ask();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.isComposing || PARTS.test(event.key) || !mustWait(event)) return;
    if (mayWait(event)) hold(event, event);
    // It comes before the letters that wait. Only what is pasted waits with them.
    else if (held.length > 0 && event.key !== 'Insert' && pressedKey(event) !== 'KeyV') doubtLine();
  };
  const onPaste = (event: ClipboardEvent) => {
    const text = event.clipboardData?.getData('text/plain');
    if (text && mustWait(event)) hold(event, text);
  };
  const giveBack = async (isShown: boolean, answer: MessagePort | undefined) => {
    unsettle();
    await hearAll(isShown);
    answer?.postMessage(held.splice(0).map((typed) => (typeof typed === 'string' ? typed : copyKey(typed))));
  };
  /** Only so does the parent know that somebody is writing here, when something else opens or this page goes. */
  const tellKey = (event: KeyboardEvent) => {
    if (isByPerson(event) && /^(.|Enter|Backspace|Delete)$/u.test(event.key))
      window.parent.postMessage({ type: KEY_HEARD, key: copyKey(event) }, parentOrigin);
  };
  // The first click may have been elsewhere, as on an entry of the menu that lay here.
  skipSecondClick(window);
  window.addEventListener('blur', () => skipSecondClick(window));
  window.addEventListener('keydown', tellKey, { capture: true, passive: true });
  window.addEventListener('keydown', onKeyDown, { capture: true });
  window.addEventListener('paste', onPaste, { capture: true });
  window.addEventListener('desktopshellchord', onChord);
  window.addEventListener('focus', ask);
  window.addEventListener('blur', unsettle);
  document.documentElement.addEventListener('pointerleave', unsettle);
  window.addEventListener('message', ({ source, origin, data, ports }: MessageEvent) => {
    if (source !== window.parent || origin !== parentOrigin) return;
    if (data?.type === POINTER_ELSEWHERE) unsettle();
    if (data?.type === KEYBOARD_WENT) void giveBack(data.isShown, ports[0]);
    if (data?.type === LINE_DOUBTED) {
      doubtLine(data.ago, data.isUnended);
      if (data.ledAgo !== undefined) noteLed(data.ledAgo);
    }
    if (data?.type !== ALL_PASSED) return;
    // Those behind a chord that the parent had not heard of still wait for what that opens.
    if (data.chords !== chords) return ask();
    isSettled = document.hasFocus();
    for (const typed of held.splice(0)) {
      if (typeof typed === 'string') paste(typed);
      else if (mayType(typed)) type(typed);
    }
  });
  // From now on the parent can ask for what was held here.
  ask();
}
