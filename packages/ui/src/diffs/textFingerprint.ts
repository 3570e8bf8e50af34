const OFFSET_BASIS = 0x811c9dc5;
const PRIME = 16777619;

/** Tells two texts apart without keeping them: the length and a 32-bit FNV-1a hash, for the cache keys of diffs. */
export function textFingerprint(text: string): string {
  let hash = OFFSET_BASIS;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), PRIME);
  }
  return `${text.length}:${(hash >>> 0).toString(36)}`;
}
