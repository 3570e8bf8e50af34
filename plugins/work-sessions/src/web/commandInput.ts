/** A text in a command's input, which may be anything. */
export function textField(input: unknown, name: string): string | undefined {
  // Reflect.get throws on anything but an object, so primitives and null are ruled out first.
  const value = typeof input === 'object' && input !== null ? Reflect.get(input, name) : undefined;
  return typeof value === 'string' ? value : undefined;
}

/**
 * Items that are not strings are dropped and the rest keep their order; anything but a list gives
 * an empty one.
 */
export function textListField(input: unknown, name: string): string[] {
  const value: unknown = typeof input === 'object' && input !== null ? Reflect.get(input, name) : undefined;
  return Array.isArray(value) ? value.filter((item) => typeof item === 'string') : [];
}
