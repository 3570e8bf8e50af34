import { NOTICING_MS } from './doubtedLine';
import { focusedPlace } from './focusedPlace';
import { isTyped } from './typeKeys';

/** Who writes presses the next key sooner than this. */
const LONGEST_PAUSE_MS = 300;

/** Fired at a frame whose page has heard a key, or at the window if it has gone: who writes there writes, too. */
export const FRAME_KEY = 'framekeydown';

const listeners = new Set<() => void>();

/** When the last letters were typed, or taken back, or the caret was moved: the newest, and the one before it. */
let [newest, before] = [
  { timeStamp: -1, heardAt: -Infinity },
  { timeStamp: -1, heardAt: -Infinity },
];
/** Where a word is being composed with an input method. */
let wordPlace: EventTarget | undefined;
/** Whether some of what was written since the last pause was composed. */
let wasComposed = false;
/** Whether the newest was heard in a text. */
let wasInText = false;
/** Whether the key that was heard last has written something, and the one before it. A click or a chord ends that. */
let [wrote, wroteBefore] = [false, false];
/** Who reaches for the pointer, or walks on by key, has seen what is there. */
let lookedAt = -Infinity;

/** Up and down lead from a field of one line to the list below it, and from row to row in a tree. */
const leadsOn = ({ key }: KeyboardEvent): boolean =>
  key === 'Tab' || (/^Arrow(Up|Down)$/.test(key) && focusedPlace()?.matches('input, [role="treeitem"]') === true);

const isInText = (): boolean => focusedPlace()?.matches(':read-write') === true;

/**
 * Whether the key moves the caret in a text. Where a notice or a request of the agent has just come over that, the first
 * one was still meant for it. Who goes on may be choosing there.
 */
const movesCaret = ({ key }: KeyboardEvent): boolean =>
  /^(Home|End|Arrow.*)$/.test(key) && (isInText() || (wasInText && isWritingOn()));

/** Whether an input method has the key. A blank, Enter and the arrows choose the word there. */
const isComposed = ({ isComposing, key }: KeyboardEvent): boolean => isComposing || key === 'Process';

/** Whether a blank goes on with what is being written. It presses buttons, too, and so does Enter. */
const followsWord = (): boolean => isWritingOn() && focusedPlace()?.matches('button') !== true;

const isLetter = (event: KeyboardEvent): boolean =>
  isTyped(event) && event.key !== 'Enter' && (event.key !== ' ' || followsWord());

function noteWriting({ timeStamp }: Event, isByMethod: boolean): void {
  wasComposed = isByMethod || (wasComposed && isWritingOn());
  [newest, before] = [{ timeStamp, heardAt: performance.now() }, newest];
  wasInText = isInText();
}

function noteKey(event: KeyboardEvent): void {
  // A blank goes on with a sentence also where it would press a button. Who moves the caret writes nothing.
  const writes = isComposed(event) || isLetter(event) || (event.key === ' ' && isWritingOn());
  [wrote, wroteBefore] = [writes, wrote];
  if (isComposed(event)) noteWriting(event, true);
  else if (leadsOn(event)) lookedAt = performance.now();
  else if (isLetter(event) || movesCaret(event)) noteWriting(event, false);
}

/** The page may not hear of the key that ends a word. */
function noteWord(event: CompositionEvent): void {
  wordPlace = undefined;
  wrote = true;
  noteWriting(event, true);
}

/**
 * How many milliseconds ago somebody has written, wherever that was. Who is just hearing a letter names it, and learns of
 * the one before.
 */
export function sinceLetter(heard?: Pick<KeyboardEvent, 'timeStamp'>): number {
  const { heardAt } = heard?.timeStamp === newest.timeStamp ? before : newest;
  return performance.now() - heardAt;
}

/** Whether somebody is writing, wherever that may be, and may not have seen what has appeared since. */
export const isWritingOn = (heard?: KeyboardEvent): boolean =>
  sinceLetter(heard) < Math.min(NOTICING_MS, performance.now() - lookedAt);

/** Settles once nobody writes: what opens by itself would take the rest of their sentence. */
export async function whenPaused(): Promise<void> {
  while (isWritingOn()) await new Promise((resolve) => setTimeout(resolve, 100));
}

/**
 * Whether somebody writes with an input method: they are choosing a word, or have not paused since. Beside a text there is no
 * input method, so their sentence could not go on there.
 */
export const isComposing = (): boolean =>
  (wordPlace !== undefined && wordPlace === focusedPlace()) || (wasComposed && isWritingOn());

/** Whether the key ends a word, and is not meant for the button that has just got the keyboard. */
export const endsWord = ({ key, target }: Pick<KeyboardEvent, 'key' | 'target'>): boolean =>
  /^( |Enter)$/.test(key) && target instanceof HTMLButtonElement && isWritingOn();

/** Whether the key that is just heard comes right after letters, however long ago that was. Enter then ends their line. */
export const followsLetters = (): boolean => wroteBefore;

function tellOnceShown(): void {
  if (listeners.size === 0) return;
  requestAnimationFrame(() => {
    // A message comes right after the frame; a timer could come later.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      for (const listener of listeners) listener();
    };
    port2.postMessage(undefined);
  });
}

for (const type of ['keydown', FRAME_KEY] as const) {
  globalThis.window?.addEventListener(type, noteKey as EventListener, { capture: true, passive: true });
}
globalThis.window?.addEventListener('compositionstart', (event) => ([wordPlace] = event.composedPath()), {
  capture: true,
});
globalThis.window?.addEventListener('compositionend', noteWord, { capture: true });
globalThis.window?.addEventListener('pointerdown', () => ([wrote, lookedAt] = [false, performance.now()]), {
  capture: true,
  passive: true,
});
// Of a chord that is pressed in a frame, such as one that leads from a terminal to another pane, no key is heard here.
globalThis.window?.addEventListener('desktopshellchord', () => (wrote = false));
globalThis.window?.addEventListener('keydown', tellOnceShown, { capture: true, passive: true });

export const isTyping = (): boolean => sinceLetter() < LONGEST_PAUSE_MS;

/** Calls the listener whenever the letter of a pressed key is on the screen. */
export function onLetterShown(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Settles when there is the most time until the next letter, for work that would let it wait. */
export function betweenLetters(): Promise<void> {
  if (!isTyping()) return Promise.resolve();
  return new Promise((resolve) => {
    const settle = () => {
      clearTimeout(timer);
      stop();
      resolve();
    };
    const timer = setTimeout(settle, LONGEST_PAUSE_MS);
    const stop = onLetterShown(settle);
  });
}
