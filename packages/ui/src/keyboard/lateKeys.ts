import { doubtLine, sinceDoubt, takeLed, takeUnended } from './doubtedLine';
import { KEYBOARD_WENT, LINE_DOUBTED, POINTER_ELSEWHERE } from './keepKeysInOrder';
import { type Keys, type PackedKeys, typeKeys, unpackKeys } from './typeKeys';

/** A page that says nothing for so long may have crashed. */
const PATIENCE_MS = 3000;

/** The pages that hold keys back, by their window. */
const origins = new WeakMap<MessageEventSource, string>();

export const notePage = (page: Window, origin: string) => void origins.set(page, origin);

function tellPage({ contentWindow: page }: HTMLIFrameElement, message: object, ports: MessagePort[] = []): boolean {
  const origin = page && origins.get(page);
  if (!origin) return false;
  page.postMessage(message, origin, ports);
  return true;
}

/** A click may follow beside the frame that has the keyboard. While the window is busy, the frame hears what is typed after it. */
export const tellPointerElsewhere = (frame: HTMLIFrameElement) => tellPage(frame, { type: POINTER_ELSEWHERE });

/** The page hears Enter itself, once it has the keyboard. */
export const tellDoubt = (frame: HTMLIFrameElement) =>
  tellPage(frame, { type: LINE_DOUBTED, ago: sinceDoubt(), isUnended: takeUnended(frame), ledAgo: takeLed() });

type TypeKeys = (keys: Keys) => Promise<void>;

let typeThem: TypeKeys = typeKeys;
let isAwaited = () => false;

/** Types what the page of a frame has given back: where the keyboard is, or where the window's panes say. */
export const typeLateKeys: TypeKeys = (keys) => typeThem(keys);

/** For a window whose panes may still wait for the keyboard: `isPaneAwaited` tells whether one does. */
export function typeLateKeysWith(type: TypeKeys = typeKeys, isPaneAwaited = () => false): void {
  typeThem = type;
  isAwaited = isPaneAwaited;
}

/**
 * What the page of a frame has heard since it may have lost the keyboard, or before it knows that it has it. Other keys do
 * not wait long for a busy page: what it answers later is typed then.
 */
export async function takeLateKeys(frame: HTMLIFrameElement): Promise<Keys> {
  const { port1, port2 } = new MessageChannel();
  const isShown = frame.checkVisibility({ visibilityProperty: true });
  if (!tellPage(frame, { type: KEYBOARD_WENT, isShown }, [port2])) return [];
  const answer = new Promise<Keys>((resolve) => {
    port1.onmessage = ({ data: keys }: MessageEvent<PackedKeys>) => {
      port1.close();
      resolve(unpackKeys(keys));
    };
    // The same click may have closed the pane, and its page with it.
    port1.addEventListener('close', () => resolve([]));
  });
  const patience = new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE_MS));
  const keys = await Promise.race([answer, patience]);
  if (keys) return keys;
  doubtLine();
  const typeLate = async (late: Keys) => {
    if (late.length === 0) return;
    doubtLine();
    if (document.activeElement instanceof HTMLIFrameElement) tellDoubt(document.activeElement);
    await typeLateKeys(late);
  };
  void answer.then((late) => passInOrder(() => typeLate(late)));
  return [];
}

let passing = Promise.resolve();
let passes = 0;

/** Keys go from one place to another in the order in which that began. */
export function passInOrder(pass: () => Promise<void>): Promise<void> {
  passes += 1;
  passing = passing.then(pass, pass).finally(() => (passes -= 1));
  return passing;
}

/** Whether some are on their way, or will be: what is typed for a pane to come only the window can keep. */
export const isPassing = (): boolean => passes > 0 || isAwaited();

/** Settles when those have come. */
export const whenPassed = (): Promise<void> => passing;
