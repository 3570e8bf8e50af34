/** The open dialog popups of this page, from the bottom to the top. */
const modalLayerStack: HTMLElement[] = [];

export const topModalLayer = (): HTMLElement | undefined => modalLayerStack.at(-1);

const BEHIND = 'data-modal-behind';

/** Open, and not already on its way out. */
function isModalLayerOpen(popup: HTMLElement): boolean {
  return popup.hasAttribute('data-open') && !popup.hasAttribute('data-ending-style');
}

/** Where the keyboard goes may be gone, or lie behind the dialogs that are open. */
function keepKeyboardOn(top: HTMLElement | undefined): void {
  const { activeElement, body } = document;
  // One that has opened meanwhile gives it to its first field.
  if (top !== topModalLayer()) return;
  if (activeElement === body || activeElement?.closest(`[${BEHIND}]`)) top?.focus({ preventScroll: true });
}

/** The library moves the keyboard first. */
const keepKeyboardSoon = (top: HTMLElement | undefined) =>
  requestAnimationFrame(() => requestAnimationFrame(() => keepKeyboardOn(top)));

/**
 * The library leads the Tab key back at the edges of a dialog, a moment later. A quick one gets past them, and so does any
 * while the dialog has nothing for it. Toasts lie above all dialogs.
 */
function keepKeyboardIn({ target, relatedTarget: left }: FocusEvent): void {
  const top = modalLayerStack.findLast((popup) => popup.isConnected && isModalLayerOpen(popup));
  if (!top || !(target instanceof Element) || top.contains(target)) return;
  if (!target.closest(`[${BEHIND}]`) || target.closest('[data-sonner-toaster]')) return;
  // A dialog that has closed before this one gives the keyboard back to the page while somebody writes here.
  if (left instanceof HTMLElement && top.contains(left)) {
    queueMicrotask(() => {
      // A command opens a field as its palette closes, which shows only once all of that is drawn.
      if (isModalLayerOpen(top)) left.focus({ preventScroll: true });
    });
  }
  // A menu does so just as the dialog opens that was chosen in it, which has its first field take the keyboard next.
  else keepKeyboardSoon(top);
}

/** Marks what lies behind the topmost dialog: the page's root and every popup but the last. */
function refreshModalBehind(): void {
  document.getElementById('root')?.toggleAttribute(BEHIND, modalLayerStack.length > 0);
  const top = modalLayerStack.at(-1);
  for (const popup of modalLayerStack) popup.toggleAttribute(BEHIND, popup !== top);
  if (top) document.addEventListener('focusin', keepKeyboardIn);
  else document.removeEventListener('focusin', keepKeyboardIn);
}

function leaveStack(popup: HTMLElement): void {
  const position = modalLayerStack.indexOf(popup);
  if (position >= 0) modalLayerStack.splice(position, 1);
  popup.removeAttribute(BEHIND);
  keepKeyboardSoon(topModalLayer());
}

/** Keeps a popup in the stack while it is open. Returns what takes it out for good. */
export function trackModalLayer(popup: HTMLElement): () => void {
  const sync = () => {
    const open = isModalLayerOpen(popup);
    if (open && !modalLayerStack.includes(popup)) modalLayerStack.push(popup);
    if (!open) leaveStack(popup);
    refreshModalBehind();
  };
  sync();
  const observer = new MutationObserver(sync);
  observer.observe(popup, { attributeFilter: ['data-open', 'data-ending-style'] });
  return () => {
    observer.disconnect();
    leaveStack(popup);
    refreshModalBehind();
  };
}
