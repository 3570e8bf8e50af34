import { openFirstField } from './typedEarly';

const KEY = 'first-frame:v3';
const ID = 'first-frame';

/** A window that is minimised draws no frame. */
const DRAW_LIMIT_MS = 100;

/** So long the interface may wait for its last parts: then it shows as it is, to whoever uses it and to anybody. */
const PATIENCE_MS = { inUse: 1000, unused: 5000 };

interface StoredFrame {
  /** The query of the page that it belongs to: another build may draw it otherwise, and other windows have no frame. */
  page: string;
  html: string;
  /** What stands in its `main`: the page with which the window begins. */
  start: string;
}

/**
 * Shows what the main window will begin with, until the interface has all of it to use in its place. Where that isn't
 * known yet, nothing shows until then. Its field takes words already. The page holds this function as text (`pageHead`),
 * so it uses nothing but its arguments.
 */
function showFirstFrame(
  key: string,
  id: string,
  patience: { inUse: number; unused: number },
  openField: typeof openFirstField,
): void {
  const root = document.getElementById('root');
  // The pages of other windows have no query.
  if (!root || !location.search) return;
  const frame = document.createElement('div');
  frame.id = id;
  // The pointer finds what is behind.
  frame.className = 'pointer-events-none fixed inset-0';
  try {
    const { page, html, start } = JSON.parse(localStorage.getItem(key) ?? '') as StoredFrame;
    if (page === location.search && start) {
      frame.innerHTML = html;
      // A page that is loaded anew shows what it showed before.
      const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
      if (navigation?.type !== 'reload') frame.querySelector('main')?.insertAdjacentHTML('afterbegin', start);
    }
  } catch {
    // There is no picture.
  }
  root.before(frame);
  const field = frame.querySelector<HTMLElement>('[data-takes-words]');
  // All else cannot be used yet, by nobody.
  frame.inert = !field;
  for (let part: Element | null = field; part && part !== frame; part = part.parentElement) {
    for (const other of part.parentElement?.children ?? []) if (other !== part) (other as HTMLElement).inert = true;
  }
  const closeField = field && openField(field);
  const showing = new AbortController();
  let hasBegun = false;
  let hasWaited = false;
  // Nobody waits for long before an empty window.
  let isInUse = !frame.hasChildNodes();
  let isComposing = false;
  const look = () => {
    const isWhole = root.querySelector('button') && !root.querySelector('[data-awaited]');
    if (!isComposing && (isWhole || (hasWaited && isInUse))) showing.abort();
  };
  const observer = new MutationObserver(() => {
    if (!hasBegun) {
      hasBegun = true;
      // Nothing shows yet: on a busy machine, where all comes late, the last parts may take as long again.
      const wait = frame.hasChildNodes() ? patience.inUse : Math.max(patience.inUse, performance.now());
      setTimeout(() => {
        hasWaited = true;
        look();
      }, wait);
      setTimeout(() => showing.abort(), patience.unused);
    }
    look();
  });
  const { signal } = showing;
  signal.addEventListener('abort', () => {
    observer.disconnect();
    closeField?.();
    frame.remove();
    dispatchEvent(new Event('firstframeend'));
  });
  for (const type of ['compositionstart', 'compositionend']) {
    field?.addEventListener(type, () => {
      isComposing = type === 'compositionstart';
      // The letter comes with the end.
      setTimeout(look);
    });
  }
  const onUse = (event: Event) => {
    const isChord = event instanceof KeyboardEvent && (event.ctrlKey || event.metaKey || event.altKey);
    // Whoever writes has what they need.
    if (event.target === field && !isChord) return;
    isInUse = true;
    look();
  };
  for (const name of ['keydown', 'pointerdown']) addEventListener(name, onUse, { capture: true, signal });
  if (field) {
    // Nobody is told of two fields.
    root.ariaHidden = 'true';
    signal.addEventListener('abort', () => (root.ariaHidden = null));
    // A click beside the field does what it does, but whoever writes writes on.
    const keepKeyboard = (event: Event) => field.contains(event.target as Node) || event.preventDefault();
    addEventListener('mousedown', keepKeyboard, { capture: true, signal });
    // What has got the keyboard must be seen, and comes after the first words.
    addEventListener('focusin', ({ target }) => target !== field && showing.abort(), { signal });
  }
  observer.observe(root, { childList: true, subtree: true, attributeFilter: ['data-awaited'] });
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

export const firstFrameScript = `(${showFirstFrame.toString()})(${JSON.stringify(KEY)},${JSON.stringify(ID)},${JSON.stringify(PATIENCE_MS)},${openFirstField.toString()})`;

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
  const { page, start } = JSON.parse(localStorage.getItem(KEY) ?? '{}') as Partial<StoredFrame>;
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
    localStorage.setItem(KEY, JSON.stringify(stored));
  } catch {
    // The next start then shows nothing until the interface does.
  }
}

export function forgetFirstFrame(): void {
  try {
    localStorage.removeItem(KEY);
  } catch {
    // Without storage there is none.
  }
}
