/*
 * Describes what a texture can be made from and the options for reading it, with their defaults
 * and hints for names that are not options. The list of accepted names is built from the defaults,
 * so the two stay in step.
 */
import type { Hints } from '../checks';

/** Pixels in memory: bytes, or floats for a high dynamic range. Both are RGBA. */
export interface RawPixels {
  /**
   * Four entries make a pixel, so a picture of 2 by 2 has 16, whichever array holds them.
   */
  data: Uint8Array | Uint8ClampedArray | Float32Array;
  width: number;
  height: number;
}
/** Pixels as the graphics card reads them, smaller levels after larger ones. */
export interface CompressedPixels {
  compressed: string;
  width: number;
  height: number;
  levels: Uint8Array[];
}
/**
 * The union has no tag: `data` tells raw pixels from the rest, and `compressed` tells compressed
 * ones.
 */
export type TextureImage =
  | HTMLImageElement
  | HTMLCanvasElement
  | OffscreenCanvas
  | ImageBitmap
  | HTMLVideoElement
  | RawPixels
  | CompressedPixels;

export type Pair = [u: number, v: number];

export interface TextureOptions {
  image?: TextureImage | null;
  url?: string | null;
  colorSpace?: 'srgb' | 'linear';
  wrap?: 'repeat' | 'clamp' | 'mirror';
  repeat?: Pair;
  offset?: Pair;
  rotation?: number;
  center?: Pair;
  uvSet?: 0 | 1;
  filter?: 'linear' | 'nearest';
  mipmaps?: boolean;
  anisotropy?: number;
  flipY?: boolean;
}

export const TEXTURE_DEFAULTS = {
  colorSpace: 'srgb',
  wrap: 'repeat',
  repeat: [1, 1],
  offset: [0, 0],
  rotation: 0,
  center: [0, 0],
  uvSet: 0,
  filter: 'linear',
  mipmaps: true,
  anisotropy: 8,
  flipY: false,
} as const;

/**
 * `image` and `url` have no default, so they are named by hand.
 */
export const TEXTURE_OPTIONS: readonly string[] = ['image', 'url', ...Object.keys(TEXTURE_DEFAULTS)];

const WRAP = "use wrap: 'repeat' | 'clamp' | 'mirror' (applies to both directions)";
const UV_SET = "use 'uvSet' - 0 for the first UV set, 1 for the second";

export const TEXTURE_HINTS: Hints = {
  src: "use 'url' for the image address",
  encoding: "use colorSpace: 'srgb' | 'linear'",
  wrapS: WRAP,
  maxAnisotropy: "use 'anisotropy' - samples along glancing angles, 1 for off",
  channel: UV_SET,
  texCoord: UV_SET,
  scale: "use 'repeat' - [u, v] times across",
};
