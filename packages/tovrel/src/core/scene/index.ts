export { ClipPlane } from './ClipPlane';
export { deformGeometry, type Skin } from './deformGeometry';
export { Drawable, type DrawMode } from './Drawable';
export { Fog } from './Fog';
export { InstancedMesh, isHiddenInstance, type InstancedMeshOptions, type InstanceOptions } from './InstancedMesh';
export type { DragInfo, Hit, HitHandler, TooltipContent, TooltipFunction } from './interaction';
export { Label, type LabelOptions } from './Label';
export { type InstanceLabels, type LabelPlacement } from './labelPlacement';
export {
  DirectionalLight,
  HemisphereLight,
  Light,
  OrientedLight,
  RectAreaLight,
  type FrameLight,
  type LightGroup,
  type LightKind,
} from './lights';
export { Lines, type LinesOptions } from './Lines';
export { Mesh, type MeshOptions } from './Mesh';
export { Group, Node, worldClipPlane } from './Node';
export { NODE_OPTIONS, type NodeOptions } from './nodeOptions';
export { Scene, type SceneOptions } from './Scene';
