/*
 * Draws small scenes in a real browser and checks the pixels that come back, together with
 * warnings and renderer counters. Each test builds nodes, hands them to `openPicture` and calls
 * the `draw` it returns, which yields a function from column and row to RGBA. Pictures are 32
 * pixels wide unless a size is given; 16 pixels go to a unit, the origin is at (16, 16) and rows
 * count downwards, so x = 0.5 is column 24 and y = 0.5 is row 8. Shader parts load late and stay
 * loaded, so the order of the groups matters: the test of waiting comes before the nested group
 * that loads them.
 */
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { requireShaderParts } from '../../shaders/shaderParts';
import { closePictures, drawWhole, flatCamera, openPicture } from '../../testing/drawing';
import { box, Geometry, sphere } from '../geometry';
import { pendingLazyLoads } from '../lazyModule';
import { Material, SLOT_KEYS, Texture } from '../materials';
import { DirectionalLight, Drawable, Lines, Mesh, Node, Scene, type DrawMode, type Skin } from '../scene';

afterEach(closePictures);

/** Two pixels beside each other. */
const redAndBlue = () => ({ data: new Uint8Array([255, 0, 0, 255, 0, 0, 255, 255]), width: 2, height: 1 });
/**
 * Without smoothing or mipmaps a sampled pixel is exactly one texel, so the colours can be
 * compared for equality.
 */
const pixelated = { filter: 'nearest', mipmaps: false } as const;

describe('textures', () => {
  it('lie on a surface as they are told to', () => {
    // The face of `box(2)` fills the picture, so the red texel covers columns 0 to 15 and the blue
    // one 16 to 31. Columns 8 and 24 are the middles of the halves.
    const map = new Texture({ image: redAndBlue(), ...pixelated });
    const { draw } = openPicture([new Mesh({ geometry: box(2), material: { map, unlit: true } })]);
    expect([draw()(8, 16), draw()(24, 16)]).toEqual([
      [255, 0, 0, 255],
      [0, 0, 255, 255],
    ]);
    // Column 8 samples u = 0.25; the offset makes it 0.75, which is in the blue texel.
    map.offset = [0.5, 0];
    expect(draw()(8, 16)).toEqual([0, 0, 255, 255]);
    // The new picture is also narrower than the old one, so the texture must take on another size
    // and not only other bytes.
    map.image = { data: new Uint8Array([0, 255, 0, 255]), width: 1, height: 1 };
    expect(draw()(8, 16)).toEqual([0, 255, 0, 255]);
  });

  it('send only what changed, in few pieces', () => {
    const image = { data: new Uint8Array(64 * 64 * 4).fill(255), width: 64, height: 64 };
    // The second value is the highest number of uploads allowed for 40 changed pieces: they have
    // to be merged to 16 or fewer, and to a single one when the picture is flipped.
    for (const [flipY, most] of [
      [false, 16],
      [true, 1],
    ] as const) {
      const map = new Texture({ image, flipY, ...pixelated });
      const { draw, renderer } = openPicture([new Mesh({ geometry: box(2), material: { map, unlit: true } })]);
      draw();
      // Watched only after the first draw, so the upload of the whole picture is not counted.
      const sent = vi.spyOn(renderer.gl, 'texSubImage2D');
      // Scattered squares that stay inside the 64 pixels: the furthest start is 59 and ends at 61.
      // For i = 5 the square is at (5, 25).
      for (let i = 0; i < 40; i++) map.needsUpdate({ x: (i * 13) % 60, y: (i * 29) % 60, width: 2, height: 2 });
      draw();
      expect(sent.mock.calls.length).toBeGreaterThan(0);
      expect(sent.mock.calls.length).toBeLessThanOrEqual(most);
    }
  });

  // `ready` is awaited after the picture was replaced, so a load that finishes late has had its
  // chance to overwrite it. The comparison is by identity.
  it('a picture that comes late does not replace one that was set meanwhile', async () => {
    const canvas = document.createElement('canvas');
    const late = new Texture(canvas.toDataURL());
    const now = redAndBlue();
    late.image = now;
    await late.ready;
    expect(late.image).toBe(now);
    // To be read as numbers changes the texture, but not which picture it waits for.
    const data = new Texture(canvas.toDataURL());
    new Material({ roughnessMap: data });
    await data.ready;
    expect(data.image).not.toBeNull();
  });

  // The map carries a red and blue image as well, so lime on the screen can only come from the
  // second camera. That camera stands at z = -10 and is turned by half a circle, so it looks along
  // +z and sees x mirrored: the box at x = -0.5 appears on its right.
  it('show what a camera sees of the scene, but not themselves', () => {
    class ScreenTexture extends Texture {
      readonly isRenderTexture = true;
      width = 32;
      height = 32;
      update = 'frame' as const;
      camera: Node = flatCamera({ position: [0, 0, -10], rotation: [0, Math.PI, 0] });
    }
    const screen = new Mesh({
      geometry: box(1),
      material: { map: new ScreenTexture({ image: redAndBlue(), mipmaps: false }), unlit: true },
    });
    // Behind the screen, to the right and above as the second camera sees it.
    const behind = new Mesh({ geometry: box(1), position: [-0.5, 0.5, -3], material: { color: 'lime', unlit: true } });
    const { draw, renderer } = openPicture([screen, behind]);
    const pixel = draw();
    // The screen covers columns and rows 8 to 24. The lime box fills the upper right quarter of
    // its picture, whose middle is at 8 + 0.75 * 16 = 20 across and 24 - 0.75 * 16 = 12 down. The
    // opposite quarter at (12, 20) must have no green.
    expect([pixel(20, 12), pixel(12, 20)[1]]).toEqual([[0, 255, 0, 255], 0]);
    expect(renderer.info.renderTextures).toBe(1);
  });
});

describe('points', () => {
  class Points extends Drawable {
    readonly drawMode: DrawMode = 'points';
    drawsSprites = false;
    sort = false;
  }
  const material = { size: 8, sizeAttenuation: false, vertexColors: true };

  it('are discs of their own colours', () => {
    const geometry = new Geometry({ positions: [-0.5, 0, 0, 0.5, 0, 0], colors: [1, 0, 0, 0, 0, 1] });
    const pixel = openPicture([new Points({ geometry, material })]).draw();
    // A point of size 8 about (8, 16) reaches from column 4 to 12 and from row 12 to 20. Its
    // corner (4, 12) is empty because it is a disc and not a square; (16, 16) lies between the two
    // points.
    expect([pixel(8, 16), pixel(24, 16), pixel(16, 16)[3], pixel(4, 12)[3]]).toEqual([
      [255, 0, 0, 255],
      [0, 0, 255, 255],
      0,
      0,
    ]);
  });

  it('that lie over each other are drawn from the far one to the near one', () => {
    // The near red point comes first in the buffer and is half opaque, the far blue one is opaque.
    // Only when blue is drawn first does red blend over it, giving about 128 of each.
    const geometry = new Geometry({
      positions: [0, 0, 1, 0, 0, -1],
      colors: [1, 0, 0, 0, 0, 1],
      opacities: [0.5, 1],
    });
    const points = new Points({ geometry, material: { ...material, transparent: true } });
    Object.assign(points, { drawsSprites: true, sort: true });
    const [r, , b] = openPicture([points]).draw()(16, 16);
    expect([Math.abs(r - 128) < 3, Math.abs(b - 128) < 3]).toEqual([true, true]);
  });
});

describe('shapes', () => {
  it('a box that is cut by a plane shows a closed face', () => {
    // With offset 0 and the normal along +z the front half is cut away, so the camera looks at the
    // cut at z = 0.
    const cut = new Mesh({
      geometry: box(1),
      material: { color: 'lime', unlit: true },
      clip: { normal: [0, 0, 1], cap: 'red' },
    });
    const light = new DirectionalLight({ direction: [0, 0, -1], intensity: 0.5 });
    const pixel = openPicture([cut, light]).draw();
    const [r, g, b] = pixel(16, 16);
    // Limits instead of exact values, since light may shade the cap. The box ends at column and
    // row 8, so (4, 4) shows that the cap does not spill over its outline.
    expect(r).toBeGreaterThan(150);
    expect(Math.max(g, b)).toBeLessThan(80);
    expect(pixel(4, 4)[3]).toBe(0);
  });

  it('morph targets and joints move vertices, and the box that is kept around them', () => {
    const geometry = box(0.5);
    const count = geometry.vertexCount;
    // Every third number is an x, so the target moves all vertices by 0.5 to the right. The joint
    // indices stay 0 and only the first of four weights is 1, so each vertex follows the first
    // joint entirely.
    const right = new Float32Array(count * 3).map((_, i) => (i % 3 === 0 ? 0.5 : 0));
    geometry.deform = {
      targets: [{ positions: right, reach: 0.5 }],
      joints: new Float32Array(count * 4),
      weights: new Float32Array(count * 4).map((_, i) => (i % 4 === 0 ? 1 : 0)),
    };
    const mesh = new Mesh({ geometry, material: { unlit: true } });
    const { draw } = openPicture([mesh]);
    // Set after the picture was opened, so weights have to be read again at the draw. The box
    // moves from columns 12 to 20 over to 20 to 28, and its right edge from 0.25 to 0.75.
    mesh.morphWeights = [1];
    expect([draw()(24, 16)[3], draw()(8, 16)[3]]).toEqual([255, 0]);
    expect(mesh.bounds.max.x).toBeCloseTo(0.75);
    // Column by column, so the 0.5 in the last four numbers is a move along y. Added to the morph
    // it puts the box in rows 4 to 12.
    const up = new Float32Array([1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0.5, 0, 1]);
    const skin: Skin = { version: 1, update: () => up, reachIn: () => [0.5], bindPosition: () => [0, 0, 0] };
    mesh.skin = skin;
    expect([draw()(24, 8)[3], draw()(24, 21)[3]]).toEqual([255, 0]);
    expect(mesh.bounds.max.y).toBeCloseTo(0.75);
  });
});

describe('hooks and parts that come later', () => {
  // Must run before the nested group below, whose `beforeAll` loads the parts this mesh has to
  // wait for.
  it('a mesh waits for its parts instead of being drawn plain, and is drawn when they are there', async () => {
    const { draw, renderer } = openPicture([new Mesh({ geometry: box(1), material: { clearcoat: 1 } })]);
    const onReady = vi.fn();
    renderer.onReady = onReady;
    expect([draw()(16, 16)[3], renderer.info.compiling]).toEqual([0, 1]);
    await vi.waitFor(() => expect(onReady).toHaveBeenCalled());
    expect(draw()(16, 16)[3]).toBe(255);
  });

  describe('once they are there', () => {
    beforeAll(async () => {
      requireShaderParts('hooks');
      requireShaderParts('materials');
      // The tests of this group read pixels right after a draw, which works only when the parts
      // have arrived.
      await pendingLazyLoads();
    });

    it('a matcap is all that is seen, on glass too', async () => {
      const matcap = { image: { data: new Uint8Array([255, 0, 0, 255]), width: 1, height: 1 }, mipmaps: false };
      // Full transmission over a blue background would let blue through if the glass were still
      // reckoned in.
      const material = { matcap, transmission: 1, thickness: 1 };
      const picture = openPicture([new Mesh({ geometry: box(2), material })], { scene: { background: 'blue' } });
      expect((await drawWhole(picture))(16, 16)).toEqual([255, 0, 0, 255]);
    });

    it('toon light has as many tones as it is told', () => {
      const light = new DirectionalLight({ direction: [1, 0, 0] });
      const material = { toon: 4, specularIntensity: 0 };
      const { draw } = openPicture([light, new Mesh({ geometry: sphere({ radius: 1, segments: 64 }), material })], {
        size: 64,
      });
      const pixel = draw();
      // Four even steps of light, 0, 1/3, 2/3 and 1, as sRGB bytes: 1/3 becomes 156 and 2/3
      // becomes 213.
      const tones = [0, 156, 213, 255];
      const seen = new Set<number>();
      for (let y = 0; y < 64; y++) {
        for (let x = 0; x < 64; x++) {
          const [tone, , , alpha] = pixel(x, y);
          if (alpha === 0) continue;
          // The light runs along x, so the bands are upright and looking at the left and right
          // neighbours is enough. A pixel that is no tone itself must have a tone on both sides.
          if (tones.includes(tone)) seen.add(tone);
          // Between two tones lies one pixel at most.
          else
            expect(
              [pixel(x - 1, y)[0], pixel(x + 1, y)[0]].every((next) => tones.includes(next)),
              `${x} ${y}`,
            ).toBe(true);
        }
      }
      expect([...seen].toSorted((a, b) => a - b)).toEqual(tones);
    });

    it('every layer of a material is drawn', () => {
      const layers = { clearcoat: 1, sheen: 1, iridescence: 1, anisotropy: 0.8, translucency: 0.3, transmission: 0.5 };
      const light = new DirectionalLight({ direction: [0, 0, -1] });
      for (const [layer, strength] of Object.entries(layers)) {
        const mesh = new Mesh({ geometry: box(1), material: { [layer]: strength, color: '#804020', roughness: 0.4 } });
        expect(openPicture([light, mesh]).draw()(16, 16)[0], layer).toBeGreaterThan(60);
        // Closed in each round, not left to `afterEach`, so that six pictures are never open
        // together.
        closePictures();
      }
    });

    it('hooks can call what they are promised', () => {
      // Calls each helper once so that a missing one fails to compile. The sum is clamped before
      // it is multiplied by 0, since infinity times 0 would not be 0; what remains is pure red
      // from `hsv2rgb`.
      const fragment = `
        vec2 p = vWorldPosition.xy * 3.0;
        float all = hash(p) + vnoise(p) + snoise(vec3(p, 1.0)) + vfbm(p) + sfbm(p, 3) + voronoi(p).x;
        vec3 slope = snoised(p) + sfbmd(p) + sfbmd(vec3(p, 0.0)).xyz + palette(p.x, vec3(0.5), vec3(0.5), vec3(1.0), vec3(0.0));
        float rim = fresnel(normal, vWorldPosition, 2.0) + remap(p.x, 0.0, 1.0, 0.0, 2.0) + srgb(vec3(0.5)).x;
        vec2 turned = rotate2(1.0) * p + (rotate3(vec3(1.0, 0.0, 0.0), 1.0) * vec3(p, 0.0)).xy;
        float unseen = saturate(all + slope.x + rim + turned.x) * 0.0;
        base.rgb = hsv2rgb(0.0, 1.0, 1.0) + unseen;`;
      const mesh = new Mesh({ geometry: box(1), material: { unlit: true, shader: { fragment } } });
      expect(openPicture([mesh]).draw()(16, 16)).toEqual([255, 0, 0, 255]);
    });

    it('glass shows what was drawn behind it, and glass with two sides its own back', () => {
      const wall = new Mesh({ geometry: box(0.5), position: [0, 0, -2], material: { color: 'red', unlit: true } });
      for (const doubleSided of [false, true]) {
        for (const antialias of [false, true]) {
          const material = { transmission: 1, ior: 1, roughness: 0, doubleSided };
          const { draw, renderer } = openPicture([wall, new Mesh({ geometry: box(1), material })], { antialias });
          const pixel = draw();
          // The wall covers columns 12 to 20, so the middle shows it through the glass. (9, 9) is
          // inside the glass but beside the wall and must stay empty.
          expect([pixel(16, 16), pixel(9, 9)[3], renderer.gl.getError()]).toEqual([[255, 0, 0, 255], 0, 0]);
        }
      }
    });

    it('glass that does not bend light changes nothing behind it', () => {
      const light = new DirectionalLight({ direction: [-1, -1, -2] });
      const image = redAndBlue();
      const behind = [
        light,
        new Mesh({ geometry: box(1.5), position: [0, 0, -2], material: { map: { image }, specularIntensity: 0 } }),
        new Mesh({
          geometry: sphere(0.4),
          position: [0.5, 0.5, 0],
          material: { color: 'white', specularIntensity: 0 },
        }),
      ];
      // Turns a picture into 1024 strings, one for each pixel, row by row: entry 33 is the pixel
      // (1, 1). The picture without glass is the measure for those with it.
      const colors = (more: Mesh[]) => {
        const pixel = openPicture([...behind, ...more], { scene: { background: '#123456' } }).draw();
        return Array.from({ length: 32 * 32 }, (_, i) => pixel(i % 32, Math.floor(i / 32)).join(' '));
      };
      const plain = colors([]);
      for (const geometry of [box(1), sphere(0.8)]) {
        const material = { color: 'white', specularIntensity: 0, transmission: 1, ior: 1 };
        expect(colors([new Mesh({ geometry, position: [0, 0, 3], material })])).toEqual(plain);
      }
    });

    it('hooks move vertices and change colours, with uniforms of their own', () => {
      // `fragment` makes the colour red and `lit` then sets green to 1, so yellow proves that both
      // ran, in this order.
      const shader = {
        vertex: 'local.x += uShift;',
        fragment: 'base.rgb = uTint;',
        lit: 'color.g = 1.0;',
        uniforms: { uShift: 0.5, uTint: 'red' },
      };
      const mesh = new Mesh({ geometry: box(0.5), material: { unlit: true, shader } });
      const line = new Lines({
        geometry: new Geometry({ positions: [-1, -0.8, 0, 0, -0.8, 0] }),
        material: { width: 4, shader: { ...shader, vertex: 'local.x += uShift * 2.0;' } },
      });
      const { draw } = openPicture([mesh, line]);
      const pixel = draw();
      // The mesh moves by 0.5 to columns 20 to 28. The line moves by 0.5 * 2 = 1, from x between
      // -1 and 0 to between 0 and 1, so (28, 28) is on it and (4, 28) is left empty.
      expect([pixel(24, 16), pixel(8, 16)[3], pixel(28, 28), pixel(4, 28)[3]]).toEqual([
        [255, 255, 0, 255],
        0,
        [255, 255, 0, 255],
        0,
      ]);
      // Changed in place after a draw; the next draw must pick it up without being told.
      mesh.material.shader!.uniforms.uShift = -0.5;
      expect(draw()(8, 16)[3]).toBe(255);
    });

    it('a fault in a hook is told by its own line, once, and the mesh is there without it', () => {
      const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
      const image = redAndBlue();
      // The hook names an unknown variable on its second line. Holes, two sides and translucency
      // are asked for as well, yet four draws may give one warning only.
      const mesh = new Mesh({
        geometry: box(1),
        material: {
          map: { image },
          normalMap: { image },
          doubleSided: true,
          alphaTest: 0.5,
          translucency: 0.5,
          shader: { fragment: 'float a = 1.0;\nbase.rgb = nothing;' },
        },
      });
      const { draw } = openPicture([mesh]);
      for (let i = 0; i < 3; i++) draw();
      expect(draw()(16, 16)[3]).toBe(255);
      expect(warn.mock.calls).toHaveLength(1);
      expect(warn.mock.calls[0]![0]).toContain('shader.fragment line 2');
      warn.mockRestore();
    });

    it('a cut face has the holes that a hook cuts by its normal', () => {
      // With the front half cut away, the ray through the middle meets the back face, whose normal
      // has z = -1. The hook makes a hole there, so the cap must go too.
      const shader = { fragment: 'if (normal.z < -0.5) base.a = 0.0;' };
      const clip = { normal: [0, 0, 1], cap: 'red' } as const;
      const shown = [{}, { shader }].map((more) => {
        const cut = new Mesh({ geometry: box(1), material: { unlit: true, ...more }, clip });
        return openPicture([cut]).draw()(16, 16)[3];
      });
      // Without its back there is nothing to close.
      expect(shown).toEqual([255, 0]);
    });

    it.each(['uColor', 'uMask', 'uSceneDepth'])('a hook whose uniform is called %s is left out everywhere', (name) => {
      const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
      // If the hook ran, the red mesh would turn grey, because the uniform is 0.5 in all three
      // channels.
      const shader = { fragment: `base.rgb = vec3(${name});`, uniforms: { [name]: 0.5 } };
      const { draw } = openPicture([new Mesh({ geometry: box(1), material: { color: 'red', unlit: true, shader } })]);
      for (let i = 0; i < 3; i++) expect(draw()(16, 16)).toEqual([255, 0, 0, 255]);
      expect(warn.mock.calls).toEqual([[expect.stringContaining(`shader uniform '${name}' is one of tovrel2's own`)]]);
      warn.mockRestore();
    });

    it('a material with too many pictures gives up those of its layers first, and says which', () => {
      const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
      const left = [
        'thicknessMap',
        'iridescenceThicknessMap',
        'transmissionMap',
        'iridescenceMap',
        'anisotropyMap',
        'matcap',
      ];
      const maps = Object.fromEntries(
        SLOT_KEYS.filter((slot) => !left.includes(slot)).map((slot) => [slot, { image: redAndBlue() }]),
      );
      const material = { name: 'rich', clearcoat: 1, sheen: 1, translucency: 1, ...maps };
      const { draw } = openPicture([new Mesh({ geometry: box(1), material })]);
      expect([draw()(16, 16)[3], draw()(16, 16)[3]]).toEqual([255, 255]);
      // The expected names are taken from the same keys as the maps, so they come in the order of
      // `SLOT_KEYS`. The text is compared whole: a picture given up outside these layers would
      // fail, and so would a second warning from the second draw.
      const layers = Object.keys(maps).filter((slot) => /^(clearcoat|sheen|specular|translucency)/.test(slot));
      const text = "tovrel2: material 'rich' samples more textures than this device can in one draw - drawn without";
      expect(warn.mock.calls).toEqual([[`${text} ${layers.join(', ')}`]]);
      warn.mockRestore();
    });
  });
});

it('a scene is ready when all its pictures are', async () => {
  const canvas = document.createElement('canvas');
  const map = new Texture(canvas.toDataURL());
  await new Scene({ children: [new Mesh({ geometry: box(1), material: { map } })] }).ready;
  expect(map.image).not.toBeNull();
});
