/*
 * Turns, zooms and pans a camera from pointer and wheel events, and keeps it moving between them.
 * Presses and moves are tracked per pointer; a drag goes either straight to the camera or, while
 * `update` is being called each frame, into a backlog that `update` works off. Turning also
 * records a speed, with which the camera glides after release. Yaw, pitch and distance are not
 * stored: they are read from the camera's position and target for each change and written back
 * within the limits, so the camera may also be moved from elsewhere.
 */
import { checkEnum, checkNumber, checkOptions, describeValue, throwTovrelError, type Hints } from '../../core/checks';
import { Vec3 } from '../../core/math';
import { OrthographicCamera, type Camera } from './cameras';

/**
 * The usual pitch limits end 0.001 short of straight up and down. Exactly above the target the
 * offset has no level part, and the yaw could not be read back from it.
 */
const SETTINGS = {
  enabled: true,
  /** In `map` every drag pans. */
  mode: 'orbit' as 'orbit' | 'map',
  /** Radians for each CSS pixel. */
  rotateSpeed: 0.005,
  /** The part by which one turn of the wheel changes the distance. */
  zoomSpeed: 0.1,
  zoom: true,
  /** The point under the pointer stays there. */
  zoomToCursor: true,
  pan: true,
  /** Seconds in which the camera catches up with a drag. */
  smoothing: 0.05,
  /** True, or a speed in radians per second. */
  autoRotate: false as boolean | number,
  minDistance: 0.1,
  maxDistance: Infinity,
  minPitch: 0.001 - Math.PI / 2,
  maxPitch: Math.PI / 2 - 0.001,
};
export type OrbitOptions = Partial<typeof SETTINGS> & { inertia?: boolean | number };

const OWNER = 'OrbitControl';
const USUAL_INERTIA = 0.85;
/** A press that moves so many CSS pixels is a drag, and no click. */
export const DRAG_PIXELS = 4;
const RESTED_MS = 80;
/** The loop runs while the last step is not older. */
const RUNNING_MS = 100;
const FASTEST_GLIDE = 4;

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

interface Spherical {
  yaw: number;
  pitch: number;
  distance: number;
}
export interface PointerHandlers {
  down: (event: PointerEvent) => void;
  move: (event: PointerEvent) => void;
  up: (event: PointerEvent) => void;
}

/**
 * Spread into a new object wherever it is used, because drags add to `#backlog` in place.
 */
const NO_BACKLOG = { yaw: 0, pitch: 0, x: 0, y: 0 };

/**
 * Runs before anything is assigned. An option that is undefined is passed over and keeps its
 * default.
 */
function checkSettings(options: OrbitOptions): void {
  const number = (key: keyof OrbitOptions, min: number, max?: number, above?: boolean) => {
    if (options[key] !== undefined) checkNumber(OWNER, key, options[key], min, max, above);
  };
  if (options.mode !== undefined) checkEnum(OWNER, 'mode', options.mode, ['orbit', 'map']);
  number('rotateSpeed', 0);
  number('zoomSpeed', 0);
  // Inertia stays below 1 so that a glide fades out.
  if (typeof options.inertia !== 'boolean') number('inertia', 0, 0.99);
  number('smoothing', 0, 1);
  const { autoRotate } = options;
  // Negative speeds pass: they turn the other way.
  if (autoRotate !== undefined && typeof autoRotate !== 'boolean' && !Number.isFinite(autoRotate)) {
    const got = describeValue(autoRotate);
    throwTovrelError(OWNER, `'autoRotate' is true, false or a speed in radians per second, got ${got}`);
  }
  number('minDistance', 0);
  number('maxDistance', 0, Infinity, true);
  number('minPitch', -Math.PI / 2, Math.PI / 2);
  number('maxPitch', -Math.PI / 2, Math.PI / 2);
}

/** Lets people turn a camera around its target, zoom and pan, by mouse and by touch. */
export class OrbitControl {
  static readonly OPTIONS: readonly string[] = [
    'enabled',
    'mode',
    'rotateSpeed',
    'zoomSpeed',
    'zoom',
    'zoomToCursor',
    'pan',
    'inertia',
    'smoothing',
    'autoRotate',
    'minDistance',
    'maxDistance',
    'minPitch',
    'maxPitch',
  ];
  static readonly HINTS: Hints = {
    enableDamping: "use 'inertia' (0 to turn it off)",
    enableRotate: "use mode: 'map' to make dragging pan instead of turning",
    rotate: "use mode: 'map' to make dragging pan instead of turning",
    enableZoom: "use 'zoom'",
    enablePan: "use 'pan'",
    screenSpacePanning: 'panning always follows the screen',
    dampingFactor: "use 'smoothing' (seconds to catch up with a drag) or 'inertia' (the glide after it)",
    target: 'set camera.target - the control orbits around it',
  };

  enabled = SETTINGS.enabled;
  mode = SETTINGS.mode;
  rotateSpeed = SETTINGS.rotateSpeed;
  zoomSpeed = SETTINGS.zoomSpeed;
  zoom = SETTINGS.zoom;
  zoomToCursor = SETTINGS.zoomToCursor;
  pan = SETTINGS.pan;
  smoothing = SETTINGS.smoothing;
  autoRotate = SETTINGS.autoRotate;
  minDistance = SETTINGS.minDistance;
  maxDistance = SETTINGS.maxDistance;
  minPitch = SETTINGS.minPitch;
  maxPitch = SETTINGS.maxPitch;
  #inertia = USUAL_INERTIA;

  /** In the order in which they were pressed. */
  readonly #pointers = new Map<number, { x: number; y: number }>();
  /**
   * `#move` stores new objects in the map, so this one keeps the place of the press.
   */
  #pressedAt = { x: 0, y: 0 };
  /**
   * The distance between the first two pointers in CSS pixels, 0 while there are fewer than two.
   */
  #pinch = 0;
  #pans = false;
  #dragged = false;
  /**
   * Radians per second.
   */
  #glide = { yaw: 0, pitch: 0 };
  /** What was dragged and is not shown yet. */
  #backlog = { ...NO_BACKLOG };
  #turnedAt = 0;
  /**
   * -Infinity means that no step was made yet, so drags act at once.
   */
  #steppedAt = -Infinity;
  /**
   * Two controllers, so that the pointer events can be handed over while wheel and context menu
   * stay here.
   */
  readonly #pointerListeners = new AbortController();
  readonly #listeners = new AbortController();

  constructor(
    public camera: Camera,
    readonly element: HTMLElement,
    options: OrbitOptions = {},
  ) {
    checkOptions(OWNER, options, OrbitControl.OPTIONS, OrbitControl.HINTS);
    if (typeof camera !== 'object' || camera === null || !('target' in camera)) {
      throwTovrelError(OWNER, 'expects a camera, e.g. new OrbitControl(view.camera, view.canvas)');
    }
    checkSettings(options);
    // The assignment goes through the `inertia` setter, which turns true into 0.85 and false into
    // 0.
    for (const [key, value] of Object.entries(options)) if (value !== undefined) Object.assign(this, { [key]: value });
    // Checked on the final values, as one limit may be given alone: `maxDistance: 0.05` clashes
    // with the default `minDistance` of 0.1.
    for (const [least, most] of [
      ['minDistance', 'maxDistance'],
      ['minPitch', 'maxPitch'],
    ] as const) {
      if (this[least] <= this[most]) continue;
      throwTovrelError(OWNER, `'${least}' (${this[least]}) is more than '${most}' (${this[most]})`);
    }
    camera.target ??= [0, 0, 0];
    this.#listen();
  }

  #listen(): void {
    const { element } = this;
    // Otherwise the browser may take a touch drag for scrolling and cancel the pointer.
    element.style.touchAction = 'none';
    const { signal } = this.#pointerListeners;
    element.addEventListener('pointerdown', this.#press, { signal });
    element.addEventListener('pointermove', this.#move, { signal });
    element.addEventListener('pointerup', this.#release, { signal });
    element.addEventListener('pointercancel', this.#release, { signal });
    // The capture phase comes before the click listeners of child elements, so a drag that ends on
    // one does not click it.
    element.addEventListener('click', this.#dropClickAfterDrag, { signal, capture: true });
    const others = { signal: this.#listeners.signal };
    // Only a listener that is not passive can keep the page from scrolling.
    element.addEventListener('wheel', this.#wheel, { ...others, passive: false });
    element.addEventListener('contextmenu', (event) => this.enabled && this.pan && event.preventDefault(), others);
  }

  /** The caller decides from now on which presses are the control's. */
  handOverPointer(): PointerHandlers {
    // This also removes the click listener, so from here on clicks after a drag are no longer
    // dropped by the control.
    this.#pointerListeners.abort();
    return { down: this.#press, move: this.#move, up: this.#release };
  }
  dispose(): void {
    this.#pointerListeners.abort();
    this.#listeners.abort();
    this.element.style.touchAction = '';
  }

  get inertia(): number {
    return this.#inertia;
  }
  set inertia(value: number | boolean) {
    this.#inertia = typeof value === 'number' ? value : value ? USUAL_INERTIA : 0;
  }
  get target(): Vec3 {
    return (this.camera.target ??= new Vec3());
  }

  /** Where the camera stands around its target. */
  get spherical(): Spherical {
    const offset = this.camera.position.clone().sub(this.target);
    const distance = offset.len();
    // On the target itself there is no direction to read, and the division below would give NaN.
    if (distance === 0) return { yaw: 0, pitch: 0, distance: this.minDistance };
    // Yaw 0 is on the +z side and grows towards +x: an offset of (5, 0, 0) has yaw π/2. The clamp
    // catches rounding just above 1, for which `asin` gives NaN.
    return { yaw: Math.atan2(offset.x, offset.z), pitch: Math.asin(clamp(offset.y / distance, -1, 1)), distance };
  }
  set spherical({ yaw, pitch, distance }: Spherical) {
    const tilt = clamp(pitch, this.minPitch, this.maxPitch);
    // The distance limits apply to the height of an orthographic camera instead, in `zoomBy`.
    const away =
      this.camera instanceof OrthographicCamera ? distance : clamp(distance, this.minDistance, this.maxDistance);
    const level = Math.cos(tilt) * away;
    // With yaw 0, pitch π/6 and distance 10 the offset is (0, 5, 8.66).
    const offset = [level * Math.sin(yaw), Math.sin(tilt) * away, level * Math.cos(yaw)];
    this.camera.position.copy(this.target).add(offset);
  }

  rotate(yaw: number, pitch: number): void {
    const now = this.spherical;
    this.spherical = { yaw: now.yaw + yaw, pitch: now.pitch + pitch, distance: now.distance };
  }

  zoomBy(factor: number): void {
    const { camera } = this;
    if (camera instanceof OrthographicCamera) {
      // The floor of 0.0001 keeps the height above 0 even when `minDistance` is 0.
      camera.height = Math.min(this.maxDistance, Math.max(this.minDistance, 0.0001, camera.height * factor));
      return;
    }
    const now = this.spherical;
    this.spherical = { ...now, distance: now.distance * factor };
  }

  /** The point at this place of the view, from -1 to 1, stays where it is. */
  zoomAt(factor: number, x: number, y: number): void {
    const halfHeight = () => this.camera.viewHeightAt(this.spherical.distance) / 2;
    // Measured before and after, so a zoom stopped by a limit shifts nothing. If the half height
    // goes from 5 to 4.5, a pointer at the top edge (y = 1) shifts the camera up by 0.5, and the
    // edge still shows the point 5 above the old centre.
    const before = halfHeight();
    this.zoomBy(factor);
    const gone = before - halfHeight();
    if (gone !== 0) this.#shift(x * this.camera.aspect * gone, y * gone);
  }

  /** The scene follows a pointer that moved so many CSS pixels. */
  panBy(dx: number, dy: number): void {
    // With 10 units over 500 pixels a pixel is 0.02, so a drag of 50 pixels moves 1 unit. An
    // element without height counts as 1 pixel high to avoid dividing by 0.
    const pixel = this.camera.viewHeightAt(this.spherical.distance) / (this.element.clientHeight || 1);
    this.#shift(-dx * pixel, dy * pixel);
  }

  /** Moves camera and target along the picture. */
  #shift(right: number, up: number): void {
    // The matrix is brought up to date first, since a zoom may just have moved the camera. Its
    // first and second columns are the directions right and up of the picture.
    const m = this.camera.updateWorld().worldMatrix;
    const axis = (column: number) => new Vec3(m[column], m[column + 1], m[column + 2]).normalize();
    const shift = axis(0).multiplyScalar(right).add(axis(4).multiplyScalar(up));
    this.camera.position.add(shift);
    // Moving both by the same vector leaves yaw, pitch and distance as they were.
    this.target.add(shift);
  }

  readonly #press = (event: PointerEvent): void => {
    if (!this.enabled) return;
    const right = event.pointerType === 'mouse' && event.button === 2;
    // Touch and pen pass; of the mouse buttons only left and right do.
    if (event.pointerType === 'mouse' && event.button !== 0 && !right) return;
    if (right && !this.pan) return;
    capturePointer(this.element, event.pointerId);
    const place = { x: event.clientX, y: event.clientY };
    this.#pointers.set(event.pointerId, place);
    this.#pressedAt = place;
    this.#dragged = false;
    this.#glide = { yaw: 0, pitch: 0 };
    this.#turnedAt = performance.now();
    this.#pinch = this.#pinchDistance();
    this.#pans = right || this.mode === 'map';
    // In `map` mode without `pan` a drag has nothing to do. With the pointer forgotten, `#move`
    // returns early.
    if (this.#pans && !this.pan) this.#pointers.delete(event.pointerId);
  };

  readonly #move = (event: PointerEvent): void => {
    const last = this.#pointers.get(event.pointerId);
    if (!last || !this.enabled) return;
    const { clientX: x, clientY: y } = event;
    const [dx, dy] = [x - last.x, y - last.y];
    this.#pointers.set(event.pointerId, { x, y });
    // Measured from the press, not along the way, and once true it stays so if the pointer comes
    // back. Smaller moves already turn the camera; only the click and the glide depend on this.
    this.#dragged ||= Math.hypot(x - this.#pressedAt.x, y - this.#pressedAt.y) >= DRAG_PIXELS;
    if (this.#pointers.size > 1) this.#pinchTo(dx, dy);
    else if (this.#pans) this.#dragPan(dx, dy);
    else this.#dragTurn(-dx * this.rotateSpeed, dy * this.rotateSpeed);
  };

  #pinchTo(dx: number, dy: number): void {
    const distance = this.#pinchDistance();
    // Fingers that go from 100 to 125 pixels apart give a factor of 0.8, which brings the camera
    // nearer.
    if (this.zoom && this.#pinch > 0 && distance > 0) this.zoomBy(this.#pinch / distance);
    this.#pinch = distance;
    // Each of the two fingers reports its own way.
    if (this.pan) this.panBy(dx / 2, dy / 2);
  }

  /** A drag is caught up with while the loop runs; else nobody would. */
  get #smooths(): boolean {
    return this.smoothing > 0 && performance.now() - this.#steppedAt < RUNNING_MS;
  }

  #dragPan(dx: number, dy: number): void {
    if (!this.#smooths) return this.panBy(dx, dy);
    this.#backlog.x += dx;
    this.#backlog.y += dy;
  }

  #dragTurn(yaw: number, pitch: number): void {
    if (this.#smooths) {
      const now = this.spherical.pitch;
      this.#backlog.yaw += yaw;
      // Only what the limits allow is stored. Otherwise a drag beyond the top would pile up, and
      // dragging back would do nothing until that was used up.
      this.#backlog.pitch = clamp(now + this.#backlog.pitch + pitch, this.minPitch, this.maxPitch) - now;
    } else {
      this.rotate(yaw, pitch);
    }
    const now = performance.now();
    // Events can come very close together, so at least a 60th of a second is counted: 0.05 radians
    // within 4 ms give 3 radians per second, not 12.5.
    const seconds = Math.max(1 / 60, (now - this.#turnedAt) / 1000);
    const speed = (angle: number) => clamp(angle / seconds, -FASTEST_GLIDE, FASTEST_GLIDE);
    this.#glide = { yaw: speed(yaw), pitch: speed(pitch) };
    this.#turnedAt = now;
  }

  /**
   * Works while disabled too, so that no pointer stays in the map after it was lifted.
   */
  readonly #release = (event: PointerEvent): void => {
    this.#pointers.delete(event.pointerId);
    this.#pinch = this.#pinchDistance();
    // A pointer that was held still before it was lifted should not send the camera gliding.
    const rested = performance.now() - this.#turnedAt > RESTED_MS;
    // Hands tremble when they click.
    if (rested || !this.#dragged || this.#inertia <= 0) this.#glide = { yaw: 0, pitch: 0 };
  };

  readonly #dropClickAfterDrag = (event: Event): void => {
    if (this.#dragged) event.stopImmediatePropagation();
    // Reset so that the next click without a drag gets through.
    this.#dragged = false;
  };

  #pinchDistance(): number {
    // A map keeps the order of first insertion when a value is replaced, so these stay the same
    // two fingers while they move.
    const [first, second] = this.#pointers.values();
    return first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0;
  }

  readonly #wheel = (event: WheelEvent): void => {
    if (!this.enabled || !this.zoom) return;
    event.preventDefault();
    // With a speed of 0.1 this is 1.1 or 0.9. Only the sign of `deltaY` counts, as its size
    // differs between devices.
    const factor = 1 + Math.sign(event.deltaY) * this.zoomSpeed;
    if (!this.zoomToCursor) return this.zoomBy(factor);
    const { left, top, width, height } = this.element.getBoundingClientRect();
    // A pointer 600 pixels into a width of 800 is at 0.5. For y the sign turns, as pixels count
    // downwards.
    const x = ((event.clientX - left) / width) * 2 - 1;
    const y = 1 - ((event.clientY - top) / height) * 2;
    this.zoomAt(factor, x, y);
  };

  /** One frame. */
  update(dt: number, reducedMotion = false): void {
    // Set even while disabled; `#smooths` reads from it whether the loop is running.
    this.#steppedAt = performance.now();
    if (!this.enabled) return;
    this.#catchUp(dt);
    // While something is pressed the backlog is still worked off, but gliding and turning by
    // itself wait.
    if (this.#pointers.size > 0) return;
    const { yaw, pitch } = this.#glide;
    if (Math.abs(yaw) > 0.001 || Math.abs(pitch) > 0.001) {
      this.rotate(yaw * dt, pitch * dt);
      // The inertia is what is left after a 60th of a second: 0.85 at 60 frames per second and
      // 0.85² = 0.7225 at 30, so the glide fades equally fast at both. The clamp is needed because
      // the setter does not check its value.
      const kept = clamp(this.#inertia, 0, 0.99) ** (dt * 60);
      this.#glide = { yaw: yaw * kept, pitch: pitch * kept };
    }
    if (this.autoRotate !== false && !reducedMotion) {
      // True means 0.5 radians per second, a full turn in about 12.6 seconds. A positive speed
      // turns the same way as a drag to the right.
      this.rotate(-(this.autoRotate === true ? 0.5 : this.autoRotate) * dt, 0);
    }
  }

  #catchUp(dt: number): void {
    const { yaw, pitch, x, y } = this.#backlog;
    const [angle, way] = [Math.abs(yaw) + Math.abs(pitch), Math.abs(x) + Math.abs(y)];
    if (angle === 0 && way === 0) return;
    // A tiny rest is done in one go, as the exponential alone would never reach 0. With
    // `smoothing` 0 the division below must not happen.
    const rest = this.smoothing === 0 || (angle < 1e-5 && way < 0.05);
    // At 60 frames per second and 0.05 seconds, about 28% of the backlog goes in each frame. Two
    // half steps leave as much as one whole step.
    const part = rest ? 1 : 1 - Math.exp(-dt / this.smoothing);
    if (angle > 0) this.rotate(yaw * part, pitch * part);
    if (way > 0) this.panBy(x * part, y * part);
    const left = 1 - part;
    this.#backlog = { yaw: yaw * left, pitch: pitch * left, x: x * left, y: y * left };
  }

  /** Forgets what was pressed and what is still under way. */
  cancel(): void {
    // A finger that is still down is forgotten too: its moves do nothing until it is pressed
    // again.
    this.#pointers.clear();
    this.#pinch = 0;
    this.#dragged = false;
    this.#glide = { yaw: 0, pitch: 0 };
    this.#backlog = { ...NO_BACKLOG };
  }
}

/** Moves outside the element go on reaching it. A pointer that is gone already cannot be captured. */
export function capturePointer(element: Element, pointerId: number): void {
  try {
    element.setPointerCapture(pointerId);
  } catch {
    // It was released meanwhile: there is nothing to follow.
  }
}
