import { afterEach, expect, it } from 'vitest';
import { closePictures, openPicture } from '../../testing/drawing';
import { box } from '../geometry';
import { Mesh } from '../scene';

afterEach(closePictures);

it('an unlit box shows exactly its colour', () => {
  const mesh = new Mesh({ geometry: box(1), material: { color: '#ff8800', unlit: true } });
  for (const toneMapping of ['none', 'neutral', 'aces'] as const) {
    const pixel = openPicture([mesh], { toneMapping, exposure: 3 }).draw();
    expect(pixel(16, 16)).toEqual([255, 136, 0, 255]);
    expect(pixel(2, 2)).toEqual([0, 0, 0, 0]);
  }
});
