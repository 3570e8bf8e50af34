/*
 * Holds the current camera of a view and decides where it goes. Framing turns a node or box into
 * points, fits the camera to them along a direction, and either jumps there or starts a flight;
 * `advance`, called per frame, steps that flight or else the controls. A reshape scales the camera
 * relative to the aspect it was set up for, so replacing or framing sets up anew. A camera made
 * from a preset name waits for the first content, and a key of its place tells whether it was
 * moved before that.
 */
import { checkNumber, describeValue, throwTovrelError, warnOnce } from '../../core/checks';
import { Box3, rangeOf, Vec3, type Numbers, type VectorInput } from '../../core/math';
import type { Node, Scene } from '../../core/scene';
import { CameraFlight, applyPlace, placeOf, type CameraPlace } from './CameraFlight';
import { Camera, OrthographicCamera, PerspectiveCamera } from './cameras';
import { presetCamera, presetDirection } from './cameraPresets';
import { boxCorners, collectScreenPoints, framingPoints } from './collectScreenPoints';
import { fitCameraToBounds, framingScale, type KeepRule } from './fitCamera';
import type { OrbitControl } from './OrbitControl';

export interface FramingOptions {
  /** The margin around, as a part of the size. */
  padding?: number;
  /** A preset, or a vector from the target towards the camera. */
  direction?: string | VectorInput;
}
export interface FrameOptions extends FramingOptions {
  /** Seconds in which the camera goes there. */
  duration?: number;
}
interface Placement extends CameraPlace {
  near?: number;
  far: number;
}

const USUAL_PADDING = 0.2;

/** By this a move is noticed that a person or the page made. */
function keyOf(camera: Camera): string {
  // Near, far and aspect are left out, so a change to them does not count as a move.
  const size = camera instanceof OrthographicCamera ? camera.height : (camera as PerspectiveCamera).fov;
  return [...camera.position, ...(camera.target ?? []), size].join();
}

/** The camera of a view: where it stands, what it keeps in the picture, and how it goes from place to place. */
export class ViewCamera {
  current: Camera;
  controls: OrbitControl | null = null;
  keep: KeepRule = 'height';
  /** The shape for which the camera was set up; 0 until that is known. */
  setUpAspect = 0;
  /**
   * The framing scale that is already in the camera; a reshape applies only the ratio to it.
   */
  #appliedFactor = 1;
  #flight: CameraFlight | null = null;
  /** Set while the scene is to be framed as soon as there is something in it, unless the camera moves before. */
  #untouched: string | null = null;

  constructor(
    camera: Camera | string,
    readonly scene: Scene,
  ) {
    this.current = typeof camera === 'string' ? presetCamera(camera) : camera;
    // Only a camera made from a preset name waits for content. One that was passed in is left
    // where it stands.
    if (typeof camera === 'string') this.#untouched = keyOf(this.current);
  }

  get awaitsContent(): boolean {
    return this.#untouched !== null;
  }

  replace(value: Camera | string): void {
    const { current, controls } = this;
    const { aspect } = current;
    let next = value;
    if (typeof next === 'string') {
      const target = current.target ?? new Vec3();
      // The new camera keeps the distance of the old one. The minimum keeps it off the target,
      // where it would have no direction.
      next = presetCamera(next, { target, distance: Math.max(0.001, current.position.distanceTo(target)) });
    }
    if (!(next instanceof Camera)) {
      return throwTovrelError('View', `'camera' must be a camera or a preset name, got ${describeValue(next)}`);
    }
    // All checks are done by now: a refused value leaves the camera and its flight as they were.
    this.stopFlight();
    this.current = next;
    next.aspect = aspect;
    // Needs the aspect from the line before, which it records as the shape set up for.
    this.#setUp();
    if (controls) {
      // `controls.target` reads from the camera that the controls hold, so this must come before
      // they get the new one.
      next.target ??= controls.target;
      controls.camera = next;
    }
    this.#untouched = typeof value === 'string' ? keyOf(next) : null;
  }

  stopFlight(): void {
    this.#flight = null;
  }
  #setUp(): void {
    this.setUpAspect = this.current.aspect;
    this.#appliedFactor = 1;
  }

  /** What the view itself does to the camera does not count as a move. */
  #untouchedThrough(change: () => void): void {
    // Compared before the change. If somebody has moved the camera, the old key stays, and the
    // difference is still found later.
    const untouched = this.#untouched !== null && this.#untouched === keyOf(this.current);
    change();
    if (untouched) this.#untouched = keyOf(this.current);
  }

  /** The canvas has another shape. */
  reshape(aspect: number): void {
    this.#untouchedThrough(() => {
      this.current.aspect = aspect;
      this.#keepFraming();
    });
  }
  #keepFraming(): void {
    const camera = this.current;
    this.setUpAspect ||= camera.aspect;
    const factor = framingScale(this.keep, this.setUpAspect, camera.aspect);
    // If the scale goes from 1 to 1.5 and back, the changes are 1.5 and 0.667, and the camera ends
    // where it began.
    const change = factor / this.#appliedFactor;
    this.#appliedFactor = factor;
    if (Math.abs(change - 1) < 1e-9) return;
    if (camera instanceof OrthographicCamera) {
      camera.height *= change;
    } else if (camera.target) {
      camera.position.sub(camera.target).multiplyScalar(change).add(camera.target);
    } else if (camera instanceof PerspectiveCamera) {
      // The visible height goes with the tangent of the half angle, not with the angle: 90 degrees
      // changed by 0.5 become about 53.
      const half = Math.atan(Math.tan((camera.fov * Math.PI) / 360) * change);
      camera.fov = Math.min(170, (half * 360) / Math.PI);
    }
  }

  /** Frames the scene when it has come into being and nobody has moved the camera. */
  frameFirstContent(): void {
    if (this.#untouched === null) return;
    // Somebody has moved the camera since, so it is not framed for them any more.
    if (this.#untouched !== keyOf(this.current)) this.#untouched = null;
    else if (!this.scene.bounds.isEmpty()) this.frame(this.scene, {}, false);
  }

  frame(what: Node | Box3, options: FrameOptions, animated: boolean): void {
    const { padding = USUAL_PADDING, direction, duration = 0 } = options;
    checkNumber('View', 'frame() duration', duration, 0);
    const camera = this.current;
    const from = placeOf(camera);
    // Comes before anything is changed, because it throws on a wrong padding or direction.
    const placement = this.#placeFor('frame', what, padding, direction);
    this.stopFlight();
    this.#untouched = null;
    // With nothing to frame the camera stays where it is, though its flight and its waiting have
    // ended.
    if (!placement) return;
    // The camera is put at its goal first, so that `near`, `far` and the set-up belong to the goal
    // and `placeOf` can copy it. For a flight it then goes back to the start. `far` only grows
    // here, which keeps distant things in sight on the way.
    applyPlace(camera, placement);
    camera.near = placement.near ?? camera.near;
    camera.far = Math.max(camera.far, placement.far);
    this.#setUp();
    if (duration === 0 || !animated) return;
    this.#flight = new CameraFlight(from, placeOf(camera), duration);
    applyPlace(camera, from);
  }

  framing(what: Node | Box3, { padding = USUAL_PADDING, direction }: FramingOptions): CameraPlace | null {
    const placement = this.#placeFor('framing', what, padding, direction);
    if (!placement) return null;
    const { position, target, height } = placement;
    return { position, target, ...(height !== undefined && { height }) };
  }

  #placeFor(
    operation: string,
    what: Node | Box3,
    padding: number,
    direction: FramingOptions['direction'],
  ): Placement | null {
    const camera = this.current;
    checkPadding(this, operation, padding);
    const towards = this.#directionOf(operation, direction);
    const points = what instanceof Box3 ? boxCorners(what) : framingPoints(what, towards, camera);
    if (points.length === 0) return null;
    const fov = camera instanceof PerspectiveCamera ? camera.fov : undefined;
    // `size` is a distance for a perspective camera and the visible height for an orthographic
    // one.
    const { center: target, size } = fitCameraToBounds(points, towards, { aspect: camera.aspect, fov, padding });
    const at = (distance: number) => towards.clone().multiplyScalar(distance).add(target);
    if (fov !== undefined) {
      // A distance of 5 gives near 0.005 and far 50.
      return { position: at(size), target, near: Math.max(0.001, size / 1000), far: 10 * size };
    }
    // The radius reaches the point furthest from the target. With radius 2 the camera stands 8
    // away, the points lie 6 to 10 from it, and far is 20. The 0.001 covers a single point.
    const [, radius] = rangeOf([0.001, ...points.map((point) => target.distanceTo(point as Float32Array))]);
    return { position: at(4 * radius), target, height: size, far: 10 * radius };
  }

  #directionOf(operation: string, direction: FramingOptions['direction']): Vec3 {
    if (typeof direction === 'string') return presetDirection(direction);
    if (direction !== undefined) {
      const given = Vec3.fromInput(direction, 'View');
      // A vector of length 0 points nowhere and is refused below.
      if (given.len() > 0) return given.normalize();
      const expected = 'is a preset name or a vector from the target towards the camera';
      throwTovrelError('View', `${operation}() direction ${expected}, got ${describeValue(direction)}`);
    }
    const { position, target } = placeOf(this.current);
    const now = position.sub(target);
    // A camera that stands on its target gets a direction from the front and slightly above.
    return (now.len() > 0 ? now : new Vec3(0, 0.3, 1)).normalize();
  }

  /** Answers whether the picture needs to be drawn for it. */
  advance(dt: number, reducedMotion: boolean): boolean {
    if (this.#flight) {
      // The controls are not stepped during a flight. The arriving step still answers true, since
      // it moved the camera.
      if (this.#flight.step(this.current, dt)) this.#flight = null;
      return true;
    }
    // Turning by itself must not end the waiting for the first content.
    this.#untouchedThrough(() => this.controls?.update(dt, reducedMotion));
    return false;
  }

  /** From the left top of the view, both from 0 to 1; `depth` from 0, near, to 1, far. */
  project(point: Numbers): { x: number; y: number; depth: number; visible: boolean } {
    const camera = this.current.updateWorld();
    const m = camera.projectionMatrix.multiply(camera.viewMatrix);
    // The matrix is stored column by column, so the entries of a row are 4 apart.
    const row = (r: number) => m[r]! * point[0]! + m[4 + r]! * point[1]! + m[8 + r]! * point[2]! + m[12 + r]!;
    const w = row(3);
    const [x, y, z] = [row(0) / w, row(1) / w, row(2) / w];
    // Behind a perspective camera `w` is negative, and the division can bring a point back into
    // the range; hence the test of `w`.
    const visible = w > 0 && [x, y, z].every((part) => part >= -1 && part <= 1);
    return { x: x * 0.5 + 0.5, y: 0.5 - y * 0.5, depth: z * 0.5 + 0.5, visible };
  }

  pointsOf(what: Node | Box3): Numbers[] {
    return what instanceof Box3 ? boxCorners(what) : collectScreenPoints(what, this.current, false);
  }
}

function checkPadding(about: object, operation: string, padding: number): void {
  const fraction = 'as a fraction of the size (0.2 = 20%)';
  // Written as a negation so that NaN is refused too.
  if (!(padding >= 0)) {
    throwTovrelError('View', `${operation}() padding is the margin around, ${fraction}, got ${describeValue(padding)}`);
  }
  // From 1 on it only warns, and the framing goes ahead: 20, meant as a percentage, would be a
  // margin of 2000%.
  if (padding < 1) return;
  const margin = `${operation}() padding ${padding} leaves a margin of ${Math.round(padding * 100)}%`;
  warnOnce(about, `${margin} - it is a fraction of the size (0.2 = 20%)`);
}
