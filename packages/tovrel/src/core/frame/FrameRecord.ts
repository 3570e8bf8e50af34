import type { CausticsPlan, PointShadowPlan, SpotShadowPlan, SunShadowPlan } from './planShadows';
import type { Geometry } from '../geometry';
import type { Mat4, Vec3 } from '../math';
import type { Color, Material, Texture } from '../materials';
import type {
  Drawable,
  Fog,
  FrameLight,
  InstancedMesh,
  InstanceLabels,
  Label,
  LabelPlacement,
  Node,
  Scene,
} from '../scene';

/** What `collectFrame` needs of a camera. */
export interface FrameCamera extends Node {
  readonly projectionMatrix: Mat4;
  readonly viewMatrix: Mat4;
  near: number;
  far: number;
  aspect: number;
}

/** What cuts a node: a plane in the world, and the colour of the cut. */
export interface FrameClip {
  plane: Float32Array;
  cap: Color | null;
}

/** One thing to draw; all instances of a mesh are one. */
export interface DrawItem {
  node: Drawable;
  geometry: Geometry;
  material: Material;
  worldMatrix: Mat4;
  instances: InstancedMesh | null;
  /** How far in front of the camera its middle lies. */
  depth: number;
  clip: FrameClip | null;
  x: number;
  y: number;
  z: number;
  /** Nothing of it lies farther from its middle; -1 when that is not known. */
  reach: number;
}

/** A point that shows a text. */
export interface FrameLabel {
  /** The label itself, or the same text for the same thing in each frame. */
  key: Label | string;
  node: Node;
  index: number | null;
  text: string;
  content?: Element | null;
  style: Label | InstanceLabels | (Omit<InstanceLabels, 'priority'> & Pick<LabelPlacement, 'priority'>);
  position: Vec3;
  /** From -1 to 1 across the view. */
  ndc: [x: number, y: number];
  depth: number;
  visible: boolean;
  /** Times half the view's height, the CSS pixels of one world unit there. */
  scale: number;
  occluded?: boolean;
}

export interface FrameCap {
  plane: Float32Array;
  color: Color;
  items: DrawItem[];
  center: Vec3;
  radius: number;
}

export interface FrameOutline {
  color: Color;
  width: number;
  occlude: boolean;
  items: DrawItem[];
}

export interface FrameHighlight {
  /** One node, or all that act as one. */
  node: Node;
  nodes?: ReadonlySet<Node>;
  /** The instance or point; the whole node without one. */
  index?: number | null;
  /** Linear colour and how much of it. */
  color: ArrayLike<number>;
}

/** Everything that one picture needs, decided before anything is drawn. */
export interface FrameRecord {
  camera: {
    view: Mat4;
    projection: Mat4;
    viewProjection: Mat4;
    position: Vec3;
    near: number;
    far: number;
    camera: FrameCamera;
  };
  lights: FrameLight[];
  opaque: DrawItem[];
  transparent: DrawItem[];
  labels: FrameLabel[];
  background: Color | Texture | null;
  environment: 'studio' | 'none' | Texture;
  environmentIntensity: number;
  backgroundBlur: number;
  fog: Fog | null;
  stamp: number;
  caps: FrameCap[];
  stats: { drawn: number; culled: number };
  /** The view's clock in seconds. */
  time: number;
  highlight: FrameHighlight | null;
  /** For one of several pictures whose average is shown: which colours glass bends, and how noise is shifted. */
  spectrum: number;
  noiseShift: readonly [number, number];
  /** Show the texels of shadows. */
  shadowTexels: boolean;
  overlays: Element[];
  interactive: boolean;
  draggable: boolean;
  tooltips: boolean;
  outlines: FrameOutline[];
  /** What can shade the ground: solid things, and glass. */
  solids: [Drawable, FrameClip | null][];
  glassy: [Drawable, FrameClip | null][];
  shadow: SunShadowPlan | null;
  spotShadows: SpotShadowPlan[];
  pointShadow: PointShadowPlan | null;
  caustics: CausticsPlan | null;
  scene: Scene;
}
