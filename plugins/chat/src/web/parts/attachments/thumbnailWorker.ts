// Draws small pictures of large photos: the page would decode all of them at once, and the window would stand still.
import { answerInTurn } from '../../runtime/attachments/askInTurn';
import { readAsDataUrl } from '../../runtime/attachments/mediaTypes';

/** Enough for the largest tile on a sharp screen. */
const SHORTER_SIDE = 256;

answerInTurn(async (file: File) => {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, SHORTER_SIDE / Math.min(picture.width, picture.height));
  const canvas = new OffscreenCanvas(Math.ceil(picture.width * scale), Math.ceil(picture.height * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('There is no canvas.');
  context.imageSmoothingQuality = 'medium';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return readAsDataUrl(await canvas.convertToBlob({ type: 'image/webp', quality: 0.9 }), 'No thumbnail could be read.');
});
