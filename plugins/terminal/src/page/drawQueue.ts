/** A large output is drawn in pieces, with room for a key between them. */
const PIECE = 128 * 1024;
const SMALL_PIECE = 32 * 1024;
/** What terminals without the keyboard may take of each frame, all together. */
const SHARE_MS = 6;
/** A covered terminal gets no frames. */
const FRAME_MS = 16;

/** Answers a function that draws text after all that came before, and tells of each piece that is drawn. */
export function createDrawQueue(
  draw: (text: string, done: () => void) => void,
  onDrawn: (count: number) => void,
): (text: string) => void {
  let waiting = '';
  let drawing = false;

  const drawPiece = (length: number) =>
    new Promise<void>((resolve) => {
      const piece = waiting.slice(0, length);
      waiting = waiting.slice(length);
      draw(piece, () => {
        onDrawn(piece.length);
        resolve();
      });
    });
  /** All terminals of a window share one thread. Those without the keyboard take turns, and each turn ends with a frame. */
  const drawInTurn = async () => {
    const end = performance.now() + SHARE_MS;
    do await drawPiece(SMALL_PIECE);
    while (waiting && performance.now() < end);
    await nextFrame();
  };
  const drawAll = async () => {
    drawing = true;
    while (waiting) {
      if (document.hasFocus()) await drawPiece(PIECE).then(nextTask);
      else await navigator.locks.request('draw', drawInTurn);
    }
    drawing = false;
  };
  return (text) => {
    waiting += text;
    if (!drawing) void drawAll();
  };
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
