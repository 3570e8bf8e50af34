import type { TextMessagePartProps } from '@assistant-ui/react';
import { memo } from 'react';

const PIECE_LENGTH = 10_000;
/** About as many letters as a line of the prompt holds. */
const LINE_LENGTH = 100;

/** The text in pieces of whole lines. What parts two of them is a line break, too: for the eye, for find and when copied. */
export function textPieces(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length;) {
    // At the end of a block an empty line would not be seen.
    const edge = /[^\n]\n/g;
    edge.lastIndex = start + PIECE_LENGTH;
    const end = edge.test(text) ? edge.lastIndex - 1 : text.length;
    pieces.push(text.slice(start, end));
    start = end + 1;
  }
  return pieces;
}

const likelyLines = (text: string) =>
  text.split('\n').reduce((lines, line) => lines + Math.max(1, Math.ceil(line.length / LINE_LENGTH)), 0);

/** The words of a prompt as they were written. Of a long paste only what is near the view is laid out. */
export const PromptText = memo(function PromptText({ text }: Pick<TextMessagePartProps, 'text'>) {
  const pieces = textPieces(text);
  if (pieces.length < 2) return <div>{text}</div>;
  return pieces.map((piece, index) => (
    <div
      key={index}
      className="[content-visibility:auto]"
      // As wide as there is room: else the prompt would grow and shrink with what is in view.
      style={{ containIntrinsicSize: `100000px auto ${likelyLines(piece)}lh` }}
    >
      {piece}
    </div>
  ));
});
