import { splitByWidth } from '../../shared/writtenWidth';
import { createSequenceReader, type EscapeSequence } from './filterTerminalReplies';

/** No terminal is wider. A cursor sent further to the right stops here, as it would on a screen. */
const MAX_COLUMNS = 1000;
const TAB_WIDTH = 8;

class Line {
  readonly #columns: number | undefined;
  #cells: string[] = [];
  #cursor = 0;

  /** A line that is longer than the screen is wide goes on in further rows. */
  constructor(columns?: number) {
    this.#columns = columns;
  }

  /** Where the row of the cursor begins. Behind a row's last column the cursor still belongs to it. */
  get #rowStart(): number {
    return this.#columns ? Math.floor(Math.max(0, this.#cursor - 1) / this.#columns) * this.#columns : 0;
  }

  get text(): string {
    return this.#cells.join('').trimEnd();
  }

  get isEmpty(): boolean {
    return this.#cells.length === 0;
  }

  write(character: string): void {
    while (this.#cells.length < this.#cursor) this.#cells.push(' ');
    this.#cells[this.#cursor] = character;
    this.#cursor += 1;
  }

  writeTab(): void {
    do this.write(' ');
    while (this.#cursor % TAB_WIDTH !== 0);
  }

  moveTo(column: number): void {
    this.#cursor = Math.max(0, Math.min(column, Math.max(MAX_COLUMNS, this.#cursor, this.#cells.length)));
  }

  moveToColumn(column: number): void {
    this.moveTo(this.#rowStart + column);
  }

  moveBy(columns: number): void {
    this.moveTo(this.#cursor + columns);
  }

  edit({ type, content }: EscapeSequence): void {
    const number = (fallback: number) => {
      const given = Number.parseInt(content, 10);
      return Number.isNaN(given) ? fallback : given;
    };
    if (type === 'G') this.moveToColumn(number(1) - 1);
    else if (type === 'C') this.moveBy(Math.max(1, number(1)));
    else if (type === 'D') this.moveBy(-Math.max(1, number(1)));
    else if (type === 'K') this.#erase(number(0));
  }

  #erase(part: number): void {
    if (part === 0) this.#cells.length = Math.min(this.#cells.length, this.#cursor);
    else if (part === 1) this.#cells.fill(' ', 0, this.#cursor + 1);
    else this.#cells = [];
  }
}

/** What somebody would read who looked at the output line by line. */
export function renderTerminalPlainText(history: string): string {
  const lines: string[] = [];
  let line = new Line();
  for (const { columns, text } of splitByWidth(history)) {
    if (line.isEmpty) line = new Line(columns);
    const sequenceAt = createSequenceReader(text);
    let index = 0;
    while (index < text.length) {
      const sequence = sequenceAt(index);
      if (sequence) {
        if (sequence.kind === 'control') line.edit(sequence);
        // The choice of a character set has one character more.
        index = sequence.end + (sequence.kind === 'other' && '()*+'.includes(sequence.type) ? 1 : 0);
        continue;
      }
      const character = String.fromCodePoint(text.codePointAt(index)!);
      index += character.length;
      if (character === '\n') {
        lines.push(line.text);
        line = new Line(columns);
      } else if (character === '\r') line.moveToColumn(0);
      else if (character === '\b') line.moveBy(-1);
      else if (character === '\t') line.writeTab();
      else if (character >= ' ' && !(character >= '\x7f' && character <= '\x9f')) line.write(character);
    }
  }
  if (!line.isEmpty) lines.push(line.text);
  return lines.join('\n');
}

export interface TextTail {
  text: string;
  lineCount: number;
  truncated: boolean;
}

export function tailPlainText(history: string, lineCount: number): TextTail {
  const lines = renderTerminalPlainText(history).split('\n');
  while (lines.at(-1) === '') lines.pop();
  const taken = lineCount > 0 ? lines.slice(-lineCount) : [];
  return { text: taken.join('\n'), lineCount: taken.length, truncated: taken.length < lines.length };
}
