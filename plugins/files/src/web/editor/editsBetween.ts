import type { TextEdit } from '@pierre/diffs/edit';
import { diffLines } from 'diff';
import { changeBetween } from '../document/changeBetween';

/** An editor knows only one kind of line break, whatever the file has. */
const withPlainBreaks = (text: string) => text.replace(/\r\n?/g, '\n');

/** What turns one text into the other and leaves alone what is the same in both, so that the caret stays at its words. */
export function editsBetween(shown: string, wanted: string): TextEdit[] {
  const [before, after] = [withPlainBreaks(shown), withPlainBreaks(wanted)];
  const edits: TextEdit[] = [];
  let [line, lineStart] = [0, 0];
  /** Only ever asked for a later place than before. */
  const placeOf = (offset: number) => {
    for (let end = before.indexOf('\n', lineStart); end !== -1 && end < offset; end = before.indexOf('\n', lineStart)) {
      line++;
      lineStart = end + 1;
    }
    return { line, character: offset - lineStart };
  };

  let offset = 0;
  let [removed, added] = ['', ''];
  const endChange = () => {
    const { start, end, insert } = changeBetween(removed, added);
    const range = { start: placeOf(offset + start), end: placeOf(offset + end) };
    if (start !== end || insert) edits.push({ range, newText: insert });
    offset += removed.length;
    [removed, added] = ['', ''];
  };
  // Texts that differ nearly everywhere are not compared for ever.
  const changes = diffLines(before, after, { maxEditLength: 1000 });
  if (!changes) [removed, added] = [before, after];
  for (const change of changes ?? []) {
    if (change.removed) removed += change.value;
    else if (change.added) added += change.value;
    else {
      endChange();
      offset += change.value.length;
    }
  }
  endChange();
  return edits;
}

/** Where a line is once these edits are made; lines count from 0. */
export const lineAfter = (edits: readonly TextEdit[], line: number): number =>
  edits
    .filter(({ range: { end } }) => end.line < line || (end.line === line && end.character === 0))
    .reduce(
      (moved, { range: { start, end }, newText }) => moved + newText.split('\n').length - 1 - (end.line - start.line),
      line,
    );
