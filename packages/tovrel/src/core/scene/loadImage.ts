/**
 * Loads a picture from a URL: a video element when the URL matches the pattern for video endings,
 * an image element otherwise. Either way the promise resolves only once there is something to
 * show, and a failed load rejects with a message that names the URL.
 */
const VIDEO = /\.(mp4|webm|ogv|mov|m4v)(?=$|[?#])/i;

export function isVideoUrl(url: string): boolean {
  return VIDEO.test(url);
}

export function isVideo(image: unknown): image is HTMLVideoElement {
  // The `typeof` test comes first because naming a missing global in `instanceof` would throw
  // where there is no DOM.
  return typeof HTMLVideoElement !== 'undefined' && image instanceof HTMLVideoElement;
}

/** Settles when the video has a picture to show. */
export function whenVideoShows(video: HTMLVideoElement, failure = 'Texture: the video failed to load'): Promise<void> {
  // `loadeddata` may already have fired for such a video, and waiting for it would then never end.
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
  // `crossOrigin` has to be set before `src`, which starts the request.
  Object.assign(video, { crossOrigin: 'anonymous', muted: true, loop: true, playsInline: true, autoplay: true });
  video.src = url;
  await whenVideoShows(video, `Texture: failed to load '${url}'`);
  // A page may refuse to play: its first picture is there all the same.
  video.play().catch(() => {});
  return video;
}

export async function loadImage(url: string): Promise<HTMLImageElement | HTMLVideoElement> {
  if (isVideoUrl(url)) return loadVideo(url);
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
