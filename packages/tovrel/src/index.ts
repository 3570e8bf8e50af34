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
export { Color, Material, Texture, type ColorInput, type MaterialOptions, type TextureOptions } from './core/materials';
export {
  ClipPlane,
  DirectionalLight,
  Fog,
  Group,
  HemisphereLight,
  InstancedMesh,
  Label,
  Light,
  Lines,
  Mesh,
  Node,
  RectAreaLight,
  Scene,
  type DragInfo,
  type Hit,
  type InstancedMeshOptions,
  type InstanceOptions,
  type LabelOptions,
  type LinesOptions,
  type MeshOptions,
  type NodeOptions,
  type SceneOptions,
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
} from './view/camera/cameras';
export { presetCamera, presetDirection, type CameraPreset } from './view/camera/cameraPresets';
export { OrbitControl, type OrbitOptions } from './view/camera/OrbitControl';
export { Ray } from './view/picking/Ray';
export { RayPicker } from './view/picking/RayPicker';
export { View } from './view/View';
export type { FrameOptions, FramingOptions } from './view/camera/ViewCamera';
export type { ViewOptions } from './view/viewOptions';
