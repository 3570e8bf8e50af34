/*
 * Checks that values come out of the codec as they went in, that views send only their own bytes,
 * and that encoding leaves its input alone.
 */
import { expect, test } from 'vitest';
import { createCodec } from './createCodec';

const { encode, decode } = createCodec();
const roundTrip = (value: unknown) => decode(encode(value));

// The long texts pass the codec's limit of 100,000 in different ways: 200,000 euro signs need
// 600,000 bytes, three for each letter, while the text that ends in half a character has to stay
// in JSON.
test.each([
  ['plain JSON', { list: [1, 'two', null, true], nested: { text: 'ä€😀' } }],
  ['absent values apart from missing ones', { a: undefined, list: [undefined, null] }],
  ['nothing at all', undefined],
  ['dates, also broken ones', [new Date(12_345), new Date(Number.NaN)]],
  ['numbers that JSON has no words for', [Number.NaN, -Infinity, 12n]],
  ['maps and sets', new Map<unknown, unknown>([['a', new Set([new Date(1)])]])],
  [
    'several pieces of bytes of any alignment',
    { a: new Uint8Array([1, 2, 3]), b: new Float64Array([1.5]), c: [new ArrayBuffer(2)] },
  ],
  ['a record that looks like our own marks', { $: 'date', value: 5, inner: { $: undefined } }],
  ['text that begins like a marked message', '!{"$":"date"}'],
  ['long texts', [`\uFEFF${'a'.repeat(200_000)}`, '€'.repeat(200_000), `${'b'.repeat(200_000)}\uD83D`]],
])('keeps %s', (_name, value) => {
  // The strict comparison also tells an undefined property from a missing one.
  expect(roundTrip(value)).toStrictEqual(value);
});

test('sends only the part of a buffer that a view shows', () => {
  const view = new Uint8Array([9, 9, 1, 2, 9]).subarray(2, 4);
  expect(roundTrip(view)).toStrictEqual(new Uint8Array([1, 2]));
  // A small `Buffer` is usually a view into a larger shared pool. Equal lengths show that the pool
  // does not travel along.
  expect(encode(Buffer.from('abc'))).toHaveLength(encode(new Uint8Array(3)).length);
});

test('leaves the sent value as it was and refuses what cannot be copied', () => {
  const value = { when: undefined, list: [new Date(1)] };
  encode(value);
  expect(value).toStrictEqual({ when: undefined, list: [new Date(1)] });
  expect(() => encode({ run: () => {} })).toThrow('A function cannot be sent.');
});
