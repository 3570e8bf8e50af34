const KEY = 'first-frame:v1';
const ID = 'first-frame';

/** A window that is minimised draws no frame. */
const DRAW_LIMIT_MS = 100;

interface StoredFrame {
  /** The query of the page that it belongs to: another build may draw it otherwise, and other windows have no frame. */
  page: string;
  html: string;
}

/**
 * Shows what stood around the page when the window was last left, until the interface has something to use in its place.
 * The page holds this function as text (`pageHead`), so it uses nothing but its argument.
 */
function showFirstFrame(key: string): void {
  try {
    const { page, html } = JSON.parse(localStorage.getItem(key) ?? '') as StoredFrame;
    const root = document.getElementById('root');
    if (!root || page !== location.search) return;
    root.insertAdjacentHTML('beforebegin', html);
    const frame = root.previousElementSibling;
    new MutationObserver((_changes, observer) => {
      if (!root.querySelector('button')) return;
      frame?.remove();
      observer.disconnect();
    }).observe(root, { childList: true, subtree: true });
  } catch {
    // The window begins empty.
  }
}

/** Settles at once when the page begins empty. */
export async function whenFirstFrameIsDrawn(): Promise<void> {
  if (!document.getElementById(ID)) return;
  await new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, DRAW_LIMIT_MS);
  });
}

export const firstFrameScript = `(${showFirstFrame.toString()})(${JSON.stringify(KEY)})`;

/** Keeps a picture of the frame, without what stands in the parts that `isLeftOut` names. */
export function rememberFirstFrame(frame: Element, isLeftOut: (part: Element) => boolean): void {
  const copy = (node: Node): Node => {
    const copied = node.cloneNode(false);
    if (node instanceof Element && isLeftOut(node)) return copied;
    for (const child of node.childNodes) copied.appendChild(copy(child));
    return copied;
  };
  const picture = document.createElement('div');
  picture.append(copy(frame));
  // The next start begins with a new session: none is open, and the bar above has nothing to say.
  for (const selected of picture.querySelectorAll('[data-active]')) selected.removeAttribute('data-active');
  picture.querySelector('header[data-sidebar-docked]')?.setAttribute('data-collapsed', 'true');
  // It cannot be used yet, by nobody.
  picture.id = ID;
  picture.className = 'fixed inset-0';
  picture.inert = true;
  picture.ariaHidden = 'true';
  const stored: StoredFrame = { page: location.search, html: picture.outerHTML };
  try {
    localStorage.setItem(KEY, JSON.stringify(stored));
  } catch {
    // The next start then begins empty.
  }
}

export function forgetFirstFrame(): void {
  try {
    localStorage.removeItem(KEY);
  } catch {
    // Without storage there is none.
  }
}
