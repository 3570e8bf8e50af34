/*
 * Pins down the exact text printed for zod schemas, from single types through objects with
 * comments and defaults to method and event signatures. Every check compares whole strings, so a
 * change in spacing, quoting or line breaking fails here too.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { describeSchemaType, eventSignature, methodSignature } from './describeSchemaType';

/**
 * Shared by the rows that check where alternatives need parentheses: in front of a list's brackets
 * they do, inside a record's angle brackets they don't.
 */
const union = z.union([z.string(), z.number()]);

// The stroke inside the quoted literal must not count as a separator, or that row would gain
// parentheses. A transformed text prints as its input type, not as the number it becomes.
test.each<[string, unknown, string]>([
  ['nothing', undefined, 'unknown'],
  ['a transformed text', z.string().transform(Number), 'string'],
  ['a list of alternatives', z.array(union), '(string | number)[]'],
  ['a list of a literal with a stroke in it', z.array(z.literal('a|"b')), '"a|\\"b"[]'],
  ['a list of functions', z.array(z.function()), '(...args: unknown[]) => unknown[]'],
  ['alternatives or null', union.nullable(), 'string | number | null'],
  ['a list of records of alternatives', z.array(z.record(z.string(), union)), 'Record<string, string | number>[]'],
  ['a tuple with a rest', z.tuple([z.literal([1, 2n])], union), '[1 | 2n, ...(string | number)[]]'],
  [
    'a short object',
    z.object({ a: z.string(), 'b-c': z.enum(['x', 'y']).optional() }),
    '{ a: string; "b-c"?: "x" | "y" }',
  ],
  ['other fields', z.looseObject({ a: z.string() }), '{ a: string; [key: string]: unknown }'],
  ['no other fields', z.strictObject({}), '{}'],
])('%s', (_, schema, text) => {
  expect(describeSchemaType(schema)).toBe(text);
});

test('an object says what its fields are for, and what they are without a value', () => {
  // The wrappers come in both orders here, default around optional and optional around default.
  // Both must end as a question mark plus the default.
  const schema = z.object({
    name: z.string().optional().default('x').describe('Shown first.'),
    size: z.number().default(1).optional(),
    place: z.object({ x: z.int(), y: z.int(), z: z.int() }),
  });
  // Three fields are too many for one line, so the outer object and place both break, and place
  // indents one step deeper.
  expect(describeSchemaType(schema)).toBe(`{
  /** Shown first. */
  name?: string; // default: "x"
  size?: number; // default: 1
  place: {
    x: number;
    y: number;
    z: number;
  };
}`);
});

test('a default that is no JSON is shown as well as it can be', () => {
  // JSON refuses a bigint: alone it is written by hand as 1n, but inside a list it makes the whole
  // value an ellipsis.
  const schema = z.object({
    size: z.bigint().default(1n),
    sizes: z.array(z.bigint()).default([1n]),
    run: z.any().default(() => undefined),
  });
  const defaults = Array.from(describeSchemaType(schema).matchAll(/default: (.*)/g), ([, text]) => text);
  expect(defaults).toEqual(['1n', '…', 'undefined']);
});

test('what holds itself ends somewhere', () => {
  const list: z.ZodType = z.lazy(() => z.array(list));
  // Lazy and list take turns at depths 0 to 8, with lists at 1, 3, 5 and 7. Depth 9 is cut, which
  // leaves four pairs of brackets.
  expect(describeSchemaType(list)).toBe('…[][][][]');
});

test('methods and events', () => {
  const none = z.undefined();
  expect(methodSignature('quit', { input: none, output: none })).toBe('quit(): void');
  expect(methodSignature('open', { input: z.object({ url: z.string() }), output: z.boolean() })).toBe(
    'open(input: { url: string }): boolean',
  );
  expect(eventSignature('url-opened', z.object({ url: z.string() }))).toBe('"url-opened": { url: string }');
});
