/** Sets one value within a state, or without `value` removes it. An empty path stands for the whole state. */
export interface StateChange {
  path: string[];
  value?: unknown;
}

/** What a window hears of a new state: the whole of it, or how it differs from the state before. */
export type StateMessage = { state: unknown } | { changes: StateChange[] };

/** States up to about this many characters are always sent whole. */
const LARGE_STATE = 16_384;

type Container = Record<string, unknown> | unknown[];

/** Remembers what windows know of one state, so that a large one need not be sent whole at every change. */
export class StateMessages {
  /** A copy of its own: code that changes a state in place would otherwise hide its change from the comparison. */
  #known: unknown;

  next(state: unknown): StateMessage {
    if (!isLarge(state)) {
      this.#known = undefined;
      return { state };
    }
    if (this.#known === undefined) {
      this.#known = copyOf(state);
      return { state };
    }
    const changes: StateChange[] = [];
    this.#known = compare(this.#known, state, [], changes);
    return { changes };
  }
}

/** The state after a message. What did not change keeps its identity. */
export function applyStateMessage(state: unknown, message: StateMessage): unknown {
  return 'state' in message ? message.state : message.changes.reduce(applyChange, state);
}

function applyChange(state: unknown, { path: [key, ...rest], ...change }: StateChange): unknown {
  if (key === undefined) return change.value;
  const container = state as Container;
  const copy = (Array.isArray(container) ? [...container] : { ...container }) as Record<string, unknown>;
  if (rest.length === 0 && !('value' in change)) delete copy[key];
  else define(copy, key, applyChange(copy[key], { path: rest, ...change }));
  return copy;
}

const NOT_THERE = Symbol('not there');

/** Adds what is new in `after` to `changes`, and answers the copy brought up to date. */
function compare(known: unknown, after: unknown, path: string[], changes: StateChange[]): unknown {
  if (Object.is(known, after)) return known;
  if (!isContainer(known) || !isContainer(after) || !haveSameShape(known, after)) {
    changes.push({ path: [...path], value: after });
    return copyOf(after);
  }
  const [before, current] = [known as Record<string, unknown>, after as Record<string, unknown>];
  for (const key of Object.keys(current)) {
    const value = Object.hasOwn(before, key) ? before[key] : NOT_THERE;
    if (Object.is(value, current[key])) continue;
    path.push(key);
    define(before, key, compare(value, current[key], path, changes));
    path.pop();
  }
  for (const key of Object.keys(before)) {
    if (Object.hasOwn(current, key)) continue;
    changes.push({ path: [...path, key] });
    delete before[key];
  }
  return before;
}

/** Lists of different lengths are sent whole: an entry added in front moves all the others. */
function haveSameShape(known: Container, after: Container): boolean {
  if (Array.isArray(known) || Array.isArray(after)) {
    return Array.isArray(known) && Array.isArray(after) && known.length === after.length;
  }
  return true;
}

/** Only lists and plain records are looked into; a date or a map is one value. */
function isContainer(value: unknown): value is Container {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === Array.prototype || prototype === null;
}

function copyOf(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copyOf);
  if (isContainer(value)) {
    const copy: Record<string, unknown> = {};
    for (const key of Object.keys(value)) define(copy, key, copyOf((value as Record<string, unknown>)[key]));
    return copy;
  }
  // Equal to nothing, so that what cannot be compared is sent each time.
  return typeof value === 'object' && value !== null ? Symbol('not compared') : value;
}

/** A record may well have a key such as `__proto__`. */
function define(record: Record<string, unknown>, key: string, value: unknown): void {
  if (key === '__proto__') Object.defineProperty(record, key, { value, ...plainProperty });
  else record[key] = value;
}
const plainProperty = { configurable: true, enumerable: true, writable: true };

function isLarge(state: unknown): boolean {
  let size = 0;
  const exceeds = (value: unknown): boolean => {
    size += typeof value === 'string' ? value.length : 8;
    if (size > LARGE_STATE) return true;
    if (!isContainer(value)) return false;
    return Object.entries(value).some(([key, item]) => {
      size += key.length;
      return exceeds(item);
    });
  };
  return exceeds(state);
}
