/** As much as one message may hold. */
const LONGEST_PIECE = 65_536;

/** A long paste in pieces that are cut between characters. */
export function inputPieces(text: string, longest = LONGEST_PIECE): string[] {
  const pieces: string[] = [];
  let start = 0;
  while (start < text.length) {
    let end = Math.min(start + longest, text.length);
    const isInsideCharacter = end < text.length && /^[\uDC00-\uDFFF]/.test(text.slice(end, end + 1));
    if (isInsideCharacter && end - start > 1) end -= 1;
    pieces.push(text.slice(start, end));
    start = end;
  }
  return pieces;
}
