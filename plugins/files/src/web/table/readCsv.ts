import papaparse, { type ParseResult } from 'papaparse';
import { namesOf } from './columnNames';

/** Texts with signs of their own, but not what follows 5" as the length of something. */
const QUOTED = /(?<![^\s,;"])"[^"]*"/g;

/** Where numbers have a decimal comma, spreadsheets divide the cells of a CSV file by semicolons. */
function dividedBy(text: string, delimiter: string): string {
  if (delimiter !== ',') return delimiter;
  const [headings = '', first = ''] = text
    .replace(QUOTED, '""')
    .trim()
    .split(/[\r\n]+/, 2);
  // Those before a space, and commas within numbers, may well belong to the words of a heading. Of
  // two signs that would do, the comma sorts first.
  const signs = [/[,;](?! )(?<!\d,(?=\d))/g, /[,;]/g].flatMap((sign) => (headings.match(sign) ?? []).sort());
  const countIn = (line: string, sign: string) => line.split(sign).length;
  const dividesBoth = (sign: string) => countIn(first, sign) === countIn(headings, sign);
  return [...new Set(signs)].find(dividesBoth) ?? signs[0] ?? (/^\S*\d,\d+$/.test(first) ? ';' : ',');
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

/** What the engine takes for no value. */
const NOTHING = /^(?:|#?N\/?A|n\/a|NULL|null|NaN|nan)$/;

/** What each cell of a column says, if all say such a thing. */
function readEach(cells: readonly string[], read: (cell: string) => string | undefined): string[] | undefined {
  const values: string[] = [];
  for (const cell of cells) {
    const value = NOTHING.test(cell) ? cell : read(cell);
    if (value === undefined) return undefined;
    values.push(value);
  }
  return values;
}

const AMOUNTS = [
  { point: ',', thousands: /[.\s]/g, amount: /^[-+−]?(?:\d+|[1-9]\d{0,2}(?:[.\s]\d{3})+)(?:,\d+)?(?:e[-+]?\d+)?$/i },
  {
    point: '.',
    thousands: /[,'’]/g,
    amount: /^[-+−]?(?:\d+|[1-9]\d{0,2}(?:[,'’]\d{2,3})*[,'’]\d{3})(?:\.\d+)?(?:e[-+]?\d+)?$/i,
  },
];

/**
 * 1.234,50 and 1,234.50 as 1234.50. By itself 1,234 may be either, and 12,5 two numbers: some cell has to show both signs, or
 * all have two digits behind the point.
 */
function readAmounts(cells: readonly string[], hasDecimalCommas: boolean): string[] | undefined {
  if (!cells.some((cell) => /[,'’]/.test(cell))) return undefined;
  for (const { point, thousands, amount } of AMOUNTS) {
    const values = readEach(cells, (cell) =>
      amount.test(cell) ? cell.replace(thousands, '').replace(point, '.').replace('−', '-') : undefined,
    );
    const exact = values && cells.filter((cell) => cell.includes(point));
    if (!exact?.length) continue;
    const isSure =
      (hasDecimalCommas && point === ',') ||
      exact.every((cell) => cell.at(-3) === point) ||
      exact.some((cell) => cell.search(thousands) >= 0);
    if (isSure) return values;
  }
  return undefined;
}

const DAY = /^(\d{1,2})([./-])(\d{1,2})\2([12]\d{3})(?: ([01]?\d|2[0-3])(:[0-5]\d(?::[0-5]\d)?))?$/;

/** 31.01.2026 as 2026-01-31. Whether 01/02/2026 is in January only other cells can say. */
function readDays(cells: readonly string[]): string[] | undefined {
  let isSure = false;
  const values = readEach(cells, (cell) => {
    const [found, day = '', sign, month = '', year, hour, minutes] = DAY.exec(cell) ?? [];
    const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
    if (!found || !new Date(date).toJSON()?.startsWith(date)) return undefined;
    isSure ||= sign === '.' || Number(day) > 12;
    return hour ? `${date} ${hour.padStart(2, '0')}${minutes}` : date;
  });
  return isSure ? values : undefined;
}

/** The cells of a text, and what the engine is to read: commas between them, points in numbers, and days like 2026-01-31. */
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
  const columns = headings.map((_heading, index) => {
    const column = rows.map((row) => row[index]?.trim() ?? '');
    return readAmounts(column, delimiter === ';') ?? readDays(column);
  });
  const isReadable =
    delimiter === ',' &&
    !unquoted &&
    !lines.some(isShort) &&
    names.every((name, index) => name === headings[index] && !columns[index]);
  if (isReadable) return { data: text, cells };
  const values = rows.map((row, at) => row.map((cell, index) => columns[index]?.[at] ?? cell));
  return { data: papaparse.unparse([names, ...values]), cells };
}
