const BEGINNINGS = { 'image/jpeg': '/9j/', 'image/png': 'iVBORw0KGgo', 'image/webp': 'UklGR', 'image/gif': 'R0lGOD' };

/** What a picture really is, whatever its label says. */
export const typeOfPicture = (base64: string): string | undefined =>
  Object.entries(BEGINNINGS).find(([, beginning]) => base64.startsWith(beginning))?.[0];

/** The longer side of a PNG, in pixels. */
export function longestSideOf(base64: string): number {
  if (typeOfPicture(base64) !== 'image/png') return 0;
  const head = Buffer.from(base64.slice(0, 32), 'base64');
  return head.length < 24 ? 0 : Math.max(head.readUInt32BE(16), head.readUInt32BE(20));
}

export const bytesOf = (base64: string): number => Math.floor((base64.replace(/=+$/, '').length * 3) / 4);

/** The data in a data URL. */
export const dataIn = (url: string): string | undefined =>
  url.startsWith('data:') ? url.split(';base64,')[1] : undefined;
