import type { NotebookTypeMessage } from '../contracts/frameHandshake';

let isTyping = false;

/** Types what came before there was a cell, where the keyboard is now. */
export async function typeEarlyKeys(keys: NotebookTypeMessage[]): Promise<void> {
  if (isTyping) return;
  isTyping = true;
  for (let next = keys.shift(); next; next = keys.shift()) {
    // Each key can bring the keyboard to another cell.
    await new Promise(requestAnimationFrame);
    const { key, shiftKey } = next;
    const event = new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true });
    const isLeftToBrowser = (document.activeElement ?? document.body).dispatchEvent(event);
    if (!isLeftToBrowser) continue;
    if (key.length === 1) document.execCommand('insertText', false, key);
    else if (key === 'Backspace') document.execCommand('delete');
  }
  isTyping = false;
}
