import { pressedKey } from '@vorn/kernel/keys';
import type { KeyMessage, PastedFile, ViewMessage } from '../guests/messages';
import { modifiersOf } from './modifiersOf';

/** Keys with which the field itself is asked for what the clipboard holds. */
const isPaste = (event: KeyboardEvent) => {
  const { code, ctrlKey, metaKey, shiftKey, altKey } = event;
  if (altKey) return false;
  return pressedKey(event) === 'KeyV' ? ctrlKey || metaKey : code === 'Insert' && shiftKey && !ctrlKey;
};

/** Keys that lead out of a page: to the window's menu, its full screen, and the end of the program. */
const isOfWindow = (event: KeyboardEvent) => {
  const { code, ctrlKey, shiftKey, altKey, metaKey } = event;
  if (shiftKey || altKey || metaKey) return false;
  return ctrlKey ? pressedKey(event) === 'KeyQ' : code === 'F10' || code === 'F11';
};

const readFile = async (file: File): Promise<PastedFile> => ({
  name: file.name,
  type: file.type,
  bytes: new Uint8Array(await file.arrayBuffer()),
});

/**
 * Tells the page what is typed while its invisible field has the focus. The program's own shortcuts never come here. A key
 * that is part of a composition is the input method's: the page gets the text on its way, and then the result.
 */
export function listenToKeyboard(
  field: HTMLTextAreaElement,
  tell: (message: ViewMessage | Promise<ViewMessage>) => void,
): void {
  let isPlain = false;
  let isComposing = false;
  /** The Enter of an address is let go here, too, and a page must not take it for its own. */
  const pressed = new Set<string>();
  const describe = (event: KeyboardEvent, type: KeyMessage['type']): KeyMessage => {
    const { key, code, keyCode, location, repeat: isRepeat } = event;
    const writes = key.length === 1 && !event.ctrlKey && !event.metaKey;
    const text = key === 'Enter' ? '\r' : writes ? key : '';
    return { kind: 'key', type, key, code, keyCode, location, isRepeat, modifiers: modifiersOf(event), text };
  };
  /**
   * Keys without a name carry a command of the window's menus, such as Paste, or a letter that no key of the keyboard has:
   * programs that type for the person send those.
   */
  const isNoKey = (event: KeyboardEvent) =>
    event.isComposing || isComposing || ['', '\0', 'Dead', 'Process', 'Unidentified'].includes(event.key);

  field.addEventListener('keydown', (event) => {
    if (isNoKey(event) || isOfWindow(event)) return;
    if (isPaste(event)) {
      isPlain = event.shiftKey && event.code !== 'Insert';
      return;
    }
    event.preventDefault();
    // What a page has got means nothing to the window around it: its zoom would follow that of the page.
    event.stopPropagation();
    pressed.add(event.code);
    tell(describe(event, 'keyDown'));
  });
  field.addEventListener('keyup', (event) => {
    if (pressed.delete(event.code)) tell(describe(event, 'keyUp'));
  });
  field.addEventListener('compositionstart', () => {
    isComposing = true;
  });
  field.addEventListener('compositionupdate', ({ data }) => {
    tell({ kind: 'composition', text: data, start: data.length, end: data.length });
  });
  field.addEventListener('compositionend', ({ data }) => {
    isComposing = false;
    field.value = '';
    if (data) tell({ kind: 'text', text: data });
    else tell({ kind: 'composition', text: '', start: 0, end: 0 });
  });
  field.addEventListener('input', (event) => {
    // What comes without a key: an emoji from the system's list, a text that was dictated.
    if (isComposing || !(event instanceof InputEvent) || event.inputType === 'insertCompositionText') return;
    if (field.value) tell({ kind: 'text', text: field.value });
    field.value = '';
  });
  field.addEventListener('paste', (event) => {
    event.preventDefault();
    event.stopPropagation();
    const read = (type: string) => event.clipboardData?.getData(type) ?? '';
    const [text, html] = [read('text/plain'), read('text/html')];
    const content = { text, html: isPlain ? '' : html };
    isPlain = false;
    // Beside the words of a table lies a picture of it.
    const files = text && html ? [] : Array.from(event.clipboardData?.files ?? []);
    if (files.length === 0) return tell({ kind: 'paste', content, files: [] });
    tell(Promise.all(files.map(readFile)).then((read) => ({ kind: 'paste', content, files: read })));
  });
}
