// Copies large files beside the window: each time their bytes pass through it, it misses a frame.
import { answerInTurn } from './askInTurn';
import { drawSmaller } from './drawSmaller';
import { nameOfBytes } from './largeFiles';

/** Every provider of models takes a picture of this size. */
const LARGEST_PICTURE = 3 * 1024 * 1024;
/** Models see no more of one. */
const MOST_PIXELS = 4_000_000;

const scaleOf = ({ width, height }: { width: number; height: number }) => Math.sqrt(MOST_PIXELS / (width * height));

answerInTurn(async ({ file, type }: { file: File; type: string }) => {
  const isTooLarge = type.startsWith('image/') && file.size > LARGEST_PICTURE;
  // One that is broken stays as it is.
  const smaller = isTooLarge ? await drawSmaller(file, scaleOf, 'image/jpeg').catch(() => undefined) : undefined;
  const bytes = await (smaller ?? file).arrayBuffer();
  return { url: await nameOfBytes(bytes), file: new File([bytes], file.name, { type: smaller?.type ?? type }) };
});
