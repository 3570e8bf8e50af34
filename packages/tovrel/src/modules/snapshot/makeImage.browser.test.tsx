/*
 * Checks the files that `toImage` makes by decoding them and reading single pixels. One view of
 * 100 x 100 pixels shows a red cube on green with a blue label, and each variant of the options is
 * compared with those colours. The canvas has to come out unchanged, and requests that cannot be
 * met must reject.
 */
import { expect, it } from 'vitest';
import { box } from '../../core/geometry';
import { Label, Mesh, Scene } from '../../core/scene';
import { OrthographicCamera } from '../../view/camera/cameras';
import { View } from '../../view/View';

it('an image has the wanted size and the labels, and leaves the canvas as it was', async () => {
  const label = new Label({ text: '', className: 'sign', position: [0, 3, 0] });
  const cube = new Mesh({ geometry: box(2), material: { color: 'red', unlit: true } });
  const style = document.createElement('style');
  style.textContent = '.sign { width: 20px; height: 20px; background: rgb(0, 0, 255); color: transparent }';
  document.head.append(style);
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position: fixed; left: 0; top: 0; width: 100px; height: 100px;';
  document.body.append(canvas);
  const camera = new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 10 });
  const scene = new Scene({ children: [cube, label] });
  const view = new View({ canvas, camera, scene, background: '#00ff00', pixelRatio: 1 });
  const read = async (image: Promise<Blob>) => {
    const picture = await createImageBitmap(await image);
    const copy = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
    copy.drawImage(picture, 0, 0);
    const at = (x: number, y: number) => [...copy.getImageData(x, y, 1, 1).data.subarray(0, 3)];
    return { size: [picture.width, picture.height], at };
  };
  // Drawing at another size sets the canvas's own width and height for a while, so the whole style
  // text is compared at the end.
  const before = canvas.style.cssText;
  const [large, small, smooth, wrong] = [
    view.toImage({ width: 200 }),
    view.toImage({ labels: false }),
    view.toImage({ scale: 1, samples: 16 }),
    view.toImage({ width: 200, height: 196 }),
  ];
  const { size, at } = await read(large);
  expect(size).toEqual([200, 200]);
  expect([at(100, 100), at(5, 5)]).toEqual([
    [255, 0, 0],
    [0, 255, 0],
  ]);
  const place = document.querySelector('.sign')!.getBoundingClientRect();
  // The label is 20 page pixels wide and this image has twice the page's pixels, so its centre is
  // 2 * 10 = 20 image pixels from its corner.
  expect(at(2 * place.left + 20, 2 * place.top + 20)).toEqual([0, 0, 255]);
  const plain = await read(small);
  expect(plain.size).toEqual([100, 100]);
  expect(plain.at(place.left + 10, place.top + 10)).toEqual([0, 255, 0]);
  // The side of the cube lies between two pixels.
  expect(plain.at(40, 50)).toEqual([255, 0, 0]);
  // One picture gives pure red here. Over 16 slightly shifted ones the cube's edge falls on both
  // sides of this pixel, so some of the green background is mixed in.
  expect((await read(smooth)).at(40, 50)[1]).toBeGreaterThan(20);
  // 200 / 100 is 2 and 196 / 100 is 1.96. They differ by about 2 percent, more than the 1 percent
  // allowed for rounding.
  await expect(wrong).rejects.toThrow("toImage() draws the canvas's shape (100 x 100)");
  expect([canvas.width, canvas.height, canvas.style.cssText]).toEqual([100, 100, before]);

  const late = view.toImage();
  view.dispose();
  await expect(late).rejects.toThrow('disposed');
  style.remove();
  canvas.remove();
});
