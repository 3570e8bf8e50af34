/**
 * Saves blobs and addresses as files and works out names for them. Saving always ends in a click
 * on a temporary link; a data URL is first turned into a blob, which gets a short-lived address.
 */
const OBJECT_URL_LIFE_MS = 30_000;

const extensions: Record<string, string> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
  'image/avif': 'avif',
  'image/bmp': 'bmp',
};

function downloadUrl(url: string, name: string): void {
  const link = document.createElement('a');
  Object.assign(link, { href: url, download: name, rel: 'noopener', hidden: true });
  // The link is in the document just for the click.
  document.body.append(link);
  link.click();
  link.remove();
}

export function downloadBlob(blob: Blob, name: string): void {
  const url = URL.createObjectURL(blob);
  downloadUrl(url, name);
  // The browser may still be reading when the click returns, so the address is given up later.
  setTimeout(() => URL.revokeObjectURL(url), OBJECT_URL_LIFE_MS);
}

/** Saves what an address holds. */
export function downloadSource(source: string, name: string): void {
  if (source.startsWith('data:')) downloadBlob(dataUrlToBlob(source), name);
  else downloadUrl(source, name);
}

export function dataUrlToBlob(url: string): Blob {
  const comma = url.indexOf(',');
  if (!url.startsWith('data:') || comma === -1) throw new Error('Not a data URL.');
  const header = url.slice('data:'.length, comma);
  const payload = url.slice(comma + 1);
  const type = header.split(';')[0] || 'text/plain';
  if (/;base64$/i.test(header)) {
    // atob gives one character for each byte. Passed on as text, bytes above 127 would be encoded
    // as two.
    return new Blob([Uint8Array.from(atob(payload), (character) => character.charCodeAt(0))], { type });
  }
  try {
    return new Blob([decodeURIComponent(payload)], { type });
  } catch {
    throw new Error('Malformed data URL.');
  }
}

/**
 * Undefined for an address that is not a data URL; an empty type counts as plain text.
 */
const dataUrlMimeType = (url: string): string | undefined => {
  const type = /^data:([^;,]*)/i.exec(url)?.[1];
  return type === '' ? 'text/plain' : type;
};

/** The local time as it stands in file names: `20261224-093005`. */
export function fileTimestamp(date: Date): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const day = `${date.getFullYear()}${two(date.getMonth() + 1)}${two(date.getDate())}`;
  return `${day}-${two(date.getHours())}${two(date.getMinutes())}${two(date.getSeconds())}`;
}

export function fileSlug(label: string, fallback = 'download'): string {
  // A run of other characters becomes one hyphen, so there is at most one to strip at either end.
  const slug = label.toLowerCase().replace(/[^a-z0-9]+/g, '-');
  return slug.replace(/^-|-$/g, '').slice(0, 60) || fallback;
}

export function imageDownloadName(
  { src, filename }: { src: string; filename?: string | undefined },
  now: Date,
): string {
  // Types not listed, and addresses that name none, count as PNG.
  const extension = extensions[dataUrlMimeType(src)?.toLowerCase() ?? ''] ?? 'png';
  return filename || `image-${fileTimestamp(now)}.${extension}`;
}
