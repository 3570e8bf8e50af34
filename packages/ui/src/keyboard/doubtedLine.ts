// No Enter runs, sends or saves a part of what was typed. Where letters of a line are lost, still on their way, or older than
// the person remembers, the line is in doubt: its Enter is not typed, and it stands there to be seen.

import './unnamedKeys';

/** Who writes sees what stands there only after they have paused. */
export const NOTICING_MS = 1000;

/** When the line became another one than the person thinks, or when they last wrote on in it. */
let doubtedAt = -Infinity;

export const sinceDoubt = (): number => performance.now() - doubtedAt;

/** `ago` says how long the person has had to see it. */
export function doubtLine(ago = 0): void {
  doubtedAt = Math.max(doubtedAt, performance.now() - ago);
}

/** Whether the key is anything but the Enter of a line in doubt. */
export function mayType({ key, timeStamp }: KeyboardEvent): boolean {
  if (timeStamp - doubtedAt > NOTICING_MS) return true;
  if (key === 'Enter') return false;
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
globalThis.window?.addEventListener('pointerdown', () => (doubtedAt = -Infinity), { capture: true });
