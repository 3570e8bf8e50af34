import type { ClipboardContent } from '../guests/messages';

/** Puts a text with its looks on the clipboard; whatever is selected in the window stays out of it. */
export function copyContent({ text, html }: ClipboardContent): void {
  const picture = text === '' ? pictureIn(html) : undefined;
  if (picture) return void navigator.clipboard.write([new ClipboardItem({ [picture.type]: picture })]).catch(() => {});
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

/** A picture that the page itself has put on its clipboard: other programs would take it for text. */
function pictureIn(html: string): Blob | undefined {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const [image] = body.children;
  if (!(image instanceof HTMLImageElement) || body.childNodes.length > 1) return undefined;
  const [, data] = /^data:image\/png;base64,(.*)/s.exec(image.src) ?? [];
  return data
    ? new Blob([Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0))], { type: 'image/png' })
    : undefined;
}
