import type { UnsavedTextChange } from '../../contracts';

/** The part in the middle that differs. */
export function changeBetween(before: string, after: string): Pick<UnsavedTextChange, 'start' | 'end' | 'insert'> {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before.charCodeAt(start) === after.charCodeAt(start)) start++;
  let tail = 0;
  while (
    tail < shorter - start &&
    before.charCodeAt(before.length - 1 - tail) === after.charCodeAt(after.length - 1 - tail)
  ) {
    tail++;
  }
  return { start, end: before.length - tail, insert: after.slice(start, after.length - tail) };
}
