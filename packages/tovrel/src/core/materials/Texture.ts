/*
 * Holds a picture, given directly or loaded from a url, with the settings for reading it. Every
 * change of the picture goes through needsUpdate, which raises `version` and notes the changed
 * region. A user of the pixels remembers the version it last took and asks changedSince for what
 * to renew. Videos are followed, so that their new frames count as changes until the picture is
 * replaced or the texture disposed.
 */
import { checkEnum, checkOptions, describeValue, requireNumber, throwTovrelError, withDefaults } from '../checks';
import { followVideo } from './followVideo';
import { isVideo, isVideoUrl, loadImage, whenVideoShows } from './loadImage';
import {
  TEXTURE_DEFAULTS,
  TEXTURE_HINTS,
  TEXTURE_OPTIONS,
  type Pair,
  type TextureImage,
  type TextureOptions,
} from './textureOptions';

export interface Region {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Whoever falls further behind than this has to take the whole picture again.
 */
const HISTORY_LIMIT = 256;

function readPair(key: string, value: unknown): Pair {
  if (Array.isArray(value) && value.length === 2 && value.every((part) => typeof part === 'number')) {
    // Copied, so textures don't share the arrays of the defaults or of the caller.
    return [...(value as Pair)];
  }
  return throwTovrelError('Texture', `'${key}' must be [u, v], got ${describeValue(value)}`);
}

function readRegion(region: Region): Region {
  // A missing region turns into NaN, which the check below refuses with a readable message.
  const { x, y, width, height } = region ?? { x: NaN, y: NaN, width: NaN, height: NaN };
  if (![x, y, width, height].every(Number.isFinite) || width < 0 || height < 0) {
    const expected = "needsUpdate() takes the region changed, { x, y, width, height } in the image's pixels";
    throwTovrelError('Texture', `${expected}, got ${describeValue(region)}`);
  }
  // Rounds outward, so partly covered pixels are included: x 1.5 with width 2 becomes x 1 with
  // width 3, covering pixels 1 to 3.
  const [left, top] = [Math.floor(x), Math.floor(y)];
  return { x: left, y: top, width: Math.ceil(x + width) - left, height: Math.ceil(y + height) - top };
}

/** One picture and how it lies on a surface. */
export class Texture {
  static readonly name: string = 'Texture';
  static readonly OPTIONS = TEXTURE_OPTIONS;
  static readonly HINTS = TEXTURE_HINTS;

  readonly url: string | null;
  wrap: 'repeat' | 'clamp' | 'mirror';
  repeat: Pair;
  offset: Pair;
  rotation: number;
  center: Pair;
  uvSet: 0 | 1;
  filter: 'linear' | 'nearest';
  mipmaps: boolean;
  anisotropy: number;
  flipY: boolean;
  /**
   * Raised by needsUpdate and never lowered. A texture given its image at once starts out at 1.
   */
  version = 0;
  /** Settles when the pixels are there. */
  readonly ready: Promise<Texture>;

  #image: TextureImage | null = null;
  /**
   * Tells a picture that was set, even to null, from one that hasn't come yet; #load depends on
   * it.
   */
  #imageWasSet = false;
  #colorSpace: 'srgb' | 'linear';
  #colorSpaceSet: boolean;
  /** The latest changes; a region of null is the whole picture. */
  #history: { version: number; region: Region | null }[] = [];
  #disposers = new Set<() => void>();
  #stopFollowing: (() => void) | null = null;
  #disposed = false;

  constructor(options: TextureOptions | string) {
    const given: TextureOptions = typeof options === 'string' ? { url: options } : (options ?? {});
    checkOptions('Texture', given, TEXTURE_OPTIONS, TEXTURE_HINTS);
    const all = withDefaults(TEXTURE_DEFAULTS, given);
    this.#colorSpace = checkEnum('Texture', 'colorSpace', all.colorSpace, ['srgb', 'linear']);
    // Looks at `given`, since in `all` the default would pass for a choice.
    this.#colorSpaceSet = given.colorSpace !== undefined;
    this.wrap = checkEnum('Texture', 'wrap', all.wrap, ['repeat', 'clamp', 'mirror']);
    this.filter = checkEnum('Texture', 'filter', all.filter, ['linear', 'nearest']);
    this.repeat = readPair('repeat', all.repeat);
    this.offset = readPair('offset', all.offset);
    this.center = readPair('center', all.center);
    this.rotation = requireNumber('Texture', 'rotation', all.rotation);
    if (all.uvSet !== 0 && all.uvSet !== 1) {
      const got = describeValue(all.uvSet);
      throwTovrelError('Texture', `'uvSet' is 0 (the first UV set) or 1 (the second), got ${got}`);
    }
    this.uvSet = all.uvSet;
    const moves = given.image ? isVideo(given.image) : isVideoUrl(given.url ?? '');
    // Off for videos unless asked for, as the levels would have to be made anew for each frame.
    this.mipmaps = given.mipmaps === undefined ? !moves : Boolean(given.mipmaps);
    this.anisotropy = requireNumber('Texture', 'anisotropy', all.anisotropy);
    if (this.anisotropy < 1) {
      const text = "'anisotropy' is how many samples along a glancing angle - 1 (off) or more";
      throwTovrelError('Texture', `${text}, got ${this.anisotropy}`);
    }
    this.flipY = Boolean(all.flipY);
    this.url = given.url ?? null;

    // An image wins over a url given with it. The url isn't loaded then, but is still kept for
    // toJSON.
    if (given.image) {
      const { image } = given;
      // Uses the setter, which counts the change and starts following a video.
      this.image = image;
      this.ready = (isVideo(image) ? whenVideoShows(image) : Promise.resolve()).then(() => this);
    } else if (this.url) {
      this.ready = this.#load(this.url);
    } else {
      throwTovrelError('Texture', "needs an 'image' or a 'url'");
    }
    // Who waits for the picture hears of the failure; the others see the surface without it.
    this.ready.catch(() => {});
  }

  async #load(url: string): Promise<Texture> {
    const image = await loadImage(url);
    // Another picture was set meanwhile: the late one must not replace it.
    if (!this.#imageWasSet) {
      this.image = image;
      // Must come after the image is set, because isHDR looks at it. Float pixels are linear, so
      // this overrules even a chosen space.
      if (this.isHDR) this.colorSpace = 'linear';
    } else if (isVideo(image)) {
      // Nobody will show this video, so it shouldn't go on playing.
      image.pause();
    }
    return this;
  }

  get image(): TextureImage | null {
    return this.#image;
  }
  set image(image: TextureImage | null) {
    // The old video must be let go first, or its frames would go on counting as changes of the new
    // picture.
    this.#stopFollowing?.();
    this.#stopFollowing = null;
    this.#image = image;
    this.#imageWasSet = true;
    this.needsUpdate();
    // A load may finish after dispose(); the picture is then still set, but a video is no longer
    // followed.
    if (isVideo(image) && !this.#disposed) this.#stopFollowing = followVideo(image, () => this.needsUpdate());
  }

  get isHDR(): boolean {
    return this.#image !== null && 'data' in this.#image && this.#image.data instanceof Float32Array;
  }

  get colorSpace(): 'srgb' | 'linear' {
    return this.#colorSpace;
  }
  set colorSpace(value: 'srgb' | 'linear') {
    // Doesn't raise the version. After changing it on a picture already in use, call
    // needsUpdate().
    this.#colorSpace = checkEnum('Texture', 'colorSpace', value, ['srgb', 'linear']);
    this.#colorSpaceSet = true;
  }
  /** Somebody chose the colour space; it is not just the usual one. */
  get colorSpaceSet(): boolean {
    return this.#colorSpaceSet;
  }

  /** To call after the picture was changed, with the part that changed when it was not all of it. */
  needsUpdate(region?: Region): this {
    // Checked before anything changes, so a bad region throws and leaves version and history as
    // they were.
    const changed = region === undefined ? null : readRegion(region);
    this.version += 1;
    this.#history.push({ version: this.version, region: changed });
    if (this.#history.length > HISTORY_LIMIT) this.#history.shift();
    return this;
  }

  /** The parts that changed after a version, or null for the whole picture. */
  changedSince(version: number): Region[] | null {
    const [oldest] = this.#history;
    // The history must reach back to the very next change. If its oldest entry is version 5, a
    // caller at 4 gets regions, but one at 3 has missed version 4 and gets null.
    if (!oldest || oldest.version > version + 1) return null;
    const regions: Region[] = [];
    for (const change of this.#history) {
      if (change.version <= version) continue;
      // One change of the whole picture makes the single regions pointless.
      if (!change.region) return null;
      regions.push(change.region);
    }
    // Null also comes back when nothing is newer, so callers must compare versions before they
    // ask.
    return regions.length === 0 ? null : regions;
  }

  dispose(): void {
    // Set first, so that a picture arriving later isn't followed. The image itself is kept.
    this.#disposed = true;
    this.#stopFollowing?.();
    this.#stopFollowing = null;
    for (const dispose of this.#disposers) dispose();
  }
  onDispose(callback: () => void): () => void {
    this.#disposers.add(callback);
    return () => this.#disposers.delete(callback);
  }

  /**
   * Null without a url, as a picture given directly can't be saved. Values are compared as JSON
   * text because pairs are arrays, and equal ones would still differ as objects.
   */
  toJSON(): TextureOptions | null {
    if (!this.url) return null;
    const changed = Object.entries(TEXTURE_DEFAULTS)
      .map(([key, usual]) => [key, this[key as keyof typeof TEXTURE_DEFAULTS], usual] as const)
      .filter(([, value, usual]) => JSON.stringify(value) !== JSON.stringify(usual));
    return { url: this.url, ...Object.fromEntries(changed.map(([key, value]) => [key, value])) };
  }
}
