/** All terminals of a window share one thread: a large output is drawn in pieces, with room for a key between them. */
const PIECE = 128 * 1024;

/** Answers a function that draws text after all that came before, and tells of each piece that is drawn. */
export function createDrawQueue(
  draw: (text: string, done: () => void) => void,
  onDrawn: (count: number) => void,
): (text: string) => void {
  let waiting = '';
  let drawing = false;
  // A timer that follows another one waits for 4 ms, as long as a piece takes: the output would need three times as long.
  const { port1, port2 } = new MessageChannel();
  const drawNext = () => {
    const piece = waiting.slice(0, PIECE);
    waiting = waiting.slice(PIECE);
    drawing = piece !== '';
    if (!piece) return;
    draw(piece, () => {
      onDrawn(piece.length);
      if (waiting) port2.postMessage(null);
      else drawing = false;
    });
  };
  port1.onmessage = drawNext;
  return (text) => {
    waiting += text;
    if (!drawing) drawNext();
  };
}
