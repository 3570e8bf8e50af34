import { diffArrays } from 'diff';

/** As the editor finds them. */
const LINE_END = /\r\n?|\n/g;

/** A text as the editor takes it, with one kind of line end. */
export const withPlainLineEnds = (text: string): string => text.replace(LINE_END, '\n');

/** Gives an edited text the line ends that the file has: each line its own, and a new one those of most lines. */
export function keepLineEnds(edited: string, original: string, lineEnd = LINE_END): string {
  const oldEnds = original.match(lineEnd) ?? [];
  const counts = new Map<string, number>();
  for (const end of oldEnds) counts.set(end, (counts.get(end) ?? 0) + 1);
  const [usual = '\n'] = Array.from(counts).toSorted(([, one], [, other]) => other - one)[0] ?? [];
  if (counts.size < 2) return edited.replace(lineEnd, usual);

  const after = edited.split(lineEnd);
  const ends: (string | undefined)[] = [];
  let [oldIndex, newIndex] = [0, 0];
  // A text that was rewritten from end to end is not compared for ever.
  const changes = diffArrays(original.split(lineEnd), after, { maxEditLength: 2000 }) ?? [];
  for (const { added, removed, count } of changes) {
    // A changed line takes the place of the one that was there.
    if (!added) for (let step = 0; step < count; step++) ends[newIndex + step] = oldEnds[oldIndex + step];
    if (!added) oldIndex += count;
    if (!removed) newIndex += count;
  }
  return after.map((words, index) => words + (index === after.length - 1 ? '' : ends[index] || usual)).join('');
}
