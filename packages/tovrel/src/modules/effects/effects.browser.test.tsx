/*
 * Draws small scenes in a real browser and checks single pixels for area lights, ambient
 * occlusion, the ground shadow and FXAA. Most checks compare two pictures or two places in one
 * picture, so they hold whatever the exact shade is. Every opened picture is closed after its
 * test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { box } from '../../core/geometry';
import { HemisphereLight, Mesh, RectAreaLight } from '../../core/scene';
import { closePictures, drawWhole, flatCamera, openPicture } from '../../testing/drawing';

afterEach(closePictures);

const white = { color: 'white', specularIntensity: 0 };
/**
 * The plate is 0.1 thick, so its front face lies at z + 0.05: plate(-0.05) faces the panel from
 * exactly z = 0.
 */
const plate = (z: number) =>
  new Mesh({ geometry: box({ width: 4, height: 4, depth: 0.1 }), position: [0, 0, z], material: white });

it('a small panel shines like a point light on what it faces, and not behind itself', async () => {
  const panel = (z: number) =>
    new RectAreaLight({ width: 0.2, height: 0.2, direction: [0, 0, -1], position: [0, 0, z] });
  const front = await drawWhole(openPicture([plate(-0.05), panel(2)]));
  expect(front(16, 16)[0]).toBe(137);
  // The panel now lies at z = -2 and still shines towards -z, so the plate is at its back.
  const behind = await drawWhole(openPicture([plate(-0.05), panel(-2)]));
  expect(behind(16, 16)[0]).toBe(0);
});

it('corners are darker than open ground', async () => {
  const sky = new HemisphereLight({ sky: 'white', ground: 'white' });
  // The block reaches up to z = 0.15 and the plate's face lies at -0.15, so it stands out by 0.3
  // and makes a corner.
  const block = new Mesh({ geometry: box(1), position: [0, 0, -0.35], material: white });
  const things = [sky, plate(-0.2), block];
  const pixelOf = async (strength: number) => {
    const picture = openPicture(things, {
      size: 64,
      camera: flatCamera({}, 4),
      ambientOcclusion: { strength, radius: 0.8 },
    });
    return drawWhole(picture);
  };
  const [plain, occluded] = [await pixelOf(0), await pixelOf(2)];
  // Beside the block, and far from it.
  expect(plain(42, 32)[0] - occluded(42, 32)[0]).toBeGreaterThan(20);
  // At 16 pixels a unit the block ends at x = 40. Pixel 42 is about 0.16 units from it, while
  // pixel 60 is about 1.28 away, beyond the radius of 0.8.
  expect(Math.abs(plain(60, 32)[0] - occluded(60, 32)[0])).toBeLessThan(8);
});

it('a thing with nothing behind it is as light at its edges as in its middle', async () => {
  const sky = new HemisphereLight({ sky: 'white', ground: 'white' });
  const picture = openPicture([sky, new Mesh({ geometry: box(2), material: white })], {
    size: 64,
    camera: flatCamera({}, 4),
    ambientOcclusion: true,
  });
  const pixel = await drawWhole(picture);
  const row = Array.from({ length: 64 }, (_, x) => pixel(x, 32)).filter(([, , , alpha]) => alpha === 255);
  expect(row).toHaveLength(32);
  // One single red value along the row means that the blur brought in nothing from the empty
  // background. The next check rules out a row that is evenly dark.
  expect(new Set(row.map(([red]) => red))).toEqual(new Set([pixel(32, 32)[0]]));
  expect(pixel(32, 32)[0]).toBeGreaterThan(200);
});

it('things throw a soft shadow on the ground, which is kept while they stand still', async () => {
  // Turned by a quarter about x, the camera looks straight up along +y.
  const camera = flatCamera({ position: [0, -10, 0], rotation: [Math.PI / 2, 0, 0] }, 6);
  const thing = new Mesh({ geometry: box(1), material: { unlit: true } });
  const picture = openPicture([thing], { size: 64, camera, groundShadow: { opacity: 1, softness: 0 } });
  const pixel = await drawWhole(picture);
  // Seen from below, the ground lies before what stands on it: black right under it, nothing far away.
  expect([pixel(32, 32)[0] < 40, pixel(2, 2)[3]]).toEqual([true, 0]);
  expect([picture.renderer.info.shadowMaps, picture.renderer.info.shadowMapsKept]).toEqual([0, 1]);
});

it('steps along slanted edges are softened', async () => {
  const thing = () => new Mesh({ geometry: box(1), rotation: [0, 0, 0.2], material: { unlit: true } });
  const between = async (fxaa: boolean) => {
    const pixel = await drawWhole(openPicture([thing()], { size: 64, fxaa, scene: { background: 'black' } }));
    let count = 0;
    for (let x = 0; x < 64; x++)
      for (let y = 0; y < 64; y++) if (pixel(x, y)[0] > 20 && pixel(x, y)[0] < 235) count += 1;
    return count;
  };
  // Has to be in place before the pictures open, to see their textures being made. It patches a
  // prototype that all contexts share, hence the restore at the end.
  const made = vi.spyOn(WebGL2RenderingContext.prototype, 'texStorage2D');
  expect(await between(false)).toBe(0);
  expect(await between(true)).toBeGreaterThan(30);
  // Finer colours than those of a screen would take twice the memory for nothing.
  expect(new Set(made.mock.calls.map(([, , format]) => format))).toEqual(new Set([WebGL2RenderingContext.RGBA8]));
  made.mockRestore();
});
