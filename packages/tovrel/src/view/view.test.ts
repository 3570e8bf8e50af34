/*
 * Checks the view's camera, picking and change detection through worked numbers, without drawing
 * anything. The camera tests compare framing and flight with values known beforehand; the picking
 * tests send rays through small meshes whose nearest triangle is plain from their positions.
 * Several expect the same answer from two ways of asking, such as meshes of 127 and 128 triangles.
 * The change detector keeps what it saw last, so in its tests the order of the calls is part of
 * the check. One test measures time and compares two sizes with each other, so it needs no fixed
 * limit in milliseconds.
 */
import { expect, it } from 'vitest';
import { Geometry } from '../core/geometry';
import { box } from '../core/geometry';
import { Box3 } from '../core/math';
import { Group, InstancedMesh, Lines, Mesh, Scene } from '../core/scene';
import { OrthographicCamera, PerspectiveCamera } from './camera/cameras';
import { presetCamera, presetDirection } from './camera/cameraPresets';
import { slerpDirection } from './camera/CameraFlight';
import { boxCorners } from './camera/collectScreenPoints';
import { fitCameraToBounds, framingScale } from './camera/fitCamera';
import { nearestTriangleHit } from './picking/nearestTriangle';
import { Ray } from './picking/Ray';
import { RayPicker } from './picking/RayPicker';
import { SceneChangeDetector } from './SceneChangeDetector';
import { ViewCamera } from './camera/ViewCamera';

/**
 * Three decimals are compared, so that the last digits of floating point sums do not decide the
 * test.
 */
const rounded = (values: ArrayLike<number>) => Array.from(values, (value) => Number(value.toFixed(3)));

it('fits a camera to a box, a little below the middle', () => {
  const corners = boxCorners(new Box3([-1, -1, -1], [1, 1, 1]));
  const direction = presetDirection('perspective');
  const { center, size } = fitCameraToBounds(corners, direction, { aspect: 1.5, fov: 45, padding: 0.2 });
  expect([...rounded(center), ...rounded([size])]).toEqual([-0.077, -0.022, 0.056, 4.984]);
  // A single point has no extent, yet the size must stay above 0: it ends at 0.001.
  expect(fitCameraToBounds([[1, 2, 3]], [0, 0, 1], { aspect: 1 }).size).toBe(0.001);
});

it('frames any number of things', () => {
  // The places run from x = 0 to 3.999, so their middle is 1.9995, which toBeCloseTo takes for 2.
  const instances = Array.from({ length: 4000 }, (_, i) => ({ position: [i / 1000, 0, 0] as const }));
  const children = Array.from({ length: 5 }, () => new InstancedMesh({ geometry: box(1), instances }));
  const scene = new Scene({ children });
  for (const camera of [new OrthographicCamera({ aspect: 2 }), new PerspectiveCamera()]) {
    expect(new ViewCamera(camera, scene).framing(scene, { direction: 'front' })!.target.x).toBeCloseTo(2);
  }
});

it.each([
  ['both', 1.5, 1, 1.5],
  ['both', 1, 1.5, 1],
  ['width', 1, 2, 0.5],
  ['height', 1, 2, 1],
] as const)('keeps %s from %f to %f', (keep, from, to, factor) => {
  // The factor scales the height of the view. Going from aspect 1 to 2 doubles the width, so
  // keeping the width halves the height: 1 / 2 = 0.5. With 'both' the factor is never below 1
  // here: 1.5 / 1 gives 1.5, while 1 / 1.5 is raised to 1.
  expect(framingScale(keep, from, to)).toBe(factor);
});

it('says which preset was meant', () => {
  expect(() => presetDirection('iso')).toThrow("View: camera 'iso' is not a preset - use 'isometric'");
  expect(() => presetDirection('Top')).toThrow("did you mean 'top'?");
  const top = presetCamera('top', { distance: 100 }) as OrthographicCamera;
  expect([top.position.y, top.height, top.far]).toEqual([100, 100, 2000]);
  expect(() => new PerspectiveCamera({ near: 2, far: 1 })).toThrow('needs 0 < near < far, got near 2 and far 1');
});

it('flies around its target between opposite sides, never through it', () => {
  // Halfway between two opposite directions a plain average is the zero vector, which has no
  // direction. The result must still have length 1 and stand across the line between the two.
  const half = slerpDirection(presetDirection('front'), presetDirection('front').negate(), 0.5);
  expect(half.len()).toBeCloseTo(1);
  expect(half.z).toBeCloseTo(0);
});

/** A strip of triangles that look along z, each farther away than the one before. */
function steps(count: number): Geometry {
  // Triangle i lies at z = -i, and its corners run counter-clockwise seen from +z. A ray towards
  // -z therefore meets front faces, which the searches with cullBack below depend on.
  const positions: number[] = [];
  for (let i = 0; i < count; i++) positions.push(-1, -1, -i, 1, -1, -i, 0, 1, -i);
  return new Geometry({ positions });
}

it('finds the same triangle with a tree of boxes and without', () => {
  const hits = [127, 128].map((count) => {
    const mesh = new Mesh({ geometry: steps(count) });
    const camera = new PerspectiveCamera({ position: [0, 0, 5], target: 0 });
    return new RayPicker().setFromCamera([0, 0], camera).intersect(mesh)[0]!;
  });
  expect(hits.map(({ face, distance }) => [face, distance])).toEqual([
    [0, 5],
    [0, 5],
  ]);
  // These 200 triangles lie in the same place, so every one is hit at the same distance. The
  // lowest face has to win, in whatever order the search comes to them.
  const coplanar = new Geometry({
    positions: Array.from({ length: 200 }, () => [-1, -1, 0, 1, -1, 0, 0, 1, 0]).flat(),
  });
  const search = { positions: coplanar.positions, indices: null, count: 200, cullBack: true, clip: null };
  expect(nearestTriangleHit({ ...search, geometry: coplanar }, [0, 0, 1], [0, 0, -1])!.face).toBe(0);
  // A cut takes the near ones away.
  const cut = { ...search, positions: steps(200).positions, clip: [0, 0, 1, 4.5], geometry: null };
  // The plane gives z + 4.5: 0.5 for the face at z = -4, which is cut away, and -0.5 for the one
  // at z = -5, which stays. Face 5 is thus the first one left.
  expect(nearestTriangleHit(cut, [0, 0, 1], [0, 0, -1])!.face).toBe(5);
});

it('a large mesh is picked nearly as fast as a small one', () => {
  const timeOf = (count: number) => {
    // Two triangles fill each cell. For 2000 the side is about 31.6, so the loops make 32 by 32
    // cells, or 2048 triangles.
    const side = Math.sqrt(count / 2);
    const positions: number[] = [];
    for (let x = 0; x < side; x++) {
      for (let y = 0; y < side; y++)
        positions.push(x, y, 0, x + 1, y, 0, x, y + 1, 0, x + 1, y, 0, x + 1, y + 1, 0, x, y + 1, 0);
    }
    const mesh = new Mesh({ geometry: new Geometry({ positions }) });
    // The uneven offsets put the middle ray inside a triangle for both sizes, not on an edge that
    // two of them share.
    const camera = new PerspectiveCamera({ position: [side / 2 + 0.2, side / 2 + 0.1, side], far: 10_000 });
    const picker = new RayPicker().setFromCamera([0, 0], camera);
    // This pick comes before the clock starts, so work that is done on the first pick alone does
    // not count.
    expect(picker.intersect(mesh)).toHaveLength(1);
    const times = Array.from({ length: 10 }, () => {
      const start = performance.now();
      for (let i = 0; i < 20; i++) picker.intersect(mesh);
      return performance.now() - start;
    });
    // Other programs can only make it slower.
    return Math.min(...times);
  };
  // The first round is thrown away: it lets the engine compile the code before the two times that
  // are compared.
  timeOf(2000);
  // There are about 100 times as many triangles, so a search through each of them would take far
  // more than 10 times as long.
  expect(timeOf(200_000)).toBeLessThan(10 * timeOf(2000));
});

it('tells instances and lines apart, and leaves out what is hidden or cannot be picked', () => {
  const scene = new Scene();
  const cubes = scene.add(
    new InstancedMesh({
      geometry: box(1),
      instances: [{ position: [-2, 0, 0] }, { position: [2, 0, 0] }],
      data: ['a', 'b'],
    }),
  );
  const line = scene.add(new Lines({ geometry: { positions: [-2, 3, 0, 2, 3, 0] }, data: ['line'] }));
  const camera = new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 10 });
  const picker = new RayPicker().from(camera);
  // A height of 10 reaches 5 to either side of the middle, so dividing by 5 turns units of the
  // scene into the range from -1 to 1.
  const at = (x: number, y: number) => picker.through([x / 5, y / 5]).intersect(scene)[0];
  expect(at(2, 0)).toMatchObject({ instance: 1, datum: 'b', distance: expect.closeTo(9.4) });
  // The line lies at y = 3. A ray 0.05 beside it still counts as a hit, one 0.2 beside it does
  // not.
  expect(at(0, 3.05)).toMatchObject({ node: line, datum: 'line' });
  expect(at(0, 3.2)).toBeUndefined();
  cubes.pickable = false;
  expect(at(2, 0)).toBeUndefined();
});

it('a ray beside a segment, and one that starts behind it', () => {
  const ray = new Ray([0, 0, 0], [0, 0, -1]);
  expect(ray.distanceSqToSegment([-1, 2, -5], [1, 2, -5])).toEqual({ distanceSq: 4, t: 5, s: 0.5 });
  // The segment lies behind the start, so t stops at 0 and the distance is taken from the origin:
  // 3 squared is 9.
  expect(ray.distanceSqToSegment([-1, 0, 3], [1, 0, 3])).toEqual({ distanceSq: 9, t: 0, s: 0.5 });
  // From inside a sphere the answer is the way out, here the radius.
  expect(ray.intersectSphere([0, 0, 0], 2)).toBe(2);
  expect(ray.intersectSphere([0, 0, 5], 2)).toBeNull();
});

it('sees what changes the picture, and nothing else', () => {
  const hidden = new Mesh({ geometry: box(1) });
  const parent = new Mesh({ geometry: box(1), visible: false, children: [hidden] });
  const mesh = new Mesh({ geometry: box(1) });
  const scene = new Scene({ children: [parent, mesh] });
  const camera = new PerspectiveCamera();
  const detector = new SceneChangeDetector();
  // Each call compares with the call before it, so these lines cannot change places.
  const changes = (act: () => void) => {
    act();
    return detector.changed(scene, camera, performance.now());
  };
  expect(changes(() => {})).toBe(true);
  expect(changes(() => {})).toBe(false);
  expect(changes(() => void (mesh.material.roughness = 0.5))).toBe(false);
  // The parent is invisible, so a move of its child does not show.
  expect(changes(() => void (hidden.position.x = 3))).toBe(false);
  expect(changes(() => void (parent.visible = true))).toBe(true);
  expect(changes(() => void (mesh.onClick = () => {}))).toBe(true);
  expect(changes(() => void (mesh.material = {}))).toBe(true);
  expect(changes(() => void (mesh.material.shader = { fragment: 'base.r = sin(uTime);' }))).toBe(true);
  // Nothing was done here, but the shader reads uTime, so the picture moves on by itself.
  expect(changes(() => {})).toBe(true);
});

it('sees that a node hangs under another one', () => {
  const [above, node] = [new Group({ position: [1, 0, 0] }), new Group()];
  const scene = new Scene({ children: [above, node] });
  const detector = new SceneChangeDetector();
  const camera = new PerspectiveCamera();
  detector.changed(scene, camera);
  // A walk from parents to children meets 'above' and then 'node' both before and after, so their
  // order alone does not tell of the move.
  above.add(node);
  expect(detector.changed(scene, camera)).toBe(true);
});
