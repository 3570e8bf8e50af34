// Draws small pictures of large photos: the page would decode all of them at once, and the window would stand still.
import { answerInTurn } from '../../runtime/attachments/askInTurn';
import { drawSmaller } from '../../runtime/attachments/drawSmaller';
import { readAsDataUrl } from '../../runtime/attachments/mediaTypes';

/** Enough for the largest tile on a sharp screen. */
const SHORTER_SIDE = 256;

answerInTurn(async (file: File) => {
  const thumbnail = await drawSmaller(
    file,
    ({ width, height }) => SHORTER_SIDE / Math.min(width, height),
    'image/webp',
  );
  return readAsDataUrl(thumbnail, 'No thumbnail could be read.');
});
