// Who gets the keyboard. Each pane hands over the place where it wants it, and never takes it by itself. The keyboard goes
// there when the person opens the pane or goes to it (`giveKeyboard`), and when the pane comes to the front while nobody
// writes elsewhere (`giveFreeKeyboard`). What is typed before the place is there waits for it (`wish.ts`); whoever does
// something else meanwhile keeps the keyboard.

import { createValue } from '@vorn/kernel';
import { startPageAttribute } from '@vorn/plugin-shell/contracts';
import type { KeyboardPlace } from '@vorn/plugin-work-sessions/contracts';
import { focusedPlace, nextFrame, OPENING_MS, takeFirstWords, typeWords, whenPassed } from '@vorn/ui';
import { runEarlyChords } from './earlyChords';
import { keepCarets } from './keepCarets';
import {
  FIELDS,
  followDeed,
  hasPaused,
  isCoveredPanel,
  isRecent,
  lastHeardAt,
  lastPressedAt,
  WALKING_KEYS,
} from './lastDeed';
import { inFront, NEW_SESSION, paneAround, places } from './places';
import { focusedPopup, isClosing, isPopupBeside } from './popups';
import { keepTypedNowhere, takeTypedNowhere } from './typedNowhere';
import { beginWish, currentWish, endWish, fulfilWish, leaveWish, recallTyped, type Wish } from './wish';

let nextTry = 0;
/** Ends when the words are put in that were typed for the pane that came last. */
let lastArrival = Promise.resolve();

/** A text that Enter sends, and does not only break. */
const MESSAGE = '[role="textbox"]:not([aria-multiline="true"])';

/** How often the person has asked for a pane that was not before them. */
export const paneRequests = createValue(0);

/** Whether words are selected in the session of the pane. */
function hasSelectedWords(panel: Element | null | undefined): boolean {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return false;
  return panel?.closest('[data-session-id]')?.contains(selection.anchorNode) === true;
}

function tryToGive(): void {
  cancelAnimationFrame(nextTry);
  const wish = currentWish();
  if (!wish || wish.isTyping) return;
  const { paneId = '', since } = wish;
  const place = places.get(paneId);
  const panel = document.querySelector(`[data-pane-slot="${CSS.escape(paneId)}"]`)?.closest<HTMLElement>('[tabindex]');
  // Whoever looks at a pane that still loads has left the text that they wrote before.
  const target = place ?? (panel?.contains(document.activeElement) ? undefined : panel);
  // A New Session page takes no words while it starts a session, or is still seen when one was opened. The next one does.
  const inertPage = `[${startPageAttribute}] > [inert], [inert] > [${startPageAttribute}]`;
  const isInert = paneId === NEW_SESSION && document.querySelector(inertPage) !== null;
  // A menu or dialog that closes gives the keyboard back to where it was; this comes after.
  const isShown = !isInert && panel?.checkVisibility() !== false && !isCoveredPanel(panel);
  const isReady = target && isShown && !isPopupBeside(panel);
  const isSpared = wish.sparesSelection && wish.keys.length === 0 && hasSelectedWords(panel);
  if (isReady && isSpared) return endWish(wish);
  if (isReady && place) return void arriveAt(place, wish);
  if (wish.isCovered && hasPaused()) {
    leaveWish(wish);
    return inFront.paneId === undefined ? undefined : giveKeyboard(inFront.paneId);
  }
  // Nobody hears the click that leads from a pane that still loads into a frame.
  const isInFrame = document.activeElement instanceof HTMLIFrameElement && !panel?.contains(document.activeElement);
  if ((wish.isBeside && isInFrame) || !isRecent(since)) return leaveWish(wish);
  if (isReady) target.focus({ preventScroll: true });
  wish.isBeside ||= panel?.contains(document.activeElement) === true;
  nextTry = requestAnimationFrame(tryToGive);
}

async function arriveAt(place: KeyboardPlace, wish: Wish): Promise<void> {
  wish.isTyping = true;
  keepCarets();
  // A field that came with the place has taken the keyboard by itself, as the name of a new column does.
  const field = document.activeElement?.closest(FIELDS);
  const isTaken = field && place instanceof Element && place !== field && place.contains(field);
  if (!isTaken) followDeed(() => place.focus({ preventScroll: true }));
  const focused = focusedPlace();
  const words = wish.paneId === NEW_SESSION ? takeFirstWords() : undefined;
  // Whoever wrote before their session showed has not seen a draft there, and sends none.
  const isEarly = words !== undefined || (wish.workSessionId !== undefined && wish.keys.length > 0);
  if (isEarly && focused?.matches(MESSAGE) && focused.textContent) wish.isDoubted = true;
  if (words) await typeWords(words);
  const putIn = async (before: Promise<void>) => {
    // Whoever comes back at once wrote those words first.
    await before;
    // So are those that the page of a frame has heard.
    await whenPassed();
    recallTyped(wish);
    // An editor that had the keyboard before finds its caret again only now.
    if (wish.keys.length > 0) await nextFrame();
    await fulfilWish(wish, focused);
  };
  lastArrival = putIn(lastArrival.catch(() => {}));
  await lastArrival;
  await runEarlyChords();
}

/**
 * The person has gone to the pane: the keyboard follows, wherever it is. For a pane that is still being made or brought
 * to the front, what promises its id is given at once, so that no key is too early.
 */
export function giveKeyboard(pane: string | Promise<string | undefined>): void {
  const isKnown = typeof pane === 'string';
  const before = currentWish();
  const wish = beginWish({ paneId: isKnown ? pane : undefined });
  // Keys that came before the pane was told for certain are for it, too, but not those that are being typed elsewhere.
  const isSame = before && (before.isForNext ? !before.isTyping : isKnown && (before.paneId ?? pane) === pane);
  if (isSame) {
    [wish.keys, before.keys] = [before.keys, []];
    if (before.workSessionId !== undefined) wish.workSessionId = before.workSessionId;
  } else leaveWish(before);
  wish.keys.unshift(...takeTypedNowhere());
  tryToGive();
  if (isKnown) return;
  paneRequests.set(paneRequests.get() + 1);
  const frame = document.activeElement instanceof HTMLIFrameElement ? document.activeElement : undefined;
  // Its page would hear what is typed until the pane is known.
  frame?.blur();
  const told = (paneId?: string) => {
    if (paneId === undefined && frame && document.activeElement === document.body) frame.focus();
    wish.paneId = paneId;
    if (currentWish() !== wish) {
      leaveWish(wish);
      // Who has done nothing since they typed still waits for it.
      const isAwaited =
        !currentWish() && lastHeardAt() <= wish.since && !(document.activeElement instanceof HTMLIFrameElement);
      if (isAwaited && paneId !== undefined) giveKeyboard(paneId);
      return;
    }
    if (paneId !== undefined) return tryToGive();
    leaveWish(wish);
    // What came to the front meanwhile did not get it.
    if (document.activeElement === document.body && inFront.paneId !== undefined) giveKeyboard(inFront.paneId);
  };
  pane.then(told, () => told());
}

/**
 * What is typed until then is for the pane that opens meanwhile, or for the field that has the keyboard by then. Else the
 * person goes on in their own pane, or in the one in front.
 */
async function giveKeyboardOnce(isTime: () => boolean, typed: KeyboardEvent[] = [], ownPaneId?: string): Promise<void> {
  const wish = beginWish({ paneId: undefined, isForNext: true });
  wish.keys.push(...typed);
  while (currentWish() === wish && !isTime()) await nextFrame();
  if (currentWish() !== wish) return;
  const [first] = wish.keys;
  const isStep = first && 'key' in first && WALKING_KEYS.test(first.key);
  // Where the keyboard is back on a row or a button, a step is for that.
  if (document.activeElement?.matches(isStep ? `a, button, ${FIELDS}` : FIELDS)) return fulfilWish(wish);
  const paneId = ownPaneId ?? inFront.paneId;
  if (paneId !== undefined && !focusedPopup()) giveKeyboard(paneId);
  // In a session without panes they are for the one that opens next, as by the space behind the first word.
  if (paneId === undefined) for (const key of wish.keys) if ('key' in key) keepTypedNowhere(key);
  endWish(wish);
}

/** A menu or dialog that closes keeps the keyboard until it is gone, but what is typed then is not for it. */
export const giveKeyboardOnceClosed = () => giveKeyboardOnce(() => !isClosing(focusedPopup()));

/** A pressed button takes no words, but may open what does. As long as it is busy, that is still to come. */
export function giveKeyboardAfterPress(button: Element, ...typed: KeyboardEvent[]): void {
  const isBusy = () => button.ariaBusy === 'true' && isRecent(lastPressedAt());
  const isOver = () => focusedPlace() !== button || (performance.now() - lastPressedAt() > OPENING_MS && !isBusy());
  void giveKeyboardOnce(isOver, typed, paneAround(button));
}
