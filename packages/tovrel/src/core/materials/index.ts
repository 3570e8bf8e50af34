export { Color, type ColorInput } from './Color';
export { cssColorNames } from './cssColorNames';
export { Material, type MaterialOptions } from './Material';
export { SLOT_KEYS, slotDefine, slotUniform, TEXTURE_SLOTS, type SlotKey } from './materialOptions';
export { type ShaderHooks, type UniformValue } from './parseShaderHooks';
export { Texture, type Region } from './Texture';
export { type CompressedPixels, type RawPixels, type TextureImage, type TextureOptions } from './textureOptions';
