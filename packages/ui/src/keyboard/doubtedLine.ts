// No Enter runs, sends or saves a part of what was typed. Where letters of a line are lost, still on their way, or older than
// the person remembers, the line is in doubt: its Enter is not typed, and it stands there to be seen.

import { focusedPlace } from './focusedPlace';
import './unnamedKeys';

/** Who writes sees what stands there only after they have paused. */
export const NOTICING_MS = 1000;

/** When the line became another one than the person thinks, or when they last wrote on in it. */
let doubtedAt = -Infinity;
/** Where its Enter was left out, in a shell or a field of one line. */
let unended: Element | null = null;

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

function onKeyDown(event: KeyboardEvent): void {
  if (mayType(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
globalThis.window?.addEventListener('keydown', onKeyDown, { capture: true });
// Who reaches for the pointer has seen what is there.
globalThis.window?.addEventListener('pointerdown', endDoubt, { capture: true });
