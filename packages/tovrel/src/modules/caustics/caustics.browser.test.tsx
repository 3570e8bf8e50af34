/*
 * Draws a glass ball above a white floor and compares the brightness of the floor with caustics
 * off and on. One helper builds a new scene at a given height, draws it and returns three red
 * values; the test calls it three times and compares what comes back.
 */
import { afterEach, expect, it } from 'vitest';
import { box, sphere } from '../../core/geometry';
import { DirectionalLight, Mesh } from '../../core/scene';
import { closePictures, drawWhole, flatCamera, openPicture } from '../../testing/drawing';

afterEach(closePictures);

it('a glass ball gathers the light of the sun in the middle of its shadow, wherever it stands', async () => {
  const brightness = async (caustics: boolean, y = 0) => {
    // The camera looks straight down from y - 0.35, between the lowest point of the ball at y -
    // 0.3 and the top of the floor at y - 0.55, so the ball does not cover the floor.
    const camera = flatCamera({ position: [0, y - 0.35, 0], rotation: [-Math.PI / 2, 0, 0] }, 4);
    const floor = new Mesh({
      geometry: box({ width: 8, height: 0.1, depth: 8 }),
      position: [0, y - 0.6, 0],
      material: { color: 'white', specularIntensity: 0 },
      receiveShadow: true,
    });
    const ball = new Mesh({
      geometry: sphere({ radius: 0.5, segments: 64, rings: 32 }),
      position: [0, y + 0.2, 0],
      material: { transmission: 1, thickness: 1, ior: 1.5, roughness: 0 },
      castShadow: true,
    });
    const sun = new DirectionalLight({ direction: [0, -1, 0], intensity: 0.2, castShadow: true, caustics });
    const picture = openPicture([sun, floor, ball], { size: 64, camera });
    const pixel = await drawWhole(picture);
    expect(picture.renderer.gl.getError()).toBe(0);
    return { middle: pixel(32, 32)[0], ring: pixel(38, 32)[0], open: pixel(60, 32)[0] };
  };
  const plain = await brightness(false);
  const gathered = await brightness(true);
  expect(gathered.open).toBe(plain.open);
  expect(gathered.middle).toBeGreaterThan(plain.open + 40);
  expect(gathered.ring).toBeLessThan(plain.open - 40);
  // Near 3000, 32-bit floats lie about 0.00024 apart, so a small difference is allowed here.
  const { ring } = await brightness(true, 3000);
  expect(Math.abs(ring - gathered.ring)).toBeLessThan(8);
});
