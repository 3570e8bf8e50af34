import { describeValue, requireNumber, throwTovrelError, type Hints } from '../checks';
import { Color, type ColorInput } from '../materials/Color';
import { Drawable } from './Drawable';
import { Fog, type FogOptions } from './Fog';
import { Node } from './Node';
import { NODE_OPTIONS, type NodeOptions } from './nodeOptions';
import { Texture } from '../materials/Texture';
import type { TextureOptions } from '../materials/textureOptions';

export type BackgroundInput = ColorInput | Texture | TextureOptions;
/** 'studio' is the built-in lighting; a text with a dot or a slash is the address of an .hdr picture. */
export type EnvironmentInput = 'studio' | 'none' | (string & {}) | Texture | TextureOptions;

export interface SceneOptions extends NodeOptions {
  /** A colour or a picture. None by default: the page shows through. */
  background?: BackgroundInput | null;
  /** What surfaces mirror and are lit by: 'studio', or the address of an .hdr picture. 'none' by default. */
  environment?: EnvironmentInput;
  /** 0 or more, 1 by default. */
  environmentIntensity?: number;
  /** Of a picture, from 0, sharp and the default, to 1. */
  backgroundBlur?: number;
  /** `{ color, density }`, or `{ color, near, far }`. */
  fog?: Fog | FogOptions | null;
}

function isTextureOptions(value: unknown): value is TextureOptions {
  return typeof value === 'object' && value !== null && !Array.isArray(value) && !ArrayBuffer.isView(value);
}

/** The root of everything that is drawn together. */
export class Scene extends Node {
  static override readonly name: string = 'Scene';
  static override readonly type: string = 'scene';
  static override readonly OPTIONS: readonly string[] = [
    ...NODE_OPTIONS,
    'background',
    'environment',
    'environmentIntensity',
    'backgroundBlur',
    'fog',
  ];
  static override readonly HINTS: Hints = {
    fogColor: 'use fog: { color, density }',
    lights: 'add lights as children: scene.add(new DirectionalLight({ ... }))',
    envMap: "use 'environment': 'studio', or an .hdr url",
    environmentMap: "use 'environment': 'studio', or an .hdr url",
    backgroundBlurriness: "use 'backgroundBlur' (0-1)",
  };

  environmentIntensity = 1;
  backgroundBlur = 0;
  /** For update handlers: the person wants little movement. */
  motionReduced = false;
  #background: Color | Texture | null = null;
  #environment: 'studio' | 'none' | Texture = 'none';
  #fog: Fog | null = null;

  constructor(options: SceneOptions = {}) {
    super(options);
    const { background, environment, fog }: SceneOptions = options ?? {};
    if (background !== undefined) this.background = background;
    if (environment !== undefined) this.environment = environment;
    if (fog !== undefined) this.fog = fog;
    for (const key of ['environmentIntensity', 'backgroundBlur'] as const) {
      if (options?.[key] !== undefined) this[key] = requireNumber('Scene', key, options[key]);
    }
  }

  get background(): Color | Texture | null {
    return this.#background;
  }
  set background(value: BackgroundInput | null) {
    if (value === null || value instanceof Texture) this.#background = value;
    else this.#background = isTextureOptions(value) ? new Texture(value) : Color.fromInput(value, 'Scene');
  }

  get environment(): 'studio' | 'none' | Texture {
    return this.#environment;
  }
  set environment(value: EnvironmentInput) {
    if (value === 'studio' || value === 'none') {
      this.#environment = value as 'studio' | 'none';
    } else if (value instanceof Texture) {
      this.#environment = value;
    } else if (typeof value === 'string' && /[./]/.test(value)) {
      this.#environment = new Texture({ url: value, colorSpace: 'linear', mipmaps: false });
    } else if (typeof value === 'object' && isTextureOptions(value)) {
      this.#environment = new Texture({ colorSpace: 'linear', mipmaps: false, ...value });
    } else {
      const expected = "'environment' must be 'studio', 'none', an .hdr url or a texture";
      throwTovrelError('Scene', `${expected}, got ${describeValue(value)}`);
    }
  }

  get fog(): Fog | null {
    return this.#fog;
  }
  set fog(value: Fog | FogOptions | null) {
    this.#fog = value === null ? null : Fog.fromInput(value, 'Scene');
  }

  /** Runs the handlers of all nodes, parents first, then brings every place up to date. */
  update(dt: number, time: number): this {
    const ran = new Set<Node>();
    // A handler may move a node to where the walk comes by again.
    this.traverse((node) => {
      if (!node.hasHandlers || ran.has(node)) return;
      ran.add(node);
      node.runHandlers(dt, time);
    });
    return this.updateWorldTree();
  }

  /** Settles when every picture in the scene can be drawn. */
  get ready(): Promise<void> {
    const waits: Promise<unknown>[] = [];
    for (const picture of [this.#background, this.#environment]) {
      if (picture instanceof Texture) waits.push(picture.ready);
    }
    this.traverse((node) => {
      if (node instanceof Drawable) waits.push(node.material.ready());
    });
    return Promise.all(waits).then(() => {});
  }

  override cloneOptions(): SceneOptions {
    const { environmentIntensity, backgroundBlur } = this;
    const background = this.#background instanceof Color ? this.#background.clone() : this.#background;
    const fog = this.#fog?.toJSON() ?? null;
    return {
      ...super.cloneOptions(),
      background,
      environment: this.#environment,
      environmentIntensity,
      backgroundBlur,
      fog,
    };
  }
  protected override jsonOptions(): Record<string, unknown> {
    const background = this.#background?.toJSON() ?? null;
    const environment = this.#environment instanceof Texture ? this.#environment.toJSON() : this.#environment;
    return {
      ...super.jsonOptions(),
      ...(background !== null && { background }),
      ...(environment !== null && environment !== 'none' && { environment }),
      ...(this.environmentIntensity !== 1 && { environmentIntensity: this.environmentIntensity }),
      ...(this.backgroundBlur !== 0 && { backgroundBlur: this.backgroundBlur }),
      ...(this.#fog && { fog: this.#fog.toJSON() }),
    };
  }
}
