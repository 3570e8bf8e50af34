import { isTyped } from '@vorn/ui';
import { isWritingOn } from '@vorn/ui/typing';
import { takeEarlyWords } from './earlyChords';
import { isRecent } from './lastDeed';

/** What was typed after a click or Enter where nobody writes. The pane that this opened may be on its way. */
const keys = new Set<KeyboardEvent>();

/** Answers whether the key writes. A space presses a button, unless it goes on with a sentence. */
export function keepTypedNowhere(event: KeyboardEvent): boolean {
  const isLetter = event.key === ' ' ? isWritingOn(event) : event.key.length === 1;
  const isText = isTyped(event) && (keys.size > 0 || isLetter);
  if (isText) keys.add(event);
  return isText;
}

/** Whether the deed is one more letter, or what makes it a capital. On a button or link, Enter presses that. */
const isMoreText = (deed: Event): boolean =>
  deed instanceof KeyboardEvent &&
  (deed.key !== 'Enter' || deed.target === document.body) &&
  (isTyped(deed) || /^(Shift|CapsLock|AltGraph)$/.test(deed.key));

/** Whoever does something else has typed for nothing. */
export function forgetTypedNowhere(deed: Event): void {
  if (!isMoreText(deed)) keys.clear();
}

/** The keys that nobody has heard until now, those from before the interface was there first. */
export function takeTypedNowhere(): KeyboardEvent[] {
  // What was typed long ago would stand in a file that the agent opens.
  const recent = [...keys].filter(({ timeStamp }) => isRecent(timeStamp));
  keys.clear();
  // The page and the interface have both heard what was typed while this began.
  return [...new Set([...takeEarlyWords(), ...recent])];
}
