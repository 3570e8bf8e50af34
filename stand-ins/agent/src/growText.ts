/** So many letters may lie in memory as single words. */
const LOOSE = 1000;

/**
 * A text with words at its end. V8 alone keeps each word that streams in, and a record of where it belongs, until
 * somebody reads the text: ten times as much as the text itself.
 */
export function growText(text: string, words: string): string {
  const grown = text + words;
  // To count its bytes V8 draws it together.
  if (Math.floor(grown.length / LOOSE) > Math.floor(text.length / LOOSE)) Buffer.byteLength(grown);
  return grown;
}
