import { Listeners } from '@vorn/kernel';
import { pressedKey } from '@vorn/kernel/keys';
import { doubtLine, focusedPlace, isByPerson, isRestOfEnter, isTyped, type Keys, typeKeys } from '@vorn/ui';
import { isRecent, lastHeardDeed, WALKING_KEYS } from './lastDeed';
import { inFront } from './places';
import { focusedPopup, isClosing } from './popups';

/** Where the keyboard is to go, and what has been typed for that place. */
export interface Wish {
  /** Undefined as long as the pane is being made. */
  paneId: string | undefined;
  /** Whoever writes on is still waiting for it. */
  since: number;
  /** The last key or click that had been heard by then. The next one can be as old, or older: the shell keeps keys for a window that opens. */
  after?: Event | undefined;
  keys: Keys;
  isTyping?: true;
  /** The pane has taken the first of the keys. */
  isBegun?: true;
  /** Some of the keys may be missing, or have waited for so long that the person no longer has them in mind. */
  isDoubted?: true;
  /** Some may have been lost between the last of the keys and the next one. */
  endsInGap?: true;
  /** The person has turned to something else while the keys were typed. */
  isLeft?: true;
  /** The session that the person has opened, whose pane it is. The New Session page stands for one. */
  workSessionId?: string;
  /** Words that are selected there stay so, unless something is typed. */
  sparesSelection?: true;
  /** Another pane has come over this one while the person was writing in it. */
  isCovered?: true;
  /** The pane has had the keyboard, but not yet the place where it wants it. */
  isBeside?: boolean;
  /** For whatever has the keyboard once a menu or dialog has closed, unless a pane is asked for meanwhile. */
  isForNext?: true;
}

let wish: Wish | undefined;
/** What was typed for panes that were not there. It waits for them. */
export const typedFor = new Map<string, Wish>();
/** Hear whenever something of that has come. */
export const typedListeners = new Listeners();

export const currentWish = (): Wish | undefined => wish;

/** Whether the person waits for a pane that is still being made. */
export const isToCome = (awaited: Wish | undefined): awaited is Wish =>
  awaited !== undefined && awaited.paneId === undefined && !awaited.isForNext;

export function beginWish(next: Pick<Wish, 'paneId' | 'isForNext'>): Wish {
  wish = { ...next, after: lastHeardDeed(), since: performance.now(), keys: [] };
  return wish;
}

export function endWish(ended: Wish | undefined): void {
  if (wish === ended) wish = undefined;
}

/**
 * The keyboard is where its keys belong: they are typed there, and so are those that come meanwhile. When the person takes
 * the keyboard elsewhere before that, the rest waits for the pane.
 */
export async function fulfilWish(fulfilled: Wish, place = focusedPlace()): Promise<void> {
  fulfilled.isTyping = true;
  const [first] = fulfilled.keys;
  if (fulfilled.isDoubted) doubtLine();
  await typeKeys(fulfilled.keys, () => fulfilled.isLeft === true && focusedPlace() !== place);
  delete fulfilled.isTyping;
  if (fulfilled.keys[0] !== first) fulfilled.isBegun = true;
  leaveWish(fulfilled);
}

/** Puts what was typed before, for the same pane, in front of the keys. */
export function recallTyped(wish: Wish): void {
  const { paneId = '', keys } = wish;
  const before = typedFor.get(paneId);
  if (!before) return;
  const isTorn = before.endsInGap && keys.length > 0;
  if (before.isDoubted || isTorn || !isRecent(before.since)) wish.isDoubted = true;
  keys.unshift(...before.keys);
  if (before.isBegun) wish.isBegun = true;
  typedFor.delete(paneId);
}

/** What the keys write. */
export function typedText(keys: Wish['keys']): string {
  let text = '';
  for (const event of keys) {
    if ('clipboardData' in event) text += event.clipboardData?.getData('text/plain') ?? '';
    else if (event.key === 'Backspace') text = text.replace(/.$/su, '');
    else if (event.key === 'Enter') text += '\n';
    else if (isTyped(event) && event.key !== 'Delete') text += event.key;
  }
  return text;
}

/** The person has turned to something else, or the pane takes long to come. */
export function leaveWish(left: Wish | undefined): void {
  // Nothing has opened that would take the words.
  if (left?.isForNext) left.paneId ??= inFront.paneId;
  if (left?.paneId !== undefined && left.keys.length > 0 && !left.isTyping) {
    recallTyped(left);
    typedFor.set(left.paneId, left);
    typedListeners.notify();
  }
  endWish(left);
}

/** A command can be quicker than the rest of the event that asked for it. */
export const isBeforeWish = (event: Event, { after }: Wish): boolean => event.timeStamp <= (after?.timeStamp ?? 0);

export const isChordKey = (event: KeyboardEvent): boolean => event.ctrlKey || event.metaKey || event.altKey;

export const isModifier = ({ key }: KeyboardEvent): boolean => /^(Shift|Control|Alt|AltGraph|Meta|CapsLock)$/.test(key);

/** Keeps a key back that is for the place where the keyboard is to go. */
export function holdKey(event: KeyboardEvent): void {
  if (!wish || !isByPerson(event) || isModifier(event)) return;
  // The key that has asked for the pane is not for it.
  if (event === wish.after && !wish.isForNext) return;
  const isChord = isChordKey(event);
  const popup = focusedPopup();
  // Tab may complete the word before it, and an arrow call the last command back.
  const isStep = WALKING_KEYS.test(event.key) && (wish.keys.length > 0 || wish.isCovered || isClosing(popup));
  // Only the browser copies, and only at once.
  const isForPane = isTyped(event) || isStep || (isChord && !/^Key[CX]$/.test(pressedKey(event)));
  // An accent on its way: the words before it still belong to the pane. Where that has gone, only a pause ends the waiting.
  if (!isForPane && (wish.isCovered || (!isChord && wish.keys.length > 0))) return;
  if (!isForPane || (popup?.matches('[data-open]') && !isClosing(popup))) return leaveWish(wish);
  // What the browser pastes comes right after, to `holdPaste`.
  if (isChord && pressedKey(event) === 'KeyV') return;
  // No pane quits for the window. Words that have been typed for one would end with it.
  if (isChord && pressedKey(event) === 'KeyQ' && wish.keys.length === 0) return;
  // Somebody has written the letter already. Of a chord the browser's own meaning was prevented.
  if (event.defaultPrevented && !isChord) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (isRestOfEnter(event, wish.after)) return;
  wish.keys.push(event);
  wish.since = performance.now();
}

/** The same for what is pasted. */
export function holdPaste(event: ClipboardEvent): void {
  if (!wish || !event.isTrusted || event.defaultPrevented || isBeforeWish(event, wish)) return;
  keepPaste(event, wish.keys);
  wish.since = performance.now();
}

/** An event loses its content when it is over. */
export function keepPaste(event: ClipboardEvent, keys: Keys): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  const clipboardData = new DataTransfer();
  for (const { kind, type } of event.clipboardData?.items ?? []) {
    if (kind === 'string') clipboardData.setData(type, event.clipboardData!.getData(type));
  }
  for (const file of event.clipboardData?.files ?? []) clipboardData.items.add(file);
  keys.push(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true, composed: true }));
}
