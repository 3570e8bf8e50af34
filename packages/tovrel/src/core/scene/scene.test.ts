/*
 * Checks the scene's building blocks from the outside: nodes, meshes, instances, lights, lines,
 * colours, materials and textures. A large part concerns refusals, where the message itself is
 * tested because it tells people what to write instead. The rest follows state through changes of
 * parent, copying, saving and updating. It runs without a browser's `Image`, and the test of
 * picture paths depends on that.
 */
import { describe, expect, it, vi } from 'vitest';
import { box, Geometry } from '../geometry';
import { Vec3 } from '../math';
import { Color, Material, Texture } from '../materials';
import { DirectionalLight, Fog, Group, InstancedMesh, Label, Lines, Mesh, Node, Scene, worldClipPlane } from '.';

/**
 * Two vertices make one line, which suits `Lines`. `Mesh` needs a multiple of 3, so the same
 * geometry also serves as a wrong one.
 */
const segment = new Geometry({ positions: [0, 0, 0, 1, 0, 0] });

describe('wrong options are refused with what to write instead', () => {
  // A row holds a message and the call that must cause it. The `as never` casts let wrong options
  // past the compiler, as plain JavaScript would.
  it.each<[string, () => unknown]>([
    ["Node: unknown option 'postion' - did you mean 'position'?", () => new Node({ postion: 1 } as never)],
    [
      "Texture: unknown option 'colorspace' - did you mean 'colorSpace'?",
      () => new Texture({ colorspace: 1 } as never),
    ],
    [
      "Texture: use wrap: 'repeat' | 'clamp' | 'mirror' (applies to both directions)",
      () => new Texture({ wrapS: 1 } as never),
    ],
    ["Material: 'roughness' must be 0-1, got 1.2", () => new Material({ roughness: 1.2 })],
    [
      "Material: 'blending' 'add' is not valid - expected 'normal' | 'additive' | 'multiply' - did you mean 'additive'?",
      () => new Material({ blending: 'add' as never }),
    ],
    [
      "Material: shader uniform 'snoise' is a name tovrel2 keeps - snoise() is a function every hook can call",
      () => new Material({ shader: { vertex: ';', uniforms: { snoise: 1 } } }),
    ],
    [
      'Color: color [255, 0, 0] has components above 1 - components are 0-1, e.g. [1, 0, 0]',
      () => new Color([255, 0, 0]),
    ],
    ["'redd' is not a colour - did you mean 'red'?", () => new Color('redd')],
    ["color '#ff0000zz' is not a valid hex colour", () => new Color('#ff0000zz')],
    ["Mesh: 'geometry' is required, e.g. new Mesh({", () => new Mesh(undefined as never)],
    ['Mesh: takes one object - new Mesh({ geometry, material })', () => new Mesh(box(1) as never)],
    ['Lines: use geometry: curve(points).line()', () => new Lines({ points: [] } as never)],
    ['Mesh: geometry has 2 vertices, not a multiple of 3', () => new Mesh({ geometry: segment })],
    ["clip: use 'cap' for the colour of the cut faces", () => new Node({ clip: { color: 'red' } as never })],
    ["fog: 'near' must be 0 or more and 'far' beyond it, got near 10, far 5", () => new Fog({ near: 10, far: 5 })],
    ["DirectionalLight: 'shadowSoftness' must be 0-1", () => new DirectionalLight({ shadowSoftness: 1.5 })],
    ["Label: 'text' is required", () => new Label({})],
    ['Scene: add() needs a node to add', () => new Scene().add(undefined as never)],
  ])('%s', (message, make) => {
    // Given a string, `toThrow` looks for it anywhere in the message, so a row may hold just the
    // beginning.
    expect(make).toThrow(message);
  });
});

it('a sun that is only given a place says once that it still shines down', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A target of 0 is falsy but still counts as given, so it must not warn.
  new DirectionalLight({ position: [0, 0, 5], target: 0 });
  new DirectionalLight({ position: [0, 0, 5], direction: [0, 0, -1] }).clone();
  expect(warn).not.toHaveBeenCalled();
  // Two lights but one warning: it is given once, not once for a light. A light with only a
  // position made earlier in this file would use it up.
  for (let i = 0; i < 2; i++) new DirectionalLight({ position: [0, 0, 5] });
  expect(warn.mock.calls).toEqual([[expect.stringContaining('add target: [0, 0, 0]')]]);
  warn.mockRestore();
});

describe('colours', () => {
  // Alpha is dropped, as in `#ff880080`. Hues wrap around, so -120 is 240, which is blue. A half
  // rounds up: 0.5 × 255 = 127.5 becomes 128, or `80` in hex.
  it.each([
    ['#F80', '#ff8800'],
    ['#ff880080', '#ff8800'],
    [' Red ', '#ff0000'],
    ['rgb(255 128 0 / 50%)', '#ff8000'],
    ['hsl(-120, 100%, 50%)', '#0000ff'],
    ['hsl(120deg 100% 25%)', '#008000'],
    [0x808080, '#808080'],
    [[0.5, 0.5, 0.5], '#808080'],
  ])('%s is %s', (value, style) => {
    expect(new Color(value).getStyle()).toBe(style);
  });

  // The second text begins like a real `rgb(` colour, so it tests the number parsing as well as
  // the search for a similar name.
  it.each(['x'.repeat(300_000), `rgb(${'1'.repeat(300_000)}`])('a long text is refused at once', (text) => {
    const start = performance.now();
    expect(() => new Color(text)).toThrow('is not a colour');
    // It takes milliseconds. One that is compared with each name, or read in all ways, takes minutes.
    expect(performance.now() - start).toBeLessThan(5000);
  });
});

describe('nodes', () => {
  it('turning one way turns the other, and a refused place leaves the node where it was', () => {
    const node = new Node({ position: [1, 2, 3], rotation: [0, Math.PI / 2, 0] });
    // A turn by 90° has w = cos(45°), about 0.707.
    expect(node.quaternion.w).toBeCloseTo(Math.SQRT1_2);
    // A quaternion of length 2 along w is still no turn, so the angles read back as 0.
    node.quaternion = [0, 0, 0, 2];
    expect(node.rotation.toArray()).toEqual([0, 0, 0]);
    expect(() => (node.position = [1, 'x', 2] as never)).toThrow('Node: vector components must be numbers');
    // The z of 3 shows that nothing of `[1, 'x', 2]` was stored, not even its valid numbers.
    expect(node.position.toArray()).toEqual([1, 2, 3]);
  });

  it('looks at a point from under a turned parent', () => {
    const node = new Node({ position: [0, 0, 2] });
    new Group({ rotation: [0.4, 1, 0], position: [3, 0, 0], children: [node] }).updateWorld();
    // The target is in world space, so `lookAt` has to undo the parent's turn and offset to find
    // the node's own rotation.
    node.lookAt([5, 6, 7]).updateWorld();
    const toTarget = new Vec3(5, 6, 7).sub(node.worldPosition).normalize();
    // A node looks along its own -z axis.
    expect(new Vec3(0, 0, -1).applyQuaternion(node.worldQuaternion).distanceTo(toTarget)).toBeLessThan(1e-5);
  });

  it('never takes an ancestor as a child, and moves a child that is added again to the end', () => {
    const [child, other] = [new Node({ name: 'a' }), new Node({ name: 'b' })];
    const parent = new Group({ children: [child, other] });
    expect(() => child.add(parent)).toThrow("Node: can't add an ancestor as a child - that would make a loop");
    // Adding `a` again must not list it twice: `[a, b]` becomes `[b, a]`.
    parent.add(child);
    expect(parent.children).toEqual([other, child]);
  });

  it('a mirrored clip plane still cuts the side that its normal points to', () => {
    const node = new Node({ scale: [-2, 1, 1], clip: { normal: [1, 0, 0], offset: 1 } }) as Node & { clip: never };
    node.updateWorld();
    // The local plane x = 1 lands at x = -2 in the world, and the mirroring turns its normal to
    // -x. Put into the result, -1 × -2 - 2 = 0, so that point is on the plane.
    expect(Array.from(worldClipPlane(node))).toEqual([-1, 0, 0, -2]);
  });

  it('a saved node holds only what differs, and a copy keeps handlers but not listeners', () => {
    expect(new Node().toJSON()).toEqual({ type: 'node' });
    const update = vi.fn();
    const node = new Node({ onUpdate: update, userData: { list: [1] } });
    node.highlightAmount = 0.2;
    node.on('click', () => {});
    const copy = node.clone();
    // The update reaches the copy's handler with the copy itself, not the node it was made from.
    new Scene({ children: [copy] }).update(1, 2);
    expect(update).toHaveBeenCalledWith(copy, 1, 2);
    // `onUpdate` is an option and is copied; a listener added through `on` belongs to the original
    // alone.
    expect(copy.handlersFor('click')).toEqual([]);
    expect([copy.userData, copy.highlightAmount]).toEqual([{ list: [1] }, 0.2]);
    // The list is copied in depth, so changing it in one node leaves the other as it was.
    expect(copy.userData.list).not.toBe(node.userData.list);
  });
});

describe('instances', () => {
  const three = () => new InstancedMesh({ geometry: box(2), count: 3 });

  it('have places from 0 to the last one, and reserved ones are not drawn, copied or saved', () => {
    const mesh = three();
    expect(() => mesh.setInstance(3, {})).toThrow('InstancedMesh: instance 3 is out of range 0-2');
    // Reserving makes place 3 writable, though `count` stays 3.
    mesh.reserve(10).setInstance(3, { position: [9, 9, 9], color: 'red' });
    expect(mesh.count).toBe(3);
    const copy = mesh.clone();
    // Three instances with three colour components make 9 numbers; the red one in place 3 is left
    // behind.
    expect([copy.capacity, copy.instanceColors?.length]).toEqual([3, 9]);
    const { instanceMatrices } = mesh.toJSON();
    // 16 numbers in a matrix, for 3 instances.
    expect(instanceMatrices).toHaveLength(48);
    expect(
      () => new InstancedMesh({ geometry: box(2), count: 3, instanceMatrices: instanceMatrices as [] }),
    ).not.toThrow();
  });

  it('their box leaves out those scaled to nothing and follows the parent', () => {
    const mesh = three();
    mesh.setInstance(1, { position: [5, 0, 0], scale: [1, 2, 1] }).setInstance(2, { position: [50, 0, 0], scale: 0 });
    // `box(2)` reaches 1 from its middle, so instance 1 ends at 5 + 1 = 6 in x and 1 × 2 = 2 in y.
    // If the instance scaled to 0 counted, x would reach 50.
    expect(mesh.bounds.max.toArray()).toEqual([6, 2, 1]);
    new Group({ position: [0, 0, 7] }).add(mesh);
    // The parent's 7 is added to z without a call to `updateWorld` in between.
    expect(mesh.bounds.max.toArray()).toEqual([6, 2, 8]);
  });
});

it('a light shines along its parent, not along its own rotation', () => {
  const light = new DirectionalLight({ direction: [0, -1, 0], rotation: [1, 1, 1] });
  new Group({ rotation: [0, 0, Math.PI / 2], children: [light] }).updateWorld();
  // A quarter turn around z takes down, `[0, -1, 0]`, to `[1, 0, 0]`. The light's own rotation
  // leaves no trace.
  expect(light.worldDirection.distanceTo([1, 0, 0])).toBeLessThan(1e-6);
});

it('a data texture becomes linear unless its colour space was chosen', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const image = { data: new Uint8Array(4), width: 1, height: 1 };
  const [open, chosen] = [new Texture({ image }), new Texture({ image, colorSpace: 'srgb' })];
  new Material({ roughnessMap: open, normalMap: chosen });
  // Using `chosen` a second time must not bring a second warning.
  new Material({ normalMap: chosen });
  expect([open.colorSpace, chosen.colorSpace]).toEqual(['linear', 'srgb']);
  expect(warn).toHaveBeenCalledTimes(1);
  warn.mockRestore();
});

it('an option of a texture that is undefined is left out', () => {
  const image = { data: new Uint8Array(4), width: 1, height: 1 };
  expect(new Texture({ image, wrap: undefined }).wrap).toBe('repeat');
  const { roughnessMap } = new Material({ roughnessMap: { image, colorSpace: undefined } });
  // An undefined `colorSpace` counts as not chosen, so the data slot still makes the texture
  // linear.
  expect(roughnessMap!.colorSpace).toBe('linear');
});

it('the end of its path alone tells what a picture is', async () => {
  // The endings stand in the query and in the hash, so both count as ordinary pictures, and the
  // missing `Image` is what stops them.
  for (const url of ['/preview?of=sky.hdr', '/preview#sky.ktx2']) {
    await expect(new Texture(url).ready).rejects.toThrow('no Image support in this environment');
  }
  // Capitals and a query don't hide the ending. The different error shows that another loader was
  // taken, one that fails on a relative URL.
  await expect(new Texture('/SKY.HDR?size=2').ready).rejects.toThrow('Failed to parse URL');
});

it('the uniforms of a hook are looked at whenever they are set, one by one or all at once', () => {
  const shader = new Material({ shader: { fragment: ';', uniforms: { a: 1 } } }).shader!;
  // Replacing the whole object must convert its values too: 'red' becomes a `Color`.
  shader.uniforms = { uTint: 'red' };
  expect(shader.uniforms.uTint).toBeInstanceOf(Color);
  for (const set of [() => (shader.uniforms.uTime = 1), () => (shader.uniforms = { uTime: 1 })]) {
    expect(set).toThrow("shader uniform 'uTime' is a name tovrel2 keeps");
  }
});

it('the changed parts of a texture are known as long as its history reaches', () => {
  const texture = new Texture({ image: { data: new Uint8Array(4), width: 1, height: 1 } });
  const start = texture.version;
  texture.needsUpdate({ x: 1.5, y: 2.2, width: 3, height: 1 });
  // Edges are widened to whole pixels: x runs from 1.5 to 4.5 and becomes 1 to 5, y from 2.2 to
  // 3.2 and becomes 2 to 4.
  expect(texture.changedSince(start)).toEqual([{ x: 1, y: 2, width: 4, height: 2 }]);
  expect(texture.changedSince(texture.version)).toBeNull();
  // More changes than the history keeps, so the parts since `start` can no longer be told and the
  // answer is null.
  for (let i = 0; i < 300; i++) texture.needsUpdate({ x: 0, y: 0, width: 1, height: 1 });
  expect(texture.changedSince(start)).toBeNull();
});

it('arrow heads fit the line unless they have a size', () => {
  expect(new Lines({ geometry: segment }).arrowPixels(2)).toBe(12);
  expect(new Lines({ geometry: segment, arrows: 'both', arrowSize: 20 })).toMatchObject({
    arrowBits: 3,
    arrowSize: 20,
  });
});
