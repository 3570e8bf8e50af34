// What the person did last, by pointer or key, tells whether they still write where the keyboard is.

import { startPageAttribute } from '@vorn/plugin-shell/contracts';
import { focusedPlace, isByPerson, isTyped, placeOf } from '@vorn/ui';
import { FRAME_KEY, sinceLetter } from '@vorn/ui/typing';
import { focusedPopup, isClosing, isInMenuOrDialog } from './popups';

/** Long enough for a busy machine. */
const PATIENCE_MS = 10_000;
/**
 * Whoever has typed a letter so recently goes on with the next one, also after a pause in the middle of a sentence: a pane
 * that came over theirs would get the rest.
 */
const WRITING_MS = 3000;
export const WALKING_KEYS = /^(Tab|Home|End|Arrow.*)$/;

/** What the person did last, until the keyboard has followed it. */
let lastDeed: Event | undefined;
/** Where that was. An event from within a root of its own forgets it afterwards. */
let deedPlace: Node | null = null;
/** Whether the keyboard was in a field then, also in such a root, where a file's editor stands. */
let wasInField = false;
/** The pane and the session around it. A covered pane may leave them. */
let deedSlot: HTMLElement | null = null;
let deedSession: Element | null = null;
/** What the person did that the page has heard of last. On a busy machine more has been typed by then. */
let lastHeard: Event | undefined;
/** When they pressed something, by pointer or with Enter. */
let pressed = 0;
/** Where the person went by key. They go on from there. */
let walkedTo: EventTarget | null = null;
/** When the keyboard went into a frame of the page, unless it has gone to another window since. */
let frameCame: number | undefined;
/** The place that got the keyboard last, unless a pane got it that was waited for. */
let taken = { place: null as EventTarget | null, at: 0 };

/** Whether what happened then still matters. Else a file that the agent opens would get what is typed after Ctrl alone. */
export const isRecent = (time: number): boolean => performance.now() - time < PATIENCE_MS;

export const lastHeardDeed = (): Event | undefined => lastHeard;

export const lastHeardAt = (): number => lastHeard?.timeStamp ?? 0;

export const lastPressedAt = (): number => pressed;

export const frameCameAt = (): number | undefined => frameCame;

/** Whether that was what the person did last. */
export const wasTabPressed = (): boolean => lastDeed instanceof KeyboardEvent && lastDeed.key === 'Tab';

const isLink = (deed: Event | undefined): boolean =>
  deed instanceof PointerEvent && deed.target instanceof Element && deed.target.closest('a[href]') !== null;

/** Lets the keyboard follow what the person did last. */
export function followDeed(focus: () => void): void {
  // What a link opens is still to come, and the person means that.
  if (!isLink(lastDeed)) lastDeed = undefined;
  focus();
  taken = { place: null, at: 0 };
}

export const FIELDS = 'input, textarea, [contenteditable]:not([contenteditable="false"])';

export const isWriting = (): boolean => focusedPlace()?.matches(`iframe, ${FIELDS}`) === true;

/** A modifier alone begins a chord. The page does not see the rest of one that runs a command. */
const isCommand = (deed: Event): boolean => deed instanceof KeyboardEvent && /^(Control|Alt|Meta)$/.test(deed.key);

/** Whether nobody writes anywhere, or who did has just turned to something else. */
export function isKeyboardFree(): boolean {
  const focused = document.activeElement;
  if (!focused || focused === document.body) return getSelection()?.isCollapsed !== false;
  // A menu or box of the desktop shell stands beside the page's body.
  if (!document.body.contains(focused)) return false;
  const popup = focusedPopup();
  if (popup) return isClosing(popup);
  if (!isWriting()) return focused !== walkedTo;
  if (!lastDeed || !isRecent(lastDeed.timeStamp)) return false;
  // Who has sent a message has the keyboard back in the composer, and writes the next one there.
  if (taken.place === focused && taken.at > lastDeed.timeStamp) return false;
  return isCommand(lastDeed) || !focused.contains(deedPlace);
}

/**
 * A place is gone. Who had the keyboard there, or in the dialog that was opened from there, and came by key goes on in the
 * one beside it; whoever has used the pointer since goes on in their pane.
 */
export function walkOn(left: Element, place: HTMLElement): void {
  const isFromThere = taken.place === left || isInMenuOrDialog(taken.place);
  if (!walkedTo || !isFromThere || document.activeElement !== document.body) return;
  place.focus();
  walkedTo = place;
}

/**
 * Whether what opens now is what the person has asked for, and not something that they have left since to write elsewhere.
 * A field keeps the keyboard while Enter opens what was searched there, and so does the menu in which it was chosen. In a
 * longer text Enter only begins a line, or sends.
 */
export function isPaneAwaited(): boolean {
  const isEnter = lastDeed instanceof KeyboardEvent && lastDeed.key === 'Enter' && isRecent(lastDeed.timeStamp);
  return isKeyboardFree() || Boolean(focusedPopup()) || (isEnter && focusedPlace()?.matches('input') === true);
}

/** A tab that is left takes no more letters, although it is hidden only a few frames later. */
export const isCoveredPanel = (panel: Element | null | undefined): boolean => panel?.matches('[inert]') === true;

const wasLetter = (): boolean => lastDeed instanceof KeyboardEvent && isTyped(lastDeed) && lastDeed.key !== 'Enter';

/** Whether nobody writes on for a pane that has gone. It may be heard late that they have ended it themselves. */
export const hasPaused = (): boolean => sinceLetter() > WRITING_MS || (lastDeed?.type === FRAME_KEY && !wasLetter());

/** Whether the person is in the middle of a line. Where it has gone, a letter alone has ended it: "press any key". */
export function isInLine(): boolean {
  if (deedPlace?.isConnected) return wasLetter() && sinceLetter() <= WRITING_MS;
  return wasLetter() && sinceLetter(lastDeed) <= Math.min(WRITING_MS, performance.now() - pressed);
}

/** Settles once nobody writes on for a pane that has gone. */
export async function whenLineEnds(): Promise<void> {
  if (!isInLine()) return;
  while (!hasPaused()) await new Promise((resolve) => setTimeout(resolve, 100));
}

/** The pane in which the person is writing, if another one has just covered it, or it has gone by itself. */
export function coveredWriter(): string | undefined {
  if (!isInLine()) return undefined;
  if (!(deedPlace instanceof Element) || !wasInField) return undefined;
  // A click into another frame is never heard.
  if (document.activeElement instanceof HTMLIFrameElement && document.activeElement !== deedPlace) return undefined;
  if (deedPlace.checkVisibility() && !isCoveredPanel(deedPlace.closest('[role="tabpanel"]'))) return undefined;
  // Who opens another session leaves all panes of this one. One that was deleted elsewhere has gone like a pane.
  if (deedSession?.isConnected && !deedSession.checkVisibility()) return undefined;
  // Its name in the list is in no pane.
  return deedSlot?.dataset['paneSlot'] ?? (deedSession?.isConnected === false ? '' : undefined);
}

export function watchDeeds(signal: AbortSignal): void {
  const onDeed = (event: Event) => {
    lastDeed = event;
    const isEnter = event instanceof KeyboardEvent && event.key === 'Enter';
    if (event.type === 'pointerdown' || isEnter) pressed = event.timeStamp;
    // The frame in which that was has gone.
    if (event.target === window) return;
    const place = placeOf(event);
    deedPlace = place instanceof Node ? place : null;
    wasInField = isWriting();
    const element = deedPlace instanceof Element ? deedPlace : null;
    deedSlot = element?.closest<HTMLElement>('[data-pane-slot]') ?? null;
    deedSession = element?.closest('[data-session-id], [data-session-name]') ?? null;
    if (isByPerson(event)) lastHeard = event;
    // What Enter opens from within a pane, or on the New Session page, is meant, also by who came there by key.
    const isInPane = walkedTo instanceof Element && walkedTo.closest(`[data-pane-slot], [${startPageAttribute}]`);
    if (event.type === 'pointerdown' || (isEnter && isInPane)) walkedTo = null;
  };
  const onFocusIn = ({ target, timeStamp }: FocusEvent) => {
    taken = { place: target, at: timeStamp };
    const isStep = lastDeed instanceof KeyboardEvent && WALKING_KEYS.test(lastDeed.key);
    // Who goes on in a menu or dialog by key is still where they opened it, and goes on there afterwards.
    if (isStep && !isInMenuOrDialog(target)) walkedTo = target;
  };
  // The click that leads into a frame is never heard. It is what the person did last all the same.
  const onBlur = ({ timeStamp }: Event) => {
    frameCame = document.activeElement instanceof HTMLIFrameElement ? timeStamp : undefined;
    if (frameCame !== undefined) [lastDeed, pressed] = [undefined, timeStamp];
  };
  window.addEventListener('pointerdown', onDeed, { capture: true, signal });
  window.addEventListener('keydown', onDeed, { capture: true, signal });
  window.addEventListener(FRAME_KEY, onDeed, { capture: true, signal });
  window.addEventListener('focusin', onFocusIn, { signal });
  window.addEventListener('blur', onBlur, { signal });
}
