/*
 * Tests shadows at three levels: the fitting functions on bare boxes, the lists that collectFrame
 * builds from a whole scene, and the Fingerprint that tells whether a picture still holds. The
 * first group needs no scene, so its expected numbers follow straight from the arithmetic of the
 * fit. The later ones build small scenes and bring world places up to date before each collection,
 * since the frame is read from those. Lamp stands in for spot and point lights there.
 */
import { describe, expect, it, vi } from 'vitest';
import { flatCamera } from '../../testing/drawing';
import { box } from '../geometry';
import { Box3, invertMat4, Vec3, type Mat4 } from '../math';
import { DirectionalLight, Light, Mesh, Scene, type FrameLight, type LightGroup, type LightKind } from '../scene';
import { collectFrame } from './collectFrame';
import { Fingerprint } from './Fingerprint';
import { fitDirectionalShadow, pointShadowFrusta, spotShadowFrustum } from './shadowFrusta';

/**
 * Takes half the edge, so the default cube is 2 wide: cube(0, 0, -99) spans z from -100 to -98.
 */
const cube = (x: number, y: number, z: number, half = 1) =>
  new Box3([x - half, y - half, z - half], [x + half, y + half, z + half]);

describe('the maps of shadows', () => {
  it('a spot sees from the first thing that shades to the last one that is shaded', () => {
    const fit = (range: number, receivers: Box3[] = []) =>
      spotShadowFrustum([0, 0, 0], [0, 0, -1], 0.5, range, [new Box3([-1, -1, -20], [1, 1, -10])], receivers)!;
    // The box begins 10 away and ends 20 away. Near is drawn in to 10 * 0.9 = 9 and far pushed out
    // to 20 * 1.02 = 20.4.
    expect([fit(0).near, fit(0).far]).toEqual([9, expect.closeTo(20.4)]);
    // The range cuts far to 15, and 15 * 1.02 = 15.3 is still less than twice near, so the lower
    // limit 9 * 2 = 18 wins.
    expect(fit(15).far).toBeCloseTo(18);
    // A receiver can only push far out: its last corner lies 100 deep, which gives 102. Near still
    // comes from the casters alone.
    expect(fit(0, [cube(0, 0, -99)]).far).toBeCloseTo(102);
    // An empty box counts as no caster, so there is no map even though something could receive a
    // shadow.
    expect(spotShadowFrustum([0, 0, 0], [0, 0, -1], 0.5, 0, [new Box3()], [cube(0, 0, -9)])).toBeNull();
    expect(pointShadowFrusta([0, 0, 0], 0, [], [cube(0, 0, 0)])).toBeNull();
  });

  it('a sun sees all that shades, and moves in whole texels', () => {
    const direction = [1, -2, 0.5];
    const casters = [cube(3, 1, 0), cube(-4, 2, 5, 0.5)];
    const floor = new Box3([-50, -1, -50], [50, -1, 50]);
    const fit = fitDirectionalShadow(direction, casters, [floor])!;
    const shown = (matrix: Mat4, point: Vec3) => point.clone().applyMatrix4(matrix);
    for (const corner of [casters[0]!.min, casters[0]!.max, casters[1]!.min, casters[1]!.max]) {
      // Strictly below 1 on all three axes: the margin around the map and the extra room in depth
      // keep the casters off its edges.
      expect(Math.max(...shown(fit.viewProjection, corner).map(Math.abs))).toBeLessThan(1);
    }
    // Where the shadow of the first box falls on the floor, the map still reaches.
    const fallen = new Vec3(3, 0, 0).add(new Vec3(...(direction as [number, number, number])).multiplyScalar(0.5));
    // The point is (3.5, -1, 0.25), on the floor. The floor does not widen the map, but it must
    // deepen it, or this depth would lie past the far side.
    expect(shown(fit.viewProjection, fallen).z).toBeLessThan(1);

    const moved = fitDirectionalShadow(direction, [cube(3.01, 1, 0), casters[1]!], [floor])!;
    // A shift of 0.01 changes the fitted width a little, yet the width is rounded up to a step, so
    // the texels keep their size. Without that, the comparison in whole texels below would mean
    // nothing.
    expect(moved.texelSize).toBe(fit.texelSize);
    // Follows the world's origin through both matrices. Clip space is 2 wide and the map 2048
    // texels, so a factor of 1024 turns the difference into texels. Depth is left out of the check
    // because it is not snapped.
    const texels = shown(moved.viewProjection, new Vec3())
      .sub(shown(fit.viewProjection, new Vec3()))
      .multiplyScalar(1024);
    for (const distance of [texels.x, texels.y]) expect(Math.abs(distance - Math.round(distance))).toBeLessThan(0.01);
  });
});

/** A lamp of a kind that has no class of its own yet. */
class Lamp extends Light {
  /**
   * Both fields are set only once super() has returned, so lightKind gives undefined while the
   * base constructor runs.
   */
  constructor(
    readonly kind: LightKind,
    readonly more: Partial<FrameLight> = {},
  ) {
    super({ position: [0, 5, 0] });
  }
  override get lightKind(): LightKind {
    return this.kind;
  }
  override get lightGroup(): LightGroup {
    return 'punctual';
  }
  override toFrameLight(): FrameLight {
    const place = { position: this.worldPosition, direction: new Vec3(0, -1, 0), castShadow: true };
    // Later spreads win, so a test can replace any field through more. A position given there
    // changes what the frame sees without moving the node, which stays at a height of 5.
    return { ...super.toFrameLight(), ...place, ...this.more };
  }
}

describe('the shadows of a frame', () => {
  // World places must be updated before the frame is collected, because lights and boxes are read
  // in world space.
  const collect = (children: (Light | Mesh)[]) => {
    const scene = new Scene({ children });
    scene.updateWorld();
    return collectFrame(scene, flatCamera());
  };
  // The options are spread last, so a test can add a place or a material, or turn castShadow off.
  const caster = (options: object = {}) => new Mesh({ geometry: box(1), castShadow: true, ...options });

  it('the sun comes first, and what stands outside the view shades all the same', () => {
    const [plain, sun] = [new DirectionalLight(), new DirectionalLight({ castShadow: true })];
    // The plain light is listed first on purpose, to show that the order in the frame is not that
    // of the scene. The box at x = 500 is culled from drawing but must stay among the casters.
    const frame = collect([plain, sun, caster({ position: [500, 0, 0] })]);
    expect(frame.stats).toEqual({ drawn: 0, culled: 1 });
    expect(frame.lights.map(({ node }) => node)).toEqual([sun, plain]);
    expect(frame.shadow!.casters).toHaveLength(1);
  });

  it('a lamp is not shaded by what it stands in, and tiles have no gaps', () => {
    const inside = new Lamp('spot');
    const over = new Lamp('spot', { position: new Vec3(0, 9, 0) });
    // The box spans heights 4.5 to 5.5, so the lamp at 5 is inside it and the one at 9 is above.
    // The first gets no shadow, and the second takes tile 0 rather than tile 1.
    const frame = collect([inside, over, caster({ position: [0, 5, 0] })]);
    expect(frame.spotShadows.map(({ light, tile }) => [light.node, tile])).toEqual([[over, 0]]);
  });

  it('only one point light has a shadow', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const frame = collect([new Lamp('point'), new Lamp('point'), caster()]);
    // The faces follow the order of CUBE_FACES, where index 3 looks down. The box at the origin
    // lies straight below the lamp at height 5 and is narrow enough to touch no other face.
    expect(frame.pointShadow!.faces.map(({ casters }) => casters.length)).toEqual([0, 0, 0, 1, 0, 0]);
    expect(warn).toHaveBeenCalledTimes(1);
    warn.mockRestore();
  });

  it('thick glass gathers the light of the sun, a thin pane does not', () => {
    // Functions rather than shared nodes, so that each of the two scenes below gets its own.
    const sun = () => new DirectionalLight({ castShadow: true, caustics: true });
    const floor = () =>
      new Mesh({ geometry: box({ width: 20, height: 0.1, depth: 20 }), receiveShadow: true, position: [0, -2, 0] });
    const glass = (more: object) => caster({ material: { transmission: 1, thickness: 1, ...more } });
    const { caustics } = collect([sun(), floor(), glass({})]);
    expect([caustics!.tile, caustics!.glass.length, caustics!.surfaces.length]).toEqual([-1, 1, 1]);
    // The matrix must have an inverse, which a flattened or degenerate fit would not.
    expect(invertMat4(new Float32Array(16), caustics!.viewProjection)).not.toBeNull();
    expect(collect([sun(), floor(), glass({ thinWalled: true })]).caustics).toBeNull();
  });
});

it('a picture is kept while nothing that it depends on changes', () => {
  const mesh = new Mesh({ geometry: box(1), castShadow: true });
  const scene = new Scene({ children: [mesh] });
  const print = new Fingerprint();
  const isKept = () => {
    scene.updateWorld();
    // Each call both compares with the print of the call before and replaces it, so the order of
    // the calls in this test matters.
    return print.begin().casters(collectFrame(scene, flatCamera()).opaque).same();
  };
  // The first call has nothing to compare with and so reports a change.
  expect([isKept(), isKept(), isKept()]).toEqual([false, true, true]);
  mesh.material.roughness = 0.1;
  // Roughness alters how the mesh looks but not the shadow it casts.
  expect(isKept()).toBe(true);
  mesh.position = [0, 0.1, 0];
  // A move costs one new picture; the next call compares with the moved state.
  expect([isKept(), isKept()]).toEqual([false, true]);
  // A hook may move it in each frame.
  mesh.material.shader = { vertex: 'local.y += uTime;' };
  expect([isKept(), isKept()]).toEqual([false, false]);
  mesh.material.shader = null;
  // Taking the hook away is itself a change, so one more picture is due before it can be kept
  // again.
  expect([isKept(), isKept()]).toEqual([false, true]);
  print.forget();
  expect(isKept()).toBe(false);
});
