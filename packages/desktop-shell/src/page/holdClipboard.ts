import type { ClipboardContent } from '../guests/messages';
import type { ClipboardHandle } from '../scripts/reports';

declare global {
  var clipboardHandle: ClipboardHandle;
}

/** Runs in a page that nobody sees: it puts on its browser's clipboard what others get, and reads there what they copied. */
export function holdClipboard(): void {
  const nothing: ClipboardContent = { text: '', html: '' };
  let content = nothing;
  addEventListener('copy', (event) => {
    event.preventDefault();
    event.clipboardData?.setData('text/plain', content.text);
    if (content.html) event.clipboardData?.setData('text/html', content.html);
  });
  addEventListener('paste', ({ clipboardData }) => {
    const read = (type: string) => clipboardData?.getData(type) ?? '';
    content = { text: read('text/plain'), html: read('text/html') };
  });
  const put = (next: ClipboardContent) => {
    content = next;
    document.execCommand('copy');
  };
  const take = () => {
    const taken = content;
    put(nothing);
    return taken;
  };
  globalThis.clipboardHandle = { put, take };
}
