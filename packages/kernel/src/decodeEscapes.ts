/** The text behind a part of an address. One whose escapes stand for no text stays as it is. */
export function decodeEscapes(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
