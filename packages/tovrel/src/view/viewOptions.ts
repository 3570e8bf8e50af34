import { checkEnum, checkOptions, describeValue, throwTovrelError, type Hints } from '../core/checks';
import type { RendererOptions } from '../core/renderer/WebGLRenderer';
import type { ColorInput } from '../core/materials';
import { Scene, type SceneOptions, type TooltipFunction } from '../core/scene';
import { Camera, PerspectiveCamera, type PerspectiveCameraOptions } from './camera/cameras';
import type { KeyboardOptions } from '../modules/keyboard/Keyboard';
import type { DebugInput } from './debugOptions';
import type { KeepRule } from './camera/fitCamera';
import type { OrbitOptions } from './camera/OrbitControl';
import type { RefineInput } from './ViewRefinement';

export type RenderMode = 'auto' | 'always' | 'manual';
export type ReducedMotion = 'auto' | boolean;

/** What the renderer is given as it stands. */
export const RENDERER_KEYS = [
  'antialias',
  'outlineAntialias',
  'toneMapping',
  'exposure',
  'bloom',
  'ambientOcclusion',
  'groundShadow',
  'fxaa',
] as const;

export interface ViewOptions extends Pick<RendererOptions, (typeof RENDERER_KEYS)[number]> {
  /** A canvas, or a selector of one. Without it there is a new one over the whole window. */
  canvas?: HTMLCanvasElement | string;
  /** One that is there already. A new one by default. */
  scene?: Scene;
  /**
   * A preset ('perspective', 'isometric', 'top', 'front', 'side'), a camera, or `{ position, target, fov }`. By default
   * it sees the whole scene.
   */
  camera?: Camera | PerspectiveCameraOptions | string;
  /** People turn the scene by dragging, and go nearer with the wheel. False by default. */
  orbit?: boolean | OrbitOptions;
  /** A colour or a picture. None by default: the page shows through. */
  background?: SceneOptions['background'];
  /** 'auto', the default, draws what has changed, 'always' each frame, 'manual' when it is told to. */
  renderMode?: RenderMode;
  /** Makes a still picture better the longer it stands: smooth edges, soft shadows, depth of field. */
  refine?: RefineInput;
  /** What stays in view when the canvas changes its shape: 'height', the default, 'width' or 'both'. */
  framing?: KeepRule | { keep?: KeepRule; aspect?: number };
  /** The tint of what is under the pointer. None by default. */
  highlight?: ColorInput | null;
  /** What the box beside the pointer says, for things without a text of their own. */
  tooltip?: TooltipFunction | null;
  /** Pixels for each CSS pixel. By default the screen's, up to 2. */
  pixelRatio?: number;
  /** Whether to draw through the one context that many small views share. */
  context?: 'auto' | 'own' | 'shared';
  /** Lights a scene that has no light of its own. True by default. */
  autoLight?: boolean;
  /** The most seconds that one frame moves the scene on. 0.1 by default. */
  maxDelta?: number;
  /** The camera jumps in place of flying. By default as the system's setting. */
  reducedMotion?: ReducedMotion;
  /** Lets people walk through the things in the scene by keys. False by default. */
  keyboard?: boolean | KeyboardOptions;
  /** What a screen reader says in place of the picture. */
  description?: string | null;
  /** Shows lights, shadows, boxes and numbers to whoever builds the scene. */
  debug?: DebugInput;
}

export const VIEW_OPTIONS: readonly string[] = [
  'canvas',
  'scene',
  'camera',
  'orbit',
  'background',
  'renderMode',
  'refine',
  'framing',
  'highlight',
  'tooltip',
  'pixelRatio',
  'context',
  ...RENDERER_KEYS,
  'autoLight',
  'maxDelta',
  'reducedMotion',
  'keyboard',
  'description',
  'debug',
];

export const FRAMING_OPTIONS: readonly string[] = ['keep', 'aspect'];

export const VIEW_HINTS: Hints = {
  renderer: 'the View makes its renderer - read it from view.renderer',
  controls: 'use orbit: true (or orbit options); the control is then view.controls',
  container: 'use canvas: an element or selector (a full-window canvas is made when omitted)',
  onClick: "use view.on('click', (hit) => ...)",
  onHover: "use view.on('hover', (hit) => ...)",
  frameloop: "use renderMode: 'auto' | 'always' | 'manual'",
  keep: "use framing: { keep: 'width' | 'height' | 'both' }",
  fit: "use framing: { keep: 'both' } to keep everything framed in view as the canvas changes shape",
  aspect: 'the canvas sets the aspect; framing: { aspect } says which shape the camera was set up for',
};

const refuse = (text: string) => throwTovrelError('View', text);

/** Null for a canvas that the view is to make. */
export function readCanvas(value: unknown): HTMLCanvasElement | null {
  if (value === undefined) return null;
  if (value instanceof HTMLCanvasElement) return value;
  if (typeof value !== 'string') {
    return refuse(`'canvas' must be a <canvas> element or a selector, got ${describeValue(value)}`);
  }
  const found = document.querySelector(value);
  if (found instanceof HTMLCanvasElement) return found;
  return refuse(
    found ? `'${value}' is a <${found.tagName.toLowerCase()}>, not a <canvas>` : `canvas '${value}' not found`,
  );
}

export function readScene(value: unknown): Scene {
  if (value === undefined) return new Scene();
  if (value instanceof Scene) return value;
  const isDescription = typeof value === 'object' && value !== null && 'type' in value;
  const help = isDescription ? " - build one from a description with create({ type: 'scene', ... })" : '';
  return refuse(`'scene' must be a Scene${help || `, got ${describeValue(value)}`}`);
}

export function readCamera(value: ViewOptions['camera']): Camera | string {
  if (value === undefined) return 'perspective';
  if (typeof value === 'string' || value instanceof Camera) return value;
  return new PerspectiveCamera({ position: [0, 1.5, 6], target: 0, ...value });
}

export function readOrbit(value: unknown): OrbitOptions | null {
  if (value === undefined || value === false) return null;
  if (value === true) return {};
  if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value;
  const expected = "'orbit' must be true, false or orbit options such as { autoRotate: true }";
  return refuse(`${expected}, got ${describeValue(value)}`);
}

const LABEL_HINT = "use 'label: (hit) => text'";

/** Null when keys do nothing. */
export function readKeyboard(value: unknown): KeyboardOptions | null {
  if (value === undefined || value === false) return null;
  if (value === true) return {};
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    return refuse(`'keyboard' is true, false or { label: (hit) => text }, got ${describeValue(value)}`);
  }
  checkOptions('View', value, ['label'], { describe: LABEL_HINT, text: LABEL_HINT }, 'keyboard');
  const options: { label?: unknown } = value;
  if (options.label !== undefined && typeof options.label !== 'function') {
    refuse(`keyboard.label is a function (hit) => text, got ${describeValue(options.label)}`);
  }
  return options as KeyboardOptions;
}

export function readReducedMotion(value: unknown): ReducedMotion {
  if (value === 'auto' || typeof value === 'boolean') return value;
  return refuse(`'reducedMotion' is 'auto' (as the system's setting), true or false, got ${describeValue(value)}`);
}

/** The shape is 0 when it was not given. */
export function readFraming(value: ViewOptions['framing']): { keep: KeepRule; aspect: number } {
  const options = typeof value === 'string' ? { keep: value } : (value ?? {});
  checkOptions('View', options, FRAMING_OPTIONS, {}, 'framing');
  const keep = checkEnum('View', 'framing.keep', options.keep ?? 'height', ['height', 'width', 'both']);
  const { aspect } = options;
  if (aspect === undefined) return { keep, aspect: 0 };
  if (typeof aspect === 'number' && aspect > 0) return { keep, aspect };
  return refuse(`framing.aspect is a width / height above 0, got ${describeValue(aspect)}`);
}
