export { ClipPlane } from './ClipPlane';
export { Color, type ColorInput } from './Color';
export { cssColorNames } from './cssColorNames';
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
export { Material, type MaterialOptions } from './Material';
export { SLOT_KEYS, slotDefine, slotUniform, TEXTURE_SLOTS, type SlotKey } from './materialOptions';
export { Mesh, type MeshOptions } from './Mesh';
export { Group, Node, worldClipPlane } from './Node';
export { NODE_OPTIONS, type NodeOptions } from './nodeOptions';
export { type ShaderHooks, type UniformValue } from './parseShaderHooks';
export { Scene, type SceneOptions } from './Scene';
export { Texture, type Region } from './Texture';
export { type CompressedPixels, type RawPixels, type TextureImage, type TextureOptions } from './textureOptions';
