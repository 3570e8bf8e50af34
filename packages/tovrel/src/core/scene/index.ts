export { ClipPlane, type ClipPlaneOptions } from './ClipPlane';
export { Color, type ColorInput } from './Color';
export { cssColorNames } from './cssColorNames';
export { deformGeometry, isDeformed, widen, type Skin } from './deformGeometry';
export { Drawable, type DrawableOptions, type DrawMode } from './Drawable';
export { Fog, type FogOptions } from './Fog';
export { InstancedMesh, isHiddenInstance, type InstancedMeshOptions, type InstanceOptions } from './InstancedMesh';
export type { DragInfo, Hit, HitHandler, TooltipContent, UpdateHandler } from './interaction';
export { Label, type LabelOptions } from './Label';
export { type InstanceLabels, type LabelPlacement } from './labelPlacement';
export {
  DirectionalLight,
  HemisphereLight,
  Light,
  OrientedLight,
  RectAreaLight,
  type DirectionalLightOptions,
  type FrameLight,
  type HemisphereLightOptions,
  type LightGroup,
  type LightKind,
  type LightOptions,
  type RectAreaLightOptions,
} from './lights';
export { Lines, type Arrows, type LinesOptions } from './Lines';
export { Material, type MaterialOptions, type TextureInput } from './Material';
export {
  SLOT_KEYS,
  slotDefine,
  slotUniform,
  TEXTURE_SLOTS,
  type Blending,
  type NumberKey,
  type SlotKey,
  type TextureSlot,
} from './materialOptions';
export { Mesh } from './Mesh';
export { Group, Node, worldClipPlane } from './Node';
export { NODE_HINTS, NODE_OPTIONS, type NodeOptions } from './nodeOptions';
export { type Outline, type OutlineInput } from './outline';
export { linearToSrgb, srgbToLinear } from './parseColorText';
export { HOOK_FUNCTIONS, type ShaderHooks, type ShaderHooksInput, type UniformValue } from './parseShaderHooks';
export { Scene, type SceneOptions } from './Scene';
export { Texture, type Region } from './Texture';
export { type CompressedPixels, type RawPixels, type TextureImage, type TextureOptions } from './textureOptions';
