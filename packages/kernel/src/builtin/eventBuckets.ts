// In what steps events tell of counts and times: enough to learn from, too little to know a person by.

const DAY_MS = 86_400_000;

type Steps = readonly (readonly [below: number, name: string])[];

const bucketOf =
  (steps: Steps, last: string) =>
  (value: number): string =>
    steps.find(([below]) => value < below)?.[1] ?? last;

/** Counts are whole numbers. */
export const countBucket = bucketOf(
  [
    [1, '0'],
    [2, '1'],
    [6, '2-5'],
    [21, '6-20'],
  ],
  '21+',
);

export const largeCountBucket = bucketOf(
  [
    [1, '0'],
    [21, '1-20'],
    [101, '21-100'],
    [501, '101-500'],
  ],
  '501+',
);

/** Of milliseconds. */
export const ageBucket = bucketOf(
  [
    [DAY_MS / 24, '<1h'],
    [DAY_MS, '<1d'],
    [7 * DAY_MS, '<7d'],
    [30 * DAY_MS, '<30d'],
  ],
  '30d+',
);

/** Of seconds. */
export const durationBucket = bucketOf(
  [
    [10, '<10s'],
    [60, '<1m'],
    [300, '<5m'],
    [1200, '<20m'],
  ],
  '20m+',
);

/** Whole days, at most a year; null for what never was. */
export const daysSince = (start: number | null, now: number): number | null =>
  start === null ? null : Math.min(365, Math.max(0, Math.floor((now - start) / DAY_MS)));

export const roundToTen = (percentage: number): number => Math.round(percentage / 10) * 10;
