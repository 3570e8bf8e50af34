/*
 * Exercises how renderers get, lose, share and give back their WebGL contexts, and checks by
 * pixels, events and weak references that nothing else suffers. Pictures made with `openPicture`
 * are closed by the hook after each test, while renderers made directly are disposed by the test
 * that made them. Losing, restoring and readiness arrive asynchronously, so the tests poll for
 * what must happen and sleep briefly where something must not happen.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { closePictures, drawWhole, flatCamera, openPicture } from '../../testing/drawing';
import { box } from '../geometry';
import { pendingLazyLoads } from '../lazyModule';
import { Texture } from '../materials';
import { InstancedMesh, Mesh, RectAreaLight, Scene } from '../scene';
import { WebGLRenderer } from './WebGLRenderer';

afterEach(closePictures);

const plate = (color: string) => new Mesh({ geometry: box(1), material: { color, unlit: true } });

it('a context that was taken away and given back shows the same picture', async () => {
  const picture = openPicture([
    new Mesh({ geometry: box(1), material: { color: 'orange' } }),
    new RectAreaLight({ position: [0, 0, 3], target: 0 }),
  ]);
  const { renderer, draw } = picture;
  const before = (await drawWhole(picture))(16, 16);
  expect(before[0]).toBeGreaterThan(0);
  const onReady = vi.fn();
  renderer.onReady = onReady;
  const lose = renderer.gl.getExtension('WEBGL_lose_context')!;
  lose.loseContext();
  // The loss is reported by an event, not at once. `restoreContext` only works after that event
  // has been handled, so the test waits for the flag before it goes on.
  await vi.waitFor(() => expect(renderer.context.lost).toBe(true));
  lose.restoreContext();
  await vi.waitFor(() => expect(onReady).toHaveBeenCalled());
  expect(draw()(16, 16)).toEqual(before);
  // One geometry, not two: the box must not be counted again after its buffers were made anew. An
  // error code of 0 means that no call used an object of the dead context.
  expect([renderer.info.geometries, renderer.gl.getError()]).toEqual([1, 0]);
});

it('a new renderer takes over the context that the last one of its canvas has just left', async () => {
  const canvas = document.createElement('canvas');
  const onLost = vi.fn();
  canvas.addEventListener('webglcontextlost', onLost);
  const scene = new Scene({ children: [plate('red')] });
  new WebGLRenderer({ canvas }).dispose(scene);
  const next = new WebGLRenderer({ canvas });
  // An event that must stay away cannot be polled for, so the test leaves it 50 ms to arrive.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([onLost.mock.calls.length, next.gl.isContextLost()]).toEqual([0, false]);
  // Nobody asks for the canvas after this dispose, so here the loss does have to come, unlike
  // after the first one.
  next.dispose();
  await vi.waitFor(() => expect(onLost).toHaveBeenCalled());
  // Later it is lost, and comes back for whoever wants the canvas then.
  const late = new WebGLRenderer({ canvas });
  const onReady = vi.fn();
  late.onReady = onReady;
  await vi.waitFor(() => expect(onReady).toHaveBeenCalled());
  late.dispose();
});

it('many renderers that come and go at once take nothing from an older one', async () => {
  const { renderer } = openPicture([plate('red')]);
  const onLost = vi.fn();
  renderer.canvas.addEventListener('webglcontextlost', onLost);
  // Browsers cap the number of live contexts and drop the oldest ones beyond it. Twenty in a row
  // would push out the picture's context if disposed renderers held on to theirs.
  for (let i = 0; i < 20; i++) new WebGLRenderer({ canvas: document.createElement('canvas') }).dispose();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(onLost).not.toHaveBeenCalled();
});

it('what is still compiled is left out, and the picture drawn again when it is done', async () => {
  // Windows compile in the background; the browser of the tests has to pretend.
  let isDone = false;
  const COMPLETION_STATUS = 0x91b1;
  type Answers = Record<'getExtension' | 'getProgramParameter', (...asked: unknown[]) => unknown>;
  const contexts = WebGL2RenderingContext.prototype as unknown as Answers;
  const { getExtension, getProgramParameter } = contexts;
  // A `function` and not an arrow, because the real method must be called on the context that was
  // asked.
  vi.spyOn(contexts, 'getExtension').mockImplementation(function (this: unknown, name) {
    return name === 'KHR_parallel_shader_compile' ? {} : getExtension.call(this, name);
  });
  vi.spyOn(contexts, 'getProgramParameter').mockImplementation(function (this: unknown, program, name) {
    return name === COMPLETION_STATUS ? isDone : getProgramParameter.call(this, program, name);
  });
  const { renderer, draw } = openPicture([plate('red')]);
  const onReady = vi.fn();
  renderer.onReady = onReady;
  // Alpha 0 in the middle shows that the plate was skipped rather than drawn wrongly, and one
  // program is counted as compiling.
  expect([draw({ wait: false })(16, 16)[3], renderer.info.compiling]).toEqual([0, 1]);
  await new Promise((resolve) => setTimeout(resolve, 30));
  expect(onReady).not.toHaveBeenCalled();
  isDone = true;
  await vi.waitFor(() => expect(onReady).toHaveBeenCalledTimes(1));
  expect(draw({ wait: false })(16, 16)[3]).toBe(255);
  vi.restoreAllMocks();
});

it('several pictures are shown as their average, with and without smooth edges', () => {
  for (const antialias of [false, true]) {
    const mesh = plate('#ff0000');
    const { draw } = openPicture([mesh], { antialias });
    expect(draw({ accumulate: { index: 0, show: true } })(16, 16)).toEqual([255, 0, 0, 255]);
    mesh.material.color = '#0000ff';
    // Light is averaged in linear values: half of full red is 0.5, which sRGB encodes as about
    // 0.735, or 188 of 255. Averaging the stored numbers would give 128.
    const [r, g, b] = draw({ accumulate: { index: 1, show: true } })(16, 16);
    // Half of each light, not half of each number.
    expect([Math.abs(r - 188) <= 2, g, Math.abs(b - 188) <= 2]).toEqual([true, 0, true]);
  }
});

it.each([false, true])('what outlives a mesh or a renderer keeps neither (shared context: %s)', async (shared) => {
  const geometry = box(1);
  const environment = new Texture({ image: { data: new Float32Array(32).fill(1), width: 4, height: 2 } });
  const open = () => new WebGLRenderer({ canvas: document.createElement('canvas'), shared });
  // The first render may ask for modules that load lazily. Waiting for them lets the second one
  // draw with everything in place.
  const drawTwice = async (renderer: WebGLRenderer, scene: Scene) => {
    for (let i = 0; i < 2; i++) {
      renderer.render(scene, flatCamera(), { wait: true });
      await pendingLazyLoads();
    }
  };
  const older = open();
  // The objects live only in this function's scope and leave it as weak references, so that no
  // variable of the test keeps them alive.
  const meet = async () => {
    const instances = new InstancedMesh({ geometry, count: 2 });
    await drawTwice(older, new Scene({ children: [instances] }));
    const renderer = open();
    const cut = new Mesh({ geometry, clip: { normal: [0, 0, 1], cap: 'red' } });
    const scene = new Scene({ environment, children: [cut] });
    await drawTwice(renderer, scene);
    renderer.dispose(scene);
    return [instances, renderer, renderer.canvas].map((thing) => new WeakRef<object>(thing));
  };
  const things = await meet();
  // The older renderer draws the same geometry without the instances, so that its latest frame is
  // no longer about them.
  await drawTwice(older, new Scene({ children: [new Mesh({ geometry })] }));
  // `deref` keeps its target alive until the current job ends, so each attempt collects garbage
  // again in a new turn.
  await vi.waitFor(async () => {
    await cdp().send('HeapProfiler.collectGarbage');
    expect(things.filter((thing) => thing.deref() !== undefined)).toHaveLength(0);
  });
  older.dispose();
  geometry.dispose();
  environment.dispose();
});

it('renderers that share a context draw into canvases of their own', () => {
  const colors = ['red', 'lime'].map((color, i) => {
    const canvas = document.createElement('canvas');
    const renderer = new WebGLRenderer({ canvas, shared: true });
    renderer.setSize(16 + 300 * i, 16);
    const scene = new Scene({ children: [plate(color)] });
    renderer.render(scene, flatCamera(), { wait: true });
    // Widths are 16 and 316, so the pixels read are at 8 and 158. The second lies outside the
    // first canvas's size, which shows that each canvas gets a picture of its own size.
    const pixel = Array.from(canvas.getContext('2d')!.getImageData(canvas.width / 2, 8, 1, 1).data);
    return { pixel, close: () => renderer.dispose(scene) };
  });
  expect(colors.map(({ pixel }) => pixel)).toEqual([
    [255, 0, 0, 255],
    [0, 255, 0, 255],
  ]);
  for (const { close } of colors) close();
});
