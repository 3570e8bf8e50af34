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
  const parts = Object.entries(withTextsAlone(value)).map(([key, part]) => {
    // Here the names are somebody's own, such as "enum" for an argument.
    if (/^(properties|\$defs|definitions)$/.test(key) && isRecord(part)) {
      return [key, Object.fromEntries(Object.entries(part).map(([name, own]) => [name, simplify(own, root, within)]))];
    }
    const plain = simplify(part, root, within);
    if (key === 'oneOf' && Array.isArray(part)) return ['anyOf', plain];
    return [key, key === 'items' && Array.isArray(part) ? { anyOf: plain } : plain];
  });
  return { ...(value.type === 'array' && { items: {} }), ...Object.fromEntries(parts) };
}

/** Google lists allowed values only of texts. Models read of the others in words. */
function withTextsAlone(schema: Schema): Schema {
  const { const: only, enum: listed = only === undefined ? undefined : [only], ...rest } = schema;
  if (!Array.isArray(listed)) return schema;
  const types = [schema.type ?? ['string', 'null']].flat();
  const isText = (value: unknown) => typeof value === 'string' && types.includes('string');
  const isNull = (value: unknown) => value === null && types.includes('null');
  if (listed.some(isText) && listed.every((value) => isText(value) || isNull(value))) return schema;
  const [type = '', ...others] = new Set(listed.map((value) => typeof value));
  const allowed = `Allowed: ${listed.map((value) => JSON.stringify(value)).join(', ')}.`;
  const isKnown = others.length === 0 && /number|boolean/.test(type);
  return { ...(isKnown && { type }), ...rest, description: [schema.description, allowed].filter(Boolean).join(' ') };
}

/** What a reference such as "#/properties/a/anyOf/0" leads to. */
const targetOf = (reference: string, root: Schema): unknown =>
  reference
    .split('/')
    .slice(1)
    .reduce<unknown>((place, name) => (place as Schema | undefined)?.[name], root);
