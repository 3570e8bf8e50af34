import { isContainer, isSame, type Container } from './immutableState';

/** Sets one value within a state, or without `value` removes it. */
interface StateChange {
  path: string[];
  value?: unknown;
}

/** What a window hears of a new state: the whole of it, or how it differs from the state before. */
export type StateMessage = { state: unknown } | { changes: StateChange[] };

/** States up to about this many characters are sent whole. */
const LARGE_STATE = 16_384;

export function createStateMessage(before: unknown, after: unknown): StateMessage {
  return isContainer(before) && isContainer(after) && isLarge(after)
    ? { changes: changesBetween(before, after, []) }
    : { state: after };
}

/** The state after a message. What did not change keeps its identity. */
export function applyStateMessage(state: unknown, message: StateMessage): unknown {
  return 'state' in message ? keepWhatIsSame(state, message.state) : message.changes.reduce(applyChange, state);
}

function keepWhatIsSame(before: unknown, after: unknown): unknown {
  if (isSame(before, after, true)) return before;
  if (!haveSameShape(before, after)) return after;
  const [known, next] = [before as Container, after as Container];
  if (Array.isArray(next)) return next.map((value, index) => keepWhatIsSame(known[index], value));
  return Object.fromEntries(Object.entries(next).map(([key, value]) => [key, keepWhatIsSame(known[key], value)]));
}

function changesBetween(before: Container, after: Container, path: readonly string[]): StateChange[] {
  const changes: StateChange[] = [];
  for (const [key, value] of Object.entries(after)) {
    const known: unknown = Object.hasOwn(before, key) ? before[key] : undefined;
    if (Object.hasOwn(before, key) && isSame(known, value, true)) continue;
    const keyPath = [...path, key];
    if (haveSameShape(known, value)) changes.push(...changesBetween(known as Container, value as Container, keyPath));
    else changes.push({ path: keyPath, value });
  }
  for (const key of Object.keys(before)) if (!Object.hasOwn(after, key)) changes.push({ path: [...path, key] });
  return changes;
}

/**
 * Lists of different lengths are sent whole: an entry added in front moves all the others. So are records whose entries
 * do not keep their order, with new ones at the end.
 */
function haveSameShape(before: unknown, after: unknown): boolean {
  if (!isContainer(before) || !isContainer(after) || Array.isArray(before) !== Array.isArray(after)) return false;
  if (Array.isArray(before)) return before.length === after.length;
  const keys = Object.keys(after);
  return Object.keys(before)
    .filter((key) => Object.hasOwn(after, key))
    .every((key, index) => key === keys[index]);
}

function applyChange(state: unknown, { path: [key = '', ...path], ...change }: StateChange): unknown {
  const container = state as Container;
  if (path.length === 0 && !('value' in change)) {
    const { [key]: _removed, ...others } = container;
    return others;
  }
  const value = path.length === 0 ? change.value : applyChange(container[key], { path, ...change });
  return Array.isArray(container) ? container.with(Number(key), value) : { ...container, [key]: value };
}

function isLarge(state: Container): boolean {
  let size = 0;
  const exceeds = (value: unknown): boolean => {
    size += typeof value === 'string' ? value.length : 8;
    if (size > LARGE_STATE) return true;
    return isContainer(value) && Object.entries(value).some(([key, item]) => exceeds(key) || exceeds(item));
  };
  return exceeds(state);
}
