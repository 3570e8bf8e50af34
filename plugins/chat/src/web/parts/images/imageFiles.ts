const TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  avif: 'image/avif',
  bmp: 'image/bmp',
};

/** Undefined for a file that is no picture. */
export function imageMimeOfPath(path: string): string | undefined {
  const ending = /\.([a-z0-9]+)$/i.exec(path)?.[1]?.toLowerCase() ?? '';
  return Object.hasOwn(TYPES, ending) ? TYPES[ending] : undefined;
}

const SLICE = 32_768;

function toBase64(text: string): string {
  const bytes = new TextEncoder().encode(text);
  let binary = '';
  for (let start = 0; start < bytes.length; start += SLICE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + SLICE));
  }
  return btoa(binary);
}

interface FileContent {
  type?: string;
  content: string;
  encoding?: string;
  mimeType?: string;
}

/** What the agent server read, as an address that a picture can load; null for what is no picture. */
export function imageDataUrl({ type, content, encoding, mimeType }: FileContent, path: string): string | null {
  const mime = mimeType?.startsWith('image/') ? mimeType : imageMimeOfPath(path);
  if (!mime) return null;
  if (encoding === 'base64') return `data:${mime};base64,${content}`;
  return type === 'text' && mime === 'image/svg+xml' ? `data:${mime};base64,${toBase64(content)}` : null;
}

/** The path behind a `file:` address; of one from Windows without the slash before its drive. */
export function fileUrlToPath(url: string): string | undefined {
  if (!/^file:\/\//i.test(url) || !URL.canParse(url)) return undefined;
  try {
    return decodeURIComponent(new URL(url).pathname).replace(/^\/(?=[a-z]:\/)/i, '');
  } catch {
    return undefined;
  }
}

export const baseNameOf = (path: string): string => path.split(/[\\/]/).at(-1) ?? path;
