import type { ClipboardContent } from '../guests/messages';

/** Puts a text with its looks on the clipboard; whatever is selected in the window stays out of it. */
export function copyContent({ text, html }: ClipboardContent): void {
  const put = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    event.clipboardData?.setData('text/plain', text);
    if (html) event.clipboardData?.setData('text/html', html);
  };
  addEventListener('copy', put, true);
  document.execCommand('copy');
  removeEventListener('copy', put, true);
}
