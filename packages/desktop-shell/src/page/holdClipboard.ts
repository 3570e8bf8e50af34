import type { ClipboardContent } from '../guests/messages';
import type { ClipboardHandle } from '../scripts/reports';

declare global {
  var clipboardHandle: ClipboardHandle;
}

/** Runs in a page that nobody sees: it puts on its browser's clipboard what others get, and takes from there what they copied. */
export function holdClipboard(): void {
  const nothing: ClipboardContent = { text: '', html: '' };
  let given = nothing;
  let taken = nothing;
  const put = (content: ClipboardContent) => {
    given = content;
    document.execCommand('copy');
  };
  addEventListener('copy', (event) => {
    event.preventDefault();
    event.clipboardData?.setData('text/plain', given.text);
    if (given.html) event.clipboardData?.setData('text/html', given.html);
  });
  addEventListener('paste', ({ clipboardData }) => {
    const read = (type: string) => clipboardData?.getData(type) ?? '';
    taken = { text: read('text/plain'), html: read('text/html') };
    // At once: a page may copy something else.
    put(nothing);
  });
  const take = () => {
    const content = taken;
    taken = nothing;
    return content;
  };
  globalThis.clipboardHandle = { put, take };
}
