/**
 * Makes up a value for a JSON schema by walking down it recursively. Fixed values, the first
 * `enum` entry and defaults win over the type, and of alternatives the first is taken.
 */
type Schema = {
  type?: string | string[];
  enum?: unknown[];
  const?: unknown;
  properties?: Record<string, Schema>;
  items?: Schema;
  minItems?: number;
  minimum?: number;
  maxLength?: number;
  anyOf?: Schema[];
  oneOf?: Schema[];
  default?: unknown;
};

/** A value that fits a JSON schema; its texts come from the given one. */
export function sampleOf(schema: Schema, text: string): unknown {
  if (schema.const !== undefined) return schema.const;
  if (schema.enum) return schema.enum[0];
  if (schema.default !== undefined) return schema.default;
  const [choice] = schema.anyOf ?? schema.oneOf ?? [];
  if (choice) return sampleOf(choice, text);
  // Of several types the first counts, so `['string', 'null']` gives a text.
  const type = Array.isArray(schema.type) ? schema.type[0] : schema.type;
  switch (type) {
    case 'object':
      return Object.fromEntries(
        Object.entries(schema.properties ?? {}).map(([name, property]) => [name, sampleOf(property, text)]),
      );
    case 'array':
      // One item unless `minItems` says otherwise; a minimum of 0 gives an empty list.
      return Array.from({ length: schema.minItems ?? 1 }, () => sampleOf(schema.items ?? {}, text));
    case 'number':
    case 'integer':
      return schema.minimum ?? 1;
    case 'boolean':
      return true;
    case 'null':
      return null;
    default:
      // Without `maxLength` the text stays whole.
      return text.slice(0, schema.maxLength);
  }
}
