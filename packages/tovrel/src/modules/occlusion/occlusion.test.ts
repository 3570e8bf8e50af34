/*
 * Runs the picker on real scenes, from the world matrices through the collected frame to the
 * answers. The first two cases scan all spheres and pin down which instance, distance and cut half
 * count. The last one asks the same questions before and after sorting, and so holds the grid to
 * the plain scan.
 */
import { expect, it } from 'vitest';
import { collectFrame } from '../../core/frame/collectFrame';
import { box } from '../../core/geometry';
import { InstancedMesh, Mesh, Scene, type Node } from '../../core/scene';
import { OrthographicCamera, PerspectiveCamera, type Camera } from '../../view/camera/cameras';
import { OcclusionPicker } from './OcclusionPicker';

function pickerFor(camera: Camera, children: Node[]): OcclusionPicker {
  const scene = new Scene({ children });
  // The world matrices must be up to date before the frame is collected, since the picker places
  // its spheres by them.
  scene.updateWorldTree();
  return new OcclusionPicker().from(camera).solids(collectFrame(scene, camera));
}
/**
 * Looks down the z axis from 10, so along the middle ray a face at z is 10 - z away.
 */
const ahead = () => new PerspectiveCamera({ position: [0, 0, 10], target: 0 });

it('a node is never in its own way, but one instance is in that of another', () => {
  const camera = ahead();
  // The front faces lie at z 0.5 and 4.5, which is 9.5 and 5.5 from the camera.
  const pair = new InstancedMesh({
    geometry: box(1),
    instances: [{ position: [0, 0, 0] }, { position: [0, 0, 4] }],
  });
  const picker = pickerFor(camera, [pair]).through([0, 0]);
  const blocked = (distance: number, node: Node | null, index: number | null) => picker.blocked(distance, node, index);
  expect(blocked(10, pair, 0)).toBe(true);
  expect(blocked(10, pair, 1)).toBe(true);
  // With the near box left out, the other is hit at 9.5, beyond the 6 asked for.
  expect(blocked(6, pair, 1)).toBe(false);
  expect(blocked(10, pair, null)).toBe(false);
  // These two close in on the near face at 5.5 from both sides.
  expect([blocked(5.4, null, null), blocked(5.6, null, null)]).toEqual([false, true]);
});

it('only the half of a cut thing that is still there is in the way', () => {
  // The side the normal points to is the one cut away, so the ray to the left hits and the one to
  // the right goes through.
  const cut = new Mesh({ geometry: box(4), clip: { normal: [1, 0, 0] } });
  const picker = pickerFor(ahead(), [cut]);
  expect([-0.2, 0.2].map((x) => picker.through([x, 0]).blocked(20))).toEqual([true, false]);
});

it('sorted things are in the way of the same rays as unsorted ones', () => {
  // Some stand around the camera, some beside the view, and one fills it.
  const things = Array.from({ length: 300 }, (_, i) => {
    // Fractions of a growing product scatter the boxes evenly, yet alike in every run. For i = 1,
    // step 0.618034 and size 24 it gives about 2.83.
    const at = (step: number, size: number) => (((i * step) % 1) - 0.5) * size;
    const position: [number, number, number] = [at(0.618034, 24), at(0.754878, 24), at(0.56984, 30)];
    return new Mesh({ geometry: box(0.2 + (i % 5) * 0.3), position, rotation: [i, i * 2, 0] });
  });
  const wall = new Mesh({ geometry: box(14), position: [0, 0, -30] });
  // Columns run from about -0.967 to 0.967, and y climbs a little with each place from -1 to just
  // under 1. All stay within the view, so the grid is used for each once it is sorted.
  const places = Array.from({ length: 900 }, (_, i) => [((i % 30) + 0.5) / 15 - 1, i / 30 / 15 - 1] as const);
  for (const camera of [
    ahead(),
    new PerspectiveCamera({ position: [3, 4, 9], target: [1, 0, 0], fov: 100 }),
    new OrthographicCamera({ position: [5, 3, 10], target: 0, height: 12 }),
  ]) {
    const picker = pickerFor(camera, [...things, wall]);
    const answers = () => places.map((place) => picker.through(place).blocked(18, things[0]!, null, place));
    // Must be taken before the sorting, while the picker still ignores the place it is given.
    const plain = answers();
    // Both answers have to occur, or two equal lists would prove little.
    expect(new Set(plain).size).toBe(2);
    picker.sortForScreen();
    expect(answers()).toEqual(plain);
  }
});
