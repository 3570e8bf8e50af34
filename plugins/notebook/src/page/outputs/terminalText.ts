import Anser from 'anser';

/** What a progress bar leaves on its line: each part between carriage returns is written over the one before. */
function overwriteLine(line: string): string {
  return line.split('\r').reduce((shown, part) => part + shown.slice(part.length), '');
}

export interface TextPiece {
  text: string;
  className: string | undefined;
}

/** The text as a terminal shows it: in its colours, and with each line in its last state. */
export function terminalPieces(text: string): TextPiece[] {
  const written = text.includes('\r')
    ? text
        .replaceAll('\r\n', '\n')
        .split('\n')
        .map((line) => (line.includes('\r') ? overwriteLine(line) : line))
        .join('\n')
    : text;
  if (!written.includes('\x1b')) return [{ text: written, className: undefined }];
  return Anser.ansiToJson(written, { use_classes: true, remove_empty: true }).map((piece) => {
    const classes = [
      piece.fg,
      piece.bg && `${piece.bg}-bg`,
      ...piece.decorations.map((decoration) => `ansi-${decoration}`),
    ].filter(Boolean);
    return { text: piece.content, className: classes.length > 0 ? classes.join(' ') : undefined };
  });
}

/** The last lines of a text that is too long to be drawn whole, and how many came before them. */
export function lastLines(text: string, count: number): { shown: string; hidden: number } {
  let start = text.length;
  for (let left = count + (text.endsWith('\n') ? 1 : 0); left > 0 && start > 0; left--) {
    start = text.lastIndexOf('\n', start - 1);
  }
  if (start <= 0) return { shown: text, hidden: 0 };
  let hidden = 1;
  for (let at = text.indexOf('\n'); at < start && at >= 0; at = text.indexOf('\n', at + 1)) hidden++;
  return { shown: text.slice(start + 1), hidden };
}
