// The door of the library. It is loaded with the view that uses it, never with the window.
export { throwTovrelError, TovrelError } from './core/checks';
export {
  box,
  Curve,
  curve,
  cylinder,
  ellipse,
  Geometry,
  sphere,
  type BoxOptions,
  type CurveLineOptions,
  type CurveOptions,
  type CylinderOptions,
  type EllipseOptions,
  type GeometryOptions,
  type SphereOptions,
  type TubeOptions,
} from './core/geometry';
export {
  Box3,
  Euler,
  Mat4,
  Quat,
  Vec3,
  type Floats,
  type Numbers,
  type QuatInput,
  type VectorInput,
} from './core/math';
export { WebGLRenderer, type RendererOptions } from './core/renderer/WebGLRenderer';
export {
  ClipPlane,
  Color,
  DirectionalLight,
  Fog,
  Group,
  HemisphereLight,
  InstancedMesh,
  Label,
  Light,
  Lines,
  Material,
  Mesh,
  Node,
  RectAreaLight,
  Scene,
  Texture,
  type ColorInput,
  type DragInfo,
  type Hit,
  type InstancedMeshOptions,
  type InstanceOptions,
  type LabelOptions,
  type LinesOptions,
  type MaterialOptions,
  type MeshOptions,
  type NodeOptions,
  type SceneOptions,
  type TextureOptions,
  type TooltipContent,
} from './core/scene';
export type { ImageOptions } from './modules/snapshot/makeImage';
export {
  Camera,
  OrthographicCamera,
  PerspectiveCamera,
  type CameraOptions,
  type OrthographicCameraOptions,
  type PerspectiveCameraOptions,
} from './view/cameras';
export { presetCamera, presetDirection, type CameraPreset } from './view/cameraPresets';
export { OrbitControl, type OrbitOptions } from './view/OrbitControl';
export { Ray } from './view/Ray';
export { RayPicker } from './view/RayPicker';
export { View } from './view/View';
export type { FrameOptions, FramingOptions } from './view/ViewCamera';
export type { ViewOptions } from './view/viewOptions';
