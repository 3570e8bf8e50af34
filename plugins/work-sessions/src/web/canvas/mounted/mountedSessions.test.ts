/*
 * Replays steps from an empty state, each on the result of the one before, so that a row tests a
 * whole history. One table looks at which sessions stay mounted, the other at what is still seen
 * while a new one arrives.
 */
import { expect, test } from 'vitest';
import {
  type Arrival,
  type MountedSessions,
  nextArrival,
  nextMountedSessions,
  NO_MOUNTED_SESSIONS,
} from './mountedSessions';

/** Capitals stand for sessions with frames, and the last letters for those in which much was written. */
const sizeOf = (id: string) => ({ hasFrames: id === id.toUpperCase(), elements: /[x-z]/.test(id) ? 25_000 : 100 });

/** Shows one after the other: a session, the New Session page, or a view in place of the session. */
const showNext = (state: MountedSessions, step: string) =>
  nextMountedSessions(state, step.length === 1 ? step : null, step === 'launcher', sizeOf);

const show = (steps: readonly string[]) => steps.reduce(showNext, NO_MOUNTED_SESSIONS).mounted;

// When c follows axby, y stays as the latest hidden one with 25,000 elements, b makes it 25,100, x
// would exceed 30,000 and goes, and a still fits. A view sets last to null, so a launcher after it
// closes nothing.
test.each([
  { steps: 'abcdefghi'.split(''), mounted: 'bcdefghi'.split('') },
  { steps: 'abcdefghbai'.split(''), mounted: 'abdefghi'.split('') },
  { steps: 'AbCDeF'.split(''), mounted: 'bCDeF'.split('') },
  { steps: 'AbCDef'.split(''), mounted: 'bCDef'.split('') },
  { steps: 'axbyc'.split(''), mounted: 'abyc'.split('') },
  { steps: 'xyz'.split(''), mounted: 'yz'.split('') },
  { steps: ['a', 'b', 'launcher'], mounted: ['a'] },
  { steps: ['a', 'b', 'launcher', 'launcher', 'a'], mounted: ['a'] },
  { steps: ['a', 'b', 'view'], mounted: ['a', 'b'] },
  { steps: ['a', 'b', 'view', 'launcher'], mounted: ['a', 'b'] },
])('after $steps the sessions $mounted are mounted', ({ steps, mounted }) => {
  expect(show(steps)).toEqual(mounted);
});

// Null is the New Session page and undefined is no arrival at all, as when a is still mounted.
test.each([
  { steps: ['a'], seen: undefined },
  { steps: ['a', 'b'], seen: 'a' },
  { steps: ['a', 'b', 'c'], seen: 'a' },
  { steps: ['a', 'b', 'a'], seen: undefined },
  { steps: ['a', 'launcher', 'b'], seen: null },
  { steps: ['a', 'launcher', 'b', 'c'], seen: null },
])('after $steps, with none of them whole yet, $seen is still seen', ({ steps, seen }) => {
  let arrival: Arrival | undefined;
  steps.reduce<MountedSessions>((known, step, place) => {
    const next = showNext(known, step);
    // After a launcher last is null, as in a window that has just begun; only the step before
    // tells them apart.
    arrival = nextArrival(arrival, known, next, steps[place - 1] === 'launcher');
    return next;
  }, NO_MOUNTED_SESSIONS);
  expect(arrival?.before).toBe(seen);
});
