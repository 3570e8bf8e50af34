// Who gets the keyboard. A pane hands over its place for it, as soon as it can. The keyboard goes there when the person
// opens the pane or goes to it, and when the pane comes to the front while nothing else is being written in. What is
// typed before the place is there waits for it; whoever does something else meanwhile keeps the keyboard.

import type { KeyboardPlace } from '@vorn/plugin-work-sessions/contracts';
import { focusedPlace, isTyped, nextFrame, takeTypedEarly, typeKeys } from '@vorn/ui';
import { type RefCallback, useCallback, useEffect } from 'react';
import { keepCarets } from './keepCarets';

/** Long enough for a busy machine. */
const PATIENCE_MS = 10_000;

const POPUPS = ['dialog', 'alert-dialog', 'sheet', 'dropdown-menu', 'context-menu', 'popover', 'select', 'combobox']
  .map((kind) => `[data-slot="${kind}-content"]`)
  .join();
const FIELDS = 'input, textarea, [contenteditable]:not([contenteditable="false"])';
const WRITING_PLACES = `iframe, ${FIELDS}`;
const MODIFIERS = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock)$/;
const WALKING_KEYS = /^(Tab|Home|End|Arrow.*)$/;

/** The New Session page's place for the keyboard, among those of the panes. */
export const NEW_SESSION = 'new-session';

interface Wish {
  /** Undefined as long as the pane is being made. */
  paneId: string | undefined;
  since: number;
  /** Keys that come from now on are for it, however long ago they were pressed: only this one has been heard before. */
  after: number;
  keys: KeyboardEvent[];
  isTyping?: true;
  /** Words that are selected there stay so, unless something is typed. */
  sparesSelection?: true;
  /** For whatever has the keyboard once a menu or dialog has closed, unless a pane is asked for meanwhile. */
  isForNext?: true;
}

const places = new Map<string, KeyboardPlace>();
/** The pane that the person has before them. */
let paneInFront: string | undefined;
/** Where the keyboard is to go, and what has been typed for that place. */
let wish: Wish | undefined;
/** What was typed for panes that the person left before they were there. It is theirs if the person comes back soon. */
const typedFor = new Map<string, Wish>();
let nextTry = 0;
/** What the person did last, until the keyboard has followed it. */
let lastDeed: Event | undefined;
/** Where that was. An event from within a root of its own forgets it afterwards. */
let deedPlace: Node | null = null;
/** When the person did what the page has heard of last. On a busy machine more has been typed by then. */
let lastHeard = 0;
/** What was typed after a click or Enter where nobody writes. The pane that this opened may be on its way. */
const typedNowhere = new Set<KeyboardEvent>();
/** Where the person went by key. They go on from there. */
let walkedTo: EventTarget | null = null;
/** The place that got the keyboard last, but not from here. */
let taken = { place: null as EventTarget | null, at: 0 };
let isGiving = false;

/** A modifier alone begins a chord. The page does not see the rest of one that runs a command. */
const isCommand = (deed: Event): boolean => deed instanceof KeyboardEvent && /^(Control|Alt|Meta)$/.test(deed.key);

const isWriting = () => focusedPlace()?.matches(WRITING_PLACES) === true;

/** Whether the deed is one more letter, or what makes it a capital. */
const isWritingOn = (deed: Event): boolean =>
  deed instanceof KeyboardEvent &&
  deed.key !== 'Enter' &&
  (isTyped(deed) || /^(Shift|CapsLock|AltGraph)$/.test(deed.key));

function isTypedNowhere(event: KeyboardEvent): boolean {
  // A space alone presses a button.
  const isText = isTyped(event) && (typedNowhere.size > 0 || /^\S$/.test(event.key));
  const hearsNothing = focusedPlace()?.matches('body, button, a') && !document.activeElement?.closest(POPUPS);
  return isText && !event.defaultPrevented && hearsNothing === true;
}

/** Whether nobody writes anywhere, or who did has just turned to something else. */
function isKeyboardFree(): boolean {
  const focused = document.activeElement;
  if (!focused || focused === document.body) return getSelection()?.isCollapsed !== false;
  // A menu or box of the desktop shell stands beside the page's body.
  if (!document.body.contains(focused)) return false;
  const popup = focused.closest(POPUPS);
  if (popup) return popup.matches('[data-closed]');
  if (!isWriting()) return focused !== walkedTo;
  if (!lastDeed || performance.now() - lastDeed.timeStamp > PATIENCE_MS) return false;
  // Who has sent a message has the keyboard back in the composer, and writes the next one there.
  if (taken.place === focused && taken.at > lastDeed.timeStamp) return false;
  return isCommand(lastDeed) || !focused.contains(deedPlace);
}

const isLink = (deed: Event | undefined): boolean =>
  deed instanceof PointerEvent && deed.target instanceof Element && deed.target.closest('a[href]') !== null;

/** Whether words are selected in the session of the pane. */
function hasSelectedWords(panel: Element | null | undefined): boolean {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return false;
  return panel?.closest('[data-session-id]')?.contains(selection.anchorNode) === true;
}

/** Popups stand beside the interface. To look for them inside would take milliseconds, with the long chats of sessions. */
const isPopupBeside = (panel: Element | null | undefined): boolean =>
  Array.from(document.body.children).some((part) => !part.contains(panel ?? null) && part.querySelector(POPUPS));

function tryToGive(): void {
  cancelAnimationFrame(nextTry);
  if (!wish || wish.isTyping) return;
  const { paneId = '', since } = wish;
  const place = places.get(paneId);
  const panel = document.querySelector(`[data-pane-slot="${CSS.escape(paneId)}"]`)?.closest<HTMLElement>('[tabindex]');
  // Whoever looks at a pane that still loads has left the text that they wrote before.
  const target = place ?? (panel?.contains(document.activeElement) ? undefined : panel);
  // A menu or dialog that closes gives the keyboard back to where it was; this comes after.
  const isReady = target && panel?.checkVisibility() !== false && !isPopupBeside(panel);
  const isSpared = wish.sparesSelection && wish.keys.length === 0 && hasSelectedWords(panel);
  if (isReady && isSpared) return void (wish = undefined);
  if (isReady && place) return void arriveAt(place, wish);
  if (performance.now() - since > PATIENCE_MS) return void (wish = undefined);
  if (isReady) target.focus({ preventScroll: true });
  nextTry = requestAnimationFrame(tryToGive);
}

/** Puts what was typed before, for the same pane, in front of the keys. */
function recall({ paneId = '', since, keys }: Wish): void {
  const earlier = typedFor.get(paneId);
  typedFor.delete(paneId);
  if (earlier && since - earlier.since < PATIENCE_MS) keys.unshift(...earlier.keys);
}

function leave(left: Wish | undefined): void {
  if (left?.paneId !== undefined && left.keys.length > 0 && !left.isTyping) {
    recall(left);
    typedFor.set(left.paneId, left);
  }
  if (wish === left) wish = undefined;
}

async function arriveAt(place: KeyboardPlace, arrived: Wish): Promise<void> {
  arrived.isTyping = true;
  // What a link opens is still to come, and the person means that.
  if (!isLink(lastDeed)) lastDeed = undefined;
  recall(arrived);
  keepCarets();
  isGiving = true;
  place.focus({ preventScroll: true });
  isGiving = false;
  // An editor that had the keyboard before finds its caret again only now.
  if (arrived.keys.length > 0) await nextFrame();
  await typeKeys(arrived.keys);
  if (wish === arrived) wish = undefined;
}

/**
 * The person has gone to the pane: the keyboard follows, wherever it is. For a pane that is still being made or brought
 * to the front, what promises its id is given at once, so that no key is too early.
 */
export function giveKeyboard(pane: string | Promise<string | undefined>): void {
  const isKnown = typeof pane === 'string';
  // A menu tells a choice by an event of its own, which is younger than the key that chose.
  const cause = lastDeed?.eventPhase ? lastDeed : window.event;
  const since = cause?.timeStamp ?? performance.now();
  const own: Wish = { paneId: isKnown ? pane : undefined, since, after: lastHeard, keys: [] };
  // Keys that came before the pane was told for certain are for it, too.
  if (wish && (wish.isForNext || (isKnown && (wish.paneId ?? pane) === pane))) [own.keys, wish.keys] = [wish.keys, []];
  else leave(wish);
  const isRecent = ({ timeStamp }: Event) => performance.now() - timeStamp < PATIENCE_MS;
  // The page and the interface have both heard what was typed while this began.
  own.keys.unshift(...new Set([...takeTypedEarly().filter(isTyped), ...[...typedNowhere].filter(isRecent)]));
  typedNowhere.clear();
  wish = own;
  tryToGive();
  if (isKnown) return;
  const told = (paneId?: string) => {
    own.paneId = paneId;
    if (wish !== own || paneId === undefined) return leave(own);
    tryToGive();
  };
  pane.then(told, () => told());
}

const isInClosedPopup = () => document.activeElement?.closest(POPUPS)?.matches('[data-closed]') === true;

/** A menu or dialog that closes keeps the keyboard until it is gone, but what is typed then is not for it. */
async function holdUntilClosed(since: number): Promise<void> {
  const own: Wish = { paneId: undefined, since, after: since, keys: [], isForNext: true };
  wish = own;
  while (wish === own && isInClosedPopup()) await nextFrame();
  // The keyboard comes back to where it was a moment after.
  await nextFrame();
  await nextFrame();
  if (wish !== own) return;
  if (document.activeElement?.matches(FIELDS)) {
    own.isTyping = true;
    await typeKeys(own.keys);
  } else if (paneInFront !== undefined && !document.activeElement?.closest(POPUPS)) giveKeyboard(paneInFront);
  if (wish === own) wish = undefined;
}

/** The person has ended what they did elsewhere, and goes on in the pane in front. */
export function giveKeyboardBack(): void {
  if (paneInFront !== undefined) giveKeyboard(paneInFront);
}

/** The keyboard goes to the pane in front, unless the person uses it elsewhere. */
export function giveFreeKeyboard(): void {
  if (paneInFront !== undefined && isKeyboardFree()) giveKeyboard(paneInFront);
}

/**
 * The person has opened a session, which shows in a moment. What they type from now on is for its pane, and not for the
 * session that is still there. Whoever writes outside the sessions, or walks through their list by key, goes on there.
 */
export function takeKeyboardAlong(paneId: string): void {
  const focused = document.activeElement;
  const isInSession = focused instanceof HTMLElement && focused.closest('[data-pane-slot]') !== null;
  if (isInSession) focused.blur();
  else if (focused !== document.body && !isKeyboardFree()) return;
  giveKeyboard(paneId);
  if (wish) wish.sparesSelection = true;
}

/** The New Session page shows in a moment, and what is typed from now on is for it. */
export function takeKeyboardToNewSession(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.closest('[data-pane-slot]')) focused.blur();
  giveKeyboard(NEW_SESSION);
}

/** The pane that was clicked, but in no field: what is typed then is for it. */
function findClickedPane(): string | undefined {
  const panel = document.activeElement?.matches('[role="tabpanel"]') ? document.activeElement : undefined;
  return panel?.querySelector<HTMLElement>('[data-pane-slot]')?.dataset['paneSlot'];
}

/** A pressed button may go or be disabled, and the keyboard with it. Whoever pressed it goes on in the pane around it. */
function goOnAfterButton({ target: left, relatedTarget }: FocusEvent): void {
  if (relatedTarget !== null || !(left instanceof HTMLElement)) return;
  const around = left.closest<HTMLElement>('[data-pane-slot]')?.dataset['paneSlot'] ?? '';
  requestAnimationFrame(() => {
    const isGone = !left.isConnected || left.matches(':disabled');
    if (!isGone || wish || document.activeElement !== document.body || document.querySelector(POPUPS)) return;
    const paneId = places.has(around) ? around : paneInFront;
    if (paneId !== undefined && isKeyboardFree()) giveKeyboard(paneId);
  });
}

/** The page is in front again. Whoever writes somewhere writes on, and a pane that is still awaited stays so. */
export function returnKeyboard(): void {
  if (!wish && !isWriting()) giveFreeKeyboard();
}

/** For the view that has the pane in front, as long as it shows it. */
export function useKeyboardInFront(paneId: string | undefined): void {
  useEffect(() => {
    paneInFront = paneId;
    giveFreeKeyboard();
    return () => {
      if (paneInFront === paneId) paneInFront = undefined;
    };
  }, [paneId]);
}

/** How a pane hands over its place. */
export function useKeyboardRef(paneId: string): RefCallback<KeyboardPlace> {
  return useCallback(
    (place) => {
      if (!place) return void places.delete(paneId);
      places.set(paneId, place);
      // Who waits for it finds it in the next frame. By then an editor knows where its caret was.
      if (wish?.paneId !== paneId && paneId === paneInFront) giveFreeKeyboard();
    },
    [paneId],
  );
}

/** Follows what the person does in the window. Answers what ends that. */
export function watchKeyboard(): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  const onDeed = (event: Event) => {
    lastDeed = event;
    deedPlace = event.target instanceof Node ? event.target : null;
    if (event.isTrusted) lastHeard = event.timeStamp;
    const isEnter = event instanceof KeyboardEvent && event.key === 'Enter';
    if (!isWritingOn(event)) typedNowhere.clear();
    // What Enter opens from within a pane is meant, also by who came there by key.
    if (isEnter && walkedTo instanceof Element && walkedTo.closest('[data-pane-slot]')) walkedTo = null;
    // A command can be quicker than the rest of the event that asked for it.
    if (event.type !== 'pointerdown') return;
    walkedTo = null;
    if (wish && event.timeStamp > wish.since) leave(wish);
  };
  const onLostLetter = (event: KeyboardEvent) => {
    const isLetter = isTyped(event) && event.key.length === 1 && event.key !== ' ';
    if (wish || !isLetter || !event.isTrusted || event.defaultPrevented) return;
    const paneId = findClickedPane();
    // To look for popups takes milliseconds: no letter that is written in a field may wait for that.
    if (paneId === undefined || !places.has(paneId) || document.querySelector(POPUPS)) return;
    event.preventDefault();
    wish = { paneId, since: event.timeStamp, after: event.timeStamp, keys: [event] };
    tryToGive();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!wish && isTypedNowhere(event)) typedNowhere.add(event);
    if (!wish || !event.isTrusted || MODIFIERS.test(event.key) || event.timeStamp <= wish.after) return;
    const popup = document.activeElement?.closest(POPUPS);
    const isChord = event.ctrlKey || event.metaKey || event.altKey;
    // An accent on its way, or an arrow: the words before it still belong to the pane.
    if (!isTyped(event) && !isChord && wish.keys.length > 0) return;
    if (!isTyped(event) || popup?.matches('[data-open]')) return leave(wish);
    // Somebody has written the letter already.
    if (event.defaultPrevented) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    wish.keys.push(event);
  };
  const onFocusIn = ({ target, timeStamp }: FocusEvent) => {
    if (!isGiving) taken = { place: target, at: timeStamp };
    if (lastDeed instanceof KeyboardEvent && WALKING_KEYS.test(lastDeed.key)) walkedTo = target;
  };
  // The click that leads into a frame is never heard. It is what the person did last all the same.
  const onBlur = () => {
    if (document.activeElement instanceof HTMLIFrameElement) lastDeed = undefined;
  };
  window.addEventListener('pointerdown', onDeed, { capture: true, signal });
  window.addEventListener('keydown', onDeed, { capture: true, signal });
  // A menu that closes still listens, and looks for what begins with the letter. And where the first words are still on
  // their way, Enter would send nothing.
  const onEarlyKeyDown = (event: KeyboardEvent) => {
    const isLetter = event.key.length === 1 && isTyped(event);
    if (!wish && isLetter && isInClosedPopup()) void holdUntilClosed(event.timeStamp - 1);
    if (wish?.isTyping || document.activeElement?.closest(POPUPS)) onKeyDown(event);
  };
  window.addEventListener('keydown', onEarlyKeyDown, { capture: true, signal });
  // Else not before others: some know better what a key means while their pane gets ready.
  window.addEventListener('keydown', onKeyDown, { signal });
  window.addEventListener('keydown', onLostLetter, { signal });
  window.addEventListener('focusin', onFocusIn, { signal });
  window.addEventListener('focusout', goOnAfterButton, { signal });
  window.addEventListener('focus', returnKeyboard, { signal });
  window.addEventListener('blur', onBlur, { signal });
  return () => {
    stop.abort();
    wish = undefined;
  };
}
