// Copies large files beside the window: each time their bytes pass through it, it misses a frame.
import { answerInTurn } from './askInTurn';
import { drawSmaller } from './drawSmaller';
import { isTurned } from './isTurned';
import { isLarge, nameOfBytes } from './largeFiles';
import { readAsDataUrl } from './mediaTypes';

/** Every provider of models takes a picture of this size, and with sides of this length. */
const LARGEST_PICTURE = 3 * 1024 * 1024;
const LONGEST_SIDE = 8000;
/** Models see no more of one. */
const MOST_PIXELS = 4_000_000;

const scaleOf = ({ width, height }: { width: number; height: number }) =>
  Math.min(Math.sqrt(MOST_PIXELS / (width * height)), LONGEST_SIDE / Math.max(width, height));

async function isTooLarge(file: File): Promise<boolean> {
  if (file.size > LARGEST_PICTURE) return true;
  const picture = await createImageBitmap(file);
  const longestSide = Math.max(picture.width, picture.height);
  picture.close();
  return longestSide > LONGEST_SIDE;
}

const drawForModels = async (file: File) =>
  (await isTurned(file)) || (await isTooLarge(file)) ? drawSmaller(file, scaleOf, 'image/jpeg') : undefined;

answerInTurn(async ({ file, type }: { file: File; type: string }) => {
  // One that is broken stays as it is.
  const drawn = type.startsWith('image/') ? await drawForModels(file).catch(() => undefined) : undefined;
  if (!isLarge(file)) return { url: await readAsDataUrl(drawn ?? file, `${file.name} could not be read`) };
  const bytes = await (drawn ?? file).arrayBuffer();
  return { url: await nameOfBytes(bytes), file: new File([bytes], file.name, { type: drawn?.type ?? type }) };
});
