/** How messages show the value that they got. */
export function describeValue(value: unknown): string {
  if (value === null) return 'null';
  if (Array.isArray(value)) return `an array of ${value.length}`;
  if (typeof value === 'string') return `'${value}'`;
  if (typeof value !== 'object') return String(value as number | boolean | undefined);
  // An object made by Object.create(null) has no constructor, hence the `?.`; it is shown as 'an
  // object', like a plain literal.
  const name: unknown = value.constructor?.name;
  return typeof name === 'string' && name !== '' && value.constructor !== Object ? `a ${name}` : 'an object';
}
