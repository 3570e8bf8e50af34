/*
 * Plays short histories of shown views through `nextMountedSessions` and `nextArrival`, starting
 * from `NO_MOUNTED_SESSIONS`, and compares the end state with each row. A step of one letter is a
 * session id; a longer word passes null, and only `launcher` also says that the New Session page
 * is shown.
 */
import { expect, test } from 'vitest';
import {
  type Arrival,
  type MountedSessions,
  nextArrival,
  nextMountedSessions,
  NO_MOUNTED_SESSIONS,
} from './mountedSessions';

/** Shows one after the other: a session, the New Session page, or a view in place of the session. */
const show = (steps: readonly string[]) =>
  steps.reduce<MountedSessions>(
    (state, step) => nextMountedSessions(state, step.length === 1 ? step : null, step === 'launcher'),
    NO_MOUNTED_SESSIONS,
  ).mounted;

test.each([
  { steps: ['a', 'b', 'c', 'd'], mounted: ['b', 'c', 'd'] },
  { steps: ['a', 'b', 'c', 'd', 'b', 'e'], mounted: ['b', 'd', 'e'] },
  { steps: ['a', 'b', 'launcher'], mounted: ['a'] },
  { steps: ['a', 'b', 'launcher', 'launcher', 'a'], mounted: ['a'] },
  { steps: ['a', 'b', 'view'], mounted: ['a', 'b'] },
  { steps: ['a', 'b', 'view', 'launcher'], mounted: ['a', 'b'] },
])('after $steps the sessions $mounted are mounted', ({ steps, mounted }) => {
  expect(show(steps)).toEqual(mounted);
});

test.each([
  { steps: ['a'], seen: undefined },
  { steps: ['a', 'b'], seen: 'a' },
  { steps: ['a', 'b', 'c'], seen: 'a' },
  { steps: ['a', 'b', 'a'], seen: undefined },
  { steps: ['a', 'launcher', 'b'], seen: undefined },
])('after $steps, with none of them whole yet, $seen is still seen', ({ steps, seen }) => {
  let arrival: Arrival | undefined;
  // The state before and after each step both go into `nextArrival`, since it tells a new session
  // by its absence from the earlier `mounted`. The arrival is carried along outside the fold.
  steps.reduce<MountedSessions>((known, step) => {
    const next = nextMountedSessions(known, step.length === 1 ? step : null, step === 'launcher');
    arrival = nextArrival(arrival, known, next);
    return next;
  }, NO_MOUNTED_SESSIONS);
  expect(arrival?.before).toBe(seen);
});
