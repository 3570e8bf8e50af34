/*
 * Checks in a browser that a place on a drawn picture leads back to the node and element seen
 * there. The first three tests draw small pictures through `openPicker` and ask the renderer
 * itself, for an answer at once or for a promise. The last one goes through a `View`, with pointer
 * events and hover. The picker is loaded lazily, so answers count only after a first question, a
 * wait and a fresh frame.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { box } from '../../core/geometry';
import { pendingLazyLoads } from '../../core/lazyModule';
import { Group, InstancedMesh, Lines, Mesh, type Hit, type Node } from '../../core/scene';
import { closePictures, flatCamera, openPicture } from '../../testing/drawing';
import { OrthographicCamera } from '../../view/camera/cameras';
import { View } from '../../view/View';

afterEach(closePictures);

/** 64 pixels for two units: a pixel is 1/32. */
async function openPicker(...children: Node[]) {
  const { renderer, scene } = openPicture(children, { size: 64 });
  const draw = () => renderer.render(scene, flatCamera(), { wait: true });
  draw();
  // This answer is dropped: asking is what sets off the lazy load that the next line waits for.
  renderer.pick(draw(), 0, 0);
  await pendingLazyLoads();
  const frame = draw();
  return { renderer, frame, pick: (x: number, y: number) => renderer.pick(frame, x, y) };
}

it('finds a line three pixels away, and a mesh only where it is', async () => {
  // It covers the row from 31.5 to 32.5.
  const line = new Lines({ geometry: { positions: [-2, 0, 0, 2, 0, 0, -2, 0.5, 0, 2, 0.5, 0] } });
  const { pick } = await openPicker(line);
  // The first line's middle is at row 32, so 35 misses it by 3 pixels and is within reach, while
  // 37.5 is too far. The second lies 0.5 units higher, at row 16, and 13 misses that by 3.
  expect(pick(20, 35)).toMatchObject({ item: { node: line }, element: 0 });
  expect(pick(20, 37.5)).toBeNull();
  expect(pick(20, 13)).toMatchObject({ element: 1 });

  const mesh = new Mesh({ geometry: box(1) });
  const solid = await openPicker(mesh);
  const hit = solid.pick(16.5, 20.5);
  expect(hit?.item.node).toBe(mesh);
  // The box spans pixels 16 to 48. Across, 16.5 / 32 - 1 = -31/64; rows count downwards, so 1 -
  // 20.5 / 32 = 23/64. A pixel further left is outside, and a mesh has no reach.
  expect([hit!.ndc[0], hit!.ndc[1]]).toEqual([expect.closeTo(-31 / 64, 5), expect.closeTo(23 / 64, 5)]);
  expect(solid.pick(15.5, 20.5)).toBeNull();
});

it('finds things as they are seen: moved and cut by hooks, mirrored, and behind what cannot be picked', async () => {
  const unlit = { unlit: true } as const;
  const moved = new Mesh({ geometry: box(0.5), material: { ...unlit, shader: { vertex: 'local.x += 0.6;' } } });
  const holed = new Mesh({
    geometry: box(0.5),
    position: [-0.6, 0, 0],
    material: { ...unlit, shader: { fragment: 'if (vWorldPosition.y > 0.0) base.a = 0.0;' } },
  });
  const wall = new Mesh({ geometry: box(2), position: [0, 0, -3], scale: [-1, 1, 1] });
  const glass = new Group({ pickable: false, children: [new Mesh({ geometry: box(2), position: [0, 0, 3] })] });
  const { pick } = await openPicker(moved, holed, wall, glass);
  const at = (x: number, y: number) => pick(x, y)?.item.node;
  // The hook moves the first box to a centre of 0.6, near pixel 51. The holed one is centred near
  // pixel 13: row 36 is below the middle and kept, row 28 is above it and cut away, so the wall
  // shows through. The glass covers all four places and must not count.
  expect([at(51, 32), at(32, 32), at(13, 36), at(13, 28)]).toEqual([moved, wall, holed, wall]);
});

it('answers later one question at a time, and forgets it with its context', async () => {
  const cubes = new InstancedMesh({ geometry: box(0.5), instances: [{ position: [-0.5, 0, 0] }, { position: 0.5 }] });
  const { renderer, frame } = await openPicker(cubes);
  const answer = renderer.pickAsync(frame, 48, 16);
  // The first question is still open, so a second gets null itself and not a promise.
  expect(renderer.pickAsync(frame, 16, 32)).toBeNull();
  expect(await answer).toMatchObject({ item: { node: cubes }, element: 1 });
  const last = renderer.pickAsync(frame, 16, 32);
  renderer.gl.getExtension('WEBGL_lose_context')!.loseContext();
  expect(await last).toBeNull();
});

it('a view asks it for scenes that are too large for rays, and for shapes that hooks change', async () => {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position: fixed; left: 0; top: 0; width: 100px; height: 100px;';
  document.body.append(canvas);
  const camera = new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 10 });
  const view = new View({ canvas, camera, pixelRatio: 1 });
  const onHover = vi.fn<(hit: Hit | null) => void>();
  const moved = new Mesh({
    geometry: box(1),
    position: [-3, 0, 0],
    material: { shader: { vertex: 'local.y += 3.0;' } },
    data: 'moved',
    onHover,
  });
  view.scene.add(moved);
  await vi.waitFor(() => {
    view.step(0);
    // Ten pixels are one unit, so the box at x = -3 is drawn at (20, 20) once the hook has lifted
    // it by 3. At (20, 50), where its geometry would be without the hook, nothing may be found.
    expect(view.pick({ x: 20, y: 20 })).toMatchObject({ datum: 'moved', normal: null });
    expect(view.pick({ x: 20, y: 50 })).toBeNull();
  });
  moved.material.shader = null;
  // Instances at -9 are out of view and those at 2 lie around (70, 30), so none covers the pointer
  // at (20, 50).
  const instances = Array.from({ length: 6000 }, (_, i) => ({ position: i % 2 ? 2 : -9 }));
  view.scene.add(new InstancedMesh({ geometry: box(1), instances }));
  view.step(0);
  const ask = vi.spyOn(view.renderer, 'pickAsync');
  canvas.dispatchEvent(new PointerEvent('pointermove', { clientX: 20, clientY: 50, pointerType: 'mouse' }));
  // With all that rays can tell of it.
  await vi.waitFor(() => expect(view.hovered).toMatchObject({ datum: 'moved', normal: { z: 1 } }));
  expect(ask).toHaveBeenCalled();
  view.dispose();
  canvas.remove();
});
