/*
 * Mounts the scene on a real canvas in a browser and checks it from outside: through clicks, the
 * number that `deliver` returns, the labels in the page and the calls of `View.prototype.render`.
 * The tests share one small model, in which a single object has a single mirror. Each test opens
 * its own scene, and the hook after it disposes that scene and removes its canvas, so none lies
 * over the next one's.
 */
import { View } from '@vorn/tovrel';
import { afterEach, expect, it, vi } from 'vitest';
import { buildDomainMapModel } from '../model/buildDomainMapModel';
import { DomainMapScene } from './DomainMapScene';

const closers: (() => void)[] = [];
// `splice(0)` empties the list while handing over its entries, so no scene is disposed twice.
afterEach(() => closers.splice(0).forEach((close) => close()));

function openScene() {
  const canvas = document.createElement('canvas');
  // Fixed at the corner of the page, so `clientX` and `clientY` are also places on the canvas.
  canvas.style.cssText = 'position: fixed; left: 0; top: 0; width: 200px; height: 200px;';
  document.body.append(canvas);
  const onSelect = vi.fn<(id: string | null) => void>();
  const classes = { labelClassName: 'name', planeLabelClassName: 'plane', tooltipClassName: 'box' };
  const scene = new DomainMapScene(canvas, { ...classes, onSelect });
  closers.push(() => {
    scene.dispose();
    canvas.remove();
  });
  return { canvas, scene, onSelect };
}

/** One object of the main process, to which a plugin's window part listens. */
const model = buildDomainMapModel({
  plugins: [{ id: 'a', name: 'Archive', main: true, web: true }],
  domains: [{ id: 'a/one', owner: 'a', home: 'main', events: [] }],
  points: [],
  contributions: [],
  subscriptions: [
    {
      domainId: 'a/one',
      subscriber: { kind: 'plugin', id: 'a', pluginId: 'a' },
      state: true,
      events: [],
      process: 'window',
    },
  ],
  isProvided: () => true,
});

it('a click on an object or its mirror selects the object, and one on anything else nothing', () => {
  const { canvas, scene, onSelect } = openScene();
  scene.show(model);
  // The sets must match exactly: a mirror that reported its own key would add a third value to
  // `window`.
  const selectedAbove = { main: new Set<string | null>(), window: new Set<string | null>() };
  for (let y = 4; y < 200; y += 4) {
    for (let x = 4; x < 200; x += 4) {
      canvas.dispatchEvent(new MouseEvent('click', { clientX: x, clientY: y }));
      selectedAbove[y < 100 ? 'main' : 'window'].add(onSelect.mock.lastCall![0]);
    }
  }
  expect(selectedAbove).toEqual({ main: new Set([null, 'a/one']), window: new Set([null, 'a/one']) });
});

it('names the planes and the plugins, and says how many hear of a change, moving or not', async () => {
  const { scene } = openScene();
  expect(scene.deliver({ kind: 'state', domainId: 'a/one' })).toBe(0);
  scene.show(model);
  const names = () => [...document.querySelectorAll('.tovrel-label')].map((label) => label.textContent);
  await vi.waitFor(() => expect(names()).toEqual(expect.arrayContaining(['Main process', 'This window', 'Archive'])));
  expect(scene.deliver({ kind: 'state', domainId: 'a/one' })).toBe(1);
  scene.setPaused(true);
  expect(scene.deliver({ kind: 'state', domainId: 'a/one' })).toBe(1);
});

it('draws nothing while somebody types beside it', async () => {
  const { scene } = openScene();
  scene.show(model);
  const pictures = vi.spyOn(View.prototype, 'render');
  // Turning makes the scene draw without input; only then does the silence after the key prove
  // anything.
  scene.setAutoRotate(true);
  await vi.waitFor(() => expect(pictures).toHaveBeenCalled());
  const key = new KeyboardEvent('keydown', { key: 'a' });
  // However long the frames take, the pause after it is not over.
  Object.defineProperty(key, 'timeStamp', { value: performance.now() + 60_000 });
  dispatchEvent(key);
  // Forgets the pictures drawn up to the key, so just the next 20 frames count.
  pictures.mockClear();
  for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);
  expect(pictures).not.toHaveBeenCalled();
  pictures.mockRestore();
});
