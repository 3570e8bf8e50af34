/*
 * Runs parseHDR on tiny files built in memory: flat pixels, encoded rows followed by flat ones,
 * and broken files that must be refused.
 */
import { expect, it } from 'vitest';
import { parseHDR } from './parseHDR';

/**
 * The default header ends with the blank line that closes it, so a header passed instead must
 * bring its own.
 */
const file = (size: string, bytes: readonly number[], header = '#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n') =>
  new Uint8Array([...new TextEncoder().encode(`${header}${size}\n`), ...bytes]);

it('flat pixels are their bytes times two to their exponent', () => {
  // Exponent 136 scales by 1, 129 by 1/128, which makes 1.99 of 255, and 0 gives black whatever
  // the colour bytes are.
  const { data, width } = parseHDR(file('-Y 1 +X 3', [128, 64, 32, 136, 255, 0, 0, 129, 9, 9, 9, 0]));
  expect([width, ...data].map((value) => Math.round(value * 100) / 100)).toEqual([
    3, 128, 64, 32, 1, 1.99, 0, 0, 1, 0, 0, 0, 1,
  ]);
});

it('rows may be encoded first and flat afterwards, and a run ends with its row', () => {
  // After the four marker bytes comes one channel after another. The first asks for 100 copies in
  // a row of 8, and the surplus must not spill over.
  const encoded = [2, 2, 0, 8, 128 + 100, 128, 3, 64, 64, 64, 128 + 5, 64, 128 + 8, 0, 128 + 8, 136];
  const flat = Array.from({ length: 8 }, () => [1, 2, 3, 136]).flat();
  const { data } = parseHDR(file('-Y 2 +X 8', [...encoded, ...flat]));
  // Pixel 7 starts at 28, so this takes the last pixel of the first row and the first of the
  // second.
  expect([...data.subarray(28, 36)]).toEqual([128, 64, 0, 1, 1, 2, 3, 1]);
});

it.each([
  ["not a Radiance .hdr file (no '#?' signature)", file('-Y 1 +X 1', [], 'PNG\n\n')],
  ["format 'xyze' isn't supported", file('-Y 1 +X 1', [], '#?RADIANCE\nFORMAT=xyze\n\n')],
  ['the header never ends', new TextEncoder().encode('#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n')],
  ['only top-to-bottom', file('+Y 1 +X 1', [])],
  ["can't hold the 60000 x 60000 pixels", file('-Y 60000 +X 60000', Array<number>(100).fill(2))],
  ['a scanline has the wrong width', file('-Y 1 +X 8', [2, 2, 0, 9, 0, 0, 0, 0])],
  ['the data ends inside a scanline', file('-Y 1 +X 8', [2, 2, 0, 8, 128 + 8, 1])],
])('a broken file is refused: %s', (message, bytes) => {
  expect(() => parseHDR(bytes)).toThrow(message);
});
