/*
 * Opens real views on a canvas and compares the text of view.explain() with what a reader should
 * get. One test pins the whole report line by line, and the others look only at the warnings,
 * which warningsOf cuts out of the text. Wording, order and number format all count here, so a
 * changed phrase in a section has to be changed here too.
 */
import { afterEach, expect, it } from 'vitest';
import { box } from '../../core/geometry';
import { DirectionalLight, InstancedMesh, Label, Mesh, Scene, type Node } from '../../core/scene';
import { OrthographicCamera, PerspectiveCamera } from '../../view/camera/cameras';
import { View } from '../../view/View';
import type { ViewOptions } from '../../view/viewOptions';
import { formatNumber } from './Report';

/**
 * Holds the cleanup of the latest view only, so a test should open no more than one.
 */
let close: (() => void) | null = null;
afterEach(() => close?.());

function open(children: Node[], options: ViewOptions = {}, size = 100): View {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = `position: fixed; left: 0; top: 0; width: ${size}px; height: ${size}px;`;
  document.body.append(canvas);
  // The options are spread last, so a test can override the scene and the other defaults.
  const view = new View({ canvas, scene: new Scene({ children }), pixelRatio: 1, reducedMotion: false, ...options });
  close = () => {
    view.dispose();
    canvas.remove();
  };
  return view;
}
/**
 * Relies on the layout that Report.toString() writes, with "- " before each warning. A report that
 * ends in "No warnings." gives an empty list.
 */
const warningsOf = (text: string) => text.split('Warnings:\n- ')[1]?.split('\n- ') ?? [];

it('writes numbers as short as they can be read', () => {
  // Below 0.1 two digits count, so 0.04567 gives 0.046. From there on two decimals do, and turning
  // the text back into a number drops the zero of 2.50. From 10000 up, and below 0.0001 except for
  // 0 itself, the exponent form takes over.
  expect([0.04567, 12.346, 2.5, 12345, 0, -0.00001].map(formatNumber)).toEqual([
    '0.046',
    '12.35',
    '2.5',
    '1.23e+4',
    '0',
    '-1.00e-5',
  ]);
});

it('tells what a view shows', async () => {
  const cubes = new InstancedMesh({ geometry: box(1), instances: [{}, { position: [2, 0, 0] }], receiveShadow: true });
  // uTime is used without being declared among the uniforms, and the report has to list it beside
  // uGlow.
  const fragment = 'base.rgb *= uTime * uGlow;';
  const material = { shader: { fragment, uniforms: { uGlow: 1 } } };
  const cube = new Mesh({ name: 'lamp', geometry: box(2), material, castShadow: true });
  const label = new Label({ text: 'here', position: [0, 2, 0] });
  const sun = new DirectionalLight({ direction: [0, -1, 0], castShadow: true });
  const camera = new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 10 });
  const view = open([cubes, cube, label, sun], {
    camera,
    bloom: true,
    debug: { axes: true, bounds: 'hovered' },
    description: 'Two cubes',
  });
  view.on('click', () => {});
  const lines = (await view.explain()).split('\n');
  // The second cube reaches x = 2.5 and the label y = 2, so the bounds are 3.5 x 3 x 2. Half their
  // diagonal is 2.51, and in a square view 10 units high they span 35% and 30%. The five nodes are
  // the four children and the scene.
  expect(lines).toEqual([
    'View 100 x 100 CSS px at pixel ratio 1; draws when something changes; loop running',
    'Camera: orthographic, 10 units high, at [0, 0, 10] looking at [0, 0, 0], near 0.1, far 1000',
    'Scene: 5 nodes; drew 2 - 1 mesh, 1 instanced mesh (2 instances); 0 outside the view',
    "Bounds: [-1, -1, -1] to [2.5, 2, 1], centre [0.75, 0.5, 0], radius 2.51; on screen it spans 35% of the view's width and 30% of its height",
    'Lights: 1 directional',
    expect.stringMatching(/^Shadows: 1 caster, 1 receiver in view, [\d.]+ units per shadow texel$/),
    "Shader hooks: Mesh 'lamp' (fragment; uTime, uGlow)",
    'Labels: 1 shown, 0 hidden by overlap, 0 hidden behind geometry, 0 off screen',
    'Interaction: 1 click handler',
    'Accessibility: described as "Two cubes"',
    'Effects: bloom (strength 1, radius 0.6, threshold 0.6)',
    "Debug drawing: bounds (hovered), axes - helpers aren't part of the scene, picked or counted above",
    'No warnings.',
  ]);
});

it.each<[string, Node[], ViewOptions, string]>([
  ['nothing in it', [], {}, 'the scene has nothing to draw - add a Mesh, InstancedMesh, Points or Lines'],
  [
    'a scene far away',
    [new Mesh({ geometry: box(1) })],
    { camera: new PerspectiveCamera({ position: [0, 0, 50], target: 0 }) },
    'the scene fills only 2% of the view - call view.frame() to fit the camera to it',
  ],
  [
    'a scene beside the view',
    [new Mesh({ geometry: box(1) }), new Mesh({ geometry: box(2) })],
    { camera: new PerspectiveCamera({ position: [0, 0, 5], target: [0, 0, 10] }) },
    "nothing is in view: 2 objects are outside the camera's view - call view.frame() to fit the camera to the scene",
  ],
  [
    'no light',
    [new Mesh({ geometry: box(1) })],
    { autoLight: false },
    "1 lit object but no lights and autoLight is off - they draw black; add a light, set scene.environment = 'studio' or use unlit materials",
  ],
])('warns of %s', async (_, children, options, warning) => {
  // Only the first warning is compared, so each case also pins which one leads.
  expect(warningsOf(await open(children, options).explain())[0]).toBe(warning);
});

it('names first what keeps everything from being seen', async () => {
  const view = open([new Mesh({ geometry: box(1) })], {}, 0);
  view.renderer.gl.getExtension('WEBGL_lose_context')!.loseContext();
  // Listening after loseContext() is early enough, because the event is sent later and not during
  // the call.
  await new Promise((resolve) => view.canvas.addEventListener('webglcontextlost', resolve, { once: true }));
  expect(warningsOf(await view.explain()).slice(0, 2)).toEqual([
    'the WebGL context is lost - nothing draws until the browser restores it',
    'the canvas is 0 x 0 - give it a size in the page (CSS width and height)',
  ]);
});
