import type { UnsavedTextChange } from '../../contracts';

/** Letter by letter, a long text would take longer than all else that a key press does. */
const BLOCK = 4096;

/** The part in the middle that differs. */
export function changeBetween(before: string, after: string): Pick<UnsavedTextChange, 'start' | 'end' | 'insert'> {
  const shorter = Math.min(before.length, after.length);
  const isSame = (start: number, end: number, moved = 0) =>
    before.slice(start, end) === after.slice(start + moved, end + moved);
  let start = 0;
  while (start + BLOCK <= shorter && isSame(start, start + BLOCK)) start += BLOCK;
  while (start < shorter && isSame(start, start + 1)) start++;

  const moved = after.length - before.length;
  const first = before.length - (shorter - start);
  let end = before.length;
  while (end - BLOCK >= first && isSame(end - BLOCK, end, moved)) end -= BLOCK;
  while (end > first && isSame(end - 1, end, moved)) end--;
  return { start, end, insert: after.slice(start, end + moved) };
}
