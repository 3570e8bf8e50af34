import { z } from 'zod';

/** A plain record or a list. Only these are looked into; a date or a map is one value. */
export type Container = Record<string, unknown>;

export function isContainer(value: unknown): value is Container {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === Array.prototype || prototype === null;
}

/** With `inOrder` the keys must also stand in the same order. */
export function isSame(before: unknown, after: unknown, inOrder = false): boolean {
  if (Object.is(before, after)) return true;
  if (!isContainer(before) || !isContainer(after) || Array.isArray(before) !== Array.isArray(after)) return false;
  const [knownKeys, keys] = [Object.keys(before), Object.keys(after)];
  return (
    keys.length === knownKeys.length &&
    keys.every(
      (key, index) =>
        (inOrder ? key === knownKeys[index] : Object.hasOwn(before, key)) && isSame(before[key], after[key], inOrder),
    )
  );
}

/** The records and lists that `freeze` has made. */
const frozen = new WeakSet<object>();

/** A copy that nobody can change in place. What is frozen already is taken as it is. */
function freeze(value: unknown): unknown {
  if (!isContainer(value) || frozen.has(value)) return value;
  const copy = Array.isArray(value)
    ? value.map(freeze)
    : Object.fromEntries(Object.entries(value).map(([key, item]) => [key, freeze(item)]));
  frozen.add(Object.freeze(copy));
  return copy;
}

/**
 * Validates the states of one domain object. The work grows with what changed, not with what there is: an entry that is
 * the same as in the state before is taken from there. This holds because nobody can change a state in place.
 */
export function createStateParser(schema: z.ZodType): (next: unknown, before?: unknown) => unknown {
  const collections = collectionsOf(schema);
  return (next, before) => {
    if (!isContainer(next) || !isContainer(before)) return freeze(schema.parse(next));
    const comparisons = collections.flatMap((field) => compareEntries(field, before[field], next[field]));
    const changed = Object.fromEntries(comparisons.map((comparison) => [comparison.field, comparison.changed]));
    const parsed = schema.parse({ ...next, ...changed }) as Container;
    const complete = comparisons.map(({ field, complete: completed }) => [
      field,
      completed(parsed[field] as Container),
    ]);
    return freeze({ ...parsed, ...Object.fromEntries(complete) });
  };
}

/** The fields whose entries can be validated one by one: lists and records by text, without rules for the whole. */
function collectionsOf(schema: z.ZodType): string[] {
  const hasRules = ({ def }: z.ZodType) => (def.checks?.length ?? 0) > 0;
  if (!(schema instanceof z.ZodObject) || hasRules(schema)) return [];
  const fields = Object.entries(schema.shape as Record<string, z.ZodType>);
  return fields
    .filter(([, field]) => !hasRules(field))
    .filter(([, field]) => field instanceof z.ZodArray || isRecordByText(field))
    .map(([name]) => name);
}

function isRecordByText(schema: z.ZodType): boolean {
  return schema instanceof z.ZodRecord && schema.keyType instanceof z.ZodString;
}

interface Comparison {
  field: string;
  /** The collection with only the entries that have to be validated. */
  changed: unknown;
  /** The whole collection, made of those entries once validated and of what was there before. */
  complete: (validated: Container) => unknown;
}

function compareEntries(field: string, before: unknown, next: unknown): Comparison[] {
  if (!isContainer(before) || !isContainer(next) || Array.isArray(before) !== Array.isArray(next)) return [];
  const keys = Object.keys(next);
  const kept = new Set(keys.filter((key) => Object.hasOwn(before, key) && isSame(before[key], next[key])));
  if (Array.isArray(next)) {
    const changed = next.filter((_entry, index) => !kept.has(String(index)));
    const complete = (validated: Container) => {
      const rest = Object.values(validated).values();
      return keys.map((key) => (kept.has(key) ? before[key] : rest.next().value));
    };
    return [{ field, changed, complete }];
  }
  const changed = Object.fromEntries(Object.entries(next).filter(([key]) => !kept.has(key)));
  const complete = (validated: Container) => ({
    // First the order of the entries, then those whose key the schema has changed.
    ...Object.fromEntries(
      keys
        .filter((key) => kept.has(key) || Object.hasOwn(validated, key))
        .map((key) => [key, kept.has(key) ? before[key] : validated[key]]),
    ),
    ...validated,
  });
  return [{ field, changed, complete }];
}
