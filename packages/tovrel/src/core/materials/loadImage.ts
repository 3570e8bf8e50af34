/*
 * Turns an address into something a texture can draw from, picking the way to load it by the file
 * extension alone. Videos come back as elements that already hold a picture, `.ktx2` and `.hdr`
 * files are fetched as bytes and handed to modules imported on demand, and the rest goes through
 * an image element. A bad HTTP status, a failed transcoding and an element's own error reject with
 * a message that names the address.
 */
import type { CompressedPixels, RawPixels, TextureImage } from './textureOptions';

/** At the end of the path, before a query or a fragment. */
function hasExtension(url: string, ...extensions: string[]): boolean {
  // The lookahead lets a query follow the extension: `a.MP4?v=2` matches 'mp4', `a.mp4.png` does
  // not.
  return new RegExp(`\\.(${extensions.join('|')})(?=$|[?#])`, 'i').test(url);
}

export function isVideoUrl(url: string): boolean {
  return hasExtension(url, 'mp4', 'webm', 'ogv', 'mov', 'm4v');
}

export function isVideo(image: unknown): image is HTMLVideoElement {
  return typeof HTMLVideoElement !== 'undefined' && image instanceof HTMLVideoElement;
}

/** Settles when the video has a picture to show. */
export function whenVideoShows(video: HTMLVideoElement, failure = 'Texture: the video failed to load'): Promise<void> {
  // Such a video has fired `loadeddata` already, so waiting for the event could last forever.
  if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) return Promise.resolve();
  return new Promise((resolve, reject) => {
    video.addEventListener('loadeddata', () => resolve(), { once: true });
    video.addEventListener('error', () => reject(new Error(failure)), { once: true });
  });
}

async function loadVideo(url: string): Promise<HTMLVideoElement> {
  if (typeof document === 'undefined') {
    throw new Error(`Texture: can't load '${url}' - no video support in this environment`);
  }
  const video = document.createElement('video');
  // These are set before `src`, so that the request is made with CORS from the start. Browsers
  // commonly let a video start without a click only when it is muted.
  Object.assign(video, { crossOrigin: 'anonymous', muted: true, loop: true, playsInline: true, autoplay: true });
  video.src = url;
  await whenVideoShows(video, `Texture: failed to load '${url}'`);
  // A page may refuse to play: its first picture is there all the same.
  video.play().catch(() => {});
  return video;
}

async function fetchBytes(url: string): Promise<Uint8Array> {
  const response = await fetch(url);
  // `fetch` resolves on a 404 too; without this check an error page would be parsed as pixels.
  if (!response.ok) throw new Error(`Texture: failed to load '${url}' (${response.status})`);
  return new Uint8Array(await response.arrayBuffer());
}

async function loadKtx2(url: string): Promise<RawPixels | CompressedPixels> {
  // The module and the file load side by side, so neither waits for the other.
  const [{ transcodeKTX2 }, bytes] = await Promise.all([import('../../modules/ktx2'), fetchBytes(url)]);
  return transcodeKTX2(bytes).catch((cause: unknown) => {
    const reason = cause instanceof Error ? cause.message : String(cause);
    throw new Error(`Texture: couldn't transcode '${url}' - ${reason}`, { cause });
  });
}

async function loadHdr(url: string): Promise<RawPixels> {
  const [{ parseHDR }, bytes] = await Promise.all([import('../../modules/hdr'), fetchBytes(url)]);
  return parseHDR(bytes);
}

export async function loadImage(url: string): Promise<TextureImage> {
  if (isVideoUrl(url)) return loadVideo(url);
  // An address that only mentions such a file, as `/preview?of=sky.hdr`, leads to a plain picture.
  const path = url.replace(/[?#].*/s, '');
  if (hasExtension(path, 'ktx2')) return loadKtx2(url);
  if (hasExtension(path, 'hdr')) return loadHdr(url);
  if (typeof Image === 'undefined') {
    throw new Error(`Texture: can't load '${url}' - no Image support in this environment`);
  }
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = url;
  await image.decode().catch((cause: unknown) => {
    throw new Error(`Texture: failed to load '${url}'`, { cause });
  });
  return image;
}
