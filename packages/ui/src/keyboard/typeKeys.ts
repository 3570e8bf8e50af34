import type { FirstWords } from '../appearance/typedEarly';
import { doubtLine, mayType, sinceDoubt } from './doubtedLine';
import { focusedPlace } from './focusedPlace';

/** What was pressed and pasted, in its order. */
export type Keys = (KeyboardEvent | ClipboardEvent)[];

/** The same for a message: of a key what it is, of a paste its text. */
export type PackedKeys = (KeyboardEventInit | string)[];

const isChord = ({ ctrlKey, metaKey, altKey }: KeyboardEvent): boolean => ctrlKey || metaKey || altKey;
const isLetter = (event: KeyboardEvent): boolean => event.key.length === 1 && !isChord(event);
/** Keys that come from a frame are records, and of no class. */
const isPaste = (event: KeyboardEvent | ClipboardEvent): event is ClipboardEvent => 'clipboardData' in event;

/** With Shift, Delete cuts, and only the browser can. */
const takesBack = (event: KeyboardEvent): boolean =>
  !isChord(event) && (event.key === 'Backspace' || (event.key === 'Delete' && !event.shiftKey));

/** Whether a key writes: a letter, a new line, or taking one back. With Ctrl, Enter sends or runs what was written. */
export const isTyped = (event: KeyboardEvent): boolean =>
  !event.isComposing && (isLetter(event) || event.key === 'Enter' || takesBack(event));

/** What a key is, for a message or an event of one's own. */
export const copyKey = ({ key, code, keyCode, shiftKey, ctrlKey, metaKey, altKey }: KeyboardEvent) => ({
  key,
  code,
  keyCode,
  shiftKey,
  ctrlKey,
  metaKey,
  altKey,
});

export const unpackKeys = (keys: PackedKeys): Keys =>
  keys.map((typed) => {
    if (typeof typed !== 'string') return new KeyboardEvent('keydown', typed);
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', typed);
    return new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true, composed: true });
  });

/** An editor takes in what was typed, and shows it, before it can take more. */
export const nextFrame = () => new Promise(requestAnimationFrame);

/** Held keys follow each other at once, however long the window takes: nobody sees the line between them. */
async function takeIn(): Promise<void> {
  const ago = sinceDoubt();
  await nextFrame();
  doubtLine(ago);
}

const COMMANDS = {
  insertText: 'insertText',
  insertParagraph: 'insertParagraph',
  deleteContentBackward: 'delete',
  deleteContentForward: 'forwardDelete',
};

const INPUT_TYPES: Readonly<Record<string, keyof typeof COMMANDS>> = {
  Enter: 'insertParagraph',
  Backspace: 'deleteContentBackward',
  Delete: 'deleteContentForward',
};

function write(inputType: keyof typeof COMMANDS, data: string | null = null): void {
  const place = focusedPlace();
  // An editor there takes what is typed from this event, which the command does not fire.
  const event = new InputEvent('beforeinput', { inputType, data, bubbles: true, cancelable: true, composed: true });
  const isTaken = place !== document.activeElement && place?.dispatchEvent(event) === false;
  // The command writes at the caret, which stays in a text when a button gets the keyboard.
  const isField = place instanceof HTMLElement && (place.isContentEditable || place.matches('input, textarea'));
  if (isField && !isTaken) document.execCommand(COMMANDS[inputType], false, data ?? undefined);
}

function paste(event: ClipboardEvent): void {
  const isLeftToBrowser = (focusedPlace() ?? document.body).dispatchEvent(event);
  if (isLeftToBrowser) write('insertText', event.clipboardData?.getData('text/plain'));
}

/**
 * Types keys that were held back where the keyboard is now, as the browser would, and pastes what was pasted between them;
 * also what comes meanwhile. Those that are not typed when the person has left stay among the keys.
 */
export async function typeKeys(keys: Keys, hasLeft = () => false): Promise<void> {
  const letters: KeyboardEvent[] = [];
  while (keys[0] && !hasLeft()) {
    const event = keys.shift()!;
    if (isPaste(event)) {
      paste(event);
      await takeIn();
      continue;
    }
    // An Enter that may not send only breaks the line. What the browser does for a chord it does only for the person.
    const isLeftToBrowser = (!mayType(event) || press(event)) && !isChord(event);
    const inputType = isLeftToBrowser && INPUT_TYPES[event.key];
    if (isLetter(event) && isLeftToBrowser) letters.push(event);
    else if (inputType) write(inputType);
    if (isLetter(event) && keys[0] && !isPaste(keys[0]) && isLetter(keys[0])) continue;
    if (hasLeft()) break;
    if (letters.length > 0) write('insertText', letters.map(({ key }) => key).join(''));
    letters.length = 0;
    await takeIn();
  }
  keys.unshift(...letters);
}

/** Answers whether the page leaves it to the browser what the key does. */
function press(event: KeyboardEvent): boolean {
  const target = focusedPlace() ?? document.body;
  const options = { ...copyKey(event), bubbles: true, cancelable: true, composed: true };
  const fire = (type: string, charCode = 0) => target.dispatchEvent(new KeyboardEvent(type, { ...options, charCode }));
  const isLeftToBrowser = fire('keydown') && (!isLetter(event) || fire('keypress', event.key.codePointAt(0)));
  fire('keyup');
  return isLeftToBrowser;
}

const graphemes = new Intl.Segmenter();

const lengthOf = (text: string) => Array.from(graphemes.segment(text)).length;

/**
 * Writes words where the keyboard is, with the same part of them selected, and on a line of their own where others stand.
 * They are there before the next frame.
 */
export async function typeWords({ before, selected, after }: FirstWords): Promise<void> {
  const place = focusedPlace();
  const data = (place?.textContent ? '\n' : '') + before + selected + after;
  const options = { inputType: 'insertReplacementText', data, bubbles: true, cancelable: true, composed: true };
  const isTaken = place?.dispatchEvent(new InputEvent('beforeinput', options)) === false;
  if (!isTaken) document.execCommand('insertText', false, data);
  // An editor draws them once this task has ended, and sets its own caret.
  await Promise.resolve();
  const selection = getSelection();
  for (let left = lengthOf(after); left > 0; left--) selection?.modify('move', 'backward', 'character');
  for (let left = lengthOf(selected); left > 0; left--) selection?.modify('extend', 'backward', 'character');
  // An editor takes the first change for the one that it has made itself, and follows the second.
  for (let time = 0; time < 2; time++) document.dispatchEvent(new Event('selectionchange'));
}
