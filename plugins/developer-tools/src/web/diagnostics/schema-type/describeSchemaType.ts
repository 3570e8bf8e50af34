// Prints schemas as short type expressions.

const MAX_DEPTH = 8;
/**
 * An object stays on one line only if it has at most this many entries and also fits the length
 * below. An index signature counts as an entry.
 */
const MAX_LINE_ENTRIES = 2;
const MAX_LINE_LENGTH = 60;
const INDENT = '  ';
/**
 * Field names that don't match are printed in quotes, such as "b-c".
 */
const NAME = /^[A-Za-z_$][A-Za-z0-9_$]*$/;

/** What the schema library says of a schema, by its kind. */
interface Definition {
  type: string;
  values?: readonly unknown[];
  entries?: Readonly<Record<string, unknown>>;
  shape?: Readonly<Record<string, unknown>>;
  catchall?: unknown;
  element?: unknown;
  items?: readonly unknown[];
  rest?: unknown;
  options?: readonly unknown[];
  left?: unknown;
  right?: unknown;
  keyType?: unknown;
  valueType?: unknown;
  innerType?: unknown;
  in?: unknown;
  /**
   * Called only when a lazy schema is printed, since the schema it returns may contain the lazy
   * one again.
   */
  getter?: () => unknown;
  defaultValue?: unknown;
}

/**
 * Kinds whose text needs nothing else from the definition. They are looked up before the switch in
 * print, so a kind listed here never reaches it.
 */
const PRIMITIVES: Readonly<Record<string, string>> = {
  string: 'string',
  number: 'number',
  int: 'number',
  nan: 'number',
  boolean: 'boolean',
  bigint: 'bigint',
  symbol: 'symbol',
  null: 'null',
  undefined: 'undefined',
  void: 'void',
  never: 'never',
  any: 'any',
  unknown: 'unknown',
  date: 'Date',
  file: 'File',
  template_literal: 'string',
  transform: 'unknown',
  custom: 'unknown',
  function: '(...args: unknown[]) => unknown',
};

/**
 * Takes anything and gives undefined for what carries no zod definition, so callers can pass
 * missing parts on without a check. print turns that into unknown.
 */
function definitionOf(schema: unknown): Definition | undefined {
  const definition = (schema as { _zod?: { def?: Definition } } | undefined)?._zod?.def;
  return typeof definition?.type === 'string' ? definition : undefined;
}

const descriptionOf = (schema: unknown) => (schema as { description?: string } | undefined)?.description;

/** A value as it is written in code, where that is short. */
function literal(value: unknown): string {
  if (typeof value === 'bigint') return `${value}n`;
  try {
    // JSON.stringify gives undefined for undefined itself and for functions, so their typeof
    // stands in: a default of undefined prints as undefined.
    return JSON.stringify(value) ?? typeof value;
  } catch {
    // It holds itself, or a number that JSON does not know.
    return '…';
  }
}

/** Alternatives stand in parentheses where something is added to them. */
function grouped(text: string): string {
  let nesting = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text[index]!;
    if (character === '"') {
      index++;
      // Jumps to the closing quote. A backslash takes the character after it along, so an escaped
      // quote doesn't end the string early.
      while (index < text.length && text[index] !== '"') index += text[index] === '\\' ? 2 : 1;
    } else if ('{[(<'.includes(character)) nesting++;
    else if ('}])'.includes(character) || (character === '>' && text[index - 1] !== '=')) nesting--;
    else if (nesting === 0 && (character === '|' || character === '&')) return `(${text})`;
  }
  return text;
}

interface Field {
  text: string;
  description?: string | undefined;
  /**
   * Wrapped in an object so that a default of undefined can be told from no default at all.
   */
  default?: { value: unknown };
}

/**
 * Peels optional, default and prefault off the field and prints what is left, so the wrappers show
 * as a question mark and a trailing comment rather than as part of the type.
 */
function describeField(name: string, schema: unknown, depth: number, level: number): Field {
  let inner = schema;
  let description = descriptionOf(schema);
  let isOptional = false;
  let initial: { value: unknown } | undefined;
  for (let definition = definitionOf(inner); definition; definition = definitionOf(inner)) {
    const hasDefault = definition.type === 'default' || definition.type === 'prefault';
    if (!hasDefault && definition.type !== 'optional') break;
    isOptional = true;
    // The outermost default wins, as it is the one that applies when the field is missing. The
    // description below follows the same order, from the outside in.
    if (hasDefault) initial ??= { value: definition.defaultValue };
    inner = definition.innerType;
    description ??= descriptionOf(inner);
  }
  const label = NAME.test(name) ? name : JSON.stringify(name);
  return {
    text: `${label}${isOptional ? '?' : ''}: ${print(inner, depth + 1, level + 1)}`,
    description,
    ...(initial && { default: initial }),
  };
}

function describeObject({ shape = {}, catchall }: Definition, depth: number, level: number): string {
  const fields = Object.entries(shape).map(([name, schema]) => describeField(name, schema, depth, level));
  // A loose object has a catchall of unknown and gains an index signature. A strict one has never
  // and gains nothing, like an object without a catchall.
  const others = definitionOf(catchall);
  if (others && others.type !== 'never') {
    fields.push({ text: `[key: string]: ${print(catchall, depth + 1, level + 1)}` });
  }
  if (fields.length === 0) return '{}';
  const line = `{ ${fields.map(({ text }) => text).join('; ')} }`;
  // Descriptions and defaults are written as comments, which need lines of their own, so a single
  // one of them breaks the object over several lines.
  const isPlain = fields.every((field) => field.description === undefined && !field.default);
  // A nested object that was itself broken contains a line break and forces its parent to break
  // too, however short the parent is.
  if (isPlain && fields.length <= MAX_LINE_ENTRIES && line.length <= MAX_LINE_LENGTH && !line.includes('\n')) {
    return line;
  }
  const inside = INDENT.repeat(level + 1);
  const lines = fields.flatMap((field) => [
    ...(field.description === undefined ? [] : [`${inside}/** ${field.description} */`]),
    `${inside}${field.text};${field.default ? ` // default: ${literal(field.default.value)}` : ''}`,
  ]);
  return ['{', ...lines, `${INDENT.repeat(level)}}`].join('\n');
}

/**
 * Depth counts schema nesting and stops endless recursion; level counts only enclosing objects and
 * sets the indentation. They grow apart, for example, in a list of lists of objects.
 */
function print(schema: unknown, depth: number, level: number): string {
  const definition = definitionOf(schema);
  if (!definition) return 'unknown';
  // Checked before the primitives, so even a plain string below the limit prints as an ellipsis.
  if (depth > MAX_DEPTH) return '…';
  const primitive = PRIMITIVES[definition.type];
  if (primitive !== undefined) return primitive;
  // Keeps the level, so that the closing brace of a broken object inside a list lines up with the
  // field that holds it.
  const child = (part: unknown) => print(part, depth + 1, level);
  switch (definition.type) {
    case 'literal':
      return (definition.values ?? []).map(literal).join(' | ');
    case 'enum':
      return Object.values(definition.entries ?? {})
        .map(literal)
        .join(' | ');
    case 'object':
      return describeObject(definition, depth, level);
    case 'array':
      return `${grouped(child(definition.element))}[]`;
    case 'tuple': {
      // The rest needs grouping because brackets follow it: ...(string | number)[]. The items
      // before it are separated by commas and need none.
      const rest = definition.rest ? [`...${grouped(child(definition.rest))}[]`] : [];
      return `[${[...(definition.items ?? []).map(child), ...rest].join(', ')}]`;
    }
    case 'union':
      return (definition.options ?? []).map(child).join(' | ');
    case 'intersection':
      return `${grouped(child(definition.left))} & ${grouped(child(definition.right))}`;
    case 'record':
      return `Record<${child(definition.keyType)}, ${child(definition.valueType)}>`;
    case 'map':
      return `Map<${child(definition.keyType)}, ${child(definition.valueType)}>`;
    case 'set':
      return `Set<${child(definition.valueType)}>`;
    case 'promise':
      return `Promise<${child(definition.innerType)}>`;
    case 'nullable':
      return `${child(definition.innerType)} | null`;
    case 'optional':
      return `${child(definition.innerType)} | undefined`;
    case 'pipe':
      // A pipe is shown by what goes in, so a string that is transformed to a number prints as
      // string.
      return child(definition.in);
    case 'lazy':
      return child(definition.getter?.());
    case 'default':
    case 'prefault':
    case 'readonly':
    case 'catch':
    case 'nonoptional':
    case 'success':
      // These wrappers add no text, so they pass the depth on unchanged and use up none of the
      // limit.
      return print(definition.innerType, depth, level);
    default:
      return 'unknown';
  }
}

export const describeSchemaType = (schema: unknown): string => print(schema, 0, 0);

/**
 * An input of undefined or void leaves the parentheses empty, and an output of undefined reads as
 * void: quit(): void. Any other input is shown as one parameter named input.
 */
export function methodSignature(name: string, method: { input: unknown; output: unknown }): string {
  const input = describeSchemaType(method.input);
  const output = describeSchemaType(method.output);
  const isEmpty = input === 'undefined' || input === 'void';
  return `${name}(${isEmpty ? '' : `input: ${input}`}): ${output === 'undefined' ? 'void' : output}`;
}

/**
 * The name is always quoted, since event names such as url-opened are no identifiers.
 */
export const eventSignature = (name: string, payload: unknown): string =>
  `${JSON.stringify(name)}: ${describeSchemaType(payload)}`;
