/*
 * Builds the scene tree: each node has a place relative to its parent and may carry options,
 * pointer handlers and update handlers. World matrices are not refreshed when a position, rotation
 * or scale changes. They follow when updateWorld() or updateWorldTree() runs, parents before
 * children, and the world getters read whatever was last computed. Bounds, cloning and JSON walk
 * the same tree through methods that subclasses override. add() and removeFromParent() keep the
 * parent and child links in step. At the end, a node's clip plane is brought into world space.
 */
import { checkBoolean, checkOptions, describeValue, throwTovrelError, type Hints } from '../checks';
import {
  Box3,
  Euler,
  Mat4,
  normalizeVec3,
  Quat,
  quatFromAxisAngle,
  quatFromEuler,
  quatFromMat3,
  rotationOfMat4,
  targetToMat4,
  mat3FromMat4,
  transformQuatVec3,
  Vec3,
  type Numbers,
  type QuatInput,
  type VectorInput,
} from '../math';
import { ClipPlane, type ClipPlaneOptions } from './ClipPlane';
import { Color, type ColorInput } from '../materials/Color';
import type { DragInfo, HitHandler, TooltipFunction, UpdateHandler } from './interaction';
import { NODE_HINTS, NODE_OPTIONS, type NodeOptions } from './nodeOptions';
import { outlineToJSON, parseOutline, type Outline, type OutlineInput } from './outline';

export type NodeEvent = 'hover' | 'click';

/**
 * Shared by all nodes and must not be changed: rotate() copies an axis before normalizing it, and
 * lookAt() clones the up axis because it may overwrite it.
 */
const X_AXIS = new Vec3(1, 0, 0);
const Y_AXIS = new Vec3(0, 1, 0);
const Z_AXIS = new Vec3(0, 0, 1);
/**
 * Scratch values for translate() and rotate(), valid just within one call.
 */
const scratchVector = new Vec3();
const scratchQuat = new Quat();

/** Whatever stands in a scene: a place, what is under it, and how it answers the pointer. */
export class Node {
  // Bundling shortens the names of classes, and messages show them: each class keeps its own.
  static readonly name: string = 'Node';
  static readonly type: string = 'node';
  /**
   * The constructor reads this from the class being built, so a subclass with options of its own
   * has to list the inherited ones too.
   */
  static readonly OPTIONS: readonly string[] = NODE_OPTIONS;
  static readonly HINTS: Hints = {};

  name = '';
  visible = true;
  pickable = true;
  /**
   * When false, world updates leave `matrix` as it is, and position, rotation and scale have no
   * effect until updateMatrix() is called by hand.
   */
  matrixAutoUpdate = true;
  userData: Record<string, unknown> = {};
  tooltip: TooltipFunction | null = null;
  highlightWhole = false;
  /** How much of the highlight's colour shows, from 0 to 1, in place of what is usual. */
  highlightAmount: number | null = null;
  onHover: HitHandler | null = null;
  onClick: HitHandler | null = null;
  onDrag: ((drag: DragInfo) => void) | null = null;
  /**
   * Asked for each camera. A false answer hides the node and everything below it from that camera.
   */
  showFrom: ((camera: Node) => boolean) | null = null;
  /** An element that the view keeps at the node while it is shown. */
  overlay: Element | null = null;
  readonly matrix = new Mat4();
  /**
   * Stale after a move until updateWorld() or updateWorldTree() has run.
   */
  readonly worldMatrix = new Mat4();

  #parent: Node | null = null;
  #children: Node[] = [];
  #position = new Vec3();
  /**
   * The rotation and the quaternion are two forms of one orientation, tied together in the
   * constructor. updateMatrix() reads the quaternion alone.
   */
  #rotation = new Euler();
  #quaternion = new Quat();
  #scale = new Vec3(1, 1, 1);
  #highlight: Color | false | null = null;
  #clip: ClipPlane | null = null;
  #outline: Outline | null = null;
  #handlers: Record<NodeEvent, Set<HitHandler> | null> = { hover: null, click: null };
  #updateHandlers: UpdateHandler[] = [];

  /**
   * Fields of a subclass get their initial values after this returns. A subclass therefore applies
   * its own options in its own constructor, as Label does with `text`; set from here, they would
   * be overwritten.
   */
  constructor(options: NodeOptions = {}) {
    const type = this.constructor as typeof Node;
    checkOptions(this.ownerName, options, type.OPTIONS, { ...NODE_HINTS, ...type.HINTS });
    // Tied before the options are applied, or a `rotation` option would not reach the quaternion
    // that the matrix is composed from.
    this.#rotation.onChange = () => {
      quatFromEuler(this.#quaternion, this.#rotation.x, this.#rotation.y, this.#rotation.z);
    };
    this.#quaternion.onChange = () => {
      this.#rotation.setFromQuat(this.#quaternion);
    };
    this.#applyNodeOptions(options ?? {});
  }

  #applyNodeOptions(options: NodeOptions): void {
    const { name, position, rotation, quaternion, scale, userData, onUpdate } = options;
    if (name !== undefined) this.name = String(name);
    if (position !== undefined) this.position = position;
    if (rotation !== undefined) this.rotation = rotation;
    // Comes after the rotation, so the quaternion wins when both are given.
    if (quaternion !== undefined) this.quaternion = quaternion;
    if (scale !== undefined) this.scale = scale;
    for (const key of ['visible', 'pickable', 'matrixAutoUpdate'] as const) {
      // Converted rather than checked: 0 or an empty string becomes false. `highlightWhole` below
      // is checked instead.
      if (options[key] !== undefined) this[key] = Boolean(options[key]);
    }
    if (userData !== undefined) this.userData = userData;
    // Takes one handler or an array of them. It calls the private method because assigning to
    // `onUpdate` throws.
    if (onUpdate != null) for (const handler of [onUpdate].flat()) this.#addUpdateHandler(handler as UpdateHandler);
    for (const key of ['tooltip', 'onHover', 'onClick', 'showFrom', 'onDrag'] as const) {
      const value: unknown = options[key];
      if (value == null) continue;
      if (typeof value !== 'function') {
        throwTovrelError(this.ownerName, `'${key}' must be a function, got ${describeValue(value)}`);
      }
      Object.assign(this, { [key]: value });
    }
    if (options.highlight != null) this.highlight = options.highlight;
    if (options.highlightWhole !== undefined) {
      this.highlightWhole = checkBoolean(this.ownerName, 'highlightWhole', options.highlightWhole);
    }
    if (options.clip != null) this.clip = options.clip;
    if (options.outline != null) this.outline = options.outline;
    for (const child of options.children ?? []) this.add(child);
  }

  /** The name in messages. */
  protected get ownerName(): string {
    return this.constructor.name;
  }
  get type(): string {
    return (this.constructor as typeof Node).type;
  }

  get position(): Vec3 {
    // This is the live vector, so `node.position.x = 1` moves the node. The setter copies into it
    // and keeps the same object, so references to it stay good.
    return this.#position;
  }
  set position(value: VectorInput) {
    this.#position.copy(value, this.ownerName);
  }
  get scale(): Vec3 {
    return this.#scale;
  }
  set scale(value: VectorInput) {
    this.#scale.copy(value, this.ownerName);
  }
  get rotation(): Euler {
    return this.#rotation;
  }
  set rotation(value: Euler | Numbers) {
    this.#rotation.copy(value, this.ownerName);
  }
  get quaternion(): Quat {
    return this.#quaternion;
  }
  set quaternion(value: QuatInput) {
    // Brought to length 1 so that the length of the given quaternion does not distort the matrix.
    this.#quaternion.copy(value, this.ownerName).normalize();
  }

  updateMatrix(): this {
    this.matrix.compose(this.#position, this.#quaternion, this.#scale);
    return this;
  }

  #updateOwnWorld(): void {
    if (this.matrixAutoUpdate) this.updateMatrix();
    // Takes the parent's world matrix as it stands, so the parent has to be done first. Without
    // turning or scaling, a child at x = 3 under a parent at x = 2 ends at x = 5.
    if (this.#parent) this.worldMatrix.multiplyMatrices(this.#parent.worldMatrix, this.matrix);
    else this.worldMatrix.copy(this.matrix);
  }

  /** Brings the world matrices of all ancestors and of everything below up to date. */
  updateWorld(): this {
    const ancestors: Node[] = [];
    // Collected from the nearest upwards, then run in reverse so that the root comes first. Other
    // branches below the ancestors are not refreshed.
    for (let node = this.#parent; node; node = node.#parent) ancestors.push(node);
    for (const ancestor of ancestors.toReversed()) ancestor.#updateOwnWorld();
    return this.updateWorldTree();
  }
  /** The same for the node and everything below, the parent being up to date. */
  updateWorldTree(): this {
    this.#updateOwnWorld();
    for (const child of this.#children) child.updateWorldTree();
    return this;
  }

  get worldPosition(): Vec3 {
    return this.worldMatrix.getPosition();
  }
  get worldQuaternion(): Quat {
    return quatFromMat3(new Quat(), rotationOfMat4(this.worldMatrix)).normalize();
  }
  get worldScale(): Vec3 {
    return this.worldMatrix.getScale();
  }

  /** Along the node's own axes. */
  translate(x: number, y: number, z: number): this {
    // The step is turned by the node's quaternion but not scaled by it. After a quarter turn about
    // z, translateX(2) adds 2 to the y position.
    this.#position.add(transformQuatVec3(scratchVector, [x, y, z], this.#quaternion));
    return this;
  }
  translateX(distance: number): this {
    return this.translate(distance, 0, 0);
  }
  translateY(distance: number): this {
    return this.translate(0, distance, 0);
  }
  translateZ(distance: number): this {
    return this.translate(0, 0, distance);
  }

  /** About an axis of the node's own. */
  rotate(axis: VectorInput, angle: number): this {
    scratchVector.copy(axis, this.ownerName).normalize();
    // Multiplying on the right turns about the node's own axes; on the left it would turn about
    // the parent's.
    this.#quaternion.multiply(quatFromAxisAngle(scratchQuat, scratchVector, angle));
    return this;
  }
  rotateX(angle: number): this {
    return this.rotate(X_AXIS, angle);
  }
  rotateY(angle: number): this {
    return this.rotate(Y_AXIS, angle);
  }
  rotateZ(angle: number): this {
    return this.rotate(Z_AXIS, angle);
  }

  /** Turns the node so that its −Z axis points at the target. */
  lookAt(target: Node | VectorInput, up?: VectorInput): this {
    // A target node is brought up to date first, because its world position may be stale.
    const goal = target instanceof Node ? target.updateWorld().worldPosition : Vec3.fromInput(target, this.ownerName);
    const upward = up === undefined ? Y_AXIS.clone() : Vec3.fromInput(up, `${this.ownerName}.lookAt() up`).normalize();
    this.updateWorld();
    const position = this.worldPosition;
    // At the same spot there is no direction to normalize, so the orientation stays as it was.
    if (position.equals(goal, 1e-9)) return this;
    const direction = goal.clone().sub(position).normalize();
    // Looking along the upward direction leaves no side to call up.
    if (Math.abs(direction.dot(upward)) > 0.9999) upward.copy(Math.abs(upward.y) > 0.9 ? [0, 0, -1] : Y_AXIS);
    const matrix = targetToMat4(new Float32Array(16), position, goal, upward);
    const turned = quatFromMat3(new Quat(), mat3FromMat4(new Float32Array(9), matrix));
    // `turned` is an orientation in the world, but the node stores one relative to its parent.
    // World is parent times local, so the parent's inverse goes on the left. `worldQuaternion` is
    // a fresh object, so inverting it does not touch the parent.
    if (this.#parent) turned.premultiply(this.#parent.worldQuaternion.invert());
    // The world matrix still has the old orientation after this; it follows at the next update.
    this.quaternion = turned;
    return this;
  }

  get parent(): Node | null {
    return this.#parent;
  }
  get children(): Node[] {
    // The live array, not a copy. Changing it directly would leave the children's parent links
    // wrong; use add() and remove().
    return this.#children;
  }
  get root(): Node {
    return this.#parent ? this.#parent.root : this;
  }

  add<Added extends Node>(node: Added, ...more: Node[]): Added {
    const nodes = [node, ...more];
    if (node === undefined) {
      const text = 'add() needs a node to add - add(new Mesh({...})), or add(...nodes) for several';
      throwTovrelError(this.ownerName, text);
    }
    // Every value is checked before the first one is attached, so something that is not a node
    // leaves the tree unchanged.
    for (const added of nodes) checkIsNode(added);
    for (const added of nodes) {
      if (added === this) throwTovrelError(this.ownerName, "can't add a node to itself");
      // A loop would make walks such as updateWorldTree() and `root` recurse without end.
      for (let above = this.#parent; above; above = above.#parent) {
        if (above !== added) continue;
        throwTovrelError(this.ownerName, "can't add an ancestor as a child - that would make a loop");
      }
      // A node has one parent, so adding it here takes it out of its old one. Adding a present
      // child again moves it to the end of the list.
      added.removeFromParent();
      added.#parent = this;
      this.#children.push(added);
    }
    return node;
  }
  remove(...nodes: Node[]): this {
    // Nodes that are not direct children are passed over without an error.
    for (const node of nodes) if (node.#parent === this) node.removeFromParent();
    return this;
  }
  removeFromParent(): this {
    if (!this.#parent) return this;
    const siblings = this.#parent.#children;
    siblings.splice(siblings.indexOf(this), 1);
    this.#parent = null;
    return this;
  }

  /** The callback may add and remove nodes. */
  traverse(callback: (node: Node) => void): void {
    callback(this);
    // The copy is taken after the callback has run on this node, so children added there are
    // visited too. A sibling removed during the loop is still visited.
    for (const child of this.#children.slice()) child.traverse(callback);
  }
  find(name: string): Node | undefined {
    // Tests the node itself first, then goes depth first, so with duplicate names the first in
    // tree order wins.
    if (this.name === name) return this;
    for (const child of this.#children) {
      const found = child.find(name);
      if (found) return found;
    }
    return undefined;
  }
  findAll(predicate: (node: Node) => boolean): Node[] {
    const found: Node[] = [];
    this.traverse((node) => {
      if (predicate(node)) found.push(node);
    });
    return found;
  }

  get highlight(): Color | false | null {
    return this.#highlight;
  }
  set highlight(value: ColorInput | boolean | null | undefined) {
    if (value === true) {
      const text = "'highlight' is a colour, false for no tint, or null to use the View's - got true";
      throwTovrelError(this.ownerName, text);
    }
    // `false` and null stay apart: null and undefined leave the colour to the View, while `false`
    // means no tint.
    this.#highlight = value == null ? null : value === false ? false : Color.fromInput(value, this.ownerName);
  }
  get clip(): ClipPlane | null {
    return this.#clip;
  }
  set clip(value: ClipPlane | ClipPlaneOptions | null | undefined) {
    this.#clip = value == null ? null : ClipPlane.fromInput(value, this.ownerName);
  }
  get outline(): Outline | null {
    return this.#outline;
  }
  set outline(value: OutlineInput | null | undefined) {
    this.#outline = parseOutline(this.ownerName, value);
  }

  /** Returns what takes the handler off again. */
  on(event: NodeEvent, callback: HitHandler): () => void {
    if (event !== 'hover' && event !== 'click') {
      const drag = event === 'drag' ? ' - a drag has one handler: onDrag' : '';
      throwTovrelError(this.ownerName, `on() listens for 'hover' or 'click', got ${describeValue(event)}${drag}`);
    }
    if (typeof callback !== 'function') {
      throwTovrelError(this.ownerName, `on('${event}', fn) needs a function, got ${describeValue(callback)}`);
    }
    const handlers = (this.#handlers[event] ??= new Set());
    // A set keeps the same function once per event. If it was added twice, either of the returned
    // functions takes it off.
    handlers.add(callback);
    return () => handlers.delete(callback);
  }
  handlersFor(event: NodeEvent): HitHandler[] {
    const own = event === 'hover' ? this.onHover : this.onClick;
    // The handler property comes first, then those from on() in the order they were added. The
    // array is new, so a handler may take itself off while the list is run.
    return [...(own ? [own] : []), ...(this.#handlers[event] ?? [])];
  }
  /** What the pointer can do here: 1 click, 2 hover, 4 tooltip, 8 drag, 16 one with everything below. */
  get pointerBits(): number {
    // The sizes are tested because a set stays behind when its last handler goes. A node with
    // onClick and a tooltip gives 1 + 4 = 5.
    return (
      (this.onClick || this.#handlers.click?.size ? 1 : 0) |
      (this.onHover || this.#handlers.hover?.size ? 2 : 0) |
      (this.tooltip ? 4 : 0) |
      (this.onDrag ? 8 : 0) |
      (this.highlightWhole ? 16 : 0)
    );
  }

  /** Adds a handler that runs before each frame; returns what takes it off again. */
  get onUpdate(): (handler: UpdateHandler) => () => void {
    return (handler) => this.#addUpdateHandler(handler);
  }
  set onUpdate(_handler: unknown) {
    const text = 'node.onUpdate((node, dt, t) => {}) adds a handler (a node can have several)';
    throwTovrelError(this.ownerName, `call onUpdate rather than assigning it - ${text}`);
  }
  #addUpdateHandler(handler: UpdateHandler): () => void {
    if (typeof handler !== 'function') {
      const got = describeValue(handler);
      throwTovrelError(this.ownerName, `onUpdate expects a function (node, dt, t) => {}, got ${got}`);
    }
    // An entry of its own: the same handler may be there twice.
    const entry: UpdateHandler = (...values) => handler(...values);
    this.#updateHandlers.push(entry);
    return () => {
      // Compares the wrapper rather than the handler, so one of two equal handlers can go while
      // the other stays.
      this.#updateHandlers = this.#updateHandlers.filter((other) => other !== entry);
    };
  }
  get hasHandlers(): boolean {
    return this.#updateHandlers.length > 0;
  }
  runHandlers(dt: number, t: number): void {
    // Runs over a copy, so a handler may add or remove others; the change takes effect at the next
    // run.
    for (const handler of this.#updateHandlers.slice()) handler(this, dt, t);
  }

  shownTo(camera: Node): boolean {
    // Answers for this node alone: a hidden ancestor is not considered here.
    return this.visible && (!this.showFrom || Boolean(this.showFrom(camera)));
  }
  eachShownTo(camera: Node, callback: (node: Node) => void): void {
    // A hidden node ends the walk for its whole branch, even where a child is visible. Unlike
    // traverse(), the loop below runs over the live list, so the callback should not add or remove
    // siblings.
    if (!this.shownTo(camera)) return;
    callback(this);
    for (const child of this.#children) child.eachShownTo(camera, callback);
  }

  /** Around everything here and below, shown or not. */
  get bounds(): Box3 {
    const box = new Box3();
    // The matrices come first because the boxes are measured in world space. The return values are
    // ignored, so an override has to widen the given box in place.
    this.updateWorld().traverse((node) => node.expandExactBounds(box));
    return box;
  }
  boundsFrom(camera: Node): Box3 {
    const box = new Box3();
    // Starts at this node, so ancestors hidden from the camera do not empty the result.
    this.updateWorld().eachShownTo(camera, (node) => node.expandExactBounds(box));
    return box;
  }
  /** As `bounds`, but a box may be larger than what is in it. */
  get quickBounds(): Box3 {
    const box = new Box3();
    this.updateWorld().traverse((node) => node.expandBounds(box));
    return box;
  }
  expandBounds(box: Box3): Box3 {
    // A plain node has no extent and adds nothing; a Group with no children therefore leaves the
    // box empty.
    return box;
  }
  expandExactBounds(box: Box3): Box3 {
    return this.expandBounds(box);
  }

  /** The options that make the same node again. */
  cloneOptions(): NodeOptions {
    // Holds what the constructor accepts, so an override has to return options valid for its own
    // class. User data, update handlers and children are left to clone().
    const { name, visible, pickable, tooltip, highlight, highlightWhole, onHover, onClick, showFrom, onDrag } = this;
    return {
      name,
      position: this.#position.toArray(),
      quaternion: this.#quaternion.toArray(),
      scale: this.#scale.toArray(),
      visible,
      pickable,
      tooltip,
      highlight,
      highlightWhole,
      onHover,
      onClick,
      showFrom,
      clip: this.#clip && (this.#clip.toJSON() as ClipPlaneOptions),
      onDrag,
      outline: this.#outline && (outlineToJSON(this.#outline) as OutlineInput),
    };
  }

  clone({ deep = true }: { deep?: boolean } = {}): this {
    // Calls the constructor of the actual class, so a clone of a Label is a Label.
    const copy = new (this.constructor as new (options: NodeOptions) => this)(this.cloneOptions());
    // A deep copy, which throws if the user data holds a function.
    copy.userData = structuredClone(this.userData);
    copy.highlightAmount = this.highlightAmount;
    copy.matrixAutoUpdate = this.matrixAutoUpdate;
    // A matrix set by hand cannot be derived from position, rotation and scale, so it is copied as
    // well.
    if (!this.matrixAutoUpdate) copy.matrix.copy(this.matrix);
    // The functions are shared but the list is not, so taking a handler off the original leaves
    // the copy's in place. runHandlers() passes the node it runs on, so the copy's handlers get
    // the copy.
    copy.#updateHandlers = [...this.#updateHandlers];
    if (deep) for (const child of this.#children) copy.add(child.clone());
    return copy;
  }

  /** What differs from a new node. Functions are never saved. */
  toJSON(): Record<string, unknown> {
    const json: Record<string, unknown> = { type: this.type };
    if (this.name !== '') json.name = this.name;
    if (!this.#position.equals(0)) json.position = this.#position.toArray();
    if (this.#rotation.toArray().some((angle) => angle !== 0)) json.rotation = this.#rotation.toArray();
    if (!this.#scale.equals(1)) json.scale = this.#scale.toArray();
    // These three are true by default, so they are written just when false.
    for (const key of ['visible', 'pickable', 'matrixAutoUpdate'] as const) if (!this[key]) json[key] = false;
    // A highlight of `false` is kept, because it differs from the default null.
    if (this.#highlight !== null) json.highlight = this.#highlight && this.#highlight.getStyle();
    if (this.highlightWhole) json.highlightWhole = true;
    if (this.#clip) json.clip = this.#clip.toJSON();
    if (this.#outline) json.outline = outlineToJSON(this.#outline);
    // The JSON holds the same object, not a copy, so changing it also changes the node's.
    if (Object.keys(this.userData).length > 0) json.userData = this.userData;
    // Merged late, so a key from a subclass replaces the same key written above.
    Object.assign(json, this.jsonOptions());
    if (this.#children.length > 0) json.children = this.#children.map((child) => child.toJSON());
    return json;
  }
  protected jsonOptions(): Record<string, unknown> {
    return {};
  }

  dispose(): void {
    // Passes the call down the tree. The children stay attached.
    for (const child of this.#children) child.dispose();
  }
}

function checkIsNode(value: unknown): void {
  if (value instanceof Node) return;
  // A plain object with a `type`, such as the output of toJSON(), gets an error that points to
  // create() instead of the general one.
  const type = typeof value === 'object' && value !== null && 'type' in value ? (value.type as string) : undefined;
  if (type !== undefined) {
    const text = `build one from a description with add(create({ type: '${type}', ... }))`;
    throwTovrelError('Node', `add() takes nodes - ${text}`);
  }
  throwTovrelError('Node', `add() expects nodes, got ${describeValue(value)}`);
}

/** A node that only holds others. */
export class Group extends Node {
  static override readonly name: string = 'Group';
  static override readonly type: string = 'group';
}

/** The node's clip plane in the world, as [x, y, z, w]: what has a positive distance from it is cut away. */
export function worldClipPlane(node: Node & { readonly clip: ClipPlane }, out = new Float32Array(4)): Float32Array {
  const { normal, offset } = node.clip;
  const m = node.worldMatrix;
  // Cloned because normalize() works in place and the clip plane must keep its own normal. The
  // offset is thus measured along a vector of length 1.
  const local = normal.clone().normalize();
  const point = local.clone().multiplyScalar(offset).applyMatrix4(m);
  const column = (c: number) => new Vec3(m[4 * c], m[4 * c + 1], m[4 * c + 2]);
  const [c0, c1, c2] = [column(0), column(1), column(2)];
  // The columns' cross products turn normals rightly under any scale; a mirrored node needs the other sign.
  const cofactors = [c1.clone().cross(c2), c2.clone().cross(c0), c0.clone().cross(c1)] as const;
  // The dot product is the determinant, negative for a mirrored node. With scale [-1, 1, 1] it is
  // -1, and a normal along x correctly becomes (-1, 0, 0).
  const side = c0.dot(cofactors[0]) < 0 ? -1 : 1;
  const world = new Vec3();
  // With scale [2, 1, 1], a normal along (1, 1, 0) turns towards (1, 2, 0), still at right angles
  // to the stretched plane. The matrix itself would give (2, 1, 0).
  cofactors.forEach((cofactor, i) => world.add(cofactor.multiplyScalar(local[i]! * side)));
  normalizeVec3(world, world);
  out.set(world);
  // Chosen so that `point` has distance 0. With normal x, offset 2 and the node at x = 3, the
  // plane is [1, 0, 0, -5]: x = 6 gives 1 and is cut away, x = 4 gives -1 and stays.
  out[3] = -world.dot(point);
  return out;
}
