/*
 * Runs `pickArea` and `RayPicker` over one small scene and compares what they find by the `datum`
 * of each hit. `createHost` builds a new scene, camera and canvas size on each call, so the cases
 * share no state. The tables pair regions in pixels with the hits or the error text expected for
 * them, and the last test sends one ray through the scene and through its collected frame.
 */
import { expect, it } from 'vitest';
import { collectFrame } from '../../core/frame/collectFrame';
import { box } from '../../core/geometry';
import { Group, InstancedMesh, Lines, Mesh, Scene } from '../../core/scene';
import { OrthographicCamera } from '../camera/cameras';
import { pickArea, type PickRegion } from './pickArea';
import { RayPicker } from './RayPicker';
import { ViewCamera } from '../camera/ViewCamera';

/** 100 pixels for ten units, the middle of the world in the middle. */
function createHost() {
  // At ten pixels a unit the middle of 'left' falls on pixel (30, 50), that of 'right' on (70, 50)
  // and that of 'above' on (50, 10). Three things are there to be left out: an instance of scale
  // 0, a mesh past the camera and a child of a group that cannot be picked.
  const scene = new Scene({
    children: [
      new Mesh({ geometry: box(2), position: [0, 0, -3], data: 'far' }),
      new Lines({ geometry: { positions: [-4, 0, 0, 0, 0, 0, 0, 0, 0, 4, 0, 0] }, data: ['left', 'right'] }),
      new InstancedMesh({
        geometry: box(1),
        instances: [{ position: [0, 0, 2] }, { position: [0, 0, 1], scale: 0 }, { position: [0, 4, 0] }],
        data: ['near', 'gone', 'above'],
      }),
      new Mesh({ geometry: box(1), position: [0, 0, 20], data: 'behind the camera' }),
      new Group({ pickable: false, children: [new Mesh({ geometry: box(1), data: 'not to be picked' })] }),
    ],
  });
  const camera = new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 10 });
  return { scene, camera: new ViewCamera(camera, scene), size: { width: 100, height: 100 } };
}

// The edge cases rest on 'near' and 'far' both standing at pixel (50, 50): a box from 50 to 60
// takes them, one from 40 to 50 does not.
it.each<[string, PickRegion, string[]]>([
  ['a box around the middle', { x: 45, y: 45, width: 10, height: 10 }, ['near', 'far']],
  ['the same box, drawn to the left', { x: 55, y: 45, width: -10, height: 10 }, ['near', 'far']],
  ['its left and top edges', { x: 50, y: 50, width: 10, height: 10 }, ['near', 'far']],
  ['its right edge', { x: 40, y: 45, width: 10, height: 10 }, []],
  ['no width', { x: 50, y: 45, width: 0, height: 10 }, []],
  ['half of a line', { x: 25, y: 45, width: 10, height: 10 }, ['left']],
  [
    'a lasso around the left and the top',
    [
      [10, 60],
      [40, 60],
      [40, 30],
      [70, 30],
      [70, 0],
      [10, 0],
    ],
    ['left', 'above'],
  ],
])('takes what has its middle inside, near things first: %s', (_, region, expected) => {
  expect(pickArea(createHost(), region).map(({ datum }) => datum)).toEqual(expected);
});

it.each([
  [
    [
      [0, 0],
      [1, 1],
    ],
    'an array of 2',
  ],
  [
    [
      [0, 0],
      [1, 1],
      [2, Number.NaN],
    ],
    'an array of 3',
  ],
  [{ x: 0, y: 0, width: 5 }, 'an object'],
  [undefined, 'undefined'],
])('refuses what is neither a box nor a lasso', (region, got) => {
  const text = `pickArea() takes a box { x, y, width, height } or a lasso of three or more [x, y] points, got ${got}`;
  expect(() => pickArea(createHost(), region as unknown as PickRegion)).toThrow(text);
});

it('a ray finds the same meshes in a picture as in its scene', () => {
  const { scene, camera } = createHost();
  const picker = new RayPicker().setFromCamera([0, 0], camera.current);
  const data = (hits: { datum: unknown }[]) => hits.map(({ datum }) => datum);
  scene.updateWorld();
  // The ray runs through the origin, where both segments end, so they are dropped before the
  // meshes are compared.
  const meshes = data(picker.intersect(scene)).filter((datum) => datum !== 'left' && datum !== 'right');
  expect(meshes).toEqual(['near', 'far']);
  const drawn = collectFrame(scene, camera.current).opaque;
  // `pickable` does not count here: the box at the origin is found too, between 'near' at z 2 and
  // 'far' at z -3.
  expect(data(picker.intersectDrawn(drawn))).toEqual(['near', 'not to be picked', 'far']);
});
