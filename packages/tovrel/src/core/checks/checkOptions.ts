import { describeValue } from './describeValue';
import { suggestionText } from './suggestOption';
import { throwTovrelError } from './TovrelError';

/** Keys that people reach for, and what to write in their place. */
export type Hints = Readonly<Record<string, string>>;

/** Looks at the keys only, before anything is built. `name` is for options that are themselves one option. */
export function checkOptions(
  owner: string,
  options: unknown,
  allowed: readonly string[],
  hints: Hints = {},
  name?: string,
): void {
  if (options == null) return;
  if (typeof options !== 'object' || Array.isArray(options)) {
    const got = describeValue(options);
    return throwTovrelError(
      owner,
      name === undefined
        ? `expected an options object, got ${got}`
        : `'${name}' must be an options object - { ${allowed.join(', ')} }, got ${got}`,
    );
  }
  const wrong = Object.keys(options).find((key) => !allowed.includes(key));
  if (wrong === undefined) return;
  if (Object.hasOwn(hints, wrong)) throwTovrelError(owner, hints[wrong]!);
  const shown = name === undefined ? wrong : `${name}.${wrong}`;
  throwTovrelError(owner, `unknown option '${shown}'${suggestionText(wrong, allowed)}`);
}

/** An option that is undefined counts as left out: a default takes its place. */
export function withDefaults<Defaults extends object, Options extends object>(
  defaults: Defaults,
  options: Options,
): Defaults & Options {
  const given = Object.entries(options).filter(([, value]) => value !== undefined);
  return { ...defaults, ...Object.fromEntries(given) } as Defaults & Options;
}

/** Options that may also be one bare number: `box(2)` is `box({ size: 2 })`. */
export function optionsWithShortcut<Options extends object>(
  owner: string,
  value: Options | number | undefined,
  keys: readonly string[],
  shortcut?: (number: number) => Options,
  hints?: Hints,
): Partial<Options> {
  const options = typeof value === 'number' && shortcut ? shortcut(value) : value;
  checkOptions(owner, options, keys, hints);
  return (options ?? {}) as Partial<Options>;
}
