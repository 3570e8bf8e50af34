/*
 * Checks the sizes of the bloom chain by their numbers, then draws real pictures and reads single
 * pixels, inside the cube and beside it, under three tone mappings.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { box } from '../../core/geometry';
import { Mesh } from '../../core/scene';
import { closePictures, openPicture } from '../../testing/drawing';
import { bloomLevels } from './Bloom';

afterEach(closePictures);

it('halves the picture until a side is too small', () => {
  expect(bloomLevels(20, 20)).toEqual([
    [10, 10],
    [5, 5],
  ]);
  // Halving could go on below 62×31, but the limit of six levels ends it.
  expect(bloomLevels(4000, 2000)).toHaveLength(6);
  expect(bloomLevels(4000, 2000).at(-1)).toEqual([62, 31]);
});

it.each(['none', 'neutral', 'aces'] as const)(
  'what is bright glows, and nothing else changes (%s)',
  async (toneMapping) => {
    const cube = (color: string) => new Mesh({ geometry: box(0.8), material: { color, unlit: true } });
    const glowing = openPicture([cube('white')], { toneMapping, bloom: { strength: 1, threshold: 0.5 } });
    // Its code comes later.
    await vi.waitFor(() => expect(glowing.draw()(8, 16)[0]).toBeGreaterThan(20));
    expect(glowing.draw()(16, 16)).toEqual([255, 255, 255, 255]);
    // This colour is too dark to glow, so its bytes must come back exactly, and the pixel beside
    // the cube must stay transparent.
    const pixel = openPicture([cube('#604020')], { toneMapping, bloom: true }).draw();
    expect(pixel(16, 16)).toEqual([96, 64, 32, 255]);
    expect(pixel(8, 16)).toEqual([0, 0, 0, 0]);
  },
);
