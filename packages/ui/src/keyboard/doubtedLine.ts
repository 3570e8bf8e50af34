// No Enter runs, sends or saves a part of what was typed. Where letters of a line are lost, still on their way, or older than
// the person remembers, the line is in doubt: its Enter is not typed, and it stands there to be seen.

import { focusedPlace } from './focusedPlace';
import './unnamedKeys';

/** Who writes sees what stands there only after they have paused. */
export const NOTICING_MS = 1000;

/** A key this soon after the same one is what is left of a double press. */
const DOUBLE_PRESS_MS = 400;

/** When the line became another one than the person thinks, or when they last wrote on in it. */
let doubtedAt = -Infinity;
/** Where its Enter was left out, in a shell or a field of one line. */
let unended: Element | null = null;

/** The key that was pressed last: when, and where. One that is held, or pressed twice, stays one. */
let pressed: { key: string; at: number; place: Element | null } | undefined;
/** When the Enter was pressed that has led to where the keyboard is. */
let ledAt: number | undefined;

function leaveUnended(): void {
  const place = focusedPlace();
  // In a text of several lines no more than a break is missing.
  unended = place?.matches('textarea:not([aria-multiline="false"]), [contenteditable]') ? null : place;
}

function endDoubt(): void {
  doubtedAt = -Infinity;
  unended = null;
}

export const sinceDoubt = (): number => performance.now() - doubtedAt;

/** How long ago that was, for the page of the frame that has the keyboard now. From then on it alone hears what is pressed. */
export function takeLed(): number | undefined {
  const ago = ledAt && performance.now() - ledAt;
  pressed = undefined;
  ledAt = undefined;
  return ago;
}

/** For the page of a frame to which an Enter has led that was pressed so long ago. */
export function noteLed(ago: number): void {
  ledAt = performance.now() - ago;
  pressed = { key: 'Enter', at: ledAt, place: null };
}

/** `ago` says how long the person has had to see it, `isUnended` whether its Enter was left out. */
export function doubtLine(ago = 0, isUnended = false): void {
  doubtedAt = Math.max(doubtedAt, performance.now() - ago);
  if (isUnended) leaveUnended();
}

/** Whether the Enter was left out on the way to the frame. Its page has to know from then on. */
export function takeUnended(frame: HTMLIFrameElement): boolean {
  const isUnended = unended?.contains(frame) === true;
  if (isUnended) unended = null;
  return isUnended;
}

/** Whether the key is anything but the Enter of a line in doubt. */
export function mayType({ key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  if (key === 'Enter' && ledAt !== undefined && ledAt === pressed?.at && timeStamp > ledAt) return false;
  // One that was pressed for this place and held back comes again, later.
  ledAt = undefined;
  // Who writes on has not noticed, however long they have paused: two commands would run as one.
  const isNext = unended !== null && unended === focusedPlace() && /^(.|Shift|CapsLock|AltGraph|Dead)$/u.test(key);
  if (isNext ? ctrlKey || metaKey || altKey : timeStamp - doubtedAt > NOTICING_MS) {
    endDoubt();
    return true;
  }
  if (key === 'Enter') {
    leaveUnended();
    return false;
  }
  doubtedAt = Math.max(doubtedAt, timeStamp);
  return true;
}

function notePress({ key, shiftKey, ctrlKey, metaKey, altKey, repeat, timeStamp }: KeyboardEvent): void {
  // With Shift or Ctrl one goes from cell to cell, as often as one presses it.
  if (shiftKey || ctrlKey || metaKey || altKey) pressed = undefined;
  else if (pressed?.key !== key || (!repeat && timeStamp - pressed.at > DOUBLE_PRESS_MS))
    pressed = { key, at: timeStamp, place: focusedPlace() };
}

/** Whether the key is only held, or is the rest of a double press. */
export const isRestOfPress = ({ key, repeat, timeStamp }: KeyboardEvent): boolean =>
  repeat || (pressed?.key === key && timeStamp > pressed.at);

/** Whether it is the rest of an Enter that began with the other one. */
export const isRestOfEnter = (event: KeyboardEvent, first: Event | undefined): boolean =>
  event.key === 'Enter' && pressed !== undefined && pressed.at === first?.timeStamp && isRestOfPress(event);

/** Menus and dialogs lead from one to the next, and each Enter counts there. */
function onFocusIn(): void {
  const place = focusedPlace();
  const entered = pressed?.key === 'Enter' ? pressed : undefined;
  const isElsewhere = place !== entered?.place && !place?.closest('[role*="dialog"], [role="menu"], [role="listbox"]');
  // From a cell one goes into its own text, where Enter only breaks the line.
  const isInside = entered?.place?.contains(place) === true && place?.ariaMultiLine === 'true';
  ledAt = isElsewhere && !isInside ? entered?.at : undefined;
}

/**
 * Whether an Enter has done all it was pressed for and is only held: it goes on where it breaks lines, but sends, presses and
 * chooses nothing where it has led.
 */
function isHeldOn({ key, repeat }: KeyboardEvent): boolean {
  if (key !== 'Enter' || !repeat) return false;
  const place = focusedPlace();
  const isElsewhere = pressed !== undefined && pressed.place !== place;
  return isElsewhere || place?.matches(':not(:read-write), [role="combobox"]') === true;
}

function onKeyDown(event: KeyboardEvent): void {
  notePress(event);
  if (!isHeldOn(event) && mayType(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Who reaches for the pointer has seen what is there. */
function onPointerDown(): void {
  endDoubt();
  pressed = undefined;
  ledAt = undefined;
}
globalThis.window?.addEventListener('keydown', onKeyDown, { capture: true });
globalThis.window?.addEventListener('focusin', onFocusIn, { capture: true });
globalThis.window?.addEventListener('pointerdown', onPointerDown, { capture: true });
