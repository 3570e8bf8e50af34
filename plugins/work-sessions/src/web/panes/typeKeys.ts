/** Whether a key writes: a letter, a new line, or taking one back. */
export const isTyped = ({ key, ctrlKey, metaKey, altKey, isComposing }: KeyboardEvent): boolean =>
  (key.length === 1 || key === 'Backspace' || key === 'Enter') && !(ctrlKey || metaKey || altKey || isComposing);

/** Types keys that were held back where the keyboard is now, as the browser would; also those that come meanwhile. */
export async function typeKeys(keys: KeyboardEvent[]): Promise<void> {
  for (let key = keys.shift(); key; key = keys.shift()) {
    typeKey(key);
    // What is sent or split by Enter is drawn before the next letter.
    if (key.key === 'Enter') await new Promise(requestAnimationFrame);
  }
}

function typeKey({ key, code, keyCode, shiftKey }: KeyboardEvent): void {
  const target = document.activeElement ?? document.body;
  const press = (type: string, charCode = 0) =>
    target.dispatchEvent(
      new KeyboardEvent(type, {
        key,
        code,
        keyCode,
        charCode,
        shiftKey,
        bubbles: true,
        cancelable: true,
        composed: true,
      }),
    );
  const isLetter = key.length === 1;
  const isLeftToBrowser = press('keydown') && (!isLetter || press('keypress', key.codePointAt(0)));
  if (isLeftToBrowser) {
    if (isLetter) document.execCommand('insertText', false, key);
    else document.execCommand(key === 'Enter' ? 'insertParagraph' : 'delete');
  }
  press('keyup');
}
