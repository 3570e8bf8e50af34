const OFFSET_BASIS = 0x811c9dc5;
const PRIME = 16777619;

/**
 * Tells two texts apart without keeping them: the length and a 32-bit FNV-1a hash, for the cache keys of diffs. A long
 * text can be given in pieces, however it is cut.
 */
export function textFingerprint(...pieces: readonly string[]): string {
  let hash = OFFSET_BASIS;
  let length = 0;
  for (const text of pieces) {
    length += text.length;
    for (let index = 0; index < text.length; index++) {
      hash = Math.imul(hash ^ text.charCodeAt(index), PRIME);
    }
  }
  return `${length}:${(hash >>> 0).toString(36)}`;
}
