/*
 * Draws small scenes and judges shadows, surroundings and outlines by the colour of single pixels.
 * The shadow tests share a white floor, mostly a red unlit thing above it, and a camera that looks
 * straight down with eight pixels a unit. World x therefore lies at column 32 + 8x and world z at
 * row 32 + 8z, counted from the top, and the places that are read follow from this. Where frames
 * are compared, the same picture is drawn again after a change.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { requireShaderParts } from '../../shaders/shaderParts';
import { closePictures, drawWhole, flatCamera, openPicture, type Picture } from '../../testing/drawing';
import { box, sphere } from '../../core/geometry';
import { Vec3 } from '../../core/math';
import { Texture, type MaterialOptions } from '../../core/materials';
import { DirectionalLight, Light, Mesh, type FrameLight, type LightGroup, type LightKind } from '../../core/scene';

afterEach(closePictures);

const white: MaterialOptions = { color: 'white', specularIntensity: 0 };
/** Looks down on the floor: up in the picture is −Z. */
const fromAbove = () => flatCamera({ position: [0, 10, 0], rotation: [-Math.PI / 2, 0, 0] }, 8);
/**
 * The box is 0.1 high around y = −1, so its top lies at −0.95. The drop from a thing to that
 * height decides how far a slanted shadow is shifted.
 */
const floor = () =>
  new Mesh({
    geometry: box({ width: 8, height: 0.1, depth: 8 }),
    position: [0, -1, 0],
    material: white,
    receiveShadow: true,
  });
const caster = (more: MaterialOptions = {}) =>
  new Mesh({ geometry: box(1), castShadow: true, material: { unlit: true, color: 'red', ...more } });

/** A lamp of a kind that has no class yet, four units up. */
class Lamp extends Light {
  constructor(
    readonly kind: LightKind,
    readonly softness = 0,
  ) {
    super({ position: [0, 4, 0], intensity: 20 });
  }
  override get lightKind(): LightKind {
    return this.kind;
  }
  override get lightGroup(): LightGroup {
    return 'punctual';
  }
  /**
   * The aim, castShadow and the softness are spread after what the base class gives, so they
   * replace its values. The light points straight down at the middle of the floor.
   */
  override toFrameLight(): FrameLight {
    const aim = { position: this.worldPosition, direction: new Vec3(0, -1, 0), angle: 1 };
    return { ...super.toFrameLight(), ...aim, castShadow: true, shadowSoftness: this.softness };
  }
}

describe('shadows', () => {
  // Slanted to the right: the shadow falls beside what throws it.
  const sun = (shadowSoftness = 0) => new DirectionalLight({ direction: [2, -1, 0], castShadow: true, shadowSoftness });

  it.each([0, 0.5])(
    'of a sun of softness %f fall beside what throws them, and are kept while nothing moves',
    async (softness) => {
      const thing = caster();
      const picture = openPicture([sun(softness), floor(), thing], { size: 64, camera: fromAbove() });
      const pixel = await drawWhole(picture);
      // Eight pixels a unit: the box reaches to 36, its shadow to 44 and beyond.
      expect(pixel(42, 32)[0]).toBeLessThan(40);
      // Column 20 is on the side of the sun. Row 48 is two units further down, where the shadow
      // falls only once the box has moved to z = 2.
      expect([pixel(20, 32)[0] > 150, pixel(42, 48)[0] > 150]).toEqual([true, true]);
      const { info } = picture.renderer;
      // The counts belong to the latest frame and are no running total: a still scene draws no map
      // and keeps one.
      expect([info.shadowMaps, info.shadowMapsKept]).toEqual([0, 1]);
      thing.position = [0, 0, 2];
      const moved = picture.draw();
      expect([info.shadowMaps, moved(42, 32)[0] > 150, moved(42, 48)[0] < 40]).toEqual([1, true, true]);
      picture.draw();
      expect([info.shadowMaps, info.shadowMapsKept]).toEqual([0, 1]);
    },
  );

  it('have the holes that a hook cuts, and the colour of glass', async () => {
    requireShaderParts('hooks');
    const shader = { fragment: 'if (vWorldPosition.z > 0.0) base.a = 0.0;' };
    const half = await drawWhole(openPicture([sun(), floor(), caster({ shader })], { size: 64, camera: fromAbove() }));
    // Row 30 is at z ≈ −0.2, where the box is left, and row 35 at z ≈ 0.4, where the hook has cut
    // it away.
    expect([half(42, 30)[0] < 40, half(42, 35)[0] > 150]).toEqual([true, true]);

    // Of a box without its sides the top and the bottom are left, with light between their shadows.
    const plates = caster({ shader: { fragment: 'if (abs(normal.y) < 0.5) base.a = 0.0;' } });
    const apart = await drawWhole(openPicture([sun(), floor(), plates], { size: 64, camera: fromAbove() }));
    // The sun shifts a shadow by twice the drop. The bottom at −0.5 drops 0.45 and covers columns
    // 35 to 43; the top at 0.5 drops 1.45 and covers 51 to 59. Column 47 lies in the gap.
    expect([39, 47, 55].map((x) => apart(x, 32)[0] > 150)).toEqual([false, true, false]);

    const glass = new Mesh({
      geometry: box(1),
      castShadow: true,
      material: { transmission: 1, color: '#00ff00', ior: 1 },
    });
    const tinted = (await drawWhole(openPicture([sun(), floor(), glass], { size: 64, camera: fromAbove() })))(42, 32);
    expect([tinted[0] < 40, tinted[1] > 150]).toEqual([true, true]);
  });

  it.each([
    ['spot', 0],
    ['spot', 0.5],
    ['point', 0],
    ['point', 0.5],
  ] as const)('of a %s light of softness %f lie under what throws them', async (kind, softness) => {
    const thing = new Mesh({ geometry: box(0.5), position: [0, 1, 0], castShadow: true, visible: true });
    // The box ends at y = 0.75, above this camera, so it cannot cover its own shadow in the
    // picture.
    const below = flatCamera({ position: [0, -0.5, 0], rotation: [-Math.PI / 2, 0, 0] }, 8);
    const pixel = await drawWhole(openPicture([new Lamp(kind, softness), floor(), thing], { size: 64, camera: below }));
    // From the lamp at y = 4 the upper edge of the box, 0.25 from the middle, is thrown to about
    // 0.45 on the floor. That is under four pixels, so column 46 is well in the light.
    expect([pixel(32, 32)[0], pixel(46, 32)[0] > 100]).toEqual([0, true]);
  });
});

describe('surroundings', () => {
  /** A Radiance file, 16 by 8 pixels of value 1. */
  function whiteFile(): Blob {
    const header = new TextEncoder().encode('#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y 8 +X 16\n');
    // Three mantissas of 128 with the exponent 129 give 128 × 2^(129 − 136) = 1.
    const pixels = new Uint8Array(16 * 8 * 4).fill(128).map((part, i) => (i % 4 === 3 ? 129 : part));
    return new Blob([header, pixels]);
  }

  it('white all around, a white thing shows white from every side', async () => {
    const camera = flatCamera();
    const thing = new Mesh({ geometry: sphere(0.9), material: white });
    // The answer must be in place before the texture is made, and stays until the scene is ready.
    const fetched = vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(whiteFile()));
    const environment = new Texture('/white.hdr');
    const picture = openPicture([thing], { camera, scene: { environment } });
    await picture.scene.ready;
    fetched.mockRestore();
    await drawWhole(picture);
    const values = new Set<number>();
    const right = Math.PI / 2;
    for (const [up, around] of [
      [0, 0],
      [0, right],
      [0, 2 * right],
      [0, 3 * right],
      [right, 0],
      [-right, 0],
    ] as const) {
      // The camera goes around the ball and looks at it.
      camera.rotation = [up, around, 0];
      // Back to the middle first: translateZ goes along the turned axis from where the camera
      // stands, so the steps would add up.
      camera.position = 0;
      camera.translateZ(10);
      const pixel = picture.draw();
      for (let i = 0; i < 32 * 32; i++) {
        const [r, g, b, alpha] = pixel(i % 32, Math.floor(i / 32));
        if (alpha === 255) for (const part of [r, g, b]) values.add(part);
      }
    }
    // An empty set fails too, so a ball that is not drawn cannot pass. Rim pixels that are partly
    // transparent were left out.
    expect([...values]).toEqual([255]);
    picture.scene.background = environment;
    expect((await drawWhole(picture))(1, 1)).toEqual([255, 255, 255, 255]);
  });

  it('a sun brighter than half floats go shows white in a mirror, not black', async () => {
    // The largest half float is 65504, so 1e6 does not fit into one.
    const data = new Float32Array(16 * 8 * 4).fill(1e6);
    const environment = new Texture({ image: { data, width: 16, height: 8 }, colorSpace: 'linear' });
    const mirror = new Mesh({ geometry: box(1), material: { metalness: 1, roughness: 0 } });
    const pixel = await drawWhole(openPicture([mirror], { toneMapping: 'neutral', scene: { environment } }));
    expect(pixel(16, 16)).toEqual([255, 255, 255, 255]);
  });
});

describe('outlines', () => {
  // Counts the red pixels in the left half of the middle row, so just one side of the ring is
  // measured.
  const ringWidth = (pixel: ReturnType<Picture['draw']>, size: number) =>
    Array.from({ length: size / 2 }, (_, x) => pixel(x, size / 2)).filter(([r, g, b]) => r > 200 && g < 60 && b < 60)
      .length;

  it.each([
    [1, 8],
    [2, 16],
    [3, 16],
  ])('are at most 16 device pixels wide: ratio %i', async (pixelRatio, width) => {
    for (const outlineAntialias of [false, true]) {
      // Its edges lie between pixels: no pixel of the ring is half covered.
      const thing = new Mesh({ geometry: box(0.75), material: { unlit: true }, outline: { color: 'red', width: 8 } });
      const picture = openPicture([thing], { size: 96, pixelRatio, outlineAntialias });
      expect(ringWidth(await drawWhole(picture), 96)).toBe(width);
    }
  });

  it('never lie over the hidden half of a thing', async () => {
    const thing = new Mesh({
      geometry: box(0.8),
      material: { unlit: true, color: 'blue' },
      outline: { color: 'red', width: 4, occlude: true },
    });
    // The wall reaches from x = 0 to 2 in front of the thing and hides its right half, from column
    // 32 on.
    const wall = new Mesh({ geometry: box(2), position: [1, 0, 2], material: { unlit: true, color: 'lime' } });
    for (const outlineAntialias of [false, true]) {
      const pixel = await drawWhole(openPicture([thing, wall], { size: 64, outlineAntialias }));
      expect(pixel(17, 32).slice(0, 3)).toEqual([255, 0, 0]);
      // The ring of the visible half ends above and below the thing, a few pixels beside the edge of the wall.
      const hidden = Array.from({ length: 32 * 24 }, (_, i) => pixel(32 + (i % 32), 20 + Math.floor(i / 32)).join(' '));
      expect([...new Set(hidden)]).toEqual(['0 255 0 255']);
    }
  });
});
