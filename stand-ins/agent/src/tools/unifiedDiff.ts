import { diffArrays } from 'diff';

const CONTEXT_LINES = 3;
/** Above this many pairs of lines not all are compared. */
const COMPARISON_LIMIT = 4_000_000;
/** A region of which more lines than these differ then counts as replaced as a whole. */
const MOST_CHANGES = 1000;

type Line = { mark: ' ' | '-' | '+'; text: string };

/** The change of one file in the form that `patch` and `git` read; empty when nothing changed. */
export function unifiedDiff(path: string, before: string | undefined, after: string | undefined): string {
  if (before === after) return '';
  const lines = compareLines(splitLines(before ?? ''), splitLines(after ?? ''));
  const head = [
    `--- ${before === undefined ? '/dev/null' : `a/${path}`}`,
    `+++ ${after === undefined ? '/dev/null' : `b/${path}`}`,
  ];
  return `${[...head, ...hunksOf(lines)].join('\n')}\n`;
}

/** Lines keep a mark of a missing line end, so that this difference counts too. */
function splitLines(text: string): string[] {
  if (text === '') return [];
  const lines = text.split('\n');
  const last = lines.pop()!;
  return last === '' ? lines : [...lines, `${last}\n\\ No newline at end of file`];
}

function compareLines(before: string[], after: string[]): Line[] {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end++;

  const same = (texts: string[]): Line[] => texts.map((text) => ({ mark: ' ', text }));
  return [
    ...same(before.slice(0, start)),
    ...compareRegion(before.slice(start, before.length - end), after.slice(start, after.length - end)),
    ...same(before.slice(before.length - end)),
  ];
}

/** Keeps the longest common sequence of lines. */
function compareRegion(before: string[], after: string[]): Line[] {
  const removed = (text: string): Line => ({ mark: '-', text });
  const added = (text: string): Line => ({ mark: '+', text });
  if (before.length * after.length > COMPARISON_LIMIT) {
    const changes = diffArrays(before, after, { maxEditLength: MOST_CHANGES });
    if (!changes) return [...before.map(removed), ...after.map(added)];
    return changes.flatMap((change) =>
      change.value.map((text) => ({ mark: change.removed ? '-' : change.added ? '+' : ' ', text })),
    );
  }

  const width = after.length + 1;
  const common = new Uint32Array((before.length + 1) * width);
  for (let row = before.length - 1; row >= 0; row--) {
    for (let column = after.length - 1; column >= 0; column--) {
      common[row * width + column] =
        before[row] === after[column]
          ? common[(row + 1) * width + column + 1]! + 1
          : Math.max(common[(row + 1) * width + column]!, common[row * width + column + 1]!);
    }
  }
  const lines: Line[] = [];
  let row = 0;
  let column = 0;
  while (row < before.length && column < after.length) {
    if (before[row] === after[column]) {
      lines.push({ mark: ' ', text: before[row++]! });
      column++;
    } else if (common[(row + 1) * width + column]! >= common[row * width + column + 1]!) {
      lines.push(removed(before[row++]!));
    } else {
      lines.push(added(after[column++]!));
    }
  }
  return [...lines, ...before.slice(row).map(removed), ...after.slice(column).map(added)];
}

function hunksOf(lines: Line[]): string[] {
  const output: string[] = [];
  let oldLine = 1;
  let newLine = 1;
  let index = 0;
  while (index < lines.length) {
    const change = lines.findIndex(({ mark }, position) => position >= index && mark !== ' ');
    if (change < 0) break;
    const start = Math.max(index, change - CONTEXT_LINES);
    oldLine += start - index;
    newLine += start - index;
    const end = endOfHunk(lines, change);
    const hunk = lines.slice(start, end);
    const oldCount = hunk.filter(({ mark }) => mark !== '+').length;
    const newCount = hunk.filter(({ mark }) => mark !== '-').length;
    output.push(`@@ -${rangeOf(oldLine, oldCount)} +${rangeOf(newLine, newCount)} @@`);
    output.push(...hunk.map(({ mark, text }) => mark + text));
    oldLine += oldCount;
    newLine += newCount;
    index = end;
  }
  return output;
}

/** Changes that are closer to each other than their surroundings are wide share a hunk. */
function endOfHunk(lines: Line[], firstChange: number): number {
  let lastChange = firstChange;
  for (let index = firstChange; index < lines.length && index <= lastChange + 2 * CONTEXT_LINES; index++) {
    if (lines[index]!.mark !== ' ') lastChange = index;
  }
  return Math.min(lines.length, lastChange + CONTEXT_LINES + 1);
}

const rangeOf = (line: number, count: number) => (count === 0 ? `${line - 1},0` : `${line},${count}`);
