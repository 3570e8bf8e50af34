export const OCTET_STREAM = 'application/octet-stream';

const BASE64_DATA_URL = /^data:([^;,]*)((?:;[^;,]+)*);base64,/;

/** The type and the data of a data URL. What it holds may be millions of letters long, so it is only cut. */
function readDataUrl(url: string): { type: string; bytes: string } | undefined {
  const [start, type = ''] = BASE64_DATA_URL.exec(url) ?? [];
  return start === undefined ? undefined : { type, bytes: url.slice(start.length) };
}

/** The media type that a data URL names, or undefined. */
export const mediaTypeOfDataUrl = (url: string): string | undefined => readDataUrl(url)?.type || undefined;

/** The data as a data URL of the type. A complete URL of another kind stays as it is. */
export function dataUrlOf(data: string, mediaType: string): string {
  const known = readDataUrl(data);
  if (known) return known.type === mediaType ? data : `data:${mediaType};base64,${known.bytes}`;
  return URL.canParse(data) ? data : `data:${mediaType};base64,${data}`;
}

const SIGNATURES: [start: string, mediaType: string][] = [
  ['iVBORw0KGgo', 'image/png'],
  ['/9j/', 'image/jpeg'],
  ['R0lGOD', 'image/gif'],
  ['UklGR', 'image/webp'],
];

/** The type of an image: as given, as its data URL says, as its first bytes show. */
export function imageMediaType(image: string, given?: string): string {
  if (given?.startsWith('image/') && !given.endsWith('/*')) return given;
  const named = mediaTypeOfDataUrl(image);
  if (named?.startsWith('image/')) return named;
  const bytes = readDataUrl(image)?.bytes ?? image;
  return SIGNATURES.find(([start]) => bytes.startsWith(start))?.[1] ?? 'image/png';
}

/** The types are older than this. */
const { fromBase64 } = Uint8Array as typeof Uint8Array & { fromBase64(text: string): Uint8Array<ArrayBuffer> };

/** Undefined for a URL that holds no bytes. */
export function blobOfDataUrl(url: string): Blob | undefined {
  const { type, bytes = '' } = readDataUrl(url) ?? {};
  try {
    return type ? new Blob([fromBase64(bytes)], { type }) : undefined;
  } catch {
    return undefined;
  }
}

/** The bytes with their type, as text. The reader joins them: text of millions of letters is copied by whoever changes it. */
export function readAsDataUrl(bytes: Blob, failure: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error ?? new Error(failure));
    reader.readAsDataURL(bytes);
  });
}
