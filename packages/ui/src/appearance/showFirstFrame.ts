import type { FIRST_FRAME_KEY, StoredFrame } from './firstFrame';

// The page holds this file as text. What it imports would have to be fetched, so it imports nothing but types.

const KEY: typeof FIRST_FRAME_KEY = 'first-frame:v3';

/** So long the interface may wait for its last parts: then it shows as it is, to whoever uses it and to anybody. */
const PATIENCE_MS = { inUse: 1000, unused: 5000 };

/**
 * Lets people write in the picture of a field, so that their words show at once where they will stand. From Enter on, or a
 * chord that is none of writing, the keys wait for the interface: what they do is its affair. Answers what ends that.
 */
function openFirstField(field: HTMLElement): () => void {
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

/**
 * Shows what the main window will begin with, until the interface has all of it to use in its place. Where that isn't
 * known yet, nothing shows until then. Its field takes words already.
 */
export function showFirstFrame(): void {
  const root = document.getElementById('root');
  // The pages of other windows have no query.
  if (!root || !location.search) return;
  const frame = document.createElement('div');
  frame.id = 'first-frame';
  // The pointer finds what is behind.
  frame.className = 'pointer-events-none fixed inset-0';
  try {
    const { page, html, start } = JSON.parse(localStorage.getItem(KEY) ?? '') as StoredFrame;
    if (page === location.search && start) {
      frame.innerHTML = html;
      // A page that is loaded anew shows what it showed before.
      const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
      if (navigation?.type !== 'reload') frame.querySelector('main')?.insertAdjacentHTML('afterbegin', start);
    }
  } catch {
    // There is no picture.
  }
  root.before(frame);
  const field = frame.querySelector<HTMLElement>('[data-takes-words]');
  // All else cannot be used yet, by nobody.
  frame.inert = !field;
  for (let part: Element | null = field; part && part !== frame; part = part.parentElement) {
    for (const other of part.parentElement?.children ?? []) if (other !== part) (other as HTMLElement).inert = true;
  }
  const closeField = field && openFirstField(field);
  const showing = new AbortController();
  let hasBegun = false;
  let hasWaited = false;
  // Nobody waits for long before an empty window.
  let isInUse = !frame.hasChildNodes();
  let isComposing = false;
  const look = () => {
    const isWhole = root.querySelector('button') && !root.querySelector('[data-awaited]');
    if (!isComposing && (isWhole || (hasWaited && isInUse))) showing.abort();
  };
  const observer = new MutationObserver(() => {
    if (!hasBegun) {
      hasBegun = true;
      // Nothing shows yet: on a busy machine, where all comes late, the last parts may take as long again.
      const wait = frame.hasChildNodes() ? PATIENCE_MS.inUse : Math.max(PATIENCE_MS.inUse, performance.now());
      setTimeout(() => {
        hasWaited = true;
        look();
      }, wait);
      setTimeout(() => showing.abort(), PATIENCE_MS.unused);
    }
    look();
  });
  const { signal } = showing;
  signal.addEventListener('abort', () => {
    observer.disconnect();
    closeField?.();
    frame.remove();
    dispatchEvent(new Event('firstframeend'));
  });
  for (const type of ['compositionstart', 'compositionend']) {
    field?.addEventListener(type, () => {
      isComposing = type === 'compositionstart';
      // The letter comes with the end.
      setTimeout(look);
    });
  }
  const onUse = (event: Event) => {
    const isChord = event instanceof KeyboardEvent && (event.ctrlKey || event.metaKey || event.altKey);
    // Whoever writes has what they need.
    if (event.target === field && !isChord) return;
    isInUse = true;
    look();
  };
  for (const name of ['keydown', 'pointerdown']) addEventListener(name, onUse, { capture: true, signal });
  if (field) {
    // Nobody is told of two fields.
    root.ariaHidden = 'true';
    signal.addEventListener('abort', () => (root.ariaHidden = null));
    // A click beside the field does what it does, but whoever writes writes on.
    const keepKeyboard = (event: Event) => field.contains(event.target as Node) || event.preventDefault();
    addEventListener('mousedown', keepKeyboard, { capture: true, signal });
    // What has got the keyboard must be seen, and comes after the first words.
    addEventListener('focusin', ({ target }) => target !== field && showing.abort(), { signal });
  }
  observer.observe(root, { childList: true, subtree: true, attributeFilter: ['data-awaited'] });
}
