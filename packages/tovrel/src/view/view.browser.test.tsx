/*
 * Exercises `View` and `OrbitControl` in a real browser, with real canvases, DOM events and
 * animation frames. `open` mounts a view on a canvas in the corner of the page, `pointer` and
 * `press` send it events, and `frames` or `vi.waitFor` give its loop time to answer. Results are
 * read from spies on the renderer, from elements in the document, or from pixels. Each view and
 * canvas made by the helpers is listed in `views` and `canvases`, which are emptied after each
 * test; style elements, spies and controls made by hand are the test's own to clear.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { box } from '../core/geometry';
import { InstancedMesh, Label, Mesh, Scene, type Hit, type HitHandler } from '../core/scene';
import { OrthographicCamera, PerspectiveCamera } from './camera/cameras';
import { OrbitControl } from './camera/OrbitControl';
import { View } from './View';
import type { ViewOptions } from './viewOptions';

const views: View[] = [];
const canvases: HTMLCanvasElement[] = [];
afterEach(() => {
  // `splice(0)` hands over the list and empties it in one step, so the next test starts with none.
  // Views go before the canvases they draw on.
  for (const view of views.splice(0)) view.dispose();
  for (const canvas of canvases.splice(0)) canvas.remove();
});

function canvasOf(size = 100): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  // Fixed to the corner of the window, so that the `clientX` and `clientY` of an event are also
  // pixels of the canvas.
  canvas.style.cssText = `position: fixed; left: 0; top: 0; width: ${size}px; height: ${size}px;`;
  document.body.append(canvas);
  canvases.push(canvas);
  return canvas;
}
function open(options: ViewOptions = {}): View {
  // With a pixel ratio of 1, a pixel read back from the canvas is a CSS pixel. The options come
  // last, so a test can replace any of these defaults.
  const view = new View({ canvas: canvasOf(), antialias: false, pixelRatio: 1, ...options });
  views.push(view);
  return view;
}
/** Ten units from top to bottom: a unit has ten pixels. */
const flat = () => new OrthographicCamera({ position: [0, 0, 10], target: 0, height: 10 });
const frames = async (count: number) => {
  for (let i = 0; i < count; i++) await new Promise(requestAnimationFrame);
};

function pointer(view: { canvas: HTMLElement }, type: string, x: number, y: number, buttons = 0): void {
  const place = { clientX: x, clientY: y, bubbles: true, cancelable: true };
  // The same `pointerId` throughout makes down, move and up belong to one pointer.
  const pointerType = { pointerId: 1, pointerType: 'mouse', buttons };
  view.canvas.dispatchEvent(
    type === 'click' ? new MouseEvent(type, place) : new PointerEvent(type, { ...place, ...pointerType }),
  );
}
/**
 * A browser adds no click of its own to events made by script, so it is sent by hand, even after a
 * long drag. Whether that click counts is left to the view.
 */
function press(view: View, from: [number, number], to: [number, number]): void {
  pointer(view, 'pointerdown', ...from, 1);
  pointer(view, 'pointermove', ...to, 1);
  pointer(view, 'pointerup', ...to);
  pointer(view, 'click', ...to);
}

it('draws a still scene once, and again only when the picture changes', async () => {
  const mesh = new Mesh({ geometry: box(1) });
  const below = new Mesh({ geometry: box(1) });
  const hidden = new Mesh({ geometry: box(1), visible: false, children: [below] });
  const view = open({ scene: new Scene({ children: [mesh, hidden] }) });
  const draw = vi.spyOn(view.renderer, 'renderFrame');
  // Programs are compiled in the background, and the picture is drawn again with them.
  await vi.waitFor(async () => {
    // Each try starts counting afresh, so this passes only after twenty frames in a row without a
    // drawing.
    draw.mockClear();
    await frames(20);
    expect(draw).not.toHaveBeenCalled();
  });
  mesh.material.roughness = 0.5;
  // `below` sits under a parent that is not visible, so moving it must not cost a drawing.
  below.position.x = 3;
  await frames(3);
  expect(draw).not.toHaveBeenCalled();
  hidden.visible = true;
  // Four frames leave room for a second drawing, which would break the count of one.
  await frames(4);
  expect(draw).toHaveBeenCalledTimes(1);
});

it('an orbit control turns by half a radian for 100 pixels, and keeps the point under the wheel', () => {
  const camera = new PerspectiveCamera({ position: [0, 0, 5], target: 0 });
  const canvas = canvasOf();
  const control = new OrbitControl(camera, canvas);
  // There is no view here, so the bare canvas is wrapped to suit `pointer`.
  pointer({ canvas }, 'pointerdown', 0, 50, 1);
  pointer({ canvas }, 'pointermove', 100, 50, 1);
  expect(control.spherical.yaw).toBeCloseTo(-0.5);
  // The clean-up after each test knows only views and canvases, so a control made by hand is
  // disposed here.
  control.dispose();

  const view = open({ camera: flat(), orbit: true });
  // At ten pixels a unit, pixel (80, 30) looks at x 3, y 2. When the height grows from 10 to 11,
  // the same pixel lies 3.3 and 2.2 units from the middle, so the camera has to shift by -0.3 and
  // -0.2 to keep the point in place.
  const before = view.rayAt({ x: 80, y: 30 }).origin;
  view.canvas.dispatchEvent(new WheelEvent('wheel', { clientX: 80, clientY: 30, deltaY: 100, cancelable: true }));
  const after = view.rayAt({ x: 80, y: 30 }).origin;
  expect((view.camera as OrthographicCamera).height).toBeCloseTo(11);
  expect([after.x, after.y]).toEqual([expect.closeTo(before.x, 4), expect.closeTo(before.y, 4)]);
});

it('the camera glides on after a drag, but not after a click of a trembling hand', () => {
  // What counts as resting is a matter of milliseconds.
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  const canvas = canvasOf();
  const control = new OrbitControl(new PerspectiveCamera({ position: [0, 0, 5], target: 0 }), canvas, { smoothing: 0 });
  const glides = [3, 4].map((way) => {
    pointer({ canvas }, 'pointerdown', 50, 50, 1);
    pointer({ canvas }, 'pointermove', 50 + way, 50, 1);
    pointer({ canvas }, 'pointerup', 50 + way, 50);
    // The yaw is read after the release, so a change during `update(0.1)` can only come from
    // gliding on, not from the drag itself.
    const { yaw } = control.spherical;
    control.update(0.1);
    return control.spherical.yaw !== yaw;
  });
  expect(glides).toEqual([false, true]);
  control.dispose();
  // The clock is shared by the whole page, so it has to run again before other tests.
  now.mockRestore();
});

it('a press that moves three pixels is a click, and one that moves four turns the camera', () => {
  const view = open({
    camera: flat(),
    orbit: { smoothing: 0 },
    scene: new Scene({ children: [new Mesh({ geometry: box(4) })] }),
  });
  const onClick = vi.fn<(hit: Hit | null) => void>();
  view.on('click', onClick);
  press(view, [50, 50], [53, 50]);
  expect(onClick).toHaveBeenCalledTimes(1);
  // `box(4)` covers pixels 30 to 70, so the press lands on the mesh.
  expect(onClick.mock.calls[0]![0]?.node).toBe(view.scene.children[0]);
  const { yaw } = view.controls!.spherical;
  press(view, [50, 50], [54, 50]);
  // `press` sent a click this time as well; the count stays at 1 because the view did not pass it
  // on.
  expect(onClick).toHaveBeenCalledTimes(1);
  // Four pixels at half a radian for 100 make 0.02.
  expect(view.controls!.spherical.yaw).toBeCloseTo(yaw - 0.02);
});

it('a node that can be dragged has the press to itself', () => {
  const phases: [string, number][] = [];
  const mesh = new Mesh({
    geometry: box(2),
    onDrag: (drag) => {
      // The drag is made to run in the plane that faces the camera, so the way of the pointer
      // turns straight into x and y: 20 pixels are 2 units.
      drag.plane.normal.set(0, 0, 1);
      phases.push([drag.phase, Math.round(drag.delta.x * 10) / 10]);
    },
  });
  const view = open({ camera: flat(), orbit: true, scene: new Scene({ children: [mesh] }) });
  view.render();
  const before = view.camera.position.toArray();
  press(view, [50, 50], [52, 50]);
  // Two pixels are too few to start a drag, so not even a 'start' is heard.
  expect(phases).toEqual([]);
  press(view, [50, 50], [70, 50]);
  expect(phases).toEqual([
    ['start', 0],
    ['move', 2],
    ['end', 2],
  ]);
  // Orbiting is switched on, so an unmoved camera shows that the node kept the press from the
  // control.
  expect(view.camera.position.toArray()).toEqual(before);
});

it('from one instance to the next the handler hears of both, and of nothing between', async () => {
  const onHover = vi.fn<(hit: Hit | null) => void>();
  // The two cubes touch at x 0 and cover pixels 30 to 50 and 50 to 70. The pointer thus stops on
  // the first at 40, on the second at 60 and on neither at 5.
  const cubes = new InstancedMesh({
    geometry: box(2),
    instances: [{ position: [-1, 0, 0] }, { position: [1, 0, 0] }],
    onHover,
  });
  const view = open({ camera: flat(), scene: new Scene({ children: [cubes] }) });
  view.render();
  for (const x of [40, 60, 5]) {
    pointer(view, 'pointermove', x, 50);
    // The frames let the view deal with one move before the next one arrives.
    await frames(2);
  }
  // `??` keeps instance 0 apart from no hit at all. A null between 0 and 1 would mean that the
  // handler was told of a gap that is not there.
  expect(onHover.mock.calls.map(([hit]) => hit?.instance ?? null)).toEqual([0, 1, null]);
});

it('of two labels that cover each other the nearer one shows, unless the other one was there', async () => {
  const label = (text: string, x: number, z: number) => new Label({ text, position: [x, 0, z], className: 'wide' });
  // The labels stand 2.8 units or 28 pixels apart and are 40 wide, so they overlap by 12. The one
  // at z 1 is nearer to the camera at z 10.
  const [far, near] = [label('far', 0, 0), label('near', 0.7 * 4, 1)];
  const style = document.createElement('style');
  style.textContent = '.wide { width: 40px; height: 10px }';
  document.head.append(style);
  open({ camera: flat(), scene: new Scene({ children: [far, near] }) });
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('.tovrel-label')].filter((el) => el.style.display !== 'none');
  await vi.waitFor(() => expect(shown().map((el) => el.textContent)).toEqual(['near']));
  near.visible = false;
  await vi.waitFor(() => expect(shown().map((el) => el.textContent)).toEqual(['far']));
  near.visible = true;
  // Waiting for a condition would pass at once here, since 'far' is already showing. A fixed
  // number of frames gives 'near' the chance to take over wrongly.
  await frames(4);
  expect(shown().map((el) => el.textContent)).toEqual(['far']);
  style.remove();
});

it('the labels of a closed view stay away, even when it is drawn once more', async () => {
  const view = open({ scene: new Scene({ children: [new Label({ text: 'here' })] }) });
  // The label has to be there first, or finding none after `dispose` would prove nothing.
  await vi.waitFor(() => expect(document.querySelector('.tovrel-label')).not.toBeNull());
  // The clean-up disposes this view a second time, so `dispose` has to bear being called twice.
  view.dispose();
  view.render();
  expect([document.querySelector('.tovrel-label'), view.overlay]).toEqual([null, null]);
});

it('a label behind something is hidden until that is gone, however many there are', async () => {
  const labels = Array.from({ length: 9 }, (_, i) => {
    // The labels run along the diagonal from (-4, -4) to (4, 4), ten pixels apart each way. At one
    // pixel in size they cannot cover each other, so only the mesh decides what shows.
    const position: [number, number, number] = [i - 4, i - 4, 0];
    return new Label({ text: String(i), position, occlude: true, className: 'tiny' });
  });
  // The cover reaches from -1.5 to 1.5 in x and y, in front of the labels at -1, 0 and 1, which
  // are numbers 3, 4 and 5.
  const cover = new Mesh({ geometry: box(3), position: [0, 0, 3] });
  open({ camera: flat(), scene: new Scene({ children: [...labels, cover] }) });
  const style = document.createElement('style');
  style.textContent = '.tiny { width: 1px; height: 1px; overflow: hidden; padding: 0; border: 0 }';
  document.head.append(style);
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('.tovrel-label')]
      .filter((el) => el.style.display !== 'none')
      .map((el) => el.textContent)
      .toSorted()
      .join('');
  await vi.waitFor(() => expect(shown()).toBe('012678'));
  labels.at(-1)!.visible = false;
  labels[0]!.visible = false;
  // Labels 0 and 8 are now switched off, and the covered ones must not come back because of it.
  await vi.waitFor(() => expect(shown()).toBe('1267'));
  // Behind the labels the mesh covers none, so 3, 4 and 5 return.
  cover.position.z = -3;
  await vi.waitFor(() => expect(shown()).toBe('1234567'));
  style.remove();
});

it('a bare canvas, and a place as a list, are answered with the line that works', () => {
  const view = open({ camera: flat() });
  expect(() => new View(view.canvas as never)).toThrow('View: takes one object - new View({ canvas })');
  // A list has no `x` or `y`, so it is refused with the message that shows the right form.
  expect(() => view.pick([200, 150] as never)).toThrow('view.pick({ x: 200, y: 150 }), got an array of 2');
});

it('a view that cannot be made leaves nothing behind, and the fifth one shares its context', async () => {
  // A function, so that each view gets a scene of its own. The box is as wide as the picture is
  // high, which paints the whole canvas red.
  const scene = () =>
    new Scene({ children: [new Mesh({ geometry: box(10), material: { color: 'red', unlit: true } })] });
  const first = open({ camera: flat(), scene: scene() });
  // Browsers allow a page only so many WebGL contexts and drop the oldest beyond that. If each
  // failed view kept one, twenty of them could cost the first view its context.
  for (let i = 0; i < 20; i++) {
    expect(() => new View({ refine: 'x' as never })).toThrow("'refine' must be true, false or { samples }, got 'x'");
    await frames(1);
  }
  // The one canvas left is that of `first`.
  expect(document.querySelectorAll('canvas')).toHaveLength(1);
  expect(first.renderer.gl.isContextLost()).toBe(false);
  const others = Array.from({ length: 4 }, () => open({ camera: flat(), scene: scene() }));
  expect([first, ...others].map(({ renderer }) => renderer.shared)).toEqual([false, false, false, false, true]);
  const last = others.at(-1)!;
  last.step(0);
  // A canvas gives out a 2D context only when it has no WebGL one. The view that shares can
  // therefore be read directly, and red in the middle shows that its picture arrived there.
  expect([...last.canvas.getContext('2d')!.getImageData(50, 50, 1, 1).data]).toEqual([255, 0, 0, 255]);
});

it('a still picture gets smoother with each sample, and starts anew when something moves', async () => {
  // The tilt makes the edges cut across pixels, so that smoothing has something to blend.
  const plate = new Mesh({ geometry: box(5), rotation: [0, 0, 0.3], material: { color: 'red', unlit: true } });
  const view = open({
    camera: flat(),
    context: 'shared',
    background: 'black',
    refine: { samples: 20 },
    scene: new Scene({ children: [plate] }),
  });
  const shades = () => {
    const { data } = view.canvas.getContext('2d')!.getImageData(0, 0, 100, 100);
    // Every fourth byte is the red of a pixel. Red on black has few shades while edges are hard,
    // and more as they are blended.
    return new Set(data.filter((_, i) => i % 4 === 0)).size;
  };
  view.step(0);
  const before = shades();
  const draw = vi.spyOn(view.renderer, 'renderFrame');
  const samples = () => draw.mock.calls.map(([, options]) => options?.accumulate);
  // All twenty samples are drawn, but only the last five, from index 15, are to be shown.
  const expected = Array.from({ length: 20 }, (_, index) => ({ index, show: index >= 15 }));
  await vi.waitFor(() => expect(samples().slice(-20)).toEqual(expected));
  await frames(3);
  // Once all samples are in, further frames must not begin another round.
  expect(samples().at(-1)).toEqual(expected.at(-1));
  expect(shades()).toBeGreaterThan(before * 2);

  draw.mockClear();
  plate.position.x = 1;
  // A change first gives one plain drawing, which has no `accumulate`, and then a full round from
  // index 0.
  await vi.waitFor(() => expect(samples()).toEqual([undefined, ...expected]));
  view.refine = false;
  draw.mockClear();
  await frames(4);
  // Switching refinement off leaves one plain drawing and no samples after it.
  expect(samples()).toEqual([undefined]);
});

it('an error that comes with every frame is raised once, and the picture goes on after it', async () => {
  const view = open({ scene: new Scene({ children: [new Mesh({ geometry: box(1) })] }) });
  const errors: string[] = [];
  const listener = (event: ErrorEvent) => {
    errors.push(event.message);
    // The error is expected, so it is kept out of the console here and from later listeners on the
    // next line.
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('error', listener, { capture: true });
  let fails = true;
  const callback = vi.fn(() => {
    if (fails) throw new Error('no such place');
  });
  view.start(callback);
  // More than ten calls show that the loop survives a callback that throws each time, while the
  // list below holds a single error.
  await vi.waitFor(() => expect(callback.mock.calls.length).toBeGreaterThan(10));
  expect(errors).toEqual([expect.stringContaining('no such place')]);
  fails = false;
  const draw = vi.spyOn(view.renderer, 'renderFrame');
  // A still scene might not be drawn again by itself, so a new picture is asked for.
  view.invalidate();
  await vi.waitFor(() => expect(draw).toHaveBeenCalled());
  window.removeEventListener('error', listener, { capture: true });
});

it('keys walk through what can be chosen, and a screen reader hears where they are', async () => {
  const onClick = vi.fn<(hit: Hit | null) => void>();
  // The third instance has scale 0 and is not counted: two cubes and the ball make the 3 items.
  const cubes = new InstancedMesh({
    geometry: box(1),
    instances: [{ position: [-2, 0, 0] }, { position: [2, 0, 0] }, { scale: 0 }],
    data: ['left', 'right', 'gone'],
    onClick,
  });
  const ball = new Mesh({ geometry: box(1), tooltip: () => ({ title: 'Ball', rows: { Size: 1200 } }) });
  const view = open({ camera: flat(), keyboard: true, scene: new Scene({ children: [cubes, ball] }) });
  const { canvas } = view;
  await vi.waitFor(() => expect(canvas.getAttribute('aria-label')).toBe('3D view of 3 items'));
  // The summary is added after the label was first written, so the new text shows that it is read
  // again on focus.
  Object.assign(ball, { summary: () => 'A ball between two cubes' });
  canvas.focus();
  expect(canvas.getAttribute('aria-label')).toBe('A ball between two cubes');
  const text = () => document.querySelector('[aria-live]')!.textContent;
  const press = (key: string) => {
    // The event must be cancelable, or `defaultPrevented` would stay false even when the view
    // takes the key.
    const event = new KeyboardEvent('keydown', { key, cancelable: true });
    canvas.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const keys = 'Use the arrow keys to move between 3 items, Enter to select, Escape to leave.';
  expect(document.getElementById(canvas.getAttribute('aria-describedby')!)!.textContent).toBe(keys);
  // Nothing is chosen yet, so Enter is left to the page.
  expect(press('Enter')).toBe(false);
  // Going back from no choice leads to the last item.
  press('ArrowLeft');
  expect(text()).toBe('Ball, Size: 1,200. 3 of 3');
  press('Home');
  press('ArrowDown');
  // The cubes have no tooltip, so their datum is read out instead.
  expect(text()).toBe('right. 2 of 3');
  const onAnyClick = vi.fn<HitHandler>();
  view.on('click', onAnyClick);
  press('Enter');
  expect(onClick.mock.calls).toMatchObject([[{ instance: 1, datum: 'right' }]]);
  // The second argument is null: a key was pressed, so there is no mouse event to hand on.
  expect(onAnyClick.mock.calls).toMatchObject([[{ instance: 1 }, null]]);
  pointer({ canvas }, 'pointermove', 5, 5);
  // Moving the pointer has ended the choice by keyboard, so Enter is left alone again.
  expect(press('Enter')).toBe(false);
  // Disposed early so that the canvas can be looked at afterwards; the emptied list keeps the
  // clean-up from doing it twice.
  views.splice(0).forEach((view) => view.dispose());
  expect(canvas.getAttributeNames()).not.toContain('aria-label');
});

it('a tooltip says the same to who sees it and to who hears it', async () => {
  const ball = new Mesh({ geometry: box(1) });
  const { canvas } = open({ camera: flat(), keyboard: true, scene: new Scene({ children: [ball] }) });
  await vi.waitFor(() => expect(canvas.tabIndex).toBe(0));
  const textOf = (selector: string) => document.querySelector(selector)?.textContent;
  // Each tooltip is a function that makes its content anew, which matters for the fragment:
  // putting it into the document empties it. Seen text has its parts in separate elements, so
  // `textContent` runs them together, while the spoken text needs commas and colons.
  for (const [tooltip, seen, heard] of [
    [() => ({ title: 2026, rows: { Size: 1200 } }), '2026Size1,200', '2026, Size: 1,200'],
    [() => document.createRange().createContextualFragment('a <b>ball</b>'), 'a ball', 'a ball'],
  ] as const) {
    ball.tooltip = tooltip;
    // Home chooses the only item again, so the new tooltip is read out even though the position
    // stays 1 of 1.
    canvas.dispatchEvent(new KeyboardEvent('keydown', { key: 'Home' }));
    expect(textOf('[aria-live]')).toBe(`${heard}. 1 of 1`);
    await vi.waitFor(() => expect(textOf('.tovrel-tooltip')).toBe(seen));
  }
});
