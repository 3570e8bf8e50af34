/** Where one named argument of an endpoint travels. */
export type FieldEntry = {
  key?: string;
  in?: SlotName;
  /** With `in`: the name in that slot. Without: `body`, which the argument becomes as a whole. */
  map?: string;
};

export type ParameterGroup = { args: FieldEntry[]; allowExtra?: Partial<Record<SlotName, boolean>> };
export type SlotName = 'path' | 'query' | 'body' | 'headers';

export type RequestParams = {
  path: Record<string, unknown>;
  query: Record<string, unknown>;
  headers: Record<string, unknown>;
  /** A record of fields, or whatever one argument supplied as the entire body. */
  body: unknown;
};

/** Arguments that no endpoint declares still reach a slot when their name says which. */
const EXTRA_PREFIXES: readonly [prefix: string, slot: SlotName][] = [
  ['$body_', 'body'],
  ['$headers_', 'headers'],
  ['$path_', 'path'],
  ['$query_', 'query'],
];

// No inherited keys, so that an argument called `constructor` is one like any other.
const emptySlot = (): Record<string, unknown> => Object.create(null);

/** Sorts the arguments of a call into the slots of its request; what nothing admits is left out. */
export function buildRequestParams(
  args: readonly unknown[],
  configurations: readonly (ParameterGroup | FieldEntry)[],
): Partial<RequestParams> {
  const slots = { path: emptySlot(), query: emptySlot(), headers: emptySlot(), body: emptySlot() };
  const wholes: { body?: unknown } = {};
  const placements = new Map<string, FieldEntry>();
  for (const configuration of configurations) {
    for (const entry of 'args' in configuration ? configuration.args : [configuration]) {
      if (entry.key !== undefined) placements.set(entry.key, entry);
    }
  }

  const place = ({ in: slot, map }: FieldEntry, name: string, value: unknown) => {
    if (slot) slots[slot][map ?? name] = value;
    else if (map === 'body') wholes.body = value;
  };

  const placeUndeclared = (name: string, value: unknown, { allowExtra = {} }: ParameterGroup) => {
    const prefixed = EXTRA_PREFIXES.find(([prefix]) => name.startsWith(prefix));
    if (prefixed) {
      slots[prefixed[1]][name.slice(prefixed[0].length)] = value;
      return;
    }
    const open = (Object.keys(allowExtra) as SlotName[]).find((slot) => allowExtra[slot]);
    if (open) slots[open][name] = value;
  };

  let current: ParameterGroup | FieldEntry | undefined;
  for (const [position, argument] of args.entries()) {
    current = configurations[position] ?? current;
    if (!current) continue;
    if ('args' in current) {
      for (const [name, value] of Object.entries(argument ?? {})) {
        const placement = placements.get(name);
        if (placement) place(placement, name, value);
        else placeUndeclared(name, value, current);
      }
    } else if (current.key === undefined) {
      wholes.body = argument;
    } else {
      const placement = placements.get(current.key);
      if (placement?.in) place(placement, current.key, argument);
    }
  }
  // A slot that received nothing must not replace what the options of the call say.
  const isFilled = (slot: SlotName) => slot in wholes || Object.keys(slots[slot]).length > 0;
  return {
    ...(isFilled('path') && { path: slots.path }),
    ...(isFilled('query') && { query: slots.query }),
    ...(isFilled('headers') && { headers: slots.headers }),
    ...(isFilled('body') && { body: 'body' in wholes ? wholes.body : slots.body }),
  };
}
