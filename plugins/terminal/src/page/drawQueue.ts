/** A large output is drawn in pieces, with room for a key between them. */
const PIECE = 128 * 1024;
const SMALL_PIECE = 32 * 1024;
/** What they may take of each frame, all together. */
const SHARE_MS = 6;
/** A covered terminal gets no frames. */
const FRAME_MS = 16;

interface DrawQueue {
  /** Draws text after all that came before. */
  add(text: string): void;
  /** The person is here now: no more waiting for other terminals. */
  hurry(): void;
}

/** `onDrawn` hears of each piece that is drawn. */
export function createDrawQueue(
  draw: (text: string, done: () => void) => void,
  onDrawn: (count: number) => void,
): DrawQueue {
  let waiting = '';
  let drawing = false;
  let turn = new AbortController();

  const drawPiece = (length: number) =>
    new Promise<void>((resolve) => {
      const piece = waiting.slice(0, length);
      waiting = waiting.slice(length);
      draw(piece, () => {
        onDrawn(piece.length);
        resolve();
      });
    });
  /** While one terminal has the keyboard the others take turns, and each turn ends with a frame. */
  const drawInTurn = async () => {
    const begin = performance.now();
    do await drawPiece(SMALL_PIECE);
    while (waiting && performance.now() < begin + SHARE_MS);
    await nextFrame();
    // Half of the thread's time stays free.
    const taken = performance.now() - begin;
    await new Promise((resolve) => setTimeout(resolve, taken));
  };
  const takeTurn = async () => {
    const { signal } = (turn = new AbortController());
    try {
      await navigator.locks.request('draw', { signal }, drawInTurn);
    } catch (error) {
      if (!signal.aborted) throw error;
    }
  };
  const drawAll = async () => {
    drawing = true;
    while (waiting) {
      if (isKeyboardBeside()) await takeTurn();
      else await drawPiece(PIECE).then(nextTask);
    }
    drawing = false;
  };
  return {
    add(text) {
      waiting += text;
      if (!drawing) void drawAll();
    },
    hurry() {
      window.terminalUsedAt = Date.now();
      turn.abort();
    },
  };
}

declare global {
  interface Window {
    terminalUsedAt?: number;
  }
}

/** Who types in a terminal that has just come to the front does so before its page gets the keyboard. */
const ON_ITS_WAY_MS = 1000;

function hasKeyboard(terminal: Window | undefined): boolean {
  try {
    const { document, terminalUsedAt = -Infinity } = terminal!;
    return document.hasFocus() || Date.now() - terminalUsedAt < ON_ITS_WAY_MS;
  } catch {
    // Another page, such as a notebook's.
    return false;
  }
}

/** Whether another terminal of the window has the keyboard. They all share one thread, and one origin. */
function isKeyboardBeside(): boolean {
  const { parent } = window;
  const terminals = Array.from({ length: parent.length }, (_, index) => parent[index]);
  return !hasKeyboard(window) && terminals.some(hasKeyboard);
}

const { port1, port2 } = new MessageChannel();
port1.start();

/** A timer that follows another one waits for 4 ms, as long as a piece takes: the output would need three times as long. */
const nextTask = () =>
  new Promise<void>((resolve) => {
    port1.addEventListener('message', () => resolve(), { once: true });
    port2.postMessage(null);
  });

const nextFrame = () =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, FRAME_MS);
    requestAnimationFrame(() => {
      clearTimeout(timer);
      setTimeout(resolve);
    });
  });
