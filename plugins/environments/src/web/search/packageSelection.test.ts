/*
 * Pins down the rounding and limits of the size text, and which version's size a row takes.
 */
import { expect, test } from 'vitest';
import { formatPackageSize, packageRowSize } from './packageSelection';

test.each([
  [undefined, '—'],
  [0, '—'],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [1024 ** 2, '1.0 MB'],
  [5000 * 1024 ** 3, '5000.0 GB'],
])('%s bytes are %s', (bytes, text) => {
  expect(formatPackageSize(bytes)).toBe(text);
});

test('a row shows the size of the version that is chosen in it', () => {
  // The package's own version is deliberately second here, so that finding it by version gives 10
  // and falling back to the first entry gives 20.
  const versions = [
    { version: '2', size: 20 },
    { version: '1', size: 10 },
  ];
  const pkg = { name: 'x', version: '1', build: 0, channel: '', summary: '', home: '', versions };
  expect([packageRowSize(pkg, null), packageRowSize(pkg, '2'), packageRowSize(pkg, '3')]).toEqual([10, 20, undefined]);
  expect(packageRowSize({ ...pkg, version: null }, null)).toBe(20);
});
