import { pressedKey } from '@vorn/kernel/keys';
import { doubtLine, focusedPlace, focusFrame, frameLeftForDialog, hasFirstWords, isByPerson, isTyped } from '@vorn/ui';
import { forgetEarlyChords } from './earlyChords';
import { giveKeyboard, giveKeyboardAfterPress, giveKeyboardOnceClosed } from './giveKeyboard';
import { giveFreeKeyboard, returnKeyboard } from './keyboardInFront';
import { watchKeysBetween } from './keysBetween';
import {
  frameCameAt,
  isKeyboardFree,
  isWriting,
  lastHeardDeed,
  WALKING_KEYS,
  wasTabPressed,
  watchDeeds,
} from './lastDeed';
import { inFront, NEW_SESSION, paneAround } from './places';
import { focusedPopup, isClosing, isOpenPopupBeside, isPopupBeside } from './popups';
import { forgetTypedNowhere, keepTypedNowhere } from './typedNowhere';
import { currentWish, endWish, holdKey, holdPaste, isBeforeWish, isChordKey, leaveWish } from './wish';

function onDeed(event: Event): void {
  forgetTypedNowhere(event);
  if (event.type !== 'pointerdown') return;
  forgetEarlyChords();
  const wish = currentWish();
  if (!wish || isBeforeWish(event, wish)) return;
  wish.isLeft = true;
  leaveWish(wish);
}

/** Whether the keyboard is still in a field of another pane than the one that the person has gone to. */
function isInPaneLeft(): boolean {
  const wish = currentWish();
  const slot = document.activeElement?.closest<HTMLElement>('[data-pane-slot]');
  return wish !== undefined && !!slot && slot.dataset['paneSlot'] !== wish.paneId && isWriting();
}

/** Whether somebody would do something else with a key or a paste before the window hears of it. */
function isMisheard(): boolean {
  const { isTyping, isForNext, keys = [] } = currentWish() ?? {};
  // Enter would send nothing while the first words are still on their way.
  if (isTyping || keys.length > 0) return true;
  // A pressed button, or what is left of a menu, would take a space for itself.
  if (isForNext) return true;
  // A menu that closes still listens, and looks for what begins with the letter.
  if (focusedPopup()) return true;
  // A web page has a letter before the window can hold it back.
  return isInPaneLeft();
}

/** Before anybody else hears the key. */
function onEarlyKeyDown(event: KeyboardEvent): void {
  const isForNext = event.key.length === 1 ? isTyped(event) : WALKING_KEYS.test(event.key);
  if (!currentWish() && isForNext && isClosing(focusedPopup())) void giveKeyboardOnceClosed();
  // A button that is busy with what was asked of it keeps the keyboard, and lets no letter through.
  if (document.activeElement?.ariaDisabled === 'true') {
    // Nor would it let the browser copy or paste.
    const isForBrowser = (event.ctrlKey || event.metaKey) && !event.altKey && /^Key[CV]$/.test(pressedKey(event));
    if (isForBrowser) event.stopImmediatePropagation();
    else onKeyDown(event);
  }
  // At a chord a file would be saved before its last words.
  else if (isMisheard() || isChordKey(event)) holdKey(event);
}

function onEarlyPaste(event: ClipboardEvent): void {
  if (isMisheard()) holdPaste(event);
}

/** Else not before others: some know better what a key means while their pane gets ready. */
function onKeyDown(event: KeyboardEvent): void {
  if (currentWish()) holdKey(event);
  else if (isByPerson(event) && !event.defaultPrevented && !focusedPopup()) onUnheardKey(event);
}

/** The pane into which the person has clicked beside its field. */
function clickedPane(focused: Element | null): string | undefined {
  if (!focused?.matches('[role="tabpanel"], [data-beside-field]')) return undefined;
  const panel = focused.closest('[role="tabpanel"]');
  // A pane in a window of its own, and the New Session page, have no other beside them.
  return panel ? panel.querySelector<HTMLElement>('[data-pane-slot]')?.dataset['paneSlot'] : inFront.paneId;
}

/** In a closed list of choices a letter chooses. Who came to a button by key may be looking for the right one. */
const isPressedButton = (place: Element | null): place is Element =>
  place?.matches('a, button:not([aria-haspopup="listbox"])') === true && isKeyboardFree();

function onUnheardKey(event: KeyboardEvent): void {
  const focused = focusedPlace();
  if (isPressedButton(focused) && isTyped(event) && /^\S$/.test(event.key)) {
    event.preventDefault();
    event.stopImmediatePropagation();
    return giveKeyboardAfterPress(focused, event);
  }
  if (focused?.matches('body, button, a')) keepTypedNowhere(event);
  const paneId = clickedPane(focused);
  if (paneId === undefined || isOpenPopupBeside(focused) || !keepTypedNowhere(event)) return;
  event.preventDefault();
  giveKeyboard(paneId);
}

/**
 * Who has clicked beside a pane's field, or pressed a button, pastes by key where letters go, too. The middle button pastes
 * where it clicks.
 */
function onPaste(event: ClipboardEvent): void {
  const focused = focusedPlace();
  const isByKey = event.isTrusted && lastHeardDeed() instanceof KeyboardEvent;
  if (isByKey && !currentWish() && !event.defaultPrevented && !isOpenPopupBeside(focused)) {
    const paneId = clickedPane(focused);
    if (isPressedButton(focused)) giveKeyboardAfterPress(focused);
    else if (paneId !== undefined) giveKeyboard(paneId);
  }
  holdPaste(event);
}

/**
 * A pressed button may go or be disabled, and the keyboard with it. Whoever pressed it goes on in the pane around it, or in
 * the one that has covered that.
 */
function onFocusOut({ target: left, relatedTarget }: FocusEvent): void {
  if (relatedTarget !== null || !(left instanceof HTMLElement)) return;
  const slot = left.closest<HTMLElement>('[data-pane-slot]');
  let wasBusy = false;
  const follow = () => {
    // A pane that is busy with what was asked of it may open another one, and what is typed meanwhile is for that.
    const busyPart = left.closest('[inert]');
    if (busyPart?.isConnected && slot?.contains(busyPart)) {
      wasBusy = true;
      requestAnimationFrame(follow);
      return;
    }
    // The New Session page is still seen until the session that comes over it is drawn.
    const isPageLeft = !slot && left.closest('[inert]') !== null;
    const isGone = wasBusy || !left.checkVisibility() || left.matches(':disabled') || isPageLeft;
    if (!isGone || currentWish() || document.activeElement !== document.body || isPopupBeside(null)) return;
    giveFreeKeyboard(slot?.checkVisibility() ? paneAround(slot) : undefined);
  };
  requestAnimationFrame(follow);
}

function onWindowFocus(): void {
  const wasInFrame = frameCameAt() !== undefined;
  // Where a click or the Tab key leads to from a frame is known a moment later. There the person goes on.
  requestAnimationFrame(() => {
    const isNowhere = document.activeElement === document.body;
    // At the end of the page the Tab key leaves it, and comes in again at its beginning.
    if (isNowhere && wasTabPressed()) return;
    // What is typed there is for the dialog that comes, and not for the pane behind it.
    if (isNowhere && frameLeftForDialog()) return;
    if (!wasInFrame || isNowhere) returnKeyboard();
  });
}

/** Whoever has written in the picture with which the window begins writes on. */
function onFirstFrameEnd(): void {
  if (hasFirstWords() && inFront.paneId === NEW_SESSION) giveKeyboard(NEW_SESSION);
  else giveFreeKeyboard();
}

function onFocusIn({ target }: FocusEvent): void {
  // A menu or dialog that closes gives the keyboard back to the frame alone.
  if (target instanceof HTMLIFrameElement) focusFrame(target);
  // Whoever chose something in a menu before their first words were there finds them when it has closed.
  if (hasFirstWords() && inFront.paneId === NEW_SESSION && !currentWish() && !focusedPopup()) giveKeyboard(NEW_SESSION);
}

/** Follows what the person does in the window. Answers what ends that. */
export function watchKeyboard(): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  const early = { capture: true, signal };
  watchDeeds(signal);
  // Who was writing as the page ended does not see at once that they are elsewhere.
  const [load] = performance.getEntriesByType('navigation');
  if (load instanceof PerformanceNavigationTiming && load.type === 'reload') doubtLine();
  window.addEventListener('pointerdown', onDeed, early);
  window.addEventListener('keydown', onDeed, early);
  window.addEventListener('keydown', onEarlyKeyDown, early);
  watchKeysBetween(onUnheardKey, signal);
  window.addEventListener('keydown', onKeyDown, { signal });
  window.addEventListener('paste', onEarlyPaste, early);
  window.addEventListener('paste', onPaste, { signal });
  window.addEventListener('focusout', onFocusOut, { signal });
  window.addEventListener('focusin', onFocusIn, { signal });
  window.addEventListener('firstframeend', onFirstFrameEnd, { signal });
  window.addEventListener('focus', onWindowFocus, { signal });
  return () => {
    stop.abort();
    endWish(currentWish());
  };
}
