import type { KvStore, PluginStorage } from '@vorn/kernel';
import { z } from 'zod';

interface RepairedStoreOptions<Fields extends z.ZodRawShape> {
  namespace: string;
  fields: Fields;
  defaults: z.output<z.ZodObject<Fields>>;
}

/** What can be used of a stored value: of a list, each item by itself. */
function usable(schema: z.core.$ZodType, value: unknown): unknown {
  if (schema instanceof z.ZodArray && Array.isArray(value)) {
    return value.flatMap((item) => usable(schema.element, item) ?? []);
  }
  return z.safeParse(schema, value).data;
}

/** A store whose file someone may have edited: a field that cannot be used has its default. */
export function openRepairedStore<Fields extends z.ZodRawShape>(
  { kv }: Pick<PluginStorage, 'kv'>,
  { namespace, fields, defaults }: RepairedStoreOptions<Fields>,
): KvStore<z.output<z.ZodObject<Fields>>> {
  const stored = kv({ namespace, defaults });
  const snapshot = () => {
    const record: Record<string, unknown> = stored.snapshot();
    const repaired = Object.entries(fields).map(([name, schema]) => [name, usable(schema, record[name])]);
    return { ...defaults, ...Object.fromEntries(repaired.filter(([, value]) => value !== undefined)) };
  };
  return {
    snapshot,
    get: (key) => snapshot()[key],
    set(change) {
      stored.set(change);
      return snapshot();
    },
    clear: () => stored.clear(),
  };
}
