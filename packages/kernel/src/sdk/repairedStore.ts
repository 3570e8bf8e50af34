import { z } from 'zod';
import { recordOf } from '../records';
import type { KvStore, PluginStorage } from './hostServices';

interface RepairedStoreOptions<T extends object> {
  namespace: string;
  /** What each field must be to be used. */
  fields: { [Name in keyof T]: z.ZodType };
  defaults: T;
}

const isUsable = (schema: z.core.$ZodType, value: unknown) => z.safeParse(schema, value).success;

/** What can be used of a damaged value: of a list or a record each item, of an object each field, with defaults. */
function usablePart(schema: z.core.$ZodType, value: unknown, defaults: unknown): unknown {
  if (isUsable(schema, value)) return value;
  if (schema instanceof z.ZodOptional) return usablePart(schema.unwrap(), value, defaults);
  if (schema instanceof z.ZodArray && Array.isArray(value)) {
    return value.filter((item) => isUsable(schema.element, item));
  }
  if (schema instanceof z.ZodRecord && typeof value === 'object' && value !== null) {
    return Object.fromEntries(Object.entries(value).filter(([, item]) => isUsable(schema.valueType, item)));
  }
  if (schema instanceof z.ZodObject && typeof value === 'object' && value !== null) {
    const given = value as Record<string, unknown>;
    const parts = Object.entries(schema.shape).map(
      ([name, field]) => [name, usablePart(field, given[name], recordOf(defaults)[name])] as const,
    );
    const repaired = { ...given, ...Object.fromEntries(parts) };
    return isUsable(schema, repaired) ? repaired : defaults;
  }
  return defaults;
}

/** Writes what a store held beside it, as `<namespace>-damaged`, and never over an earlier copy. */
export function keepDamagedCopy({ kv }: Pick<PluginStorage, 'kv'>, namespace: string, stored: object): void {
  for (let number = 1; ; number++) {
    const copy = kv({ namespace: `${namespace}-damaged${number > 1 ? `-${number}` : ''}`, defaults: {} });
    if (Object.keys(copy.snapshot()).length === 0) return void copy.set(stored);
  }
}

/**
 * A store whose file someone may have edited: a field, or an item of it, that cannot be used is left out, and does not
 * take the rest along. What the file held then is kept beside it, as `<namespace>-damaged`.
 */
export function openRepairedStore<T extends object>(
  storage: Pick<PluginStorage, 'kv'>,
  { namespace, fields, defaults }: RepairedStoreOptions<T>,
): KvStore<T> {
  const store = storage.kv({ namespace, defaults });
  const stored = store.snapshot();
  const names = Object.keys(fields) as (keyof T)[];
  const damaged = names.filter((name) => !isUsable(fields[name], stored[name]));
  if (damaged.length > 0) {
    keepDamagedCopy(storage, namespace, stored);
    const repaired = damaged.map((name) => [name, usablePart(fields[name], stored[name], defaults[name])]);
    store.set(Object.fromEntries(repaired) as Partial<T>);
  }
  return store;
}
