import { isRecord } from '../config/configFile';

type Schema = Record<string, unknown>;

const toRecord = (value: unknown): Schema => (isRecord(value) ? value : {});

/**
 * The schema of a tool's arguments without what only some providers know: the others refuse each request that offers the
 * tool, whether or not anybody wants to call it.
 */
export function plainSchema(schema: Schema): Schema {
  const { anyOf = [], allOf = [], not: _not, enum: _enum, ...plain } = toRecord(simplify(schema, schema, []));
  const properties = [anyOf, allOf, plain].flat().map((part) => toRecord(part).properties);
  return { ...plain, type: 'object', properties: Object.assign({}, ...properties) };
}

function simplify(value: unknown, root: Schema, within: readonly unknown[]): unknown {
  if (Array.isArray(value)) return value.map((part) => simplify(part, root, within));
  if (!isRecord(value)) return value;
  const { $ref: reference, ...own } = value;
  if (typeof reference === 'string') {
    const target = targetOf(reference, root);
    if (target && /^#\/(\$defs|definitions)\/[^/]+$/.test(reference)) return value;
    // Where a schema contains itself, anything may stand.
    return within.includes(target) ? own : { ...toRecord(simplify(target, root, [...within, target])), ...own };
  }
  const parts = Object.entries(value).map(([key, part]) => {
    const plain = simplify(part, root, within);
    if (key === 'oneOf' && Array.isArray(part)) return ['anyOf', plain];
    return [key, key === 'items' && Array.isArray(part) ? { anyOf: plain } : plain];
  });
  return { ...(value.type === 'array' && { items: {} }), ...Object.fromEntries(parts) };
}

/** What a reference such as "#/properties/a/anyOf/0" leads to. */
const targetOf = (reference: string, root: Schema): unknown =>
  reference
    .split('/')
    .slice(1)
    .reduce<unknown>((place, name) => (place as Schema | undefined)?.[name], root);
