/** What was written in the picture of a field, and which part of it was selected: where the caret stood, at least. */
export interface FirstWords {
  before: string;
  selected: string;
  after: string;
}

declare global {
  var takeTypedEarly: (() => KeyboardEvent[]) | undefined;
  var takeFirstWords: (() => FirstWords | undefined) | undefined;
}

/**
 * Keeps what is typed from the window's first moment on: whoever sees it begins to write. The page holds this function as
 * text (`pageHead`), so it uses nothing else.
 */
function keepTypedEarly(): void {
  const typed: KeyboardEvent[] = [];
  const listening = new AbortController();
  const { signal } = listening;
  addEventListener('keydown', (event) => void typed.push(event), { signal });
  globalThis.takeTypedEarly = () => {
    listening.abort();
    return typed.splice(0);
  };
  // Something else has the keyboard.
  addEventListener('focusin', globalThis.takeTypedEarly, { signal });
}

export const typedEarlyScript = `(${keepTypedEarly.toString()})()`;

/**
 * Lets people write in the picture of a field, so that their words show at once where they will stand. From Enter on, or a
 * chord that is none of writing, the keys wait for the interface: what they do is its affair. Answers what ends that. The
 * page holds this function as text, so it uses nothing but its argument.
 */
export function openFirstField(field: HTMLElement): () => void {
  const held: KeyboardEvent[] = [];
  const isHeld = ({ key, shiftKey, ctrlKey, metaKey, altKey, isComposing }: KeyboardEvent) => {
    if (isComposing) return false;
    if (ctrlKey || metaKey || altKey) {
      return key === 'Enter' || (key.length === 1 && (held.length > 0 || !/[acvxyz]/i.test(key)));
    }
    const isEnter = key === 'Enter' && !shiftKey;
    return isEnter || (held.length > 0 && (key.length === 1 || key === 'Enter' || key === 'Backspace'));
  };
  const showWords = () => field.toggleAttribute('data-written', field.textContent !== '');
  field.contentEditable = 'plaintext-only';
  field.style.pointerEvents = 'auto';
  field.addEventListener('input', showWords);
  field.addEventListener('keydown', (event) => {
    const isKept = isHeld(event);
    if (isKept) held.push(event);
    // There is nowhere else to go yet.
    if (isKept || event.key === 'Tab') event.preventDefault();
  });
  const earlier = globalThis.takeTypedEarly?.() ?? [];
  field.focus({ preventScroll: true });
  // Words that had not found their place when the window was left.
  const left = localStorage.getItem('first-words');
  if (left) document.execCommand('insertText', false, left);
  for (const event of earlier) {
    const { key, ctrlKey, metaKey, altKey } = event;
    if (isHeld(event)) held.push(event);
    else if (ctrlKey || metaKey || altKey) continue;
    else if (key.length === 1) document.execCommand('insertText', false, key);
    else if (key === 'Backspace') document.execCommand('delete');
  }
  globalThis.takeTypedEarly = () => held.splice(0);
  return () => {
    // The browser ends an empty last line, too.
    const text = field.textContent.replace(/\n$/, '');
    const selection = getSelection();
    const isInField = selection && selection.rangeCount > 0 && field.contains(selection.anchorNode);
    const range = isInField ? selection.getRangeAt(0) : undefined;
    const selected = range?.toString() ?? '';
    range?.setStart(field, 0);
    const end = range?.toString().length ?? text.length;
    const words = { before: text.slice(0, end - selected.length), selected, after: text.slice(end) };
    localStorage.removeItem('first-words');
    if (text === '') return;
    localStorage.setItem('first-words', text);
    globalThis.takeFirstWords = () => {
      globalThis.takeFirstWords = undefined;
      localStorage.removeItem('first-words');
      return words;
    };
  };
}

/** The keys that were pressed before there was a place for them. The page keeps no more from then on. */
export const takeTypedEarly = (): KeyboardEvent[] => globalThis.takeTypedEarly?.() ?? [];

/** What was typed behind a key that may lead elsewhere: the pane that it opens takes these keys. Answers what ends that. */
export function offerTyped(take: () => KeyboardEvent[]): () => void {
  const before = globalThis.takeTypedEarly;
  const offer = () => [...(before?.() ?? []), ...take()];
  globalThis.takeTypedEarly = offer;
  return () => {
    if (globalThis.takeTypedEarly === offer) globalThis.takeTypedEarly = before;
  };
}

export const hasFirstWords = (): boolean => globalThis.takeFirstWords !== undefined;

/** What was written in the first picture, as soon as that has gone, and once. */
export const takeFirstWords = (): FirstWords | undefined => globalThis.takeFirstWords?.();
