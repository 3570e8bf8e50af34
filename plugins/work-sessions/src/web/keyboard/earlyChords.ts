import { pressedKey } from '@vorn/kernel/keys';
import { isTyped, nextFrame, OPENING_MS, takeTypedEarly } from '@vorn/ui';
import { beginWish, currentWish, fulfilWish, isChordKey, isModifier } from './wish';

/** The first chord that was pressed before the interface was there, and every key after it. */
let waiting: KeyboardEvent[] = [];

/** With Enter it sends what was written, and belongs to the words. */
const isChord = (event: KeyboardEvent): boolean => isChordKey(event) && !isTyped(event) && !isModifier(event);

/** What was typed before the interface was there, up to the first chord: that may lead elsewhere. */
export function takeEarlyWords(): KeyboardEvent[] {
  // Who holds a chord for long wants it once.
  const keys = takeTypedEarly().filter((event) => !event.repeat || !isChord(event));
  const first = keys.findIndex(isChord);
  if (first >= 0) waiting = keys.splice(first);
  return keys.filter(isTyped);
}

/** Whoever clicks goes on elsewhere: a late chord could close what that has opened. */
export function forgetEarlyChords(): void {
  waiting = [];
}

/** Runs those chords, each with what was typed after it where that has led. */
export async function runEarlyChords(): Promise<void> {
  for (let chord = waiting.shift(); chord; chord = waiting.shift()) {
    const next = waiting.findIndex(isChord);
    const wish = beginWish({ paneId: undefined, isForNext: true });
    wish.keys.push(...waiting.splice(0, next < 0 ? waiting.length : next).filter(isTyped));
    const { activeElement } = document;
    const { ctrlKey, altKey, shiftKey, metaKey } = chord;
    const names = [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Meta', pressedKey(chord)];
    dispatchEvent(new CustomEvent('desktopshellchord', { detail: names.filter(Boolean).join('+'), cancelable: true }));
    const isSame = () => [activeElement, document.body].includes(document.activeElement);
    while (currentWish() === wish && isSame() && performance.now() - wish.since < OPENING_MS) await nextFrame();
    if (currentWish() === wish) await fulfilWish(wish);
  }
}
