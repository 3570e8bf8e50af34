import { describeValue, requireNumber, throwTovrelError, type Hints } from '../../core/checks';
import type { FrameCamera } from '../../core/frame/FrameRecord';
import {
  mat3FromMat4,
  Mat4,
  optionalVec3,
  orthographicMat4,
  perspectiveMat4,
  Quat,
  quatFromMat3,
  targetToMat4,
  Vec3,
  type VectorInput,
} from '../../core/math';
import { Node, NODE_OPTIONS, type NodeOptions } from '../../core/scene';

export interface CameraOptions extends NodeOptions {
  /** Nothing nearer is seen. 0.1 by default. */
  near?: number;
  /** Nothing further is seen. 1000 by default. */
  far?: number;
  aspect?: number;
  /** The point that it looks at. */
  target?: VectorInput | null;
}
export interface PerspectiveCameraOptions extends CameraOptions {
  /** The angle that it sees from top to bottom, in degrees. 50 by default. */
  fov?: number;
  /** Above 0, only what is in focus is sharp, with `refine`. 0 by default. */
  aperture?: number;
  /** How far away things are sharp. By default at the target. */
  focusDistance?: number | null;
}
export interface OrthographicCameraOptions extends CameraOptions {
  /** How much of the scene it sees from top to bottom. */
  height?: number;
}

const FOCUS_DISTANCE = "use 'focusDistance'";
/** Straight up or down: less than this of the view's direction is level, and the world's up says nothing. */
const LEVEL_LEAST = 0.0005;

/** Where a scene is seen from. With a target it always faces it, and an orbit control turns around it. */
export abstract class Camera extends Node implements FrameCamera {
  static override readonly name: string = 'Camera';
  static override readonly OPTIONS: readonly string[] = [...NODE_OPTIONS, 'near', 'far', 'target', 'aspect'];
  static override readonly HINTS: Hints = {
    lookAt: 'use target: [x, y, z], or call camera.lookAt(...) after creating it',
    zoom: "move the camera, or change 'fov' (perspective) or 'height' (orthographic)",
  };

  readonly isOrthographic: boolean = false;
  near = 0.1;
  far = 1000;
  /** Width by height. A view sets it from its canvas. */
  aspect = 1;
  #target: Vec3 | null = null;

  constructor(options: CameraOptions = {}) {
    super(options);
    for (const key of ['near', 'far', 'aspect'] as const) {
      if (options?.[key] !== undefined) this[key] = requireNumber(this.ownerName, key, options[key]);
    }
    const { near, far } = this;
    if (!(near > 0 && near < far)) {
      throwTovrelError(this.ownerName, `needs 0 < near < far, got near ${near} and far ${far}`);
    }
    if (options?.target !== undefined) this.target = options.target;
  }

  /** How much of the world the view spans from top to bottom, so far in front of the camera. */
  abstract viewHeightAt(distance: number): number;
  abstract get projectionMatrix(): Mat4;
  get viewMatrix(): Mat4 {
    return this.worldMatrix.clone().invert();
  }

  /** In the space of the camera's parent, as its position. */
  get target(): Vec3 | null {
    return this.#target;
  }
  set target(value: VectorInput | null | undefined) {
    this.#target = optionalVec3(this.#target, value, this.ownerName);
  }

  override updateMatrix(): this {
    this.#faceTarget();
    return super.updateMatrix();
  }
  #faceTarget(): void {
    const target = this.#target;
    if (!target || this.position.equals(target, 1e-9)) return;
    const direction = target.clone().sub(this.position).normalize();
    const up = Math.hypot(direction.x, direction.z) < LEVEL_LEAST ? [0, 0, -1] : [0, 1, 0];
    const matrix = targetToMat4(new Float32Array(16), this.position, target, up);
    this.quaternion = quatFromMat3(new Quat(), mat3FromMat4(new Float32Array(9), matrix));
  }

  override lookAt(target: Node | VectorInput, up?: VectorInput): this {
    if (!this.#target) return super.lookAt(target, up);
    const owner = `${this.ownerName}.lookAt()`;
    const point = target instanceof Node ? target.updateWorld().worldPosition : Vec3.fromInput(target, owner);
    if (this.parent) point.applyMatrix4(this.parent.updateWorld().worldMatrix.clone().invert());
    this.#target.copy(point);
    return this;
  }

  override cloneOptions(): CameraOptions {
    const { near, far, aspect } = this;
    const target = this.#target && { target: this.#target.toArray() };
    return { ...super.cloneOptions(), near, far, aspect, ...target };
  }
  protected override jsonOptions(): Record<string, unknown> {
    return {
      ...(this.near !== 0.1 && { near: this.near }),
      ...(this.far !== 1000 && { far: this.far }),
      ...(this.#target && { target: this.#target.toArray() }),
    };
  }
}

/** Far things are small. */
export class PerspectiveCamera extends Camera {
  static override readonly name: string = 'PerspectiveCamera';
  static override readonly type: string = 'perspective-camera';
  static override readonly OPTIONS: readonly string[] = [...Camera.OPTIONS, 'fov', 'aperture', 'focusDistance'];
  static override readonly HINTS: Hints = {
    ...Camera.HINTS,
    focus: FOCUS_DISTANCE,
    focalDistance: FOCUS_DISTANCE,
    fStop: "use 'aperture' - the lens's radius in world units",
    dof: "give 'aperture' (and 'focusDistance')",
  };

  /** From top to bottom, in degrees. */
  fov = 50;
  aperture = 0;
  focusDistance: number | null = null;

  constructor(options: PerspectiveCameraOptions = {}) {
    super(options);
    const { fov, aperture, focusDistance }: PerspectiveCameraOptions = options ?? {};
    const refuse = (text: string) => throwTovrelError(this.ownerName, text);
    if (fov !== undefined) {
      this.fov = requireNumber(this.ownerName, 'fov', fov);
      if (!(fov > 0 && fov < 180)) refuse(`'fov' is the vertical angle in degrees, 0-180 exclusive, got ${fov}`);
    }
    if (aperture !== undefined) {
      this.aperture = requireNumber(this.ownerName, 'aperture', aperture);
      if (aperture < 0) refuse(`'aperture' is the lens's radius in world units, 0 or more, got ${aperture}`);
    }
    if (focusDistance != null) {
      this.focusDistance = requireNumber(this.ownerName, 'focusDistance', focusDistance);
      if (focusDistance <= 0) {
        const meaning = "how far ahead the sharp plane is, more than 0 (or null for the target's distance)";
        refuse(`'focusDistance' is ${meaning}, got ${describeValue(focusDistance)}`);
      }
    }
  }

  /** How far ahead things are sharp. */
  get focus(): number {
    if (this.focusDistance !== null) return this.focusDistance;
    return this.target ? Math.max(0.001, this.position.distanceTo(this.target)) : 10;
  }
  override viewHeightAt(distance: number): number {
    return 2 * distance * Math.tan((this.fov * Math.PI) / 360);
  }
  override get projectionMatrix(): Mat4 {
    return perspectiveMat4(new Mat4(), (this.fov * Math.PI) / 180, this.aspect, this.near, this.far);
  }

  override cloneOptions(): PerspectiveCameraOptions {
    const { fov, aperture, focusDistance } = this;
    return { ...super.cloneOptions(), fov, aperture, focusDistance };
  }
  protected override jsonOptions(): Record<string, unknown> {
    return {
      ...super.jsonOptions(),
      ...(this.fov !== 50 && { fov: this.fov }),
      ...(this.aperture !== 0 && { aperture: this.aperture }),
      ...(this.focusDistance !== null && { focusDistance: this.focusDistance }),
    };
  }
}

/** Far things are as large as near ones. */
export class OrthographicCamera extends Camera {
  static override readonly name: string = 'OrthographicCamera';
  static override readonly type: string = 'orthographic-camera';
  static override readonly OPTIONS: readonly string[] = [...Camera.OPTIONS, 'height'];

  override readonly isOrthographic = true;
  /** What the view spans of the world from top to bottom. */
  height = 10;

  constructor(options: OrthographicCameraOptions = {}) {
    super(options);
    if (options?.height !== undefined) this.height = requireNumber(this.ownerName, 'height', options.height);
  }

  override viewHeightAt(): number {
    return this.height;
  }
  override get projectionMatrix(): Mat4 {
    const half = this.height / 2;
    const width = half * this.aspect;
    return orthographicMat4(new Mat4(), -width, width, -half, half, this.near, this.far);
  }

  override cloneOptions(): OrthographicCameraOptions {
    return { ...super.cloneOptions(), height: this.height };
  }
  protected override jsonOptions(): Record<string, unknown> {
    return { ...super.jsonOptions(), ...(this.height !== 10 && { height: this.height }) };
  }
}
