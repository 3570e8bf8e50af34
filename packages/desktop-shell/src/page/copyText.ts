/** Puts a text on the clipboard; the selection and the page's own copy handlers stay out of it. */
export function copyText(text: string): boolean {
  const put = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('copy', put, true);
  const isDone = document.execCommand('copy');
  removeEventListener('copy', put, true);
  return isDone;
}
