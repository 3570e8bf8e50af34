import { expect, test } from 'vitest';
import { collectWaste } from './collectWaste';

test('what collects the waste leaves none itself, however often it does', async () => {
  await collectWaste();
  const { heapUsed } = process.memoryUsage();
  for (let time = 0; time < 30; time++) await collectWaste();
  expect(process.memoryUsage().heapUsed - heapUsed).toBeLessThan(2_000_000);
});
