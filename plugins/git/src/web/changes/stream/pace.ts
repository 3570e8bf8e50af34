/** How long files are worked on before the window may draw. */
const SLICE_MS = 4;

/** Lets the window draw, and answer keys. A window that is not seen draws nothing, and is not waited for. */
export const waitForFrame = () =>
  new Promise<void>((resolve) => {
    const done = () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      resolve();
    };
    // What is done within the frame itself would hold back its picture.
    const frame = requestAnimationFrame(() => setTimeout(done));
    const timer = setTimeout(done, 50);
  });

export type Pace = ReturnType<typeof createPace>;

/** Says when work on many files has to pause, so that the window stays quick. */
export function createPace() {
  let since = performance.now();
  return {
    isDue: () => performance.now() - since >= SLICE_MS,
    async pause() {
      await waitForFrame();
      since = performance.now();
    },
  };
}
