/*
 * Checks the tools of a request: how many there are, and whether their parameters use types that
 * JSON Schema knows. The search for an unknown type is shared, so each format can word its own
 * refusal.
 */
import type { Tool } from '../formats/Format';
import { refuse } from '../Refusal';

const TYPES = new Set(['string', 'number', 'integer', 'boolean', 'array', 'object', 'null']);

/** What somebody took for a type of JSON, such as "any". */
export function unknownTypeIn({ properties = {} }: Tool['parameters'] = {}): string | undefined {
  // A type may be a single name or a list: ['string', 'null'] is spread into two names, and a
  // property without a type adds none.
  const types = Object.values(properties).flatMap(({ type = [] }) => type);
  return types.find((type) => !TYPES.has(type));
}

const MOST_TOOLS = 128;

export function checkNumber({ tools = [] }: { tools?: readonly unknown[] }): void {
  if (tools.length > MOST_TOOLS) {
    refuse(
      `Invalid 'tools': array too long. Expected an array with maximum length ${MOST_TOOLS}, but got an array with length ${tools.length} instead.`,
      { param: 'tools', code: 'array_above_max_length' },
    );
  }
}

/** How those refuse it who speak as OpenAI does. */
export function checkSchemas(tools: readonly Tool[], placeOf: (index: number) => string): void {
  for (const [i, { name, parameters }] of tools.entries()) {
    const type = unknownTypeIn(parameters);
    if (type) {
      refuse(`Invalid schema for function '${name}': '${type}' is not valid under any of the given schemas.`, {
        param: placeOf(i),
        code: 'invalid_function_parameters',
      });
    }
  }
}
