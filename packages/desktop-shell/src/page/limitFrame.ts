/** Takes from a frame's page what would lead past the window: new windows, and in inner frames peer connections. */
export function limitFrame(): void {
  window.open = (address) => {
    if (!address || !URL.canParse(String(address), location.href)) return null;
    // A click on a link is what the script that watches links understands.
    const link = document.createElement('a');
    link.href = String(address);
    link.target = '_blank';
    document.documentElement.append(link);
    link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true }));
    link.remove();
    return null;
  };
  if (window.top === window) return;
  for (const name of Object.getOwnPropertyNames(window)) {
    if (/^(?:webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name);
  }
}
