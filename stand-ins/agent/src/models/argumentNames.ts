// Arguments whose names not every provider takes: they have others on the way to the model, and their own everywhere else.
import { isRecord } from '../config/configFile';

type Schema = Record<string, unknown>;

/** From their own to those that the model knows. */
export type ArgumentNames = ReadonlyMap<string, string>;

/** For one tool with other names, models of Anthropic refuse the whole request, also behind a router. */
const TAKEN = /^[\w.-]{1,64}$/;

export function argumentNamesFor({ properties }: Schema): ArgumentNames {
  const own = isRecord(properties) ? Object.keys(properties) : [];
  const used = new Set(own);
  const names = new Map<string, string>();
  for (const name of own.filter((given) => !TAKEN.test(given))) {
    const plain = name.replace(/[^\w.-]/g, '_').slice(0, 60) || '_';
    let other = plain;
    for (let count = 2; used.has(other); count++) other = `${plain}_${count}`;
    used.add(other);
    names.set(name, other);
  }
  return names;
}

/** The schema with these names. What an argument is really called is part of what it means. */
export function withNames(schema: Schema, names: ArgumentNames): Schema {
  const { properties, required } = schema;
  if (names.size === 0) return schema;
  const described = Object.entries(properties as Record<string, Schema>).map(([name, argument]) => {
    const other = names.get(name);
    const description = [`Called ${name}.`, argument.description].filter(Boolean).join(' ');
    return other ? [other, { ...argument, description }] : [name, argument];
  });
  return {
    ...schema,
    properties: Object.fromEntries(described),
    ...(Array.isArray(required) && { required: required.map((name: string) => names.get(name) ?? name) }),
  };
}

type Arguments = Record<string, unknown>;

export const toModel = (input: Arguments, names: ArgumentNames | undefined): Arguments =>
  names?.size
    ? Object.fromEntries(Object.entries(input).map(([name, value]) => [names.get(name) ?? name, value]))
    : input;

export const fromModel = (input: Arguments, names: ArgumentNames | undefined): Arguments =>
  toModel(input, names && new Map([...names].map(([own, other]) => [other, own])));
