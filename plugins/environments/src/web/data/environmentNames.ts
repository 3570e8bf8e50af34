import { type CondaEnvironment, EnvironmentName } from '../../contracts';

const MAX_NAME_LENGTH = 128;
/** Leaves room for a number behind it. */
const MAX_SUGGESTION_LENGTH = 120;
const RESERVED_NAMES = ['base', 'root'];

/** The last folder of a path, of any system. */
export const prefixLeaf = (prefix: string): string => /([^/\\]*)[/\\]*$/.exec(prefix)?.[1] ?? '';

/** Under which name people see an environment. */
export const environmentLabel = ({ name, prefix }: CondaEnvironment): string => name || prefixLeaf(prefix) || 'base';

/** Its folder, which counts, and its name. A folder that was made elsewhere may be called anything. */
export const environmentPlace = ({ name, prefix }: CondaEnvironment) => ({
  prefix,
  ...(EnvironmentName.safeParse(name).success && { name }),
});

/** The same where a name has to go along. */
export const environmentTarget = (environment: CondaEnvironment) => ({
  name: 'base',
  ...environmentPlace(environment),
});

/** What is wrong with the name of a new environment; undefined when it is right. */
export function validateEnvironmentName(text: string): string | undefined {
  const name = text.trim();
  if (name === '') return 'Name is required.';
  if (name.length > MAX_NAME_LENGTH) return `Name must be ${MAX_NAME_LENGTH} characters or fewer.`;
  if (/^[A-Za-z\d][\w.-]*$/.test(name)) return undefined;
  return "Name must start with a letter or digit and contain only letters, digits, '.', '_', or '-'.";
}

/** A name like the given one that no environment has yet. */
export function suggestEnvironmentName(text: string, environments: readonly CondaEnvironment[]): string {
  const cleaned = text.replace(/^[^A-Za-z\d]+/, '').replace(/[^\w.-]/g, '-');
  const base = cleaned.slice(0, MAX_SUGGESTION_LENGTH) || 'env';
  const taken = new Set(
    [...RESERVED_NAMES, ...environments.flatMap(({ name, prefix }) => [name, prefixLeaf(prefix)])].map((name) =>
      name.toLowerCase(),
    ),
  );
  let suggestion = base;
  for (let number = 2; taken.has(suggestion.toLowerCase()); number++) suggestion = `${base}-${number}`;
  return suggestion;
}
