import { diffArrays } from 'diff';

const LINE = /([^\r\n]*)(\r\n|\r|\n|$)/g;

/** A text as the editor takes it, with one kind of line end. */
export const withPlainLineEnds = (text: string): string => text.replace(/\r\n?/g, '\n');

function splitLines(text: string): { words: string; end: string }[] {
  const lines = Array.from(text.matchAll(LINE), ([, words = '', end = '']) => ({ words, end }));
  // The expression also matches the nothing after the last line.
  if (lines.length > 1 && lines.at(-1)?.words === '' && lines.at(-2)?.end === '') lines.pop();
  return lines;
}

/** Gives an edited text the line ends that the file has: each line its own, and a new one those of most lines. */
export function keepLineEnds(edited: string, original: string): string {
  const counts = new Map<string, number>();
  for (const [end] of original.matchAll(/\r\n|\r|\n/g)) counts.set(end, (counts.get(end) ?? 0) + 1);
  const [usual = '\n'] = Array.from(counts).toSorted(([, one], [, other]) => other - one)[0] ?? [];
  const plain = withPlainLineEnds(edited);
  if (counts.size < 2) return usual === '\n' ? plain : plain.replaceAll('\n', usual);

  const before = splitLines(original);
  const after = plain.split('\n');
  const ends: string[] = [];
  let [oldIndex, newIndex] = [0, 0];
  // A text that was rewritten from end to end is not compared for ever.
  const changes =
    diffArrays(
      before.map(({ words }) => words),
      after,
      { maxEditLength: 2000 },
    ) ?? [];
  for (const { added, removed, count } of changes) {
    if (!added && !removed)
      for (let step = 0; step < count; step++) ends[newIndex + step] = before[oldIndex + step]?.end ?? '';
    // A changed line takes the place of the one that was there.
    if (removed) for (let step = 0; step < count; step++) ends[newIndex + step] = before[oldIndex + step]?.end ?? '';
    if (!added) oldIndex += count;
    if (!removed) newIndex += count;
  }
  return after.map((words, index) => words + (index === after.length - 1 ? '' : ends[index] || usual)).join('');
}
