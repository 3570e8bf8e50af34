/*
 * Draws small scenes and compares single pixels with values that can be worked out by hand, for
 * colours, blending, meshes, lines and the cost of a frame. Pictures are opened with
 * `openPicture`, whose `draw` returns a reader taking x and y from the upper left, and are closed
 * after each test. The flat camera shows two units on 32 pixels unless told otherwise, so a place
 * in the scene lies 16 pixels per unit from the middle. Blended and lit colours are compared with
 * a small tolerance, plain ones exactly.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { closePictures, flatCamera, openPicture, wideCamera } from '../../testing/drawing';
import { box, Geometry } from '../geometry';
import { cssColorNames, type MaterialOptions } from '../materials';
import { DirectionalLight, Group, HemisphereLight, InstancedMesh, Lines, Mesh } from '../scene';

afterEach(closePictures);

/**
 * Without highlights only diffuse light is left, so the expected greys follow from the light
 * alone.
 */
const white: MaterialOptions = { color: 'white', specularIntensity: 0 };
/**
 * Shines along the view onto the face that the flat camera sees, so that face gets the full
 * intensity.
 */
const towardCamera = { direction: [0, 0, -1] } as const;

/** Every part is at most 2 of 255 away. */
function expectColor(pixel: readonly number[], expected: readonly number[]): void {
  const off = expected.map((part, i) => Math.abs(part - pixel[i]!));
  expect(Math.max(...off), `${pixel.join(', ')} is not ${expected.join(', ')}`).toBeLessThanOrEqual(2);
}
const grey = (value: number) => [value, value, value, 255];

describe('colours', () => {
  it('an unlit box shows exactly its colour', () => {
    const mesh = new Mesh({ geometry: box(1), material: { color: '#ff8800', unlit: true } });
    for (const toneMapping of ['none', 'neutral', 'aces'] as const) {
      // Unlit colours must pass by tone mapping and exposure: an exposure of 3 would otherwise
      // change the 136 of `#ff8800`.
      const pixel = openPicture([mesh], { toneMapping, exposure: 3 }).draw();
      expect(pixel(16, 16)).toEqual([255, 136, 0, 255]);
      expect(pixel(2, 2)).toEqual([0, 0, 0, 0]);
    }
  });

  it.each([
    ['none', 188],
    ['neutral', 181],
    ['aces', 206],
  ] as const)(
    'a white surface under half a light is shown as %s maps it, and full fog as its colour',
    (toneMapping, lit) => {
      const mesh = new Mesh({ geometry: box(1), material: white });
      const light = new DirectionalLight({ ...towardCamera, intensity: 0.5 });
      const { scene, draw } = openPicture([mesh, light], { toneMapping });
      expectColor(draw()(16, 16), grey(lit));
      // The fog is complete at a distance of 1, so nothing of the surface is left. The result is
      // 128 with each mapping, since the fog's colour is meant as it will be seen.
      scene.fog = { color: '#808080', near: 0, far: 1 };
      expectColor(draw()(16, 16), grey(128));
    },
  );

  it('the sky lights what looks up, the ground what looks down', () => {
    const things = [
      new HemisphereLight({ sky: 'red', ground: 'blue' }),
      new Mesh({ geometry: box(1), material: white }),
    ];
    for (const [y, color] of [
      [10, [255, 0, 0, 255]],
      [-10, [0, 0, 255, 255]],
    ] as const) {
      // From above the camera is turned by -90 degrees about x to look down at the top, and from
      // below by +90 degrees to look up at the bottom.
      const camera = flatCamera({ position: [0, y, 0], rotation: [(-Math.PI / 2) * Math.sign(y), 0, 0] });
      expectColor(openPicture(things, { camera }).draw()(16, 16), color);
    }
  });

  it('names mean what the browser means by them', () => {
    // The element has to be in the document, since computed styles resolve colours only for
    // connected elements.
    const element = document.body.appendChild(document.createElement('i'));
    const different = [...cssColorNames].filter(([name, hex]) => {
      element.style.color = name;
      const [r, g, b] = getComputedStyle(element).color.match(/\d+/g)!.map(Number) as [number, number, number];
      // Packs the three parts the way the table does: orange is 255, 165, 0, which makes 0xffa500.
      return hex !== ((r << 16) | (g << 8) | b);
    });
    expect([cssColorNames.size, different]).toEqual([148, []]);
    element.remove();
  });
});

describe('blending', () => {
  const plate = (color: string, z: number, more: MaterialOptions = {}) =>
    new Mesh({ geometry: box(1), position: [0, 0, z], material: { color, unlit: true, ...more } });

  it('half a blue lies over red, whatever comes first in the scene', () => {
    // The blue plate is first in the list but nearer to the camera. Drawn in list order, it would
    // be covered by the red one. The mix is made of the encoded numbers, so half of 255 is 128
    // here and not 188.
    const pixel = openPicture([plate('blue', 2, { opacity: 0.5 }), plate('red', 0)]).draw();
    expectColor(pixel(16, 16), [128, 0, 128, 255]);
  });

  it('light is added to what it lies over, and multiplied with it', () => {
    const green = plate('#008000', 2, { blending: 'additive' });
    // Adding gives 255 + 0, 0 + 128 and 0 + 0.
    expectColor(openPicture([plate('red', 0), green]).draw()(16, 16), [255, 128, 0, 255]);
    const yellow = plate('#ffff00', 2, { blending: 'multiply' });
    // Multiplying by yellow keeps red and green and takes the blue away: 255, 128 and 255 become
    // 255, 128 and 0.
    expectColor(openPicture([plate('#ff80ff', 0), yellow]).draw()(16, 16), [255, 128, 0, 255]);
  });
});

describe('meshes', () => {
  it('a mirrored node shows its outside, rightly lit, and so does a mirrored instance', () => {
    // A negative scale turns the winding of the triangles round, so without a correction the front
    // faces would be culled and the inside shown.
    const scale = [-1, 1, 1] as const;
    const mesh = new Mesh({ geometry: box(1), material: white });
    const instances = [{ position: [-0.5, 0, 0] as const }, { position: [0.5, 0, 0] as const, scale }];
    for (const thing of [
      new Group({ scale, children: [mesh] }),
      new InstancedMesh({ geometry: box(1), material: white, instances }),
    ]) {
      const pixel = openPicture([thing, new DirectionalLight(towardCamera)]).draw();
      // In the group both pixels lie on the one mirrored box, which covers 8 to 24. Of the
      // instances, the left pixel meets the plain one and the right pixel the mirrored one.
      expectColor(pixel(10, 16), grey(255));
      expectColor(pixel(22, 16), grey(255));
    }
  });

  it('other indices are shown, whatever kind of list they are in', () => {
    // Six corners make two triangles, one in the left half and one in the right. The indices
    // choose which of them is drawn.
    const positions = [-1, -1, 0, 0, -1, 0, -1, 1, 0, 0, -1, 0, 1, -1, 0, 1, 1, 0];
    const geometry = new Geometry({ positions, indices: [0, 1, 2] });
    const { draw } = openPicture([new Mesh({ geometry, material: { unlit: true } })]);
    const shown = () => [draw()(4, 24)[3], draw()(28, 24)[3]];
    expect(shown()).toEqual([255, 0]);
    // A plain array gives way to a typed one of the same length, so a check of the count alone
    // would miss the change.
    geometry.indices = new Uint32Array([3, 4, 5]);
    geometry.needsUpdate();
    expect(shown()).toEqual([0, 255]);
  });

  it('each instance has its place and its colour', () => {
    const mesh = new InstancedMesh({
      geometry: box(0.5),
      material: { unlit: true },
      instances: [
        { position: [-0.5, 0, 0], color: 'red' },
        { position: [0.5, 0, 0], color: 'lime' },
      ],
    });
    const { draw } = openPicture([mesh]);
    expect([draw()(8, 16), draw()(24, 16)]).toEqual([
      [255, 0, 0, 255],
      [0, 255, 0, 255],
    ]);
    // Each instance is changed in one respect only: the second moves up and must stay lime, the
    // first turns blue and must stay in place.
    mesh.setInstance(1, { position: [0.5, 0.5, 0] }).setColor(0, 'blue');
    const pixel = draw();
    expect([pixel(8, 16), pixel(24, 8), pixel(24, 20)[3]]).toEqual([[0, 0, 255, 255], [0, 255, 0, 255], 0]);
  });

  it('a geometry changed in place is drawn as it is now', () => {
    const geometry = box(1);
    const { draw } = openPicture([new Mesh({ geometry, material: { unlit: true } })]);
    expect(draw()(16, 16)[3]).toBe(255);
    // Five units are far outside the two that the camera shows, so the middle becomes empty.
    geometry.positions.set(geometry.positions.map((part) => part + 5));
    geometry.needsUpdate();
    expect(draw()(16, 16)[3]).toBe(0);
  });

  it('of a geometry that says what alone has changed, nothing else is sent again', () => {
    const geometry = box(1);
    geometry.colors = new Float32Array(geometry.positions.length).fill(1);
    const { draw, renderer } = openPicture([new Mesh({ geometry, material: { unlit: true, vertexColors: true } })]);
    draw();
    // Spied on only after the first picture, so that the first upload of the geometry is not
    // counted.
    const sent = vi.spyOn(renderer.gl, 'bufferSubData');
    geometry.colors.fill(0);
    geometry.needsUpdate().changedOnly = ['colors'];
    expect(draw()(16, 16)).toEqual([0, 0, 0, 255]);
    expect(sent.mock.calls.map(([, , data]) => data)).toEqual([geometry.colors]);
  });
});

describe('lines', () => {
  const segment = (x0: number, x1: number, z0 = 0, z1 = 0) => new Geometry({ positions: [x0, 0, z0, x1, 0, z1] });
  /** How many pixels of a column, or of a row, are drawn. */
  const drawnIn = (pixel: (x: number, y: number) => readonly number[], size: number, place: number, row = false) =>
    Array.from({ length: size }, (_, i) => (row ? pixel(i, place) : pixel(place, i))[3]!).filter((alpha) => alpha > 0)
      .length;

  it('are as wide near and far', () => {
    const material = { width: 10, unlit: true };
    // The lines reach 40 units to both sides, so they cross the middle column at either depth.
    // Only the depth differs, and the width has to stay at 10 pixels.
    const far = new Lines({ geometry: segment(-40, 40), position: [0, 0, -20], material });
    const near = new Lines({ geometry: segment(-40, 40), position: [0, 0, 8], material });
    for (const line of [far, near]) {
      const { draw } = openPicture([line], { size: 64, camera: wideCamera() });
      expect(drawnIn(draw(), 64, 32)).toBe(10);
    }
  });

  it('are dashed in their own units, and their heads stay whole', () => {
    const line = new Lines({
      geometry: segment(0, 4),
      position: [-2, 0, 0],
      arrows: 'end',
      arrowSize: 12,
      material: { width: 4, dash: 1 },
    });
    const { draw } = openPicture([line], { size: 64, camera: flatCamera({}, 4) });
    const pixel = draw();
    // Four units fill 64 pixels, so a pixel at x lies x / 16 along the line: 8 is at 0.5, 24 at
    // 1.5, 40 at 2.5 and 50 at about 3.1. The last two, at 3.5 and 3.75, meet the head.
    const alphas = [8, 24, 40, 50, 56, 60].map((x) => pixel(x, 32)[3]);
    // Dashes from 0 to 1 and from 2 to 3; the head lies over the gap from 3 to 4.
    expect(alphas).toEqual([255, 0, 255, 0, 255, 255]);
    // The stroke is only 4 pixels wide, so more than 6 in this column can come only from the head.
    expect(drawnIn(pixel, 64, 53)).toBeGreaterThan(6);
  });

  it.each([3, 600])('are one even stroke where they are translucent, from %i segments too', (segments) => {
    const pointAt = (i: number) => [(i / segments - 0.5) * 3, Math.sin((i / segments) * Math.PI) - 0.5, 0];
    // Each segment brings both of its ends, so inner points occur twice: 3 segments make 6 points.
    const positions = Array.from({ length: segments }, (_, i) => [...pointAt(i), ...pointAt(i + 1)]).flat();
    const line = new Lines({ geometry: { positions }, material: { width: 8, opacity: 0.5 } });
    const pixel = openPicture([line], { size: 64, camera: flatCamera({}, 4) }).draw();
    const alphas = Array.from({ length: 64 * 64 }, (_, i) => pixel(i % 64, Math.floor(i / 64))[3]);
    // Where neighbouring segments overlap, blending twice would give an alpha of 0.75, or 191.
    // Only 0 and 128 may occur in the whole picture.
    expect(new Set(alphas)).toEqual(new Set([0, 128]));
    // It reaches from one end to the other.
    const columns = Array.from({ length: 48 }, (_, x) => drawnIn(pixel, 64, x + 8));
    expect(Math.min(...columns)).toBeGreaterThan(6);
  });

  it('a part behind the camera is cut off', () => {
    const line = new Lines({ geometry: segment(0, 0, -5, 50), position: [0, -1, 0], material: { width: 4 } });
    const pixel = openPicture([line], { camera: wideCamera() }).draw();
    // Projected without cutting, the end behind the camera would flip to the other side of the
    // picture. So the line must reach the lower edge and leave the upper part empty.
    expect([pixel(16, 31)[3], pixel(16, 5)[3]]).toEqual([255, 0]);
  });
});

describe('frames', () => {
  it('a plain scene asks little of the context from the second picture on', () => {
    const geometry = box(0.01);
    const material = { unlit: true };
    // Taken from a mesh, so that all the others share one material object instead of each making
    // its own from the options.
    const shared = new Mesh({ geometry, material }).material;
    const meshes = Array.from({ length: 1000 }, (_, i) => {
      return new Mesh({
        geometry,
        material: shared,
        position: [(i % 40) / 25 - 0.8, Math.floor(i / 40) / 25 - 0.5, 0],
      });
    });
    const { draw, renderer } = openPicture(meshes);
    // The first picture compiles and uploads; only the one after it is counted.
    draw();
    let calls = 0;
    const { gl } = renderer;
    for (const name of Object.getOwnPropertyNames(WebGL2RenderingContext.prototype) as (keyof typeof gl)[]) {
      if (typeof gl[name] !== 'function') continue;
      const own = gl[name] as (...values: unknown[]) => unknown;
      // Defined on the context itself, these hide the prototype's methods for this renderer alone.
      // The real method is applied to `gl`, since native methods refuse any other receiver.
      Object.defineProperty(gl, name, {
        value: (...values: unknown[]) => {
          calls += 1;
          return own.apply(gl, values);
        },
      });
    }
    draw();
    expect(renderer.info.drawCalls).toBe(1000);
    // Three calls for each of the 1000 meshes, and fewer than 50 for the rest of the frame.
    expect(calls).toBeLessThan(3050);
    expect(renderer.context.targets.size).toBe(0);
  });

  it('a third directional light is left out, with one warning', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const lights = [0, 1, 2].map(() => new DirectionalLight({ ...towardCamera, intensity: 0.25 }));
    const { draw } = openPicture([new Mesh({ geometry: box(1), material: white }), ...lights]);
    // Two lights of 0.25 make 0.5, shown as 188; with the third it would be about 225. Drawing
    // three times shows that the warning is not repeated with each picture.
    for (let i = 0; i < 3; i++) expectColor(draw()(16, 16), grey(188));
    expect(warn).toHaveBeenCalledTimes(1);
    warn.mockRestore();
  });
});
