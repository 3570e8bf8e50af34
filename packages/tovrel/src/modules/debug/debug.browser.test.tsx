/*
 * Draws small scenes with a real View and reads the pixels back, to see that debug drawings
 * appear, follow the pointer and the settings, and go away again. Each test opens a view on a
 * canvas of 60 by 60 pixels, whose cleanup is put in a list that runs after the test. Pictures are
 * read only after the lazily loaded modules have arrived.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { box } from '../../core/geometry';
import { pendingLazyLoads } from '../../core/lazyModule';
import { DirectionalLight, Mesh, Scene } from '../../core/scene';
import { OrthographicCamera } from '../../view/camera/cameras';
import { View } from '../../view/View';
import type { ViewOptions } from '../../view/viewOptions';

const disposers: (() => void)[] = [];
// splice(0) empties the list as it hands out the entries, so no view is disposed again after the
// next test.
afterEach(() => {
  for (const dispose of disposers.splice(0)) dispose();
});

/** Ten pixels a unit. */
function open(options: ViewOptions): View {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position: fixed; left: 0; top: 0; width: 60px; height: 60px;';
  document.body.append(canvas);
  const camera = new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 6 });
  const view = new View({ canvas, camera, antialias: false, pixelRatio: 1, toneMapping: 'none', ...options });
  disposers.push(() => {
    view.dispose();
    canvas.remove();
  });
  return view;
}
/** All pixels of a picture with everything in it. */
async function pixels(view: View): Promise<Uint8Array> {
  // Each round draws once and then waits for the loads that are pending, and the step after the
  // loop draws with what has arrived.
  for (let i = 0; i < 3; i++) {
    view.step(0);
    await pendingLazyLoads();
  }
  view.step(0);
  // No await may come between the last step and the reading, since a WebGL drawing buffer that is
  // not preserved is cleared after it has been shown.
  const { gl } = view.renderer;
  const data = new Uint8Array(60 * 60 * 4);
  gl.readPixels(0, 0, 60, 60, gl.RGBA, gl.UNSIGNED_BYTE, data);
  return data;
}
function colorAt(data: Uint8Array, x: number, y: number): number[] {
  // readPixels begins with the bottom row, while y counts from the top. For (34, 30) the row is
  // 29, and the start is (29 * 60 + 34) * 4 = 7096.
  const start = ((59 - y) * 60 + x) * 4;
  return Array.from(data.subarray(start, start + 3));
}
const overlayText = () => document.querySelector<HTMLElement>('.tovrel-debug-stats');

it('lines are over the picture while they are on, and never in the frame that is kept', async () => {
  const mesh = new Mesh({ geometry: box(2), material: { unlit: true, color: 'red' } });
  const view = open({ scene: new Scene({ children: [mesh] }), background: 'black', debug: { axes: true } });
  // The x axis runs through the box, and is seen through it.
  const [r, g, b] = colorAt(await pixels(view), 34, 30);
  // The middle of pixel 34 is at x = 0.45, inside the box that reaches from -1 to 1. The red box
  // has no green or blue of its own, so these parts can only come from the line.
  expect([r, g! > 10 && g! < 200, b! > 10 && b! < 200]).toEqual([255, true, true]);
  // Only the mesh is left in the kept frame, although the lines were in its lists while it was
  // drawn.
  expect([view.lastFrame!.opaque.length, view.lastFrame!.transparent.length]).toEqual([1, 0]);
  view.debug = false;
  expect(colorAt(await pixels(view), 34, 30)).toEqual([255, 0, 0]);
});

it('the box of what is hovered comes and goes with the pointer', async () => {
  const mesh = new Mesh({ geometry: box(2), material: { unlit: true, color: 'black' } });
  const view = open({ scene: new Scene({ children: [mesh] }), background: 'black', debug: { bounds: 'hovered' } });
  // Looks at the blue bytes only. Mesh and background are black, so blue above 100 must come from
  // the box lines.
  const lit = async () => (await pixels(view)).some((part, i) => i % 4 === 2 && part > 100);
  expect(await lit()).toBe(false);
  // The canvas is fixed at the top left of the window, so client coordinates are its pixels. The
  // mesh covers 20 to 40, which 30 hits and 2 misses.
  const move = (x: number) =>
    view.canvas.dispatchEvent(new PointerEvent('pointermove', { clientX: x, clientY: 30, pointerType: 'mouse' }));
  move(30);
  // The hovered node need not be known as soon as the event is dispatched, so the test waits for
  // it.
  await vi.waitFor(() => expect(view.hovered?.node).toBe(mesh));
  expect(await lit()).toBe(true);
  move(2);
  await vi.waitFor(() => expect(view.hovered).toBeNull());
  expect(await lit()).toBe(false);
});

it('shadows show their texels', async () => {
  const floor = new Mesh({ geometry: box(4), receiveShadow: true, material: { specularIntensity: 0 } });
  const caster = new Mesh({ geometry: box(0.5), position: [0, 0, 3], castShadow: true });
  // Bounds 800 units wide, for a picture only 6 units high, stretch the shadow map so that its
  // texels are large in the picture.
  const sun = new DirectionalLight({ direction: [0, 0, -1], castShadow: true, shadowBounds: { min: -400, max: 400 } });
  const view = open({ scene: new Scene({ children: [sun, floor, caster] }) });
  const tinted = async () => {
    const data = await pixels(view);
    // Without the texel colours the floor is grey, with equal red and blue.
    const [r, , b] = colorAt(data, 14, 14);
    return r !== b;
  };
  expect(await tinted()).toBe(false);
  view.debug = { shadows: 'texels' };
  expect(await tinted()).toBe(true);
});

it('the numbers stand in their corner, change four times a second, and go away', async () => {
  const view = open({
    scene: new Scene({ children: [new Mesh({ geometry: box(1) })] }),
    debug: { stats: 'bottom-right' },
  });
  await pixels(view);
  const element = overlayText()!;
  expect(element.textContent).toMatch(/cpu \d+\.\d ms\n1 draws {2}12 triangles\n/);
  const [place, around] = [element.getBoundingClientRect(), view.canvas.getBoundingClientRect()];
  expect([around.right - place.right, around.bottom - place.bottom]).toEqual([8, 8]);
  // Far enough ahead that the first render is due to write, whenever the text was last written.
  const time = performance.now() + 250;
  const clock = vi.spyOn(performance, 'now');
  const shownAt = (now: number) => {
    clock.mockReturnValue(now);
    view.render();
    // Setting textContent puts in a new text node, so comparing nodes tells whether the text was
    // written, even when the words are the same.
    return element.firstChild;
  };
  const numbers = shownAt(time);
  expect(shownAt(time + 249)).toBe(numbers);
  expect(shownAt(time + 250)).not.toBe(numbers);
  clock.mockRestore();
  view.debug = false;
  // No render comes in between: turning debug off must remove the element by itself.
  expect(overlayText()).toBeNull();
});
