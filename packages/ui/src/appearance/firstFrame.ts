export const FIRST_FRAME_KEY = 'first-frame:v3';
const ID = 'first-frame';

/** A window that is minimised draws no frame. */
const DRAW_LIMIT_MS = 100;

export interface StoredFrame {
  /** The query of the page that it belongs to: another build may draw it otherwise, and other windows have no frame. */
  page: string;
  html: string;
  /** What stands in its `main`: the page with which the window begins. */
  start: string;
}

/**
 * Fetches the interface once the first frame is drawn: it takes the disk and the processor for itself. The page holds this
 * function as text, so it uses nothing but its arguments.
 */
function loadInterface(id: string, limit: number, source: string): void {
  const load = () => {
    const script = document.createElement('script');
    script.type = 'module';
    script.crossOrigin = '';
    script.src = source;
    // Of an interface that failed at once nothing is seen, so the program is told.
    script.onload = script.onerror = () =>
      void import(/* @vite-ignore */ source).catch((error: unknown) => {
        const tell = () => {
          const { desktopShell: shell } = globalThis as {
            desktopShell?: { send(channel: string, message: object): void };
          };
          shell?.send('kernel:message', { channel: 'window:failed', payload: String(error) });
          return shell !== undefined;
        };
        if (!tell()) addEventListener('desktopshell', tell, { once: true });
      });
    document.head.append(script);
  };
  if (!document.getElementById(id)?.hasChildNodes()) return load();
  const drawn = new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, limit);
  });
  void drawn.then(() => {
    load();
    // The main process has left the machine to this page until now, and begins when it hears of it.
    fetch('/icon.svg', { method: 'HEAD', cache: 'no-store' }).catch(() => {});
  });
}

export const interfaceScript = (source: string) =>
  `(${loadInterface.toString()})(${JSON.stringify(ID)},${DRAW_LIMIT_MS},${JSON.stringify(source)})`;

/** What a picture of it does without: nobody may take it for the thing itself. */
const LEFT_OUT = ['contenteditable', 'data-qa-id'];

function copyOf(node: Node, isLeftOut: (part: Element) => boolean): Node {
  const copied = node.cloneNode(false);
  if (copied instanceof Element) {
    copied.toggleAttribute('data-takes-words', copied.matches('[contenteditable="true"]'));
    for (const name of LEFT_OUT) copied.removeAttribute(name);
  }
  if (node instanceof Element && isLeftOut(node)) return copied;
  for (const child of node.childNodes) copied.appendChild(copyOf(child, isLeftOut));
  return copied;
}

function storedStart(): string | undefined {
  const { page, start } = JSON.parse(localStorage.getItem(FIRST_FRAME_KEY) ?? '{}') as Partial<StoredFrame>;
  return page === location.search ? start : undefined;
}

/**
 * Keeps a picture of the frame, without what stands in the parts that `isLeftOut` names, and of the page with which the
 * window begins. Without that page, as it now is, the last picture of it stays.
 */
export function rememberFirstFrame(
  frame: Element,
  isLeftOut: (part: Element) => boolean,
  startPage: Element | undefined,
): void {
  const picture = document.createElement('div');
  picture.append(copyOf(frame, isLeftOut));
  // The next start begins with a new session: none is open, and the bar above has nothing to say.
  for (const selected of picture.querySelectorAll('[data-active]')) selected.removeAttribute('data-active');
  picture.querySelector('header[data-sidebar-docked]')?.setAttribute('data-collapsed', 'true');
  try {
    const start = startPage ? (copyOf(startPage, () => false) as Element).outerHTML : (storedStart() ?? '');
    const stored: StoredFrame = { page: location.search, html: picture.innerHTML, start };
    localStorage.setItem(FIRST_FRAME_KEY, JSON.stringify(stored));
  } catch {
    // The next start then shows nothing until the interface does.
  }
}

export function forgetFirstFrame(): void {
  try {
    localStorage.removeItem(FIRST_FRAME_KEY);
  } catch {
    // Without storage there is none.
  }
}
