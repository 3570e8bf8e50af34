import papaparse, { type ParseResult } from 'papaparse';
import { namesOf } from './columnNames';

/** The line of headings and the one below it. */
const FIRST_LINES = /^\s*((?:"[^"]*"|[^"\r\n]+)*)[\r\n]*((?:"[^"]*"|[^"\r\n]+)*)/;

/** Where numbers have a decimal comma, spreadsheets divide the cells of a CSV file by semicolons. */
function dividedBy(text: string, delimiter: string): string {
  if (delimiter !== ',') return delimiter;
  const lines = FIRST_LINES.exec(text)?.slice(1) ?? [];
  const [headings = '', first = ''] = lines.map((line) => line.replace(/"[^"]*"/g, ''));
  const countIn = (line: string, sign: string) => line.split(sign).length - 1;
  const [commas, semicolons] = [countIn(headings, ','), countIn(headings, ';')];
  // Headings may have more commas than that, and a single column has no semicolons.
  const isEven = semicolons > 0 && countIn(first, ';') === semicolons;
  const isNumber = commas + semicolons === 0 && /^\S*\d,\d+$/.test(first);
  return semicolons > commas || isEven || isNumber ? ';' : ',';
}

/**
 * The cells of a text that quotes none, as databases write tab-separated files. Read as the others, a cell that begins
 * with a quotation mark would go on over those behind and below it.
 */
function cellsAsTheyAre(text: string, { data: quoted, errors, meta }: ParseResult<string[]>): string[][] | undefined {
  if (!errors.some(({ type }) => type === 'Quotes')) return undefined;
  const layout = { delimiter: meta.delimiter, skipEmptyLines: true, fastMode: true };
  const cells = papaparse.parse<string[]>(text, layout).data;
  const isEven = cells.every(({ length }) => length === cells[0]?.length);
  if (!isEven || cells.flat().length <= quoted.flat().length) return undefined;
  // Others quote all texts, but leave the quotation marks within them as they are.
  const isQuoted = cells[0]?.every((heading) => /^".*"$/.test(heading));
  return isQuoted ? cells.map((row) => row.map((cell) => cell.replace(/^"(.*)"$/, '$1'))) : cells;
}

/** The cells of a text, and what the engine is to read: it knows only commas between cells, and points in numbers. */
export function readCsv(text: string, usualDelimiter: string): { data: string; cells: string[][] } {
  const delimiter = dividedBy(text, usualDelimiter);
  const quoted = papaparse.parse<string[]>(text, { delimiter, skipEmptyLines: true });
  const unquoted = cellsAsTheyAre(text, quoted);
  const [headings = [], ...lines] = unquoted ?? quoted.data;
  // A total in the last line often ends before the others.
  const isShort = ({ length }: string[]) => length < headings.length && quoted.errors.length === 0;
  const rows = lines.map((row) => (isShort(row) ? headings.map((_heading, index) => row[index] ?? '') : row));
  const cells = [headings, ...rows];
  const names = namesOf(headings);
  const isReadable =
    delimiter === ',' && !unquoted && !lines.some(isShort) && names.every((name, index) => name === headings[index]);
  if (isReadable) return { data: text, cells };
  const toNumber = (cell: string) => cell.replace(/^(-?\d+),(\d+)$/, '$1.$2');
  const values = delimiter === ';' ? rows.map((row) => row.map(toNumber)) : rows;
  return { data: papaparse.unparse([names, ...values]), cells };
}
