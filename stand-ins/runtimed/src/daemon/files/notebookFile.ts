// Reads and writes notebook files just as Jupyter does, so that a save changes only the lines that a person changed.
import type { YNotebook } from '@jupyter/ydoc';
import { withPlainLineEnds } from '@vorn/notebook-client/protocol';
import { replaceNumbers, withoutNaN } from '../pythonJson';

export type NotebookContent = ReturnType<YNotebook['toJSON']>;

type Json = null | boolean | number | string | Json[] | { [key: string]: Json };
type JsonRecord = { [key: string]: Json };

export interface ParsedNotebook {
  content: NotebookContent;
  /** What the file says in place of our own words for the same: `1.0` where we would write `1`, or `\r\n` for `\n`. */
  wordings: Map<string, string>;
}

/** Python ends lines at more characters than others. */
// oxlint-disable-next-line no-control-regex
const LINES = /[^\n\r\v\f\x1c-\x1e\x85\u2028\u2029]*(?:\r\n|[\n\r\v\f\x1c-\x1e\x85\u2028\u2029])|[^]+$/g;

/** A number as the file writes it, where JavaScript would write another one. */
// oxlint-disable-next-line no-control-regex
const MARKED_NUMBER = /^\0number:(.+)$/;

/** The two names for a cell whose results are folded away. */
const FOLDED = /"(?:collapsed|outputs_hidden)"/;

/** Fails with a sentence for the person when the text is no notebook. */
export function parseNotebook(text: string): ParsedNotebook {
  if (text.trim() === '') return { content: emptyNotebook(), wordings: new Map() };
  const notebook = parseJson(withoutNaN(text)) as JsonRecord;
  if (!Array.isArray(notebook?.cells) || typeof notebook.nbformat !== 'number') {
    throw new Error(
      notebook?.worksheets
        ? 'This notebook has a format that is no longer used. Open and save it in Jupyter first.'
        : 'The file is not a notebook.',
    );
  }
  const markedText = replaceNumbers(text, (number) => (isPlain(number) ? number : `"\\u0000number:${number}"`));
  const wordings = new Map<string, string>();
  // Results with a `\r` are many, as of progress bars, and stay as they are.
  const hasForeignEnds = (notebook.cells as JsonRecord[]).some((cell) => sourceOf(cell).includes('\r'));
  if (markedText !== text || FOLDED.test(text) || hasForeignEnds) {
    const marked = parseJson(markedText) as JsonRecord;
    const markedCells = marked.cells as JsonRecord[];
    // Nobody reckons with the numbers of metadata, so they stay as the file writes them, whatever changes beside them.
    notebook.metadata = marked.metadata ?? {};
    for (const [index, cell] of (notebook.cells as JsonRecord[]).entries()) {
      cell.metadata = markedCells[index]!.metadata ?? {};
    }
    collectWordings(notebook, marked, wordings);
  }
  return {
    content: {
      nbformat: notebook.nbformat,
      nbformat_minor: Number(notebook.nbformat_minor ?? 0),
      metadata: (notebook.metadata ?? {}) as NotebookContent['metadata'],
      cells: (notebook.cells as JsonRecord[]).map((cell) => ({
        ...withTexts(cell, joinLines),
        source: withPlainLineEnds(sourceOf(cell)),
      })) as NotebookContent['cells'],
    },
    wordings,
  };
}

export function formatNotebook(content: NotebookContent, wordings: Map<string, string>): string {
  const cells = content.cells.map((cell) => withTexts(cell as unknown as JsonRecord, splitLines));
  return `${write({ ...(content as unknown as JsonRecord), cells }, '', wordings)}\n`;
}

/** A notebook as it begins: one cell to write in. */
export const emptyNotebook = (): NotebookContent => ({
  nbformat: 4,
  nbformat_minor: 5,
  metadata: {
    kernelspec: { display_name: 'Python 3 (ipykernel)', language: 'python', name: 'python3' },
    language_info: { name: 'python' },
  },
  cells: [
    {
      cell_type: 'code',
      id: crypto.randomUUID().slice(0, 8),
      metadata: {},
      source: '',
      outputs: [],
      execution_count: null,
    },
  ],
});

function parseJson(text: string): Json {
  try {
    return JSON.parse(text) as Json;
  } catch {
    throw new Error('The file is not a notebook: it is damaged, or it holds the marks of a merge.');
  }
}

/** Compares the parts of cells that are written as a whole: texts, results and metadata. */
function collectWordings(notebook: JsonRecord, marked: JsonRecord, wordings: Map<string, string>) {
  const compare = (part: Json | undefined, markedPart: Json | undefined, indent: string) => {
    if (part === undefined || markedPart === undefined) return;
    const ours = write(part, indent);
    const theirs = write(markedPart, indent);
    if (ours !== theirs) wordings.set(ours, theirs);
  };
  const markedCells = marked.cells as JsonRecord[];
  for (const [index, cell] of (notebook.cells as JsonRecord[]).entries()) {
    const markedCell = markedCells[index]!;
    const source = sourceOf(cell);
    compare(splitLines(withPlainLineEnds(source)), splitLines(source), '   ');
    compare(withBothNames(cell.metadata as JsonRecord | undefined), markedCell.metadata, '   ');
    const outputs = (markedCell.outputs ?? []) as Json[];
    for (const [at, output] of ((cell.outputs ?? []) as Json[]).entries()) compare(output, outputs[at], '    ');
  }
}

/** An open notebook always has both names, its file often only one. */
function withBothNames(metadata: JsonRecord | undefined): JsonRecord | undefined {
  const jupyter = metadata?.jupyter as JsonRecord | undefined;
  const isFolded = metadata?.collapsed ?? jupyter?.outputs_hidden;
  if (isFolded === undefined || isFolded === null) return metadata;
  return { ...metadata, collapsed: isFolded, jupyter: { ...jupyter, outputs_hidden: isFolded } };
}

function write(value: Json, indent: string, wordings?: Map<string, string>): string {
  if (typeof value === 'string') return MARKED_NUMBER.exec(value)?.[1] ?? JSON.stringify(value);
  if (typeof value !== 'object' || value === null) return JSON.stringify(value);
  const inner = `${indent} `;
  const isList = Array.isArray(value);
  const items = isList
    ? value.map((item) => write(item, inner, wordings))
    : Object.keys(value)
        .filter((key) => value[key] !== undefined)
        .sort()
        .map((key) => `${JSON.stringify(key)}: ${write(value[key]!, inner, wordings)}`);
  const [open, close] = isList ? '[]' : '{}';
  if (items.length === 0) return open! + close!;
  const text = `${open}\n${inner}${items.join(`,\n${inner}`)}\n${indent}${close}`;
  return wordings?.size ? (wordings.get(text) ?? text) : text;
}

/** Whether JavaScript writes this number as Python does. */
const isPlain = (number: string) => Number.isFinite(Number(number)) && String(Number(number)) === number;

const sourceOf = ({ source }: JsonRecord): string => [(source ?? '') as string | string[]].flat().join('');

const joinLines = (value: Json): Json =>
  Array.isArray(value) && value.every((line) => typeof line === 'string') ? value.join('') : value;

const splitLines = (value: Json): Json => (typeof value === 'string' ? (value.match(LINES) ?? []) : value);

/** Changes all texts of a cell that the file holds as lists of lines. */
function withTexts(cell: JsonRecord, change: (value: Json) => Json): JsonRecord {
  const changeBundle = (bundle: Json | undefined): Json =>
    Object.fromEntries(
      Object.entries((bundle ?? {}) as JsonRecord).map(([type, value]) => [type, isData(type) ? value : change(value)]),
    );
  const changeOutput = (output: Json): Json => {
    const { text, data, ...rest } = output as JsonRecord;
    return {
      ...rest,
      ...(text !== undefined && { text: change(text) }),
      ...(data !== undefined && { data: changeBundle(data) }),
    };
  };
  const { source, outputs, attachments, ...rest } = cell;
  return {
    ...rest,
    source: change(source ?? ''),
    ...(outputs !== undefined && { outputs: (outputs as Json[]).map(changeOutput) }),
    ...(attachments !== undefined && {
      attachments: Object.fromEntries(
        Object.entries(attachments as JsonRecord).map(([name, bundle]) => [name, changeBundle(bundle)]),
      ),
    }),
  };
}

/** Whether a result of this type is one value, even where it is a text: a picture, or JSON. */
const isData = (type: string) =>
  !type.startsWith('text/') && type !== 'application/javascript' && type !== 'image/svg+xml';
