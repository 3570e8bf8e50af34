/** For workers: a page would stand still. Transparency becomes white where the type has none. */
export async function drawSmaller(
  file: Blob,
  scaleOf: (size: { width: number; height: number }) => number,
  type: 'image/webp' | 'image/jpeg',
): Promise<Blob> {
  const picture = await createImageBitmap(file);
  // The 1 keeps a small picture from growing: where scaleOf gives 2.5, the size stays as it is.
  const scale = Math.min(1, scaleOf(picture));
  // Rounding up keeps a thin side from reaching 0: 40 pixels at a scale of 8/9 are 35.6 and become
  // 36.
  const canvas = new OffscreenCanvas(Math.ceil(picture.width * scale), Math.ceil(picture.height * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('There is no canvas.');
  if (type === 'image/jpeg') {
    // White has to come before the picture, which it would otherwise cover.
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.imageSmoothingQuality = 'medium';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return canvas.convertToBlob({ type, quality: 0.9 });
}
