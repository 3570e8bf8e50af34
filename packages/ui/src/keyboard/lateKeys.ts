import { KEYBOARD_WENT, LATE_KEYS, POINTER_ELSEWHERE } from './keepKeysInOrder';

/** A page that says nothing has crashed. */
const PATIENCE_MS = 1000;

/** The pages that hold keys back, by their window. */
const origins = new WeakMap<MessageEventSource, string>();

export const notePage = (page: Window, origin: string) => void origins.set(page, origin);

/** A click may follow beside the frame that has the keyboard. */
export function tellPointerElsewhere({ contentWindow: page }: HTMLIFrameElement): void {
  const origin = page && origins.get(page);
  if (origin) page.postMessage({ type: POINTER_ELSEWHERE }, origin);
}

/** What the page of a frame has heard since it may have lost the keyboard, or before it knows that it has it. */
export async function takeLateKeys(frame: HTMLIFrameElement): Promise<KeyboardEvent[]> {
  const page = frame.contentWindow;
  const pageOrigin = page && origins.get(page);
  if (!pageOrigin) return [];
  const heard = new AbortController();
  return new Promise((resolve) => {
    const end = (keys: KeyboardEventInit[]) => {
      heard.abort();
      resolve(keys.map((key) => new KeyboardEvent('keydown', key)));
    };
    const onMessage = ({ source, origin, data }: MessageEvent) => {
      if (source === page && origin === pageOrigin && data?.type === LATE_KEYS) end(data.keys);
    };
    window.addEventListener('message', onMessage, { signal: heard.signal });
    setTimeout(end, PATIENCE_MS, []);
    const isShown = frame.checkVisibility({ visibilityProperty: true });
    page.postMessage({ type: KEYBOARD_WENT, isShown }, pageOrigin);
  });
}

let passing = Promise.resolve();

/** Keys go from one place to another in the order in which that began. */
export function passInOrder(pass: () => Promise<void>): Promise<void> {
  passing = passing.then(pass, pass);
  return passing;
}
