/*
 * Turns notebook cells into the text and pictures that a model gets. `describeCells` wraps each
 * source in a numbered tag and adds what `textOf` makes of each output, leaving out outputs that
 * come to an empty text; `picturesIn` takes the images from the same outputs as data URLs. Cells
 * that are not code count as having no outputs.
 */
import type { NotebookSession } from '@vorn/notebook-client';

export type Cell = NotebookSession['client']['notebook']['cells'][number];

interface Output {
  output_type: string;
  text?: string;
  traceback?: string[];
  data?: Record<string, unknown>;
}

export interface Picture {
  mime: string;
  url: string;
}

/** Longer results would fill the agent's memory with one table. */
const LONGEST_OUTPUT = 8_000;

// oxlint-disable-next-line no-control-regex -- Python colours its errors with them
const COLOURS = /\x1b\[[\d;]*m/g;

/**
 * A text of 8005 characters keeps its first 8000 and ends with `(5 more characters)`.
 */
const cut = (text: string) =>
  text.length > LONGEST_OUTPUT
    ? `${text.slice(0, LONGEST_OUTPUT)}\n(${text.length - LONGEST_OUTPUT} more characters)`
    : text;

function textOf({ text, traceback, data = {} }: Output): string {
  // A printed text wins over a traceback, and that over Markdown and plain text; an output with
  // only a picture is shown as `(image/png)`.
  const shown = text ?? traceback?.join('\n') ?? data['text/markdown'] ?? data['text/plain'];
  return cut((typeof shown === 'string' ? shown : `(${Object.keys(data).join(', ')})`).replace(COLOURS, '').trimEnd());
}

const outputsOf = (cell: Cell): Output[] =>
  cell.cell_type === 'code' ? (cell.getOutputs() as unknown as Output[]) : [];

/** Cells with their numbers, as a model reads them. */
export const describeCells = (cells: { number: number; cell: Cell }[]): string =>
  cells
    .map(({ number, cell }) => {
      const outputs = outputsOf(cell).map(textOf).filter(Boolean);
      return [
        `<cell number="${number}" type="${cell.cell_type}">`,
        cell.getSource(),
        ...(outputs.length > 0 ? ['<output>', ...outputs, '</output>'] : []),
        '</cell>',
      ].join('\n');
    })
    .join('\n');

export const picturesIn = (cells: Cell[]): Picture[] =>
  cells.flatMap(outputsOf).flatMap(({ data = {} }) =>
    ['image/png', 'image/jpeg'].flatMap((mime) => {
      const picture = data[mime];
      return typeof picture === 'string' ? [{ mime, url: `data:${mime};base64,${picture.replaceAll('\n', '')}` }] : [];
    }),
  );
