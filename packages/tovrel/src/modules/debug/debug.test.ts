/*
 * Checks the debug lines by their numbers, without drawing a picture. A helper collects a frame
 * from a scene, lets DebugDraw add to it and measures the first item that was appended, so the
 * tests can compare segment counts and the box around the lines. The last two tests cover the
 * reading of the settings and the text of the statistics.
 */
import { expect, it } from 'vitest';
import { collectFrame } from '../../core/frame/collectFrame';
import { box, Geometry } from '../../core/geometry';
import { Box3, Vec3 } from '../../core/math';
import { DirectionalLight, InstancedMesh, Mesh, Scene, type Hit, type Node } from '../../core/scene';
import { flatCamera } from '../../testing/drawing';
import { readDebug, type DebugInput } from '../../view/debugOptions';
import { DebugDraw } from './DebugDraw';
import { statsText } from './StatsOverlay';

const hit = (node: Node, instance: number | null = null): Hit => ({
  node,
  instance,
  point: new Vec3(),
  distance: 1,
  normal: null,
  face: null,
  uv: null,
  datum: null,
});

/** The lines that are drawn over a scene, by the box around them. */
function drawn(children: Node[], debug: DebugInput, hovered: Hit | null = null) {
  const scene = new Scene({ children });
  // World matrices and bounds must be up to date before the frame is collected.
  scene.updateWorld();
  const camera = flatCamera();
  const frame = collectFrame(scene, camera);
  // Taken before add, because the first debug item will stand at this index.
  const before = frame.opaque.length;
  const settings = readDebug(debug);
  if (!settings) throw new Error('nothing to draw');
  const counts = new DebugDraw(() => null).add(frame, settings, { camera, hovered, bounds: () => scene.bounds });
  // Nothing is there when no lines were added, and the empty array then counts as 0 segments.
  // Otherwise each segment has two points of three numbers.
  const positions = frame.opaque[before]?.geometry.positions ?? new Float32Array();
  const { min, max } = new Box3().expandByPositions(positions);
  // Positions are 32-bit floats, so 0.7 would not compare equal without rounding.
  const round = (part: number) => Math.round(part * 1000) / 1000;
  return { counts, segments: positions.length / 6, min: min.toArray().map(round), max: max.toArray().map(round) };
}

it('adds nothing when only the numbers are on', () => {
  expect(drawn([new Mesh({ geometry: box(1) })], { stats: true }).counts).toEqual({ opaque: 0, transparent: 0 });
});

it('an empty scene counts as one of radius 1', () => {
  // Each axis is half the radius long, hence 0.5.
  expect(drawn([], { axes: true })).toEqual({
    counts: { opaque: 1, transparent: 1 },
    segments: 3,
    min: [0, 0, 0],
    max: [0.5, 0.5, 0.5],
  });
  // The arrow starts 1.1 above the centre and ends at 0.45, against the direction of the light.
  // Its shaft and the four lines of its head make five segments.
  const sun = drawn([new DirectionalLight({ direction: [0, -1, 0] })], { lights: true });
  expect([sun.segments, sun.min[1], sun.max[1]]).toEqual([5, 0.45, 1.1]);
});

it('boxes lie around what is drawn, or around the one instance under the pointer', () => {
  const mesh = new Mesh({ geometry: box(1), position: [0.2, 0, 0] });
  const instances = new InstancedMesh({
    geometry: box(0.2),
    instances: [{ scale: 0 }, { position: [-0.5, 0, 0] }, { position: [0.5, 0, 0] }],
  });
  // A cube of width 1 around x = 0.2 reaches from -0.3 to 0.7, and a box has 12 edges.
  expect(drawn([mesh], { bounds: true })).toMatchObject({
    segments: 12,
    min: [-0.3, -0.5, -0.5],
    max: [0.7, 0.5, 0.5],
  });
  // Without a hit there is no box, even though both meshes are in the frame.
  expect(drawn([mesh, instances], { bounds: 'hovered' }).segments).toBe(0);
  // Instance 1 is the one at x = -0.5, with half a width of 0.1 on either side. The instance
  // before it has a scale of 0, so a wrong index would not give this box.
  expect(drawn([mesh, instances], { bounds: 'hovered' }, hit(instances, 1))).toMatchObject({
    segments: 12,
    min: [-0.6, -0.1, -0.1],
    max: [-0.4, 0.1, 0.1],
  });
});

it('a mesh of very many vertices shows its normals only when it is asked for', () => {
  const meshOf = (vertexCount: number) => {
    // Every vertex is (0, 0, 1), and the same array serves as positions and as normals. Only the
    // number of vertices matters here.
    const numbers = new Float32Array(vertexCount * 3).map((_, i) => (i % 3 === 2 ? 1 : 0));
    return new Mesh({ geometry: new Geometry({ positions: numbers, normals: numbers }), frustumCulled: false });
  };
  const large = meshOf(6000);
  // 6000 is above the limit of 5000 for one mesh, so only the three normals of the small one are
  // left.
  expect(drawn([large, meshOf(3)], { normals: true }).segments).toBe(3);
  expect(drawn([large, meshOf(3)], { normals: 'hovered' }, hit(large)).segments).toBe(6000);
  // Eight meshes use 39,984 of the 40,000 vertices allowed in a frame. The 16 that remain are too
  // few for the ninth.
  expect(
    drawn(
      Array.from({ length: 9 }, () => meshOf(4998)),
      { normals: true },
    ).segments,
  ).toBe(8 * 4998);
});

it('settings that are left out are off, and wrong ones are named', () => {
  expect(readDebug({ stats: true })).toEqual({
    lights: false,
    shadows: false,
    bounds: false,
    normals: false,
    axes: false,
    camera: false,
    stats: 'top-left',
  });
  // Each setting has its own list of values: 'hovered' is right for bounds and normals, but not
  // for shadows.
  expect(() => readDebug({ shadows: 'hovered' })).toThrow("debug.shadows is true, false or 'texels', got 'hovered'");
  expect(() => readDebug({ fps: true })).toThrow("use 'stats: true'");
  expect(() => readDebug([])).toThrow("'debug' is true, false or { lights,");
});

it('the numbers are short', () => {
  const info = { drawCalls: 12, triangles: 9999, programs: 3, compiling: 0, textures: 1, geometries: 4 };
  const none = { renderTextures: 0, shadowMaps: 0, shadowMapsKept: 0 };
  // A frame time of 0 reads as idle, and there is no line about shadow maps when none was drawn or
  // kept.
  expect(statsText({ ...info, ...none }, 0, 1.26)).toBe(
    'idle  cpu 1.3 ms\n12 draws  9999 triangles\n3 programs  1 textures  4 geometries',
  );
  // One kept shadow map is enough for the fourth line, even with none drawn.
  const busy = { ...info, ...none, triangles: 1_250_000, compiling: 2, shadowMapsKept: 1 };
  expect(statsText(busy, 16.7, 1).split('\n')).toEqual([
    '60 fps  16.7 ms  cpu 1.0 ms',
    '12 draws  1.3M triangles',
    '3 programs (2 compiling)  1 textures  4 geometries',
    'shadow maps: 0 drawn  1 kept',
  ]);
  expect(statsText({ ...info, ...none, triangles: 12_400 }, 0, 0)).toContain('12k triangles');
});
