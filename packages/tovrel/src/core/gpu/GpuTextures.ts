/*
 * Turns textures into WebGL textures and keeps them up to date by comparing version numbers. get()
 * hands out a known copy, sends what changed, or falls back to one shared white texel when there
 * is nothing to show. Uploads bind to a scratch unit first, and the later steps work on whatever
 * is bound there. Render textures go another way: renderTexture() makes their targets, and get()
 * only looks up the picture. Both kinds live in GpuCopies, which frees them when their source is
 * disposed.
 */
import { warnOnce } from '../checks';
import type { CompressedPixels, RawPixels, Region, Texture, TextureImage } from '../materials';
import { isVideo } from '../materials/loadImage';
import { isRenderTexture, type RenderTexture } from '../scene/renderTexture';
import { GpuCopies } from './GpuCopies';
import { createRenderTarget, disposeRenderTarget, SCRATCH_TEXTURE_UNIT, type RenderTarget } from './renderTargets';

interface TextureEntry {
  texture: WebGLTexture;
  /** What was sent; -1 before the first time. */
  version: number;
  /**
   * Size and format of the storage on the card. As long as the image matches all three, parts can
   * be sent into it; otherwise #send() makes it anew.
   */
  width: number;
  height: number;
  internal: number;
}

export interface RenderTextureEntry {
  samples: number;
  levels: number;
  /** What is read, and what is drawn into: another one when several samples are taken. */
  picture: RenderTarget;
  drawn: RenderTarget;
  /** The texture's version that was drawn, and how many frames ago. */
  version: number | null;
  frames: number;
}

/** More changed parts than this are joined before they are sent. */
const MAX_DIRTY_REGIONS = 16;
/**
 * Cells along each side. 4 by 4 gives 16 cells, so joining never leaves more parts than
 * MAX_DIRTY_REGIONS.
 */
const GRID = 4;

const ASTC = ['WEBGL_compressed_texture_astc'];
/**
 * Both are needed, as the linear numbers come from the first extension and the sRGB ones from the
 * second.
 */
const S3TC = ['WEBGL_compressed_texture_s3tc', 'WEBGL_compressed_texture_s3tc_srgb'];
const ETC = ['WEBGL_compressed_texture_etc'];

/** The names of compressed formats, what a device needs for them, and their numbers for linear and sRGB colour. */
export const COMPRESSED_FORMATS: Readonly<
  Record<string, { extensions: readonly string[]; linear: number; srgb: number }>
> = {
  astc: { extensions: ASTC, linear: 0x93b0, srgb: 0x93d0 },
  bc7: { extensions: ['EXT_texture_compression_bptc'], linear: 0x8e8c, srgb: 0x8e8d },
  bc3: { extensions: S3TC, linear: 0x83f3, srgb: 0x8c4f },
  bc1: { extensions: S3TC, linear: 0x83f0, srgb: 0x8c4c },
  etc2: { extensions: ETC, linear: 0x9278, srgb: 0x9279 },
  'etc2-rgb': { extensions: ETC, linear: 0x9274, srgb: 0x9275 },
};

function isCompressed(image: TextureImage): image is CompressedPixels {
  return 'compressed' in image;
}
function isRaw(image: TextureImage): image is RawPixels {
  return 'data' in image;
}

/**
 * Videos and image elements are asked for the size of their pixels, since their width and height
 * can be set to something else by the page.
 */
function sizeOf(image: Exclude<TextureImage, CompressedPixels>): [width: number, height: number] {
  if (isVideo(image)) return [image.videoWidth, image.videoHeight];
  if ('naturalWidth' in image) return [image.naturalWidth, image.naturalHeight];
  return [image.width, image.height];
}

/** Parts whose middles lie in one cell of a grid become one part. */
function joinRegions(regions: Region[], width: number, height: number): Region[] {
  const cells = new Map<number, Region>();
  for (const region of regions) {
    // A middle outside the picture goes to the nearest edge cell. In a width of 256, a part from
    // 100 with width 40 has its middle at 120, and 120 / 256 * 4 = 1.875 gives column 1.
    const cellOf = (middle: number, size: number) =>
      Math.min(GRID - 1, Math.max(0, Math.floor((middle / size) * GRID)));
    const column = cellOf(region.x + region.width / 2, width);
    const row = cellOf(region.y + region.height / 2, height);
    const cell = row * GRID + column;
    const joined = cells.get(cell);
    if (!joined) {
      cells.set(cell, region);
      continue;
    }
    // The smallest rectangle around both, including what lies between: from 0 to 10 and from 20 to
    // 30 becomes 0 to 30. It is a new object, so the regions handed in stay as they were.
    const x = Math.min(joined.x, region.x);
    const y = Math.min(joined.y, region.y);
    const right = Math.max(joined.x + joined.width, region.x + region.width);
    const bottom = Math.max(joined.y + joined.height, region.y + region.height);
    cells.set(cell, { x, y, width: right - x, height: bottom - y });
  }
  return [...cells.values()];
}

/** The pictures of materials on the graphics card. What cannot be shown yet reads as white. */
export class GpuTextures {
  readonly #entries = new GpuCopies<TextureEntry>(({ texture }) => {
    this.counts.textures -= 1;
    this.gl.deleteTexture(texture);
  });
  readonly #drawn = new GpuCopies<RenderTextureEntry>(({ picture, drawn }) => {
    this.counts.textures -= 1;
    // Without several samples both names hold the same target, and the set keeps it from being
    // disposed twice. Either way it counted as one texture.
    for (const target of new Set([picture, drawn])) disposeRenderTarget(this.gl, target);
  });
  #white: WebGLTexture | null = null;
  /**
   * Undefined means not asked yet, null that the device doesn't have it.
   */
  #anisotropy: { parameter: number; largest: number } | null | undefined;

  constructor(
    readonly gl: WebGL2RenderingContext,
    readonly counts: { textures: number },
  ) {}

  get(texture: Texture): WebGLTexture {
    // Nothing is sent for a render texture. Until renderTexture() has made its targets it reads as
    // white.
    if (isRenderTexture(texture)) return this.#drawn.get(texture)?.picture.texture ?? this.white;
    const { image } = texture;
    const known = this.#entries.get(texture);
    if (!image) return this.white;
    if (known?.version === texture.version) return known.texture;
    // Below 2 a video has no frame to send yet. An earlier picture stays in use, and as the
    // version isn't noted, the next call tries again.
    if (isVideo(image) && image.readyState < 2) return known?.texture ?? this.white;
    const entry = known ?? this.#create(texture);
    const { gl } = this;
    this.#bind(entry.texture);
    gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, texture.flipY);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
    if (isCompressed(image)) {
      if (!this.#sendCompressed(texture, entry, image)) return this.white;
    } else {
      this.#send(texture, entry, image);
    }
    // Levels can't be generated for compressed pixels, so these have only the ones they bring
    // along.
    this.#setReading(texture, !isCompressed(image) || image.levels.length > 1, !isCompressed(image));
    // Noted last, because #send() still needs the old version to ask what changed since then.
    entry.version = texture.version;
    return entry.texture;
  }

  #create(texture: Texture): TextureEntry {
    // The version -1 makes #send() create storage whatever the size.
    const entry = { texture: this.gl.createTexture(), version: -1, width: 0, height: 0, internal: 0 };
    this.counts.textures += 1;
    this.#entries.set(texture, entry, texture);
    return entry;
  }

  /** Where a texture is drawn, and its picture. Made anew when its size changes. */
  renderTexture(texture: RenderTexture, samples: number): RenderTextureEntry {
    const { gl } = this;
    const { width, height, filter } = texture;
    // All levels down to one texel: 512 by 256 gives log2(512) + 1 = 10.
    const levels = texture.mipmaps ? Math.floor(Math.log2(Math.max(width, height))) + 1 : 1;
    const known = this.#drawn.get(texture);
    const sameSize = known?.picture.width === width && known.picture.height === height;
    if (known && sameSize && known.samples === samples && known.levels === levels) return known;
    const size = { width, height, color: gl.SRGB8_ALPHA8 };
    // With several samples the depth belongs to the target that is drawn into, and the picture
    // only takes the colours. With none, one target serves as both and needs the depth itself.
    const picture = createRenderTarget(gl, { ...size, levels, filter, depth: samples > 0 ? null : 'stencil' });
    const drawn = samples > 0 ? createRenderTarget(gl, { ...size, samples, depth: 'stencil' }) : picture;
    this.#bind(picture.texture!);
    const wrap = this.#wrapOf(texture);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, wrap);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, wrap);
    if (levels > 1) this.#setAnisotropy(texture);
    const entry = { samples, levels, picture, drawn, version: null, frames: 0 };
    // When an earlier entry is replaced, set() below frees it and takes one off again, so a change
    // of size leaves the count as it was.
    this.counts.textures += 1;
    this.#drawn.set(texture, entry, texture);
    return entry;
  }

  #bind(texture: WebGLTexture): void {
    // A unit kept for such work, so that textures bound to other units for drawing stay in place.
    // It is still the active one afterwards.
    this.gl.activeTexture(this.gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
    this.gl.bindTexture(this.gl.TEXTURE_2D, texture);
  }

  #send(texture: Texture, entry: TextureEntry, image: Exclude<TextureImage, CompressedPixels>): void {
    const { gl } = this;
    const [width, height] = sizeOf(image);
    const floats = isRaw(image) && image.data instanceof Float32Array;
    // With the sRGB format the card turns colours into linear ones when they are read. Float data
    // ignores the colour space and is stored as half floats.
    const colour = texture.colorSpace === 'srgb' ? gl.SRGB8_ALPHA8 : gl.RGBA8;
    const internal = floats ? gl.RGBA16F : colour;
    const type = floats ? gl.FLOAT : gl.UNSIGNED_BYTE;
    if (entry.version === -1 || entry.width !== width || entry.height !== height || entry.internal !== internal) {
      // The default of WebGL. It lifts the limit #sendCompressed() sets, in case this texture held
      // a compressed image before.
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAX_LEVEL, 1000);
      if (isRaw(image)) {
        gl.texImage2D(gl.TEXTURE_2D, 0, internal, width, height, 0, gl.RGBA, type, image.data);
      } else {
        gl.texImage2D(gl.TEXTURE_2D, 0, internal, gl.RGBA, type, image);
      }
      Object.assign(entry, { width, height, internal });
      return;
    }
    const whole = { x: 0, y: 0, width, height };
    // A flipped texture is sent whole, since a region's rows would land elsewhere. The whole is
    // also taken when changedSince() gives null, while an empty list sends nothing.
    let regions = (texture.flipY ? null : texture.changedSince(entry.version)) ?? [whole];
    if (regions.length > MAX_DIRTY_REGIONS) regions = joinRegions(regions, width, height);
    for (const region of regions) this.#sendRegion(image, region, width, height, type);
    // These settings belong to the context, not to the texture. Left as they are, they would shift
    // where the next upload starts reading.
    for (const skipped of [gl.UNPACK_SKIP_PIXELS, gl.UNPACK_SKIP_ROWS, gl.UNPACK_ROW_LENGTH]) {
      gl.pixelStorei(skipped, 0);
    }
  }

  #sendRegion(
    image: Exclude<TextureImage, CompressedPixels>,
    region: Region,
    imageWidth: number,
    imageHeight: number,
    type: number,
  ): void {
    const { gl } = this;
    // Cuts the region to the picture: one from -5 with width 20 starts at 0 and is 15 wide. One
    // that lies wholly outside ends with no width or height and is skipped.
    const x = Math.max(0, region.x);
    const y = Math.max(0, region.y);
    const width = Math.min(imageWidth, region.x + region.width) - x;
    const height = Math.min(imageHeight, region.y + region.height) - y;
    if (width <= 0 || height <= 0) return;
    gl.pixelStorei(gl.UNPACK_SKIP_PIXELS, x);
    gl.pixelStorei(gl.UNPACK_SKIP_ROWS, y);
    if (isRaw(image)) {
      // The rows in the array are as wide as the whole picture. Without this they would be taken
      // to be as short as the region, and it would come out skewed.
      gl.pixelStorei(gl.UNPACK_ROW_LENGTH, imageWidth);
      gl.texSubImage2D(gl.TEXTURE_2D, 0, x, y, width, height, gl.RGBA, type, image.data);
    } else {
      gl.texSubImage2D(gl.TEXTURE_2D, 0, x, y, width, height, gl.RGBA, type, image);
    }
  }

  #sendCompressed(texture: Texture, entry: TextureEntry, image: CompressedPixels): boolean {
    const { gl } = this;
    const format = COMPRESSED_FORMATS[image.compressed];
    // getExtension() also switches the format on, so it has to run before the upload. An unknown
    // format name ends up here too, as a missing one.
    if (!format?.extensions.every((name) => gl.getExtension(name))) {
      warnOnce(texture, `a compressed texture (${image.compressed}) this GPU can't draw - drawn white`);
      return false;
    }
    const internal = format[texture.colorSpace];
    image.levels.forEach((data, level) => {
      // Each level halves the size but never goes below 1: 256 by 64 at level 7 gives 2 by 1,
      // where the shift alone would make the height 0.
      const width = Math.max(1, image.width >> level);
      const height = Math.max(1, image.height >> level);
      gl.compressedTexImage2D(gl.TEXTURE_2D, level, internal, width, height, 0, data);
    });
    // The levels may stop before one texel. Without this limit the texture would be incomplete
    // under a mipmap filter and read as black.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAX_LEVEL, image.levels.length - 1);
    Object.assign(entry, { width: image.width, height: image.height, internal });
    return true;
  }

  /** How the bound texture is read between and beyond its texels. */
  #setReading(texture: Texture, canHaveLevels: boolean, makeLevels: boolean): void {
    const { gl } = this;
    const nearest = texture.filter === 'nearest';
    const wrap = this.#wrapOf(texture);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, wrap);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, wrap);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, nearest ? gl.NEAREST : gl.LINEAR);
    if (!texture.mipmaps || !canHaveLevels) {
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, nearest ? gl.NEAREST : gl.LINEAR);
      return;
    }
    // Uploads write only the largest level, so the smaller ones are made again after each of them.
    if (makeLevels) gl.generateMipmap(gl.TEXTURE_2D);
    const layered = nearest ? gl.NEAREST_MIPMAP_NEAREST : gl.LINEAR_MIPMAP_LINEAR;
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, layered);
    this.#setAnisotropy(texture);
  }

  #wrapOf({ wrap }: Texture): number {
    const { gl } = this;
    return { repeat: gl.REPEAT, clamp: gl.CLAMP_TO_EDGE, mirror: gl.MIRRORED_REPEAT }[wrap];
  }
  #setAnisotropy({ anisotropy, filter }: Texture): void {
    const known = this.anisotropy;
    if (!known || filter === 'nearest') return;
    // Asking for 16 on a device that allows 8 gives 8.
    this.gl.texParameterf(this.gl.TEXTURE_2D, known.parameter, Math.min(anisotropy, known.largest));
  }

  get anisotropy(): { parameter: number; largest: number } | null {
    if (this.#anisotropy !== undefined) return this.#anisotropy;
    const extension = this.gl.getExtension('EXT_texture_filter_anisotropic');
    this.#anisotropy = extension && {
      parameter: extension.TEXTURE_MAX_ANISOTROPY_EXT,
      largest: (this.gl.getParameter(extension.MAX_TEXTURE_MAX_ANISOTROPY_EXT) as number | null) ?? 1,
    };
    return this.#anisotropy;
  }

  get white(): WebGLTexture {
    if (this.#white) return this.#white;
    const { gl } = this;
    this.#white = gl.createTexture();
    this.#bind(this.#white);
    const pixel = new Uint8Array([255, 255, 255, 255]);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
    // The default filter expects mipmaps, and with its single level the texture would be
    // incomplete.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    return this.#white;
  }

  delete(texture: Texture): void {
    this.#drawn.delete(texture);
    this.#entries.delete(texture);
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    // Nothing is deleted or counted down here, since the handles went with the context.
    // GpuResources sets the counts to zero itself.
    this.#entries.reset();
    this.#drawn.reset();
    this.#white = null;
    this.#anisotropy = undefined;
  }
}
