/*
 * Checks the values at which counts, ages and durations move to the next bucket, and the rounding
 * and clamping of percentages and days.
 */
import { expect, test } from 'vitest';
import { ageBucket, countBucket, daysSince, durationBucket, largeCountBucket, roundToTen } from './eventBuckets';

// A limit belongs to the bucket above it: 59 seconds is '<1m', 60 is '<5m'. 45 becomes 50 because
// Math.round takes 4.5 up to 5.
test.each<[bucket: (value: number) => unknown, values: number[], names: unknown[]]>([
  [countBucket, [-1, 0, 1, 2, 5, 6, 20, 21], ['0', '0', '1', '2-5', '2-5', '6-20', '6-20', '21+']],
  [largeCountBucket, [0, 1, 20, 21, 100, 500, 501], ['0', '1-20', '1-20', '21-100', '21-100', '101-500', '501+']],
  [ageBucket, [3_599_999, 3_600_000, 86_400_000, 30 * 86_400_000], ['<1h', '<1d', '<7d', '30d+']],
  [durationBucket, [9, 10, 59, 60, 299, 1199, 1200], ['<10s', '<1m', '<1m', '<5m', '<5m', '<20m', '20m+']],
  [roundToTen, [0, 4, 42.9, 45, 100], [0, 0, 40, 50, 100]],
])('%o', (bucket, values, names) => {
  expect(values.map((value) => bucket(value))).toEqual(names);
});

test('days are whole, and at most a year', () => {
  const day = 86_400_000;
  // 2.9 days floor to 2, a start one day after now gives -1 and is raised to 0, and 900 days are
  // cut to 365.
  expect([daysSince(null, day), daysSince(0, 2.9 * day), daysSince(day, 0), daysSince(0, 900 * day)]).toEqual([
    null,
    2,
    0,
    365,
  ]);
});
